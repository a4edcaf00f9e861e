#pragma once

#include "Framework/BaseApplication/ScreenManager.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

// The real program in its first game, played with mouse and keys by somebody who has read all tips. One pixel a unit.
class PlayedGame : public testing::Test
{
protected:
    // On the first track.
    static constexpr CVec2 c_grass[] = {{105.0f, 222.0f}, {145.0f, 222.0f}, {290.0f, 215.0f}};
    static constexpr CVec2 c_road = {100.0f, 92.0f};
    static constexpr CVec2 c_onTheBar = {480.0f, 150.0f};

    void SetUp() override
    {
        ASSERT_TRUE(runner.OpenGame() && runner.Play()) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        systems->profile->TipsSeen = TIP_ALL;
        ASSERT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
        screen = CGameScreen::GetRunning(*systems);
        Click({400.0f, 150.0f}); // there is a mouse
    }

    void Click(CVec2 point)
    {
        runner.Move(point.x, point.y);
        runner.Step(2);
        runner.Click(point.x, point.y);
        runner.Step(5);
    }

    // The button stays down.
    void Drag(CVec2 from, CVec2 to)
    {
        runner.Press(from.x, from.y);
        runner.Step(2);
        MoveTo(to);
    }

    void MoveTo(CVec2 point)
    {
        runner.Move(point.x, point.y);
        runner.Step(3);
    }

    void Release(CVec2 point)
    {
        runner.Release(point.x, point.y);
        runner.Step(3);
    }

    void Key(int key)
    {
        runner.PressKey(key);
        runner.Step(4);
    }

    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(5);
    }

    void Open(const std::string& overlay, const IScreenData& data)
    {
        screen->OpenOverlay(overlay, &data);
        ASSERT_TRUE(runner.WaitForScreen(overlay)) << runner.GetError();
    }

    // Free of charge.
    CBaseTower& Place(const std::string& type, CVec2 point)
    {
        CBaseTower* const tower = systems->towerFactory->InstantiateTower(type + ".tower", 0).release();
        tower->SetXY(point);
        tower->SetChildTowersPosition(point);
        systems->towerManager->Add(tower);
        tower->ResetChildAircraft();
        return *tower;
    }

    void Select(const CBaseTower& tower)
    {
        Click(tower.GetXY());
        ASSERT_TRUE(runner.WaitForScreen("TowerUpgradeScreen")) << runner.GetError();
    }

    bool IsOpen(const std::string& name) { return systems->screenManager->FindChildByName(name) != nullptr; }
    double& Cash() { return systems->currentGame->Money; }
    const std::vector<CBaseTower*>& Towers() { return systems->towerManager->GetObjects(); }
    CRGBA ColourAt(CVec2 point)
    {
        return runner.TakePicture().At(static_cast<int>(point.x), static_cast<int>(point.y));
    }

    CSceneRunner runner{{512, 384}};
    CGameSystemPointers* systems = nullptr;
    CGameScreen* screen = nullptr;
};
