// The bosses, beaten by lists. These are long: Tools/balance runs them.

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/IO/Input.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/UI/Hud/BossAbilitiesContainer.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Events/EventPopups.h"
#include "Tests/Support/EventsTest.h"
#include "Tests/Support/ScriptedPlayer.h"

#include <iostream>

namespace
{

// What it takes to beat the boss at one level. Fields left out of a row keep their defaults, so
// such a boss is fought without the panel, the lab or the towers' own abilities.
struct SBossPlan
{
    std::vector<SShoppingList> lists; // one of them wins
    bool weakensBoss = false;         // with the panel's ability
    uint32_t labLevel = 0;            // of every item
    bool usesAbilities = false;
};

const SShoppingList c_againstBosses = {"P13 N22 R22 P23 L23", ""};
const SShoppingList c_againstStrongBosses = {"P24 G22 N22 R22 P23 L23 G23", ""};
// The row for a level is at level - 1, so the order matters. The test takes its number of levels
// and of tracks from the length of this array: a row added here adds one of each.
const SBossPlan c_bossPlans[] = {
    {{c_againstBosses}},
    {{c_againstBosses}},
    {{c_againstBosses}, true},
    {{c_againstStrongBosses}, true},
    {{c_againstStrongBosses}, true, 8, true},
    // The second is for the giants that one of them brings along.
    {{{"P24 R22 N22 P23 P23 F21", ""}, {"P24 F21 P23 N22 R32", ""}}, true, 8, true},
};

// The panel of abilities against the boss, without the HUD that shows it.
class CPanelInHand : public IButtonDelegate
{
public:
    // The input and the fonts live on the stack and are lent to the systems only while the panel
    // is built. Both pointers go back to null before the two objects die, so nothing finds a dead
    // one through them.
    explicit CPanelInHand(CGameSystemPointers& systems)
    {
        CInput input;
        CFontManager fonts(systems.textureManager, systems.fileIO);
        systems.input = &input;
        systems.fontManager = &fonts;
        m_panel = std::make_unique<CBossAbilitiesContainer>(&systems, this, *systems.gameScreen->GetDummyTower(),
                                                            CVec2(), CVec2());
        systems.input = nullptr;
        systems.fontManager = nullptr;
    }

    // Skips the input and tells the button's delegates directly. "Weaken" looks up
    // "AbilitiesWeaken"; a name that no button was added under makes at() throw.
    void Use(const std::string& ability)
    {
        SButtonCB click;
        m_buttons.at("Abilities" + ability)->NotifyDelegates(click);
    }

private:
    void AddButton(CBaseButton* button) override { m_buttons[button->GetName()] = button; }
    void ButtonPressed(CBaseButton*, SButtonCB&) override {}

    std::map<std::string, CBaseButton*> m_buttons;
    std::unique_ptr<CBossAbilitiesContainer> m_panel;
};

// By the day of the calendar on which a visit is on.
class BossBalance : public CEventCalendarTest, public testing::WithParamInterface<int>
{
protected:
    BossBalance()
    {
        profile.BypassRanks = true;
        const uint64_t now = c_firstNoon;
        profile.Bosses.EventID = AnnounceCalendar({GetParam(), now}, now)["pwar_boss"];
    }

    // On the track that the visit gives that attack.
    bool IsWon(int32_t level, int32_t trackOfAttack)
    {
        const SBossPlan& plan = c_bossPlans[level - 1];
        if (plan.labLevel > 0)
            StockLab(systems, plan.labLevel);
        // Stops at the first list that wins, so a later list is played only after the ones before
        // it have lost.
        return std::ranges::any_of(plan.lists, [&](const SShoppingList& list)
                                   { return IsWonBy(list, plan, level, trackOfAttack); });
    }

private:
    SGameScreenPacket MakeAttack(int32_t level, int32_t trackOfAttack)
    {
        // Levels count from 1 and the index from 0. It has to be set before the manager updates
        // and the pop-up builds its packet.
        profile.Bosses.BossIndex = level - 1;
        systems.bossManager->Update();
        SGameScreenPacket attack = CBossFightPopUp(&systems).BuildGamePacket();
        attack.mapName = systems.bossManager->GetMapNameForAttackIndex(trackOfAttack);
        // The mode files depend on the map, so they are chosen again once the map has been
        // replaced.
        attack.modeFiles = ModeFileList::ForBossFight(attack.difficulty, attack.mapName);
        return attack;
    }

    bool IsWonBy(const SShoppingList& list, const SBossPlan& plan, int32_t level, int32_t trackOfAttack)
    {
        constexpr int c_stepsBetweenLooks = 15;
        // Listens before the game starts, so that no win can slip by.
        const CEventCounter<CWonGameEvent> wins(game);
        CGameScreen& screen = game.Play(MakeAttack(level, trackOfAttack));
        // The panel takes the dummy tower of the game screen, so it is built after Play.
        CPanelInHand panel(systems);
        CScriptedPlayer player(systems, list);
        player.Shop();
        screen.RequestStartRound();
        float way = 0.0f; // that the boss came, as a share
        while (wins.count == 0 && !screen.m_gameLost)
        {
            game.Step(c_stepsBetweenLooks);
            player.Shop();
            const CPlimb* const boss = screen.GetBoss();
            if (!boss)
                continue;
            // Kept from the last look at which the boss was there, so the report still has it once
            // the boss is gone. A share of 0.429 is printed as 42 %.
            way = boss->distance / boss->path->GetLength();
            // A boss that has not been hurt yet is left alone; after the first damage the ability
            // is tried at every look.
            if (plan.weakensBoss && boss->health < boss->info->initialHealth)
                panel.Use("Weaken");
            if (plan.usesAbilities)
                player.UseAbilities();
        }
        std::cout << systems.bossManager->GetBossName() << ", level " << level << ", " << systems.currentGame->Level
                  << (wins.count > 0 ? ": won" : ": lost") << " after " << int(100.0f * way) << " % of the way\n";
        return wins.count > 0;
    }
};

} // namespace

// The prefix makes GoogleTest skip this unless disabled tests are asked for. With six plans each
// visit plays twelve fights or more, since a lost list leads to the next one; level 3 on its own
// track comes up in both loops.
TEST_P(BossBalance, DISABLED_IsWonAtEachLevelAndTheThirdOnEachTrack)
{
    constexpr int32_t c_levelForAllTracks = 3;
    const int32_t count = std::ssize(c_bossPlans);
    for (int32_t index = 0; index < count; ++index)
        EXPECT_TRUE(IsWon(c_levelForAllTracks, index)) << "on the track of level " << index + 1;
    for (int32_t level = 1; level <= count; ++level) // the last, for the lab keeps what it has
        EXPECT_TRUE(IsWon(level, level - 1)) << "at level " << level;
}

// Four days, a week apart, each of which runs the whole test with a fixture of its own.
INSTANTIATE_TEST_SUITE_P(Visits, BossBalance, testing::Values(6, 13, 20, 27));
