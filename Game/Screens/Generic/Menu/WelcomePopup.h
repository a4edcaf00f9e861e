#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

// The picture that greets a new player, and says where to begin.
class CWelcomePopup : public CPopupScreenBase
{
public:
    explicit CWelcomePopup(CGameSystemPointers* systems) : CPopupScreenBase(systems, "WelcomePopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
};
