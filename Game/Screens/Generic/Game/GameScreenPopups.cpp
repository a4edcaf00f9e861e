#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Game/Popups/HintsScreen.h"
#include "Game/Screens/Generic/Menu/Selection/ModeChoicePopup.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_popupDepth = -1.0f;
constexpr float c_hintDepth = -0.5f;
constexpr float c_startHintSeconds = 12.0f;

constexpr unsigned int c_textDisconnectTitle = 247;
constexpr unsigned int c_textServer = 259;
constexpr const char* c_textStartClassic = "LOC_1392";

// Strings, since they are looked for in every frame in which a request waits.
const std::string c_dialogNames[] = {
    "TowerUnlockScreen",  "TowerLevelUpScreen", "WinScreen",           "CoopWinScreen",    "AchievementPopupScreen",
    "CoopFreeplayChoice", "GameOverScreen",     "CoopGameOverScreen",  "CoopWelcomePopup", "GenericConfirmationScreen",
    "TipsPopup",          "InfoBoxPopUp",       "PlimbHuntInfoScreen", "PauseScreen"};
const std::string c_dialogNamesInFront[] = {"SpecialAgentScreen", "TowerInfoScreen"}; // of the HUD
const std::string c_hintName = "HintsPopup";
const std::string c_beforeStartHint[] = {"TipsPopup", "CoopWelcomePopup"};

const char* GetStartHintKey(const SGameScreenPacket& packet)
{
    if (packet.classic && packet.mode == eGameMode::Standard)
        return c_textStartClassic;
    return FindModeChoice(packet.mode, packet.difficulty).descriptionKey;
}

std::unique_ptr<CHintsScreen> CreateHintsScreen(CGameSystemPointers* systems)
{
    return std::unique_ptr<CHintsScreen>(static_cast<CHintsScreen*>(GetScreen(c_hintName, systems).release()));
}

// Each round's end asks again for what has not been shown. In co-op that may be while another popup is read.
bool WasShown(const CTowerUnlockedEvent& unlocked, const CPlayerProfileV1& player)
{
    return unlocked.reason == UNLOCK_FOURTH_UPGRADE ? player.IsLevel4UpgradeUnlocked(unlocked.towerType)
                                                    : player.IsTowerUnlocked(unlocked.towerType);
}

// It is news only at the rank that brings it; what the player passed long ago is unlocked in silence.
bool IsWorthAPopup(const CTowerUnlockedEvent& unlocked, const STowerInfo& info, uint64_t rank)
{
    if (rank == info.rankToUnlock || (info.newTower && unlocked.path == 0 && unlocked.reason == UNLOCK_TOWER))
        return true;
    const auto& gateways = info.upgradeGateways[unlocked.path == 0 ? UPGRADE_PATH_A : UPGRADE_PATH_B];
    return unlocked.reason == UNLOCK_FOURTH_UPGRADE && gateways.size() >= size_t{c_maxUpgradeLevel} &&
           rank == gateways[c_maxUpgradeLevel - 1].rank;
}

} // namespace

// Requests

void CGameScreen::HandleEvent(const CTowerUnlockedEvent& event)
{
    const bool hidden = m_gameSystems->towerFactory->GetTowerInfo(event.towerType)->hideWhenLocked;
    if (!hidden || event.path != 0 || event.reason != UNLOCK_TOWER)
        m_popUpQueue.Push(event);
}

void CGameScreen::HandleEvent(const CTowerLeveledUpEvent& event)
{
    m_popUpQueue.Push(event);
}

void CGameScreen::HandleEvent(const CTipPopupEvent& event)
{
    m_popUpQueue.Push(event);
}

void CGameScreen::HandleEvent(const CTowerPurchaseAgentEvent&)
{
    if (HasAgents() && !m_paused)
        eventManager->SendEvent(CTipPopupEvent(TIP_AGENTS));
}

// Those that may not come here don't count: the help for them is given only once.
bool CGameScreen::HasAgents() const
{
    const auto canCome = [this](const auto& owned)
    {
        const uint64_t type = owned.first;
        return IsTowerInStock(*m_gameSystems, type) && IsTowerAllowedHere(*m_gameSystems, type) &&
               m_gameSystems->towerFactory->GetTowerInfo(type)->prototype->IsAgent;
    };
    return std::ranges::any_of(m_gameProfile->Inventory, canCome) ||
           std::ranges::any_of(m_playerProfile->TowerInventory, canCome);
}

