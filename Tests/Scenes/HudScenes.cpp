/*
 * Sets up games in which the bar and the towers show states that are rare or slow to reach in
 * play. Init first gives the profile its rank and towers, then starts the game, and last calls the
 * scene's arranging function, which needs the running game's managers. After that the game runs
 * normally, except that its popups are thrown away.
 */
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

// The game of a player of some standing.
class CHudScene : public CGameScreen
{
public:
    CHudScene(SGameScreenPacket packet, void (*arrange)(CGameSystemPointers&))
        : CGameScreen(GetSceneSystems()), m_start(std::move(packet)), m_arrange(arrange)
    {
        SetSeed(1);
    }

    void Init(const IScreenData*) override
    {
        CPlayerProfileV1& profile = *m_playerProfile;
        // Starts from defaults, so that nothing kept from an earlier scene shows. The ranks must
        // be initialised before the next lines ask for their thresholds.
        profile.ResetToDefaults();
        profile.TipsSeen = TIP_ALL;
        profile.InitialiseRanks(m_gameSystems->fileIO);
        // Halfway between two thresholds, so that the bar for experience is partly filled:
        // thresholds of 1000 and 1400 would give 1200.
        profile.AddXP((profile.GetRankXPThreshold(11) + profile.GetRankXPThreshold(12)) * 0.5f);
        for (const uint64_t type :
             {TOWER_DIRU_RIDAZE, TOWER_TACK_TOWER, TOWER_BOMB_TOWER, TOWER_SNIPER_MONKEY, TOWER_ROAD_SPIKES})
            profile.UnlockTower(type);
        CGameScreen::Init(&m_start);
        m_gameRules->disableHints = true;
        // The sandbox passes null, as it needs nothing placed.
        if (m_arrange)
            m_arrange(*m_gameSystems);
    }

    void Process(const SGameTime& time) override
    {
        // Cleared before every step, so a popup queued by Init or by the previous step is gone
        // before the game can show it.
        m_popUpQueue = {};
        CGameScreen::Process(time);
    }

private:
    SGameScreenPacket m_start;
    void (*m_arrange)(CGameSystemPointers&);
};

void PlaceUpgraded(CGameSystemPointers& systems, const std::string& type, CVec2 place, int levels)
{
    // The factory's owning pointer is released here, and the tower is handed to the manager by Add
    // below. The raw pointer is kept only to place and upgrade it.
    CBaseTower* const tower = systems.towerFactory->InstantiateTower(type + ".tower", 0).release();
    tower->SetXY(place);
    tower->SetChildTowersPosition(place);
    systems.towerManager->Add(tower);
    tower->ResetChildAircraft();
    // All steps go along path B; 0 levels leaves the tower as it was built.
    for (int level = 0; level < levels; ++level)
        systems.towerManager->UpgradeTower(tower, UPGRADE_PATH_B, false);
}

void ArrangeEveryState(CGameSystemPointers& systems)
{
    PlaceUpgraded(systems, "DiruRidaze", {110.0f, 134.0f}, 4);
    PlaceUpgraded(systems, "DiruRidaze", {150.0f, 205.0f}, 4);
    PlaceUpgraded(systems, "TackTower", {290.0f, 190.0f}, 4);
    // Replaces the whole set of locked towers, so only the sniper is forbidden, although the
    // profile has unlocked it.
    systems.gameRules->lockedTowers = TOWER_SNIPER_MONKEY;
    systems.profile->AddTowerToInventory(TOWER_ROAD_SPIKES, 3);
    CGameProfile& game = *systems.currentGame;
    game.Money = 450.0;
    game.AddInventoryTower(TOWER_ROAD_SPIKES);
    // The cast assigns only the SEventCycle part of the object. Its preferredTowers are untouched
    // by this and get their value on the next line.
    static_cast<SEventCycle&>(game.m_preferredMonkeyInfo) = {"guest", 0, "monkey_lane", 1};
    game.m_preferredMonkeyInfo.preferredTowers = {{"TackTower", 2}};
}

void ArrangeTowersThatAim(CGameSystemPointers& systems)
{
    PlaceUpgraded(systems, "MortarTower", {105.0f, 222.0f}, 0);
    PlaceUpgraded(systems, "MonkeyEngineer", {150.0f, 215.0f}, 4);
    PlaceUpgraded(systems, "HeliPilot", {290.0f, 215.0f}, 3);
    systems.currentGame->Money = 5000.0;
    // The call toggles, so it may run only if the mouse scheme is not yet on; otherwise it would
    // switch it off.
    if (systems.profile->GetControlScheme() != CONTROL_SCHEME_MOUSE)
        systems.profile->ToggleControlScheme();
}

std::unique_ptr<CBaseScreen> MakeSandboxScene()
{
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.mode = eGameMode::Sandbox;
    packet.modeFiles.push_back("Modes/Sandbox.mode");
    return std::make_unique<CHudScene>(packet, nullptr);
}

const CSceneEntry
    s_hud("Hud", "Towers that are for sale, too dear, forbidden, locked and free; two abilities",
          [] { return std::make_unique<CHudScene>(CHeadlessGame::MakePacket("monkey_lane"), ArrangeEveryState); });
const CSceneEntry s_aimingHud("AimingHud", "Three towers that ask the player for a place or a target",
                              [] {
                                  return std::make_unique<CHudScene>(CHeadlessGame::MakePacket("monkey_lane"),
                                                                     ArrangeTowersThatAim);
                              });
const CSceneEntry s_sandboxHud("SandboxHud", "The bar that sends Plimbs", MakeSandboxScene);

} // namespace
