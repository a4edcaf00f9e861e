/*
 * Checks the widgets around rewards: prize tiles, sliding plimbs, friend rows, pulsing cards and
 * the daily chest. Time is simulated through Run, and the chest also reads a server clock that the
 * test sets itself. Some widgets need an input and fonts, which are local to the test and lent to
 * the shared systems. Such widgets are deleted before those locals go out of scope, and the
 * pointers in the systems are cleared.
 */
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/TowerCards.h"
#include "Game/Objects/UI/Rewards/QuickPlayPlimbs.h"
#include "Game/Objects/UI/Rewards/RewardItems.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Objects/UI/Town/Chest.h"
#include "Tests/Game/Objects/UI/WidgetFixture.h"

using RewardWidgets = WidgetFixture;

TEST_F(RewardWidgets, ATileWaitsForItsTurnPopsToFullSizeAndPulsesBeyond)
{
    CSprite* const icon = new CSprite(Cell("lives_icon"), false, 0.0f, 0.0f);
    auto& tile = *AddNode<CWinRewardItem>(*root, systems, icon, nullptr, "1", "2", nullptr, 0, true, 1.0f, 1.5f);
    // Time that passes before Start must not count towards the tile's wait.
    Run(1.0f);
    tile.Start();
    Run(0.25f);
    EXPECT_EQ(icon->GetScale().x, 0.0f);
    // At 0.25 s the tile was still waiting. At 0.62 s it has its full size, and at 1.12 s it is at
    // the peak of a pulse of 1.5.
    Run(0.37f);
    EXPECT_NEAR(icon->GetScale().x, 1.0f, 0.05f);
    Run(0.5f);
    EXPECT_NEAR(icon->GetScale().x, 1.5f, 0.05f);
    EXPECT_EQ(icon->GetAlpha(), 1.0f); // transition 0 is no fade
}

TEST_F(RewardWidgets, ThreePlimbsSlideWithoutInterruptionAndPopWithinHalfASecond)
{
    CInput input;
    SCompoundSprite* const stage =
        systems.textureManager->LoadCompound("Assets/JSON/UILayout/", "congrats_rewards_plimbs.json", false);
    auto& plimbs = *AddNode<CQuickPlayPlimbs>(*root, &input, "", systems.transitions, stage, Cell("pops_icon"));
    const auto& compound = dynamic_cast<CCompoundSprite&>(**plimbs.GetChildren().begin());
    plimbs.SlideIn();
    Run(0.1f);
    // Comes 0.1 s into the slide and must be ignored, so the plimbs still arrive at 0. The same
    // call after the arrival does move them away.
    plimbs.SlideOut();
    Run(0.3f);
    EXPECT_EQ(compound.GetY(), 0.0f);
    plimbs.SlideOut();
    Run(0.3f);
    EXPECT_GT(compound.GetY(), 100.0f);

    EXPECT_FALSE(plimbs.AreTransitionsDone());
    // At most 50 frames of 0.01 s, which is the half second allowed. If Animate began anew each
    // time, the loop would run out with the transitions unfinished.
    for (int frame = 0; frame < 50 && !plimbs.AreTransitionsDone(); ++frame)
    {
        plimbs.Animate(); // again and again, which must not begin anew
        Run(0.01f);
    }
    EXPECT_TRUE(plimbs.AreTransitionsDone());
    Run(1.0f);
    for (const CSprite* const actor : compound.GetObjects())
        EXPECT_FALSE(actor->IsVisible());
    // Deleted here because it was given the address of the local input.
    delete &plimbs;
}

TEST_F(RewardWidgets, AFriendIsChosenInsideTheBoxAndShowsThePlaceholderWithoutAnAvatar)
{
    const auto node = [] { return new CBasePositionableObject; };
    CBasePositionableObject* const box = node();
    CBasePositionableObject* const placeholder = node();
    // The box is centred at 50 and 20 wide, so it spans 40 to 60.
    box->SetXY(50.0f, 0.0f);
    box->SetWH(20.0f, 20.0f);
    placeholder->SetVisible(false);
    auto& row = *AddNode<CFriendScrollerItem>(*root, node(), SPlayerInfo(), placeholder, nullptr, box, node(), node());
    row.Draw(true);
    EXPECT_TRUE(placeholder->IsVisible());
    // Both edges lie outside. 40 changes nothing, 41 selects, 60 leaves the selection as it is,
    // and 59 takes it back.
    for (const auto& [x, selected] : {std::pair(40.0f, false), {41.0f, true}, {60.0f, true}, {59.0f, false}})
    {
        row.ToggleIfHit(x, 0.0f);
        EXPECT_EQ(row.selected, selected) << x;
    }
}