// Serving them

bool CGameScreen::IsPopupOpen()
{
    return FindHint() || IsDialogOpen();
}

bool CGameScreen::IsDialogOpen()
{
    CBaseScreen* const hud = GetHud();
    const auto isOpen = [hud](const std::string& name) { return hud->FindChildByName(name) != nullptr; };
    const auto isOpenInFront = [this](const std::string& name) { return screenManager->FindChildByName(name); };
    return (hud && std::ranges::any_of(c_dialogNames, isOpen)) ||
           std::ranges::any_of(c_dialogNamesInFront, isOpenInFront);
}

CHintsScreen* CGameScreen::FindHint()
{
    CBaseScreen* const hud = GetHud();
    return hud ? static_cast<CHintsScreen*>(hud->FindChildByName(c_hintName)) : nullptr;
}

CGameHudScreen_Base* CGameScreen::GetRunningHud() const
{
    CGameHudScreen_Base* const hud = GetHud();
    return hud && hud->GetState() == STATE_RUNNING ? hud : nullptr;
}

CBaseScreen* CGameScreen::OpenPopup(const std::string& name, const IScreenData* data)
{
    CBaseScreen* const hud = GetRunningHud();
    std::unique_ptr<CPlimbsBaseScreen> popup = hud ? GetScreen(name, m_gameSystems) : nullptr;
    if (!popup)
        return nullptr;
    CancelOverlays(); // they would keep the player's clicks from it
    return hud->AddChild(std::move(popup), data, 0, c_popupDepth);
}

// The popup ends the pause.
void CGameScreen::OpenPausingPopup(const std::string& name, const IScreenData* data)
{
    if (OpenPopup(name, data))
        Pause(false);
}

void CGameScreen::ProcessPopUps()
{
    if (!GetRunningHud())
        return;
    if (!m_popUpsStarted)
        ShowStartHint();
    const bool cannotWait = m_gameLost || m_popUpQueue.Holds(POPUP_KIND_DISCONNECT);
    if (CHintsScreen* const hint = cannotWait ? FindHint() : nullptr)
        hint->BackButtonPressed();
    if ((m_popUpQueue.IsEmpty() && !IsHuntOver()) || IsPopupOpen())
        return;
    // Any transition but the first may be the way out, and a popup counts as read once it has opened.
    if ((m_transitionOver || m_popUpQueue.IsNext(POPUP_KIND_DISCONNECT)) && IsTransitionShown())
        return;
    if (m_popUpQueue.IsEmpty())
        AskToLeaveHunt();
    else
        ServePopup(*m_popUpQueue.Pop());
}

void CGameScreen::ShowStartHint()
{
    if (IsTransitionShown())
        return;
    m_transitionOver = true;
    const auto isOpen = [this](const std::string& name) { return screenManager->FindChildByName(name) != nullptr; };
    // A popup that had to wait for the hint would open at the player's first drag, and cancel it.
    if (std::ranges::any_of(c_beforeStartHint, isOpen) || !m_popUpQueue.IsEmpty())
        return;
    m_popUpsStarted = true;
    if (m_packet.gameType != eGameType::Standard || !m_packet.newGame || m_packet.mastery)
        return;
    const std::string text = loc->GetText(GetStartHintKey(m_packet));
    if (std::unique_ptr<CHintsScreen> hint = text.empty() ? nullptr : CreateHintsScreen(m_gameSystems))
    {
        hint->SetText(text);
        hint->SetDisplayTime(c_startHintSeconds);
        GetHud()->AddChild(std::move(hint), nullptr, 0, c_hintDepth);
    }
}

