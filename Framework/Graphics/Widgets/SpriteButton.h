/*
 * A button that is itself the sprite it draws, so input and picture share one object and one
 * transform.
 */
#pragma once

#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Graphics/Widgets/BaseButton.h"

class CSpriteButton : public CBaseButton, public CSprite
{
public:
    CSpriteButton(CInput* input, const std::string& name, SSpriteInfo* info, bool scaleEffects, float x, float y);

    void UpdateInputMatrix() override;
    CBasePositionableObject* GetDrawnObject() override { return this; }
};
