/*
 * Runs screens whose behaviour comes from a Lua script that the test writes to a file. The scripts
 * record what happens in Lua globals, and the tests read these back through the game's Lua state.
 * Covered are the order of the script's callbacks, two scripted screens at once, and handing over
 * to the screen below. Opening the runner changes the working folder, so it is set back before the
 * script is written.
 */
#include "Game/Screens/Generic/ScriptedScreen.h"

#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <filesystem>

#include <lua.hpp>

TEST(ScriptedScreen, CallsItsScriptFromItsOpeningToItsEnd)
{
    const std::filesystem::path folder = std::filesystem::current_path();
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open(std::make_unique<CBaseScreen>("Parent"))) << runner.GetError();
    std::filesystem::current_path(folder); // loose files are found in the working folder
    // Press tells the screen to close and then raises an error, which must not keep on_cleanup
    // from being called. The unknown sound returns -1, so the first entry reads "init-1".
    WriteTestFile("Assets/Scripts/screen.lua", R"(
        diary = ''
        local function note(text) diary = diary .. text .. ' ' end
        local function press()
            note('press')
            screen.kill()
            error('after it was told to close')
        end
        return {
            on_init = function()
                ui.make_quad_button('button', {0, 0}, {60, 40}, press)
                note('init' .. sfx.play('NO SUCH SOUND'))
            end,
            on_update = function(seconds) frame = seconds end,
            on_back_button = function() note('back') end,
            on_cleanup = function() note('cleanup') end
        })");
    CPlimbWarsGame& game = static_cast<CPlimbWarsGame&>(runner.GetApp());
    lua_State* const state = game.scriptingSystem->GetState();
    const auto diary = [&]
    {
        lua_getglobal(state, "diary");
        // The text is copied before the pop, because Lua may free its string once it is off the
        // stack.
        const std::string text = lua_tostring(state, -1);
        lua_pop(state, 1);
        return text;
    };

    ScriptedScreenData data;
    data.scriptPath = "Assets/Scripts/screen.lua";
    const auto* const screen =
        runner.GetScene()->AddChild(std::make_unique<ScriptedScreen>(game.GetGameSystems()), &data, 0, -1.0f);
    while (screen->GetState() == CBaseScreen::STATE_LOADING)
        runner.Step();
    runner.PressKey(KEY_ESCAPE); // nothing reacts while it opens
    runner.Step(60);
    // The first Escape came while the screen was opening and has left no entry.
    EXPECT_EQ(diary(), "init-1 ");
    runner.PressKey(KEY_ESCAPE);
    runner.Step(3);
    runner.Click(256, 192);
    runner.Step(60);
    EXPECT_EQ(diary(), "init-1 back press cleanup ");
    EXPECT_TRUE(runner.GetScene()->GetChildren().empty());
    EXPECT_FALSE(game.scriptingSystem->GetActiveScene().root);
    lua_getglobal(state, "frame");
    // on_update is given seconds, here the length of one frame.
    EXPECT_NEAR(lua_tonumber(state, -1), 1.0 / 60.0, 1e-6);
    // Takes the number read above off the stack again.
    lua_settop(state, 0);
}

TEST(ScriptedScreen, WorksOnInItsOwnSceneWhenOneAboveItCloses)
{
    const std::filesystem::path folder = std::filesystem::current_path();
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open(std::make_unique<CBaseScreen>("Parent"))) << runner.GetError();
    std::filesystem::current_path(folder);
    // The file runs once for each screen, so each keeps its own number in me while made is shared.
    // Making and destroying a node in every frame shows that the screen still has a scene to work
    // in.
    WriteTestFile("Assets/Scripts/counter.lua", R"(
        screens = (screens or 0) + 1
        local me = screens
        made = {0, 0}
        return {on_update = function()
            ui.destroy(ui.make_empty({0, 0}))
            made[me] = made[me] + 1
        end})");
    CPlimbWarsGame& game = static_cast<CPlimbWarsGame&>(runner.GetApp());
    ScriptedScreenData data;
    data.scriptPath = "Assets/Scripts/counter.lua";
    const auto open = [&](float depth)
    { return runner.GetScene()->AddChild(std::make_unique<ScriptedScreen>(game.GetGameSystems()), &data, 0, depth); };
    open(-1.0f);
    ScriptedScreen* const upper = open(-2.0f);
    // The popup is closed only once it is fully open.
    while (upper->GetPopupState() != CPopupScreenBase::POPUP_OPEN)
        runner.Step();
    upper->ClosePopup();
    runner.Step(60);
    ASSERT_EQ(runner.GetScene()->GetChildren().size(), 1u);

    lua_State* const state = game.scriptingSystem->GetState();
    // Notes both counts. Ten frames later the lower screen must have counted exactly 10 more and
    // the upper none, though it did run before it closed.
    luaL_dostring(state, "lower, upper = made[1], made[2]");
    runner.Step(10);
    EXPECT_EQ(luaL_dostring(state, "assert(made[1] == lower + 10 and upper > 0 and made[2] == upper)"), LUA_OK);
}

TEST(ScriptedScreen, HandsOverToTheTrackSelectionsPopupOfTheCollectibleEvent)
{
    // The screen below, which only counts how often it is asked for the popup.
    struct STrackSelection : CBaseScreen, ICollectibleEventHost
    {
        STrackSelection() : CBaseScreen("TrackSelectionScreen") {}
        void ShowCollectibleEventPopup() override { ++shown; }
        int shown = 0;
    };
    const std::filesystem::path folder = std::filesystem::current_path();
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open(std::make_unique<STrackSelection>())) << runner.GetError();
    std::filesystem::current_path(folder);
    WriteTestFile("Assets/Scripts/help.lua", "return {on_back_button = special_events.show_collectible_popup}");
    // The event runs from 0 to a time far ahead, so it is active whenever the test is run.
    CSpecialEvents::GetInstance()->LoadSpecialEventList(JsonValue::parse(R"([
        {"type": "pwar_collectible", "id": "acorns", "start": 0, "end": 9999999999999, "rewards": [],
         "metadata": {"value": {"rewarddata": {"reward_levels": [], "rewards": []}, "mapsOnDayIndex": []}}}])"));

    ScriptedScreenData data;
    data.scriptPath = "Assets/Scripts/help.lua";
    CGameSystemPointers* const systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    auto* const screen = runner.GetScene()->AddChild(std::make_unique<ScriptedScreen>(systems), &data, 0, -1.0f);
    while (screen->GetState() == CBaseScreen::STATE_LOADING)
        runner.Step();
    runner.Step(60);
    screen->BackButtonPressed();
    // Leaves time for the scripted screen to close and the request to arrive, which must happen
    // exactly once.
    runner.Step(90);
    EXPECT_EQ(static_cast<STrackSelection*>(runner.GetScene())->shown, 1);
}
