/*
 * Fixture for tests that run the whole program and act in its town. A test calls StartInTown, or
 * StartProgram first when it wants to change the profile before entering; only then are systems
 * and the helpers usable. Tap and Press act on buildings and buttons, Wait and WaitUntilGone on
 * screens.
 */
#pragma once

#include "Framework/BaseApplication/ScreenManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"
#include "Platform/window.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

// The real program in its town, in summer.
class InTown : public testing::Test
{
protected:
    static constexpr const char* c_temple = "temple_building_compoundsprite";
    static constexpr const char* c_mill = "settings_building_compound";

    // The season setting outlives a test, so TearDown hands the choice back with nullopt.
    void SetUp() override { SetChristmasSeason(false); }
    void TearDown() override { SetChristmasSeason(std::nullopt); }

    // Ends the program first, if it runs.
    void StartProgram()
    {
        // Assignment alone would build the second runner while the first still lives. The systems
        // pointer is fetched again below, since the old one ended with its program.
        runner.reset();
        runner = std::make_unique<CSceneRunner>(CSceneRunner::SOptions{512, 384});
        ASSERT_TRUE(runner->OpenGame()) << runner->GetError();
        systems = static_cast<CPlimbWarsGame&>(runner->GetApp()).GetGameSystems();
    }

    void StartInTown()
    {
        StartProgram();
        ASSERT_TRUE(runner->EnterTown()) << runner->GetError();
    }

    // Gives null when there is no such screen, which tests use to check that it has closed. Town
    // needs its screen to exist.
    CBaseScreen* Find(const std::string& name) { return systems->screenManager->FindScreenByName(name); }
    CMainMenuScreen_Tablet& Town() { return static_cast<CMainMenuScreen_Tablet&>(*Find("MainMenuScreen")); }
    CPlayerProfileV1& Player() { return *systems->profile; }
    bool HasSavedGame() { return CGameProfile::HasSavedGame(*systems, eGameType::Standard); }

    void Wait(const std::string& screen) { ASSERT_TRUE(runner->WaitForScreen(screen)) << runner->GetError(); }
    void WaitUntilGone(const std::string& screen)
    {
        ASSERT_TRUE(runner->WaitForScreenToClose(screen)) << runner->GetError();
    }

    void Tap(const std::string& building)
    {
        const CVec2 centre = Town().GetBuildings().at(building).centre;
        runner->Click(centre.x, centre.y);
        runner->Step(4);
    }

    // Stops at the first button that can't be pressed, but the test itself goes on, as the
    // assertion leaves only this function.
    void Press(std::initializer_list<const char*> buttons)
    {
        for (const char* const button : buttons)
            ASSERT_TRUE(runner->PressButton(button)) << runner->GetError();
    }

    std::unique_ptr<CSceneRunner> runner;
    CGameSystemPointers* systems = nullptr;
};