void CGameScreen::ServePopup(const CPopupEvent& request)
{
    switch (request.kind)
    {
    case POPUP_KIND_COOP_WELCOME:
        return ShowCoopWelcome();
    case POPUP_KIND_TOWER_UNLOCKED:
        return ShowTowerUnlock(static_cast<const CTowerUnlockedEvent&>(request));
    case POPUP_KIND_TOWER_LEVELED_UP:
        return ShowLevelUps(static_cast<const CTowerLeveledUpEvent&>(request));
    case POPUP_KIND_ACHIEVEMENT:
        return ShowAchievement(static_cast<const CAchievementUnlockedEvent&>(request));
    case POPUP_KIND_DISCONNECT:
        return ShowDisconnect(static_cast<const CDisconnectGameEvent&>(request));
    case POPUP_KIND_WON:
        return ShowWin(static_cast<const CWonGameEvent&>(request).rewards);
    case POPUP_KIND_LOST:
        return ShowLoss(static_cast<const CLostGameEvent&>(request).reason);
    case POPUP_KIND_PLIMB_HUNT_INFO:
        return ShowHuntInfo();
    case POPUP_KIND_HINT:
        return ShowHint(static_cast<const CHintEvent&>(request).hint);
    case POPUP_KIND_TIP:
        return ShowTip(static_cast<const CTipPopupEvent&>(request).tip);
    }
    QZLog("******** unknown pop up type (%d) ******", request.kind);
}

// Each kind

void CGameScreen::ShowCoopWelcome()
{
    SCoopWelcomePopup data;
    data.packet = &m_packet;
    OpenPopup("CoopWelcomePopup", &data);
}

void CGameScreen::ShowTowerUnlock(const CTowerUnlockedEvent& unlocked)
{
    if (!(unlocked.towerType & c_basicTowerSet) || WasShown(unlocked, *m_playerProfile))
        return;
    if (IsWorthAPopup(unlocked, *m_gameSystems->towerFactory->GetTowerInfo(unlocked.towerType), m_playerProfile->Rank))
    {
        STowerUnlockScreenData data;
        data.towerType = unlocked.towerType;
        data.path = unlocked.path;
        data.reason = unlocked.reason;
        OpenPausingPopup("TowerUnlockScreen", &data);
    }
    else if (!m_playerProfile->IsTowerUnlocked(unlocked.towerType))
    {
        m_playerProfile->UnlockTower(unlocked.towerType);
        SavePlayerProfile();
    }
}

// All that wait share one popup.
void CGameScreen::ShowLevelUps(const CTowerLeveledUpEvent& first)
{
    STowerLevelUpBundleData data;
    const auto add = [&data](const CTowerLeveledUpEvent& levelUp)
    {
        const STowerLevelUpData shown = {levelUp.TowerType, levelUp.Path, levelUp.Level};
        if (std::ranges::count(data.levelUps, shown) == 0) // it may have been asked for twice
            data.levelUps.push_back(shown);
    };
    add(first);
    while (m_popUpQueue.IsNext(POPUP_KIND_TOWER_LEVELED_UP))
        add(static_cast<const CTowerLeveledUpEvent&>(*m_popUpQueue.Pop()));
    OpenPausingPopup("TowerLevelUpScreen", &data);
}

void CGameScreen::ShowAchievement(const CAchievementUnlockedEvent& achievement)
{
    if (m_playerProfile->IsAchievementViewed(achievement.id)) // it was asked for again while another popup was read
        return;
    SAchievementPopupData data;
    data.achievementId = achievement.id;
    data.percent = achievement.percent;
    data.progress = achievement.progress;
    OpenPausingPopup("AchievementPopupScreen", &data);
}

void CGameScreen::ShowDisconnect(const CDisconnectGameEvent& disconnect)
{
    SGenericConfirmationScreenData data;
    data.listener = this;
    data.bodyText = disconnect.text;
    data.titleText = loc->GetText(c_textDisconnectTitle);
    data.yesLabel = loc->GetText(c_textYes);
    data.noLabel = loc->GetText(c_textNo);
    if (networkQueue)
        data.extraLine = StringHelper::Format(loc->GetText(c_textServer),
                                              GetShortServerLabel(networkQueue->GetConnectedHost().host));
    OpenPopup("GenericConfirmationScreen", &data);
}

