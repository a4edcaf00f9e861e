#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <string>

class CBaseFileIO;
class CTextureManager;
struct SCompoundSprite;

// Reads stage files: JSON with a list of actors (sprites and further stage files), a timeline of keyframes for each,
// timed events and named values. The texture manager calls it and keeps the result.
//
//     {"stageOptions": {"Version": 1, "StageLength": 2.0, "SpriteInfo": [{"Texture": "demo", "SpriteInfo": "ball"}]},
//      "actors": [{"type": 1, "uid": 1, "sprite": "ball", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0],
//                  "Alpha": 1.0}],
//      "timelines": [{"spriteuid": 1, "stage": [{"Time": 0, "Position": [0, 0], "Scale": [1, 1]},
//                                               {"Time": 1, "Position": [50, 0], "Scale": [1, 1]}]}]}
class CStageLoader
{
public:
    // False: the file is missing or damaged. The definition's name and folder are set already.
    static bool Load(CTextureManager* textureManager, CBaseFileIO* fileIO, const std::string& folder,
                     const std::string& name, SCompoundSprite& definition, bool = false);

    // Version 1 knows colours; without them actors are white.
    static void LoadVersion1(CTextureManager* textureManager, const JsonValue& root, const std::string& folder,
                             SCompoundSprite& definition);
    static void LoadVersion0(CTextureManager* textureManager, const JsonValue& root, const std::string& folder,
                             SCompoundSprite& definition);
};
