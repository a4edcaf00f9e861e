#pragma once

#include "Game/Screens/Generic/Menu/Daily/DailyPopup.h"

// Hands a subscriber the awards that are due. Its one button collects them.
class CFakeSubscriptionAwardScreen : public CDailyPopup
{
public:
    explicit CFakeSubscriptionAwardScreen(CGameSystemPointers* systems)
        : CDailyPopup(systems, "FakeSubscriptionAwardScreen")
    {
    }

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void CreateConfirmButton();
};
