/*
 * Plays a heavy battle that needs no input, registered as the scene Battle. Init lets the game
 * screen set itself up first, since the systems it then uses for the towers and the round come
 * from there, and starts the round last, when the towers stand. The seed is fixed and the places
 * come from a counter, so the battle is set up alike at each start.
 */
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

// The last round of the hardest game at fast forward, against towers of every kind at their highest levels.
class CBattleScene : public CGameScreen
{
public:
    CBattleScene() : CGameScreen(GetSceneSystems()) { SetSeed(1); }

    void Init(const IScreenData*) override
    {
        constexpr int c_round = 85;
        const SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane", eGameDifficulty::Dorovedidi);
        CGameScreen::Init(&packet);
        // Enough that Plimbs which get through don't end the battle early.
        m_gameSystems->currentGame->Health = 99'999;
        BuildTowers();
        // SetRound counts from zero, so 84 stands for round 85.
        m_gameSystems->roundManager->SetRound(c_round - 1);
        RequestStartRound();
        SetFastForward(true, false);
    }

    void Process(const SGameTime& time) override
    {
        // Drops what was queued since the last step before the game screen runs, so that no pop-up
        // halts the battle.
        m_popUpQueue = {};
        CGameScreen::Process(time);
    }

private:
    void BuildTowers()
    {
        constexpr size_t c_towers = 40;
        constexpr const char* c_kinds[] = {
            "DiruRidaze",       "TackTower",      "BombTower",   "SniperMonkey",     "GlueGunner",    "NinjaMonkey",
            "BoomerangThrower", "IceTower",       "MortarTower", "MonkeyApprentice", "MonkeyVillage", "ZevivuZev",
            "SpikeFactory",     "MonkeyEngineer", "SuperMonkey", "DartlingGun",      "HeliPilot"};
        // 40 towers over 17 kinds: the first six kinds come three times, the others twice. As 17
        // is odd, a kind changes between even and odd numbers from one turn to the next:
        // DiruRidaze gets 0, 17 and 34 and so leads with path A, B and A.
        for (size_t number = 0; number < c_towers; ++number)
        {
            const std::string kind = c_kinds[number % std::size(c_kinds)];
            // The shrine at the end of the Firefly Keeper's first path would swallow its neighbours.
            const bool leadsWithA = number % 2 == 0 && kind != "SuperMonkey";
            CBaseTower* const tower = PlaceAnywhere(kind);
            for (const UPGRADE_PATH path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
                for (int level = 0; level < ((path == UPGRADE_PATH_A) == leadsWithA ? 4 : 2); ++level)
                    m_gameSystems->towerManager->UpgradeTower(tower, path, false);
        }
    }

    // Where there is room; the last few stand where there is none.
    CBaseTower* PlaceAnywhere(const std::string& kind)
    {
        // The bare pointer is handed to the tower manager below, once the tower has its place.
        CBaseTower* const tower = m_gameSystems->towerFactory->InstantiateTower(kind + ".tower", 0).release();
        for (int tries = 0; tries < 2000; ++tries)
        {
            ++m_spot;
            // Scatters the spots over x from 15 to 429 and y from 35 to 305; the first is (104,
            // 88). The pairs repeat after 415 * 271 = 112465 steps, more than the 40 * 2000 tries
            // there can be, so no spot is tried twice.
            tower->SetXY(static_cast<float>(15 + m_spot * 89 % 415), static_cast<float>(35 + m_spot * 53 % 271));
            if (m_gameSystems->currentMap->CanPlaceTower(tower))
                break;
        }
        m_gameSystems->towerManager->Add(tower);
        return tower;
    }

    // Runs on from tower to tower, so that the next search doesn't begin with spots already taken.
    int m_spot = 0;
};

const CSceneEntry s_battle("Battle", "Round 85 at fast forward, against 40 towers with all their upgrades",
                           [] { return std::make_unique<CBattleScene>(); });

} // namespace