TEST_F(RewardWidgets, ALevelUpIconBeatsAgainAndAgain)
{
    CBasePositionableObject* const page = new CBasePositionableObject;
    CBasePositionableObject* const icon = AddNode<CBasePositionableObject>(*page);
    AddNode<CTowerLevelUpScrollerItem>(*root, systems, systems.transitions, page, icon, false, icon)->StartSparkles();
    Run(0.2f);
    EXPECT_NEAR(icon->GetScale().x, 1.4f, 0.02f);
    Run(2.0f);
    EXPECT_EQ(icon->GetScale().x, 1.0f);
    // The first peak was at 0.2 s and the icon was at rest at 2.2 s. At 3.42 s it must be near a
    // peak again, so the beat repeats.
    Run(1.22f);
    EXPECT_NEAR(icon->GetScale().x, 1.4f, 0.05f);
}

TEST_F(RewardWidgets, NoOfferedTowerStaysSwollenWhenAnotherUsesUpThePulses)
{
    CInput input;
    CFontManager fonts(systems.textureManager, systems.fileIO);
    systems.input = &input;
    systems.fontManager = &fonts;
    std::vector<CTowerInfoItem*> cards;
    for (int i = 0; i < 3; ++i) // a little out of step, as after a swipe
    {
        cards.push_back(AddNode<CTowerInfoItem>(
            *root, new CSprite(Cell("lives_icon"), false, 0.0f, 0.0f), new CCompoundSprite(CVec2(), nullptr, nullptr),
            TOWER_DIRU_RIDAZE, nullptr, nullptr, new CBasePositionableObject, &systems, nullptr, systems.transitions));
        // Each card starts 0.1 s after the one before it. After the loop and a further 0.9 s the
        // first card is 1.2 s old and at its largest.
        Run(0.1f);
    }
    Run(0.9f);
    EXPECT_NEAR(cards.front()->GetScale().x, 1.2f, 0.03f);
    Run(6.0f);
    // Ten looks 0.2 s apart, so that a card caught in a slow pulse would not be missed.
    for (int look = 0; look < 10; ++look, Run(0.2f))
        for (const CTowerInfoItem* const card : cards)
            EXPECT_EQ(card->GetScale().x, 1.0f);
    root->DeleteChildren(); // their buttons listen to the input
    systems.input = nullptr;
    systems.fontManager = nullptr;
}

TEST_F(RewardWidgets, TheChestStaysShutThroughTheLongDayOfTheAutumnClockChange)
{
    constexpr int64_t c_halfPastMidnight = 1792881000; // 25 October 2026 in central Europe
    // The clock goes back an hour on this day, which therefore lasts 25 hours. From half past
    // midnight to the next midnight it is 24.5 hours, not 23.5.
    constexpr int64_t c_nextMidnight = c_halfPastMidnight + 24 * 3600 + 1800;
    // Sets the zone with its clock changes, so the result does not depend on the machine. It must
    // be in place before the chest works out a local day.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    CInput input;
    CFontManager fonts(systems.textureManager, systems.fileIO);
    systems.input = &input;
    systems.fontManager = &fonts;
    // The server clock counts milliseconds. Its old value is kept, because the clock is global and
    // is restored at the end.
    const int64_t clockBefore = std::exchange(g_GameTime.serverClock, c_halfPastMidnight * 1000);
    CChest& chest = *AddNode<CChest>(
        *root,
        systems.textureManager->LoadCompound("Assets/JSON/Tablet/UILayout/", "money_chest_compoundsprite.json", false),
        &systems, 1.0f, 0.0f);
    chest.OpenReward();
    // The first by a clock that was set back to the day before.
    for (const int64_t now : {c_halfPastMidnight - 3600, c_nextMidnight - 3600, c_nextMidnight - 1, c_nextMidnight})
    {
        g_GameTime.serverClock = now * 1000;
        Run(0.01f);
        EXPECT_EQ(chest.IsInputDisabled(), now < c_nextMidnight) << now;
    }
    // Nine days back is too far for the stored time to hold, so the chest is shut for that day. On
    // the next day, eight days back, it must open again.
    for (const int daysBefore : {9, 8}) // the clock had run ahead: then only the day of its correction is lost
    {
        g_GameTime.serverClock = (c_halfPastMidnight - daysBefore * 24 * 3600) * 1000;
        Run(0.01f);
        EXPECT_EQ(chest.IsInputDisabled(), daysBefore == 9);
    }
    // The chest uses the local input and fonts, so it must go before they do.
    root->DeleteChildren();
    systems.input = nullptr;
    systems.fontManager = nullptr;
    g_GameTime.serverClock = clockBefore;
    unsetenv("TZ");
}
