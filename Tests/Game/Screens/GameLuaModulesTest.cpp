/*
 * Registers the game's Lua modules and runs scripts against a headless game, then compares the
 * profile that they saved. A failing script, including a failed assert inside it, comes back from
 * errorOf as text, and an empty string means that it ran to its end.
 */
#include "Game/Screens/GameLuaModules.h"

#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/HeadlessGame.h"

#include <gmock/gmock.h>

#include <lua.hpp>

TEST(GameLuaModules, AScriptSpendsWhatWasCollectedAndGrantsAReward)
{
    CHeadlessGame game;
    game.DefineTower("Pontoon", R"({"FE_Avatar": "lily_pad"})");
    const ScriptingSystem scripts(game.systems);
    lua_State* const state = scripts.GetState();
    RegisterGameLuaModules(state);
    const auto errorOf = [&](const char* script) -> std::string
    { return luaL_dostring(state, script) ? lua_tostring(state, -1) : ""; };
    // This has to run before the events object below exists, to show that scripts get an error
    // without one.
    EXPECT_THAT(errorOf("special_events.give_collectible_reward('acorns', 1)"),
                testing::HasSubstr("no special events"));

    CPWARSpecialEvents events;
    events.LoadSpecialEventList(JsonValue::parse(R"([
        {"type": "pwar_news", "id": "news", "start": 0, "end": 1, "rewards": [], "metadata": {}},
        {"type": "pwar_collectible", "id": "acorns", "start": 0, "end": 1, "rewards": [], "metadata": {"value": {
            "rewarddata": {"reward_levels": [5, 12], "rewards": [{"Tokens": 1}, {"Tokens": 4}]},
            "mapsOnDayIndex": []}}}])"));
    const CEventCounter<CollectibleRewardIndexUpdated> updates(game);
    // Scripts count rewards from 1 and the profile from 0, so the 3 that is set here is the
    // reward_idx of 2 below. Spending 12 of 100 leaves 88, and a refused spend takes nothing.
    // Reward 2 is the second entry, worth 4 tokens.
    EXPECT_EQ(errorOf(R"(
        assert(profile.try_spend_collectible_currency(0) and not profile.try_spend_collectible_currency(1))
        profile.give_collectible_currency(100)
        assert(not profile.try_spend_collectible_currency(-1) and profile.try_spend_collectible_currency(12))
        assert(profile.get_collectible_currency() == 88 and profile.get_collectible_reward_index() == 1)
        special_events.give_collectible_reward('acorns', 2)
        profile.set_collectible_reward_index(3)
        profile.save()
        assert(profile.get_zoderiverur_multiplier() == 1)
        assert(ui.get_agent_avatar_icon('Pontoon') == 'lily_pad' and ui.get_agent_avatar_icon('Nobody') == 'Nobody'))"),
              "");
    CPlayerProfileV1& profile = *game.systems.profile;
    // Loading the file again makes the checks below look at what the script's save wrote.
    ASSERT_TRUE(profile.Load(game.systems.fileIO));
    EXPECT_EQ(profile.Collectibles.currency, 88u);
    EXPECT_EQ(profile.Collectibles.reward_idx, 2u);
    EXPECT_EQ(profile.Tokens, 4u);
    EXPECT_EQ(updates.count, 1);

    // With two rewards, 0 and 3 lie just outside the valid 1 to 2. The news event does exist but
    // is not a collectible one.
    for (const auto& [script, error] :
         {std::pair("special_events.give_collectible_reward('acorns', 0)", "invalid reward index"),
          {"special_events.give_collectible_reward('acorns', 3)", "invalid reward index"},
          {"special_events.give_collectible_reward('news', 1)", "event doesn't exist"},
          {"special_events.show_collectible_popup()", "scene is not set"}})
        EXPECT_THAT(errorOf(script), testing::HasSubstr(error));
}
