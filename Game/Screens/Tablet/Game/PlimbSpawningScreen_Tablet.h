#pragma once

#include "Game/Screens/Generic/Game/PlimbSpawningScreen.h"

// The spawner on the lower bar: a row of Plimbs, and the two switches under it.
class CPlimbSpawningScreen_Tablet : public CPlimbSpawningScreen
{
public:
    using CPlimbSpawningScreen::CPlimbSpawningScreen;

    void Init(const IScreenData* data) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override { DeliverBackPress(); }

private:
    void CreatePlimbButtons() override;
    CSpriteButton* CreateSwitch(const std::string& name, float x, const char* icon, CSprite*& mark);
    void CreateCaptions();
};
