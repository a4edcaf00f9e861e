// The picture at the head of the README:
//
//     build/release/SceneViewer Showcase --size 800x600 --frames 1020 --save round.png
//
// It is kept as round.jpg.

#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

constexpr int c_showcaseRound = 33;
// The number of upgrades is how often a tower is upgraded once it is placed: four times for the
// bomb tower, not at all for the glue gunner.
constexpr struct
{
    const char* file;
    CVec2 place;
    int upgrades; // of the first path
} c_showcaseTowers[] = {{"GlueGunner.tower", {66, 134}, 0},       {"DiruRidaze.tower", {182, 186}, 2},
                        {"TackTower.tower", {130, 222}, 1},       {"BoomerangThrower.tower", {280, 232}, 2},
                        {"MonkeyBuccaneer.tower", {318, 134}, 1}, {"BombTower.tower", {256, 30}, 4},
                        {"MonkeyApprentice.tower", {392, 44}, 4}, {"NinjaMonkey.tower", {376, 226}, 4},
                        {"BananaFarm.tower", {192, 42}, 4}};

class CShowcaseScene : public CGameScreen
{
public:
    // The seed is fixed so that the same random numbers come up in each run.
    CShowcaseScene() : CGameScreen(GetSceneSystems()) { SetSeed(1); }

    void Init(const IScreenData*) override
    {
        m_gameSystems->profile->Rank = 24;
        // Tower types are single bits, so shifting left by one goes from one type to the next, up
        // to and including the last.
        for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_REZADI_DAD; type <<= 1)
            m_gameSystems->profile->UnlockTower(type);
        const SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
        CGameScreen::Init(&packet);
        for (const auto& [file, place, upgrades] : c_showcaseTowers)
        {
            // release() gives up the unique_ptr, and the plain pointer goes to the tower manager.
            // The upgrades are made through that manager too, so Add comes before them.
            CBaseTower* const tower = m_gameSystems->towerFactory->InstantiateTower(file, 0).release();
            tower->SetXY(place.x, place.y);
            m_gameSystems->towerManager->Add(tower);
            for (int level = 0; level < upgrades; ++level)
                m_gameSystems->towerManager->UpgradeTower(tower, UPGRADE_PATH_A, false);
        }
        // SetRound gets 32 for round 33. The start is requested last, when the towers stand and
        // have their upgrades.
        m_gameSystems->roundManager->SetRound(c_showcaseRound - 1);
        RequestStartRound();
    }

    void Process(const SGameTime& time) override
    {
        // Drops the popups waiting in the queue before the game screen can open one over the
        // picture.
        m_popUpQueue = {};
        CGameScreen::Process(time);
    }
};

const CSceneEntry s_showcase("Showcase", "The round that the README shows",
                             [] { return std::make_unique<CShowcaseScene>(); });

} // namespace
