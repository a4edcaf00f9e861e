/*
 * Builds a game on the screen, afresh or from the saved one, after clearing away the one before.
 * Init copies the packet and requests the assets, then takes one of the two ways. Both load the
 * map, build the rules, create and fill the game profile, make the HUD and set the round, in this
 * order, because later steps read what earlier ones made. RestoreGame turns to StartFreshGame when
 * there is nothing it can resume. Restarts behind a transition enter through StartLoading, and in
 * co-op the transition is held until the partner is ready.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SocialLeaderboard.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTypes.h"
#include "Game/Screens/Generic/Game/GameAssets.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

constexpr int32_t c_continueLives = 100;

// The counts of tower ids in co-op: the players' lie far apart, and far from those of the towers that both begin with.
constexpr uint32_t c_hostTowerIds = 0;
// Leaves the host 0x3FFFFFFF, about 1.07 billion, ids before his would meet the shared ones; the
// guest's begin about as far above.
constexpr uint32_t c_sharedTowerIds = 0x3FFFFFFF;
constexpr uint32_t c_guestTowerIds = 0x7FFFFFFF;

constexpr float c_partnerLoadingLimit = 60.0f; // seconds

constexpr float c_hudDepth = -1.0f;
constexpr float c_bordersDepth = -0.5f; // under the HUD's popups
constexpr float c_sideHudWidth = 67.0f; // for a sheet without that cell
constexpr CVec2 c_dummyTowerPosition = {-200.0f, 0.0f};

// In the middle of what the side bar leaves; on a wide layout a little to the right of the left edge.
float GetTrackLeft(CTextureManager& textures)
{
    // On a wide layout the result is a quarter of the width beyond the limit, rounded to a whole
    // pixel. For 1000 by 500 and a limit of 1.8 that is (2.0 - 1.8) * 500 * 0.25 + 0.5 = 25.5, cut
    // to 25.
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float width = static_cast<float>(screen.width);
    const float height = static_cast<float>(screen.height);
    if (width / height > c_wideLayoutAspect)
        return std::trunc((width / height - c_wideLayoutAspect) * height * 0.25f + 0.5f);
    // The cell is checked for first because its pointer is dereferenced at once.
    const float bar = textures.SpriteInfoExists("in_game_hud", "side_hud_bg_01")
                          ? std::trunc(textures.GetSpriteInfoPtr("in_game_hud", "side_hud_bg_01")->spriteWidth)
                          : c_sideHudWidth;
    // Example with a bar of 67: a screen 168 wider than the track gives (168 - 67) * 0.5 = 50.5,
    // so 51. A screen narrower than track and bar together gives a negative left edge.
    return std::ceil((width - CMap::c_size.x - bar) * 0.5f);
}

// The player's choices come from the packet; health, money, round and free towers come from the
// game setup, which BuildGameSetup must have filled before.
SGameProfileSetup DescribeGame(const SGameScreenPacket& packet, const SGameSetup& start)
{
    SGameProfileSetup setup;
    setup.Level = packet.mapName;
    setup.MissionId = packet.missionId;
    setup.MissionLocId = packet.missionLocId;
    setup.GameType = packet.gameType;
    setup.Mode = packet.mode;
    setup.Difficulty = packet.difficulty;
    // A packet without a tower list gives 0, so the profile cannot tell a missing list from an
    // empty one.
    setup.AllowedTowers = packet.allowedTowers.value_or(0);
    setup.ReverseEnabled = packet.reverse;
    setup.ClassicEnabled = packet.classic;
    setup.Mastery = packet.mastery;
    setup.MasteryLevel = packet.masteryLevel;
    setup.CollectibleEventID = packet.collectibleEventId;
    setup.CollectibleReward = packet.collectibleReward;
    setup.CollectibleStartDay = packet.collectibleStartDay;

    setup.PlimbHuntEventID = packet.plimbHuntEventId;
    setup.PlimbHuntType = packet.plimbHuntType;
    setup.PlimbHuntRound = packet.plimbHuntRound;
    setup.PlimbHuntIndex = packet.plimbHuntIndex;
    setup.PlimbHuntMMAward = packet.plimbHuntMMAward;
    // The range is kept as a pair: X is the smallest drop, Y the largest.
    setup.PlimbHuntMMRangeX = packet.plimbHuntMinDrop;
    setup.PlimbHuntMMRangeY = packet.plimbHuntMaxDrop;
    setup.PlimbHuntAgentAward = packet.plimbHuntAgentAward;
    setup.PlimbHuntRespawnTime = packet.plimbHuntRespawnTime;
    setup.plimbHuntRules = packet.rules;

    setup.startingHealth = start.health;
    setup.startingMoney = start.money;
    setup.startingRound = start.startRound;
    for (const SSetupInventoryEntry& entry : start.inventory)
        setup.freeTowers.emplace_back(entry.type, entry.amount);
    return setup;
}

} // namespace

void CGameScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    m_gameSystems->gameScreen = this;
    m_gameSystems->socialLeaderboard->ResetGameScores();
    m_gameSystems->socialLeaderboard->active = false;
    // Data of another type, or none, leaves m_packet as it was.
    if (const auto* const packet = dynamic_cast<const SGameScreenPacket*>(data))
        m_packet = *packet;
    NetworkEventsEnabled = m_packet.coop;
    m_savingDisabled = m_packet.coop;
    m_isBossGame = m_packet.gameType == eGameType::Boss;
    if (m_packet.newGame && m_packet.mode == eGameMode::Standard && !m_packet.collectibleEventId.empty())
        m_playerProfile->StartCollectibleMapTimer();
    m_gameSystems->manualWeaponManager->Subscribe();

    RequestAssets();
    if (m_packet.coop)
    {
        // The screen owns the copy, and slot 1 holds a plain pointer to it, so the slot is good
        // only as long as m_partnerWeaponFactory lives.
        m_partnerWeaponFactory = CWeaponFactory::Copy(*m_gameSystems->weaponFactories[0], m_gameSystems);
        m_gameSystems->weaponFactories[1] = m_partnerWeaponFactory.get();
    }
    PreparePlimbHunt();
    PrepareEffects();

    // An odyssey's saved game is never thrown away.
    const bool resume = !m_packet.newGame || m_packet.gameType == eGameType::Odyssey;
    // After a failure the screen is marked for removal, and the steps below would lack a map and a
    // game profile.
    if (!(resume ? RestoreGame() : StartFreshGame()))
        return;
    m_restartAllowed = m_packet.gameType != eGameType::Odyssey && m_packet.gameType != eGameType::Plimbvasion;

    CreateCoopHalfShade();
    // Subscribed here and not in the two start methods, which run again with each restart.
    GameEventObservers::SubscribeAll(eventManager);
    if (m_packet.coop)
        PartnerObservers::SubscribeAll(eventManager);
    if (m_packet.mode != eGameMode::Sandbox)
        m_gameSystems->dailyQuestManager->SubscribeInGame();
    SendFirstTips();
    ReportStart();
    m_gameProfile->m_countPlayTime = false; // until the transition has opened
    m_gameProfile->AnnounceMoney();
    if (m_packet.coop)
        m_popUpQueue.Push(CPopupEvent(POPUP_KIND_COOP_WELCOME));
    m_gameSystems->towerFactory->CheckForUnlocks(m_playerProfile->Rank);
    SavePlayerProfile();
}

void CGameScreen::RequestAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, m_packet.mapName);
    StartUsingGameAssets(*m_assetBag);
    if (m_isBossGame)
        RequestBossAssets();
}

void CGameScreen::SendFirstTips()
{
    eventManager->SendEvent(CTipPopupEvent(TIP_FIRST_GAME));
    if (HasAgents() && !IsSandbox())
        eventManager->SendEvent(CTipPopupEvent(TIP_AGENTS));
}

// The two ways to start

void CGameScreen::RestartGame()
{
    // The result can be dropped: when the track fails to load, AbandonGame has already told the
    // player and marked the screen for removal.
    if (m_restartAllowed)
        StartFreshGame();
}

void CGameScreen::ResumeGame()
{
    RestoreGame();
}

void CGameScreen::ContinueAfterGameOver()
{
    if (!RestoreGame())
        return;
    // Added after the restore, which brings back the saved lives: a game saved with 5 goes on with
    // 105 where lives are given. Added earlier, they would be lost with the old record.
    m_gameProfile->Health += GetContinueLives();
    m_gameProfile->AddMoney(c_continueCash);
    // The odyssey keeps its own count of lives, so it is given the new total and not the
    // difference.
    if (COdysseyManager* const odyssey = GetOdyssey())
        odyssey->livesLeft = m_gameProfile->Health;
    SaveBetweenRounds(); // it was paid for
}

int32_t CGameScreen::GetContinueLives() const
{
    // In an odyssey the lives are given at any difficulty. Elsewhere Dorovedidi gets 0, though
    // ContinueAfterGameOver still adds the cash.
    const bool given = m_packet.gameType == eGameType::Odyssey || m_packet.difficulty != eGameDifficulty::Dorovedidi;
    return given ? c_continueLives : 0;
}

// Both answer false when the track could not be loaded: the screen is closing then.
bool CGameScreen::StartFreshGame()
{
    LeavePaidEvents();
    ResetPlimbHunt();
    m_coopPartnerReady = false;
    m_partnerLoadingSeconds = 0.0f;
    m_partnerRoundComplete = -1;
    DeleteSavedGame();
    BeginStart();
    // Both players count from the same number while the map and the dummy tower are made, so what
    // both begin with can have equal ids. The counters part further down, before either player
    // places a tower.
    if (m_packet.coop)
        CBaseTower::SetUniqueIdCounter(c_sharedTowerIds);
    if (!LoadMap(false))
        return false;
    BuildGameRules();
    CreateGameProfile(false);
    SetUpGame(false);
    // Both sides' counts begin at the profile's health, which SetUpGame has just filled in.
    m_livesTold = {.guests = {{0.0, m_gameProfile->Health}}, .hosts = m_gameProfile->Health};
    JoinCycleEvent();
    if (m_packet.coop)
        CBaseTower::SetUniqueIdCounter(IsGuest() ? c_guestTowerIds : c_hostTowerIds);
    CreateHud(true);
    // Example: with a factor of 2 and 650 to start with, (2 - 1) * 650 = 650 more is handed over;
    // a factor of 1 adds nothing.
    m_gameProfile->AddMoney((c_cashFactor - 1.0) * m_gameProfile->Money); // the start's cash, too
    // Init sets this flag for co-op. The copy is taken after the extra cash, so that the partner's
    // figure includes it.
    if (m_savingDisabled) // the partner has as much, and may go before he tells of it
        m_gameProfile->m_partner.m_allyMoney = static_cast<float>(m_gameProfile->Money);

    CRoundManager& rounds = *m_gameSystems->roundManager;
    rounds.BuildRoundBonuses(true);
    // One less than the profile's round, and not below 0: round 1 gives 0, and so does 0. A
    // resumed game passes its round unchanged.
    rounds.SetRound(std::max(m_gameProfile->CurrentRound - 1, 0));
    // A fast track that starts at round 11 gets the bonuses of rounds 1 to 10, which are not
    // played.
    for (int32_t skipped = 1; m_packet.fastTrack && skipped < GetRound(); ++skipped)
        rounds.ApplyRoundBonuses(static_cast<uint32_t>(skipped));
    FinishStart();
    if (m_gameProfile->m_trackGroup == TRACK_GROUP_EXTREME && m_packet.gameType == eGameType::Standard)
        SaveBetweenRounds(); // to play there was paid for, so it can be left at once
    return true;
}

// The golden Plimb's flag is settled from the old record, so that has to happen before
// CreateGameProfile replaces it. While the flag is unset, the record is not touched at all.
bool CGameScreen::RestoreGame()
{
    if (!CanResumeGame())
        return StartFreshGame();
    // After a loss the golden Plimb comes again, unless the player is done with it.
    m_goldenPlimbDone = m_goldenPlimbDone && m_gameProfile->PlimbHuntEventID.empty();
    m_goldenPlimbTimer = c_goldenPlimbSeconds;
    m_playerProfile->TakeBackRound();
    BeginStart();
    if (!LoadMap(true))
        return false;
    BuildGameRules();
    if (!CreateGameProfile(true))
    {
        // The fresh start deletes the damaged save, clears the field again and loads the map a
        // second time, so nothing of the half-made restore is kept.
        ShowMessageBox(loc->GetText("LOC_SAVED_GAME_DAMAGED"), loc->GetText("LOC_GAME_PROBLEM_TITLE"));
        return StartFreshGame();
    }
    SetUpGame(true);
    // Has to follow SetUpGame, which has just copied the hunt from the packet into the profile.
    if (m_goldenPlimbDone) // the packet still names the hunt
        m_gameProfile->ClearPlimbHuntState();
    // Tells the HUD whether the first round is still ahead: with a start round of 1 and an offset
    // of 2, profile rounds 0 to 2 count as before it, and 3 does not.
    CreateHud(m_gameProfile->CurrentRound < m_gameSetup->startRound + m_gameRules->startRoundOffset);
    m_gameSystems->roundManager->BuildRoundBonuses(false);
    m_gameSystems->roundManager->SetRound(std::max(m_gameProfile->CurrentRound, 0));
    FinishStart();
    return true;
}

// Clears away the game before. Its rules and record stay until they are replaced, since its HUD still hears events.
void CGameScreen::BeginStart()
{
    for (const auto& child : m_children)
        child->MarkForRemoval();
    // The HUD is one of the children just marked, and this pointer does not own it, so it is
    // dropped before anything can use it again.
    m_hud = nullptr;
    // Popups about the last game go; other kinds stay in the queue.
    for (const ePopupKind kind : {POPUP_KIND_WON, POPUP_KIND_LOST, POPUP_KIND_HINT, POPUP_KIND_TIP})
        m_popUpQueue.Drop(kind);
    SetGameSpeed(1.0f);
    ClearField();
    ResetBoss();
    ParkFireworks();
    m_towerWatchCount = -1;
    m_roundOfCashFactor = -1;
    m_gameSystems->roundFactory->ClearCache(); // its rounds have the last game's rules worked in
    // A set seed makes the random numbers repeat from game to game; otherwise the wall clock
    // varies them.
    EngineSeed(m_seed.value_or(static_cast<uint32_t>(g_GameTime.wallClock)));
}

void CGameScreen::FinishStart()
{
    if (m_isBossGame)
        CreateBossSprites();
    StartTrackAudio();
    if (CanSaveGame())
        m_playerProfile->MarkRoundStart();
    // The end-of-game flags are cleared last, when the new game is fully set up, so a restart
    // after a loss does not begin as a lost game.
    m_paused = false;
    m_gameLost = false;
    m_gameCompleted = false;
    m_gameProfile->m_gameOver = false;
    if (m_map->GetEffects() & MAP_EFFECT_SNOWFALL)
        StartSnowfall();
}

// The track

bool CGameScreen::LoadMap(bool resuming)
{
    m_reverseTrack = m_packet.reverse;
    m_classicMode = m_packet.classic;
    m_map = std::make_unique<CMap>(m_gameSystems);
    CreateTrackBackground();
    // Load takes the offset as an argument, so the track's place on the screen has to be worked
    // out first.
    m_mapOffset = {GetTrackLeft(*textureManager), 0.0f};
    if (!m_map->Load(m_packet.mapName, resuming, m_mapOffset, m_reverseTrack, m_packet.gameType == eGameType::Standard))
    {
        AbandonGame();
        return false;
    }
    // Set only after a successful load, so the other systems are not handed a map that could not
    // be read.
    m_gameSystems->currentMap = m_map.get();
    return true;
}

void CGameScreen::AbandonGame()
{
    QZLog("Could not load the track \"%s\"", m_packet.mapName);
    ShowMessageBox(loc->GetText("LOC_TRACK_NOT_LOADED"), loc->GetText("LOC_GAME_PROBLEM_TITLE"));
    if (m_state == STATE_RUNNING) // at the first start, the transition that finds this screen gone does it
        HandOver(m_gameSystems, "MainMenuScreen");
    MarkForRemoval();
}

// A wide phone leaves a gap to the left of the track, which a mirror image of the side bar fills.
void CGameScreen::CreateTrackBackground()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float width = static_cast<float>(screen.width);
    if (screen.desktopLayout != PARADIGM_PHONE ||
        width / screen.contentScale < static_cast<float>(screen.tabletMinWidth))
        return;
    SSpriteInfo* const panel = textureManager->GetSpriteInfoPtr("in_game_hud", "side_hud_bg");
    // The panel is made only if the track leaves room beside the bar. For a screen of 1000, a
    // panel of 150 and an inset of 10, the 860 that remain must be more than the track's width.
    if (!panel || width - std::trunc(panel->spriteWidth - CMap::GetHudInset()) <= CMap::c_size.x)
        return;
    m_trackBackground = std::make_unique<CSprite>(panel, false, (width - CMap::c_size.x) * 0.5f,
                                                  (static_cast<float>(screen.height) - panel->spriteHeight) * 0.5f);
    m_trackBackground->SetAlignment(SA_LEFT, SA_TOP);
    // The negative scale does the mirroring; the sheet has no separate left panel.
    m_trackBackground->SetScaleX(-1.0f);
}

void CGameScreen::StartTrackAudio()
{
    C_GameMusicManager::GetInstance().PlayTrack(m_map->GetMusic());
    C_GameSFXManager::GetInstance().LoadSounds(C_GameSFXManager::TABLE_GAME);
    m_gameSystems->plimbManager->LoadSounds();
    m_gameSystems->towerManager->LoadSounds();
}

// What stands on it

void CGameScreen::SetUpGame(bool resuming)
{
    // Comes first because DescribeGame dereferences m_gameSetup.
    BuildGameSetup(resuming);
    SGameProfileSetup setup = DescribeGame(m_packet, *m_gameSetup);
    // Just the names of the buildings are passed on, not their levels.
    for (const auto& [building, level] : m_playerProfile->Items.Specialties)
        setup.names.push_back(building);
    m_gameProfile->SetUpGame(setup);
    m_gameProfile->FastTrackEnabled = m_packet.fastTrack;
    // Comes last because it reads the co-op role and the scrambler's used flag from the finished
    // profile.
    CreateDummyTower();
}

void CGameScreen::CreateDummyTower()
{
    m_dummyTower = m_gameSystems->towerFactory->InstantiateTower("GameDummy.tower", m_gameProfile->m_coopRole);
    // The packet gets a plain pointer while m_dummyTower keeps ownership. It is null when the
    // tower could not be made, and FindWeapon allows for that.
    m_packet.dummyTower = m_dummyTower.get();
    if (!m_dummyTower)
        return;
    m_dummyTower->SetXY(c_dummyTowerPosition);
    m_dummyTower->CanBeSold = false;
    m_dummyTower->CanSacrifice = false;

    // In co-op the items of both players are merged, so it is enough that one of them owns the
    // scrambler.
    const uint64_t items = m_playerProfile->SpecialItems | (m_packet.coop ? m_packet.partner.SpecialItems : 0);
    // At most one of the two weapons is enabled, and the crucible comes first. A resumed game that
    // has used its scrambler does not get it again.
    if (m_gameRules->waterToCrucible)
        EnableDummyWeapon(WEAPON_CRUCIBLE_BOOST);
    else if ((items & (1u << SPECIAL_ITEM_PLIMB_SCRAMBLER)) && !m_gameProfile->UsedPlimbScrambler)
        EnableDummyWeapon(WEAPON_PLIMB_SCRAMBLER);
}

// Returns the first weapon of the type. Slots without a weapon are passed over, and a null tower
// gives null.
CWeapon* CGameScreen::FindWeapon(const CBaseTower* tower, uint32_t type)
{
    if (!tower)
        return nullptr;
    for (const auto& slot : tower->WeaponSlots)
    {
        if (CWeapon* const weapon = slot->GetWeapon(); weapon && weapon->Type == type)
            return weapon;
    }
    return nullptr;
}

CWeapon* CGameScreen::EnableDummyWeapon(uint32_t type)
{
    CWeapon* const weapon = FindDummyWeapon(type);
    if (weapon)
    {
        // The slot is switched on before the refresh, which would otherwise still find it off. A
        // weapon that was found also proves that m_dummyTower is not null.
        m_dummyTower->FindWeaponSlot(weapon)->IsEnabled = true;
        m_dummyTower->RefreshWeaponEnables();
    }
    return weapon;
}

void CGameScreen::CreateHud(bool beforeFirstRound)
{
    // m_hud then stays null, as BeginStart left it, so code that uses the HUD has to check it.
    if (!input) // a game without a window
        return;
    SGameHudData hudData;
    hudData.gameScreen = this;
    hudData.packet = &m_packet;
    hudData.beforeFirstRound = beforeFirstRound;
    if (std::unique_ptr<CPlimbsBaseScreen> hud = GetScreen("GameHudScreen", m_gameSystems))
        m_hud = dynamic_cast<CGameHudScreen_Base*>(AddChild(std::move(hud), &hudData, 0, c_hudDepth));

    SInGameBordersData bordersData;
    bordersData.gameScreen = this;
    if (std::unique_ptr<CPlimbsBaseScreen> borders = GetScreen("InGameBorders", m_gameSystems))
        AddChild(std::move(borders), &bordersData, 0, c_bordersDepth);
}

// Behind a transition

void CGameScreen::StartLoading()
{
    if (!m_assetBag) // before Init: the sheets are decoded while the transition's cover closes
        m_assetBag = std::make_shared<CAssetBag>(*m_gameSystems, m_name);
    StartUsingGameAssets(*m_assetBag);
    RestartGame();
    // Comes after the restart, which resets m_coopPartnerReady.
    CObserver<CGameNetworkEvent<NET_LOADED>>::Subscribe(m_gameSystems->eventManager);
}

bool CGameScreen::IsLoadingDone()
{
    CTowerFactory& towers = *m_gameSystems->towerFactory;
    // Asked repeatedly while the transition waits, so it answers at once instead of blocking.
    if (towers.IsCachingWeapons())
        return false;
    // The exchange clears the flag as it reads it, so one request leads to one preload however
    // often this is asked.
    if (std::exchange(towers.needsRefresh, false))
    {
        towers.PreloadCacheList();
        if (m_gameProfile) // a restart, whose skins went onto the records before these
            ReapplySkins();
    }
    return true;
}

bool CGameScreen::IsReadyToFinish()
{
    // Sent at each call and not just once, so a partner who begins to listen later still hears it.
    if (m_packet.coop)
        SendNetworkEvent(SNetworkEventData(NET_LOADED), networkQueue);
    const bool ready = !m_packet.coop || m_coopPartnerReady;
    // Starts the play time that Init held back, and in co-op keeps it stopped while the partner is
    // still loading.
    if (m_gameProfile)
        m_gameProfile->m_countPlayTime = ready;
    return ready;
}

// A partner may stay connected and never finish loading. Hanging up brings the question whether to go on alone.
void CGameScreen::Update(float frameTime)
{
    if (!m_packet.coop || m_coopPartnerReady)
        return;
    // Counts real frame time, from the 0 that StartFreshGame sets; at 60 frames a second the limit
    // is reached after about 3600 updates.
    m_partnerLoadingSeconds += frameTime;
    if (m_partnerLoadingSeconds >= c_partnerLoadingLimit && networkQueue)
        networkQueue->Disconnect();
}
