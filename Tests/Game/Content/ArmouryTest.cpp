// Plays the game's own Plimbs, rounds and towers.

#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

namespace
{

constexpr CVec2 c_insideTheBend = {250.0f, 160.0f};
constexpr int c_trackHasFilled = 14 * 60; // steps
constexpr int c_longestRound = 120 * 60;

SHeadlessOptions HairpinTrack()
{
    SHeadlessOptions options;
    options.routes = {{{100.0f, 125.0f}, {285.0f, 125.0f}, {285.0f, 195.0f}, {100.0f, 195.0f}}};
    return options;
}

struct SRoundOutcome
{
    float escaped = 0.0f;  // RBE
    size_t timeOnPath = 0; // in steps, of all Plimbs together
};

void FireAbilities(CBaseTower& tower)
{
    for (const std::unique_ptr<CWeaponSlot>& slot : tower.WeaponSlots)
    {
        CWeapon* const weapon = slot->GetWeapon();
        if (weapon && weapon->ManuallyFired && weapon->State == WEAPON_STATE_READY && weapon->Target)
            weapon->TryFire(weapon->Target.Get());
    }
}

// One tower against one round, with its abilities used once the track has filled. Its other path is at
// level 1, so that the Sap Dauber pops something.
SRoundOutcome PlayAlone(const std::string& type, uint32_t path, int level, int round)
{
    CHeadlessGame game(HairpinTrack());
    CBaseTower& tower = game.Place(type, c_insideTheBend);
    game.systems.towerManager->UpgradeTower(&tower, 1 - path, false);
    for (int i = 0; i < level; ++i)
        game.systems.towerManager->UpgradeTower(&tower, path, false);

    SRoundOutcome outcome;
    const CEventCounter<CPlimbEscapedEvent> escapes(game,
                                                    [&](const CPlimbEscapedEvent& event)
                                                    {
                                                        const SPlimbInfo& info = *event.plimb->info;
                                                        outcome.escaped +=
                                                            info.rbe - info.initialHealth + event.plimb->health;
                                                    });
    game.StartRound(round);
    int step = 0;
    const int steps = game.StepUntil(
        [&]
        {
            if (++step > c_trackHasFilled)
                FireAbilities(tower);
            outcome.timeOnPath += game.CountPlimbs();
            return game.systems.roundManager->AreAllWavesSpawned() && game.CountPlimbs() == 0;
        },
        c_longestRound);
    EXPECT_GT(steps, 0) << "round " << round << " does not end";
    return outcome;
}

} // namespace

TEST(Armoury, APlimbIsWorthItsHealthAndItsChildren)
{
    CHeadlessGame game;
    for (uint32_t type = PLIMB_RED; type <= PLIMB_ZUVA; type <<= 1)
    {
        const SPlimbInfo* const info = game.systems.plimbFactory->GetInfoByType(type);
        ASSERT_NE(info, nullptr) << type;
        float worth = info->initialHealth;
        for (const std::string& child : info->childPlimbs)
            worth += game.systems.plimbFactory->GetInfo(child)->rbe;
        EXPECT_EQ(worth, info->rbe) << type;
    }
}

class ArmouryTower : public testing::TestWithParam<const char*>
{
};

// It lets less through, or holds up what it cannot pop, in a crowd, among Shy Plimbs or against giants.
TEST_P(ArmouryTower, NoUpgradeIsADud)
{
    constexpr int c_crowd = 30, c_shy = 28, c_giants = 63;
    for (uint32_t path : {0u, 1u})
    {
        for (int level = 1; level <= 4; ++level)
        {
            const auto helpsIn = [&](int round)
            {
                const SRoundOutcome before = PlayAlone(GetParam(), path, level - 1, round);
                const SRoundOutcome after = PlayAlone(GetParam(), path, level, round);
                return after.escaped < before.escaped ||
                       (after.escaped == before.escaped && after.timeOnPath > before.timeOnPath);
            };
            EXPECT_TRUE(helpsIn(c_crowd) || helpsIn(c_giants) || helpsIn(c_shy)) << char('A' + path) << level;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(FirstRanks, ArmouryTower,
                         testing::Values("DiruRidaze", "TackTower", "BombTower", "SniperMonkey", "GlueGunner"),
                         [](const auto& named) { return std::string(named.param); });
