#pragma once

#include "Framework/Math/Vec2.h"

#include <string>

class CTextureManager;
struct SSpriteInfo;

// A track's large picture: the whole of a texture of its own, which the caller loads. Null when there is none.
SSpriteInfo* GetTrackThumbnailCell(CTextureManager& textures, const std::string& thumbName, CVec2 size);
