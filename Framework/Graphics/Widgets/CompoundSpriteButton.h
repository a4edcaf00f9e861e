#pragma once

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Widgets/BaseButton.h"

class CCompoundSpriteButton : public CBaseButton, public CCompoundSprite
{
public:
    CCompoundSpriteButton(CInput* input, const std::string& name, bool scaleEffects, CVec2 position,
                          SCompoundSprite* definition);

    void UpdateInputMatrix() override;
    CBasePositionableObject* GetDrawnObject() override { return this; }
};
