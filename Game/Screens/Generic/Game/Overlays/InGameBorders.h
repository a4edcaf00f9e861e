#pragma once

#include "Game/Screens/Generic/PlimbsBaseScreen.h"

// Fills what a wide window shows to the left and the right of the layout.
class CInGameBorders : public CPlimbsBaseScreen
{
public:
    explicit CInGameBorders(CGameSystemPointers* systems) : CPlimbsBaseScreen("InGameBorders", systems) {}

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Draw() override { m_root.Draw(true); }

private:
    CBasePositionableObject m_root;
};
