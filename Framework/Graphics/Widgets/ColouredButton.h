#pragma once

#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/BaseButton.h"

// A button that is a flat rectangle. Hidden it can still be pressed, so it also serves as an invisible area.
class CColouredButton : public CBaseButton, public CColouredQuad
{
public:
    CColouredButton(CInput* input, const std::string& name, float x, float y, float width, float height);

    void UpdateInputMatrix() override;
    CBasePositionableObject* GetDrawnObject() override { return this; }
};
