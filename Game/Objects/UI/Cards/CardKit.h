#pragma once

// Pieces that several kinds of card are made of.

#include "Framework/Graphics/Animation/CompoundSprite.h"

#include <memory>
#include <string>

class CInput;
class CSparkleBurst;
class CSpriteButton;
struct IBasePointers;

constexpr CRGBA c_CardText = {39, 27, 10, 255};

// A stage file of "Assets/JSON/UILayout/", for the caller to own.
CCompoundSprite* NewLayout(const IBasePointers& services, const std::string& file, CVec2 position = {});

// In the upper right corner of that face of the card; nobody hears it yet.
CSpriteButton* AddCardCornerButton(CBasePositionableObject& face, const CBasePositionableObject& card, CInput* input,
                                   const char* name, SSpriteInfo* cell);

// Null when nobody drew it.
SSpriteInfo* FindSparkleCell(const IBasePointers& services);

// Holds a stage at its end.
void ShowLastFrame(CCompoundSprite& layout);

// The sixteen sparkles with which a card celebrates.
std::unique_ptr<CSparkleBurst> MakeCardSparkles(const IBasePointers& services);

// A stage file of "Assets/JSON/UILayout/" that is seen only while it plays.
class COneShotLayout : public CCompoundSprite
{
public:
    COneShotLayout(const IBasePointers& services, const std::string& file, CVec2 position);

    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;

    void Play();

private:
    void ShowWhilePlaying();
};