void CGameScreen::ShowWin(const STrackRewards& rewards)
{
    SWinScreenData data;
    data.zoderiVerur = rewards.zoderiVerur;
    data.tokens = rewards.tokens;
    data.xp = rewards.xp;
    data.collectibles = static_cast<uint32_t>(rewards.collectibles);
    data.medal = rewards.medal;
    data.reverseMedal = rewards.reverseMedal;
    data.classicMedal = rewards.classicMedal;
    data.bossType = m_bossKind;
    data.goldenPlimbPopped = m_goldenPlimbPopped;
    data.hidesScreensBelow = CScreenSettings::GetInstance().desktopLayout != PARADIGM_TABLET;
    if (m_gameProfile->PreferredMonkeyRewardConditionsMet) // without its guests the event pays nothing more
    {
        const CPreferredMonkeyInfo& event = m_gameProfile->m_preferredMonkeyInfo;
        data.preferredMonkeyMultiplier = event.rewardMultiplier;
        if (m_playerProfile->IsSpecialtyActive(event.buildingName))
            data.preferredMonkeyBonus = event.buildingBonus;
    }
    if (IsMonkeyTeamInfoActive(m_gameProfile->m_monkeyTeamInfo))
        data.challengeMultiplier = m_gameProfile->m_monkeyTeamInfo.rewardMultiplier;
    OpenPopup(m_packet.coop ? "CoopWinScreen" : "WinScreen", &data);
}

void CGameScreen::ShowLoss(int32_t reason)
{
    if (reason == LOSS_LEFT_COOP)
        HandOver(m_gameSystems, "MainMenuScreen");
    else if (m_packet.coop)
    {
        SCoopGameOverScreenPacket data;
        data.gameType = static_cast<int32_t>(m_packet.gameType);
        data.reason = reason;
        OpenPopup("CoopGameOverScreen", &data);
    }
    else
    {
        SGameOverScreenPacket data;
        data.gameType = static_cast<int32_t>(m_packet.gameType);
        data.reason = reason;
        data.bossType = static_cast<uint64_t>(m_bossKind);
        OpenPopup("GameOverScreen", &data);
    }
}

void CGameScreen::ShowHuntInfo()
{
    const SPlimbHuntInfoScreenData data;
    OpenPopup("PlimbHuntInfoScreen", &data);
}

// The round that it announces runs already, or the player knows. One that started by itself has only just begun.
bool CGameScreen::IsHintLate(int32_t hint) const
{
    const std::string topic = CHintsManager::GetInstance().GetHintTopic(hint);
    const int32_t latestRound = StartsRoundsItself() ? hint + 1 : hint;
    return (topic == "NextRound" && GetRound() > latestRound) || (topic == "FastForward" && m_fastForwardRemembered);
}

void CGameScreen::ShowHint(int32_t hint)
{
    if (IsHintLate(hint))
        return;
    if (m_popUpQueue.IsNext(POPUP_KIND_TIP)) // after the hint it would cancel what the player drags by then
    {
        const std::unique_ptr<CPopupEvent> tip = m_popUpQueue.Pop();
        m_popUpQueue.Push(CHintEvent(hint));
        return ServePopup(*tip);
    }
    std::unique_ptr<CHintsScreen> screen = CreateHintsScreen(m_gameSystems);
    if (screen && screen->SetHint(hint, m_packet.difficulty))
        GetHud()->AddChild(std::move(screen), nullptr, 0, c_hintDepth);
}

void CGameScreen::ShowTip(int32_t tip)
{
    const bool always = tip == TIP_FREEPLAY || tip == TIP_PRESENT_READY || tip == TIP_ODYSSEY;
    const bool isNew = (static_cast<uint32_t>(tip & TIP_ALL) & ~m_playerProfile->TipsSeen) != 0;
    if (!always && (!isNew || m_gameProfile->Mastery))
        return;
    if (tip == TIP_AUTO_ROUNDS && !StartsRoundsItself())
        return;
    if (tip == TIP_PRESENT_READY && std::exchange(m_toldOfPresent, true)) // each round's end asks for it again
        return;
    STipsInfo data;
    data.tip = tip;
    OpenPausingPopup("TipsPopup", &data);
}

void CGameScreen::AskToLeaveHunt()
{
    m_askedToLeaveHunt = true;
    SGenericConfirmationScreenData data;
    data.listener = this;
    data.titleText = loc->GetText("LOC_HUNT_POPPED_TITLE");
    data.bodyText = loc->GetText("LOC_HUNT_POPPED_BODY");
    data.yesLabel = loc->GetText(c_textYes);
    data.noLabel = loc->GetText(c_textNo);
    data.yesName = "PlimbHuntPoppedQuit";
    data.noName = "PlimbHuntPoppedContinue";
    OpenPausingPopup("GenericConfirmationScreen", &data);
}
