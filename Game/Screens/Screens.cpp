#include "Game/Screens/Screens.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Generic/BaseUnlockPopup.h"
#include "Game/Screens/Generic/BuyPopup.h"
#include "Game/Screens/Generic/ConfirmationScreen.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/Overlays/AircraftPathScreen.h"
#include "Game/Screens/Generic/Game/Overlays/InGameBorders.h"
#include "Game/Screens/Generic/Game/Overlays/InGameTowerSelectionScreen.h"
#include "Game/Screens/Generic/Game/Overlays/TargetScreens.h"
#include "Game/Screens/Generic/Game/Overlays/TowerPlacementScreen.h"
#include "Game/Screens/Generic/Game/Popups/CoopPopups.h"
#include "Game/Screens/Generic/Game/Popups/GameOverScreen.h"
#include "Game/Screens/Generic/Game/Popups/HintsScreen.h"
#include "Game/Screens/Generic/Game/Popups/NoticePopups.h"
#include "Game/Screens/Generic/Game/Popups/PauseScreen.h"
#include "Game/Screens/Generic/Game/Popups/TowerLevelUpScreen.h"
#include "Game/Screens/Generic/Game/Popups/WinScreen.h"
#include "Game/Screens/Generic/InfoBoxPopUp.h"
#include "Game/Screens/Generic/Menu/Coop/CoopAvailableGameScreen.h"
#include "Game/Screens/Generic/Menu/Coop/CoopEnterCodeScreen.h"
#include "Game/Screens/Generic/Menu/Coop/CoopGameSelectPopup.h"
#include "Game/Screens/Generic/Menu/Coop/CoopHostPrivateGameScreen.h"
#include "Game/Screens/Generic/Menu/Coop/CoopJoinGameScreen.h"
#include "Game/Screens/Generic/Menu/Coop/CoopQuickMatchScreen.h"
#include "Game/Screens/Generic/Menu/Coop/TrackListPopup.h"
#include "Game/Screens/Generic/Menu/Daily/CurrencyRewardScreen.h"
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeScreen.h"
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeSelectDifficulty.h"
#include "Game/Screens/Generic/Menu/Daily/DailyQuestsPopup.h"
#include "Game/Screens/Generic/Menu/Daily/DailyRewardPopup.h"
#include "Game/Screens/Generic/Menu/Daily/FakeSubscriptionAwardScreen.h"
#include "Game/Screens/Generic/Menu/Daily/PresentPopUp.h"
#include "Game/Screens/Generic/Menu/Decks/SpecialtiesScreen.h"
#include "Game/Screens/Generic/Menu/Decks/TowerInfoScreen.h"
#include "Game/Screens/Generic/Menu/Decks/UpgradeShopScreen.h"
#include "Game/Screens/Generic/Menu/Events/EventPopups.h"
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeReceivedScreens.h"
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeSelectionScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/FriendSelectionScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameLeaderboardsScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameScreen.h"
#include "Game/Screens/Generic/Menu/Missions/MissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Missions/SpecialMissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/MoreGamesScreen.h"
#include "Game/Screens/Generic/Menu/Odyssey/OdysseyPathSelectionScreen.h"
#include "Game/Screens/Generic/Menu/PromoScreen.h"
#include "Game/Screens/Generic/Menu/SaveDataScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameSelectPopup.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"
#include "Game/Screens/Generic/Menu/Store/MonkeyLabScreen.h"
#include "Game/Screens/Generic/Menu/Store/ShopPopUp.h"
#include "Game/Screens/Generic/Menu/Store/SpecialAgentScreen.h"
#include "Game/Screens/Generic/Menu/WelcomePopup.h"
#include "Game/Screens/Generic/ProcessingScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Generic/TransitionScreen.h"
#include "Game/Screens/Generic/VXSplashScreen.h"
#include "Game/Screens/Tablet/Game/AbilitiesSelectionScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/PlimbSpawningScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/TowerSelectionScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"

#include <algorithm>
#include <iterator>

namespace
{

using ScreenMaker = std::unique_ptr<CPlimbsBaseScreen> (*)(CGameSystemPointers*);

template <class Screen> std::unique_ptr<CPlimbsBaseScreen> MakeScreen(CGameSystemPointers* systems)
{
    return std::make_unique<Screen>(systems);
}

// By the name that makes them. Most are found under it too, once they run.
constexpr struct
{
    const char* name;
    ScreenMaker make;
} c_screens[] = {
    {"VXSplashScreen", MakeScreen<CVXSplashScreen>},
    {"TrackSelectionScreen", MakeScreen<CTrackSelectionScreen>},
    {"GameModeScreen", MakeScreen<CGameModeScreen>},
    {"BossFightPopUp", MakeScreen<CBossFightPopUp>},
    {"CPlimbvasionScreen", MakeScreen<CPlimbvasionScreen>},
    {"GameModeAddonScreen", MakeScreen<CGameModeAddonScreen>},
    {"CoopHostPrivateGameScreen", MakeScreen<CCoopHostPrivateGameScreen>},
    {"CoopJoinGameScreen", MakeScreen<CCoopJoinGameScreen>},
    {"CoopQuickMatchScreen", MakeScreen<CCoopQuickMatchScreen>},
    {"MapUnlockPopupScreen", MakeScreen<CMapUnlockPopup>}, // found as "MapUnlockPopup"
    {"MasteryUnlockPopupScreen", MakeScreen<CMasteryUnlockPopup>},
    {"MainMenuScreen", MakeScreen<CMainMenuScreen_Tablet>},
    {"WelcomePopup", MakeScreen<CWelcomePopup>},
    {"MoreGames", MakeScreen<CMoreGamesScreen>},
    {"PromoScreen", MakeScreen<CPromoScreen>},
    {"CoopGameSelectScreen", MakeScreen<CCoopGameSelectPopup>},
    {"CoopEnterCodeScreen", MakeScreen<CCoopEnterCodeScreen>},
    {"CoopAvailableGameScreen", MakeScreen<CCoopAvailableGameScreen>},
    {"TrackListPopup", MakeScreen<CTrackListPopup>},
    {"GameSelectionScreen", MakeScreen<CGameSelectPopup>},
    {"SettingsScreen", MakeScreen<CSettingsScreen>},
    {"CurrencyRewardScreen", MakeScreen<CCurrencyRewardScreen>},
    {"DailyChallengeScreen", MakeScreen<CDailyChallengeScreen>},
    {"DailyChallengeSelectDifficulty",
     MakeScreen<CDailyChallengeSelectDifficulty>}, // found as "DailyChallengeSelectDifficultyScreen"
    {"DailyQuests", MakeScreen<CDailyQuestsPopup>},
    {"DailyRewardPopup", MakeScreen<CDailyRewardPopup>},
    {"FakeSubscriptionAwardScreen", MakeScreen<CFakeSubscriptionAwardScreen>},
    {"PresentPopUp", MakeScreen<CPresentPopUp>},
    {"LanguageScreen", MakeScreen<CLanguageScreen>},
    {"SaveDataScreen", MakeScreen<CSaveDataScreen>},
    {"GameScreen", MakeScreen<CGameScreen>},
    {"TowerUpgradeMenu", MakeScreen<CTowerUpgradeScreen_Tablet>}, // found as "TowerUpgradeScreen"
    {"InGameTowerSelectionScreen", MakeScreen<CInGameTowerSelectionScreen>},
    {"AircraftPathScreen", MakeScreen<CAircraftPathScreen>},
    {"ManualTargetScreen", MakeScreen<CManualTargetScreen>},
    {"TowerTargetScreen", MakeScreen<CTowerTargetScreen>},
    {"GameHudScreen", MakeScreen<CGameHudScreen_Tablet>},
    {"TowerSelectionScreen", MakeScreen<CTowerSelectionScreen_Tablet>},
    {"AbilitiesSelectionScreen", MakeScreen<CAbilitiesSelectionScreen_Tablet>},
    {"PlimbSpawningScreen", MakeScreen<CPlimbSpawningScreen_Tablet>},
    {"InGameBorders", MakeScreen<CInGameBorders>},
    {"TowerPlacementScreen", MakeScreen<CTowerPlacementScreen>},
    {"HallOfFameScreen", MakeScreen<CHallOfFameScreen>},
    {"HallOfFameLeaderboards", MakeScreen<CHallOfFameLeaderboardsScreen>},
    {"FriendSelectionScreen", MakeScreen<CFriendSelectionScreen>},
    {"ChallengeSelectionScreen", MakeScreen<CChallengeSelectionScreen>},
    {"ChallengeAchievementReceivedScreen", MakeScreen<CChallengeAchievementReceivedScreen>},
    {"ChallengeScoreReceivedScreen", MakeScreen<CChallengeScoreReceivedScreen>},
    {"ProcessingScreen", MakeScreen<CProcessingScreen>},
    {"TransitionScreen", MakeScreen<CTransitionScreen>}, // found as "LoadingScreen"
    {"InfoBoxPopUp", MakeScreen<CInfoBoxPopUp>},
    {"ConfirmationScreen", MakeScreen<CConfirmationScreen>},
    {"MissionSelectionScreen", MakeScreen<CMissionSelectionScreen>},
    {"SpecialMissionSelectionScreen", MakeScreen<CSpecialMissionSelectionScreen>},
    {"OdysseyPathSelectionScreen", MakeScreen<COdysseyPathSelectionScreen>}, // found as "OdysseyPathScreen"
    {"OdysseyConfirmationScreen", MakeScreen<COdysseyConfirmationScreen>},
    {"PauseScreen", MakeScreen<CPauseScreen>},
    {"WinScreen", MakeScreen<CWinScreen>},
    {"GameOverScreen", MakeScreen<CGameOverScreen>},
    {"CoopWelcomePopup", MakeScreen<CCoopWelcomePopup>},
    {"CoopWinScreen", MakeScreen<CCoopWinScreen>},
    {"CoopFreeplayChoice", MakeScreen<CCoopFreeplayChoice>},
    {"CoopGameOverScreen", MakeScreen<CCoopGameOverScreen>},
    {"HintsPopup", MakeScreen<CHintsScreen>},
    {"TipsPopup", MakeScreen<CTipsScreen>},
    {"TowerUnlockScreen", MakeScreen<CTowerUnlockScreen>},
    {"TowerLevelUpScreen", MakeScreen<CTowerLevelUpScreen>},
    {"AchievementPopupScreen", MakeScreen<CAchievementPopupScreen>},
    {"PlimbHuntInfoScreen", MakeScreen<CPlimbHuntInfoScreen>},
    {"BuyPopup", MakeScreen<CBuyPopup>},
    {"ShopPopUp", MakeScreen<CShopPopUp>}, // found as "InfoBoxPopUp"
    {"MonkeyLabScreen", MakeScreen<CMonkeyLabScreen>},
    {"SpecialAgentScreen", MakeScreen<CSpecialAgentScreen>},
    {"SpecialAgentPopup", MakeScreen<CSpecialAgentScreen>}, // found as "SpecialAgentScreen"
    {"BuyPopupCard", MakeScreen<CBuyPopupCard>},            // found as "BuyPopup"
    {"TowerInfoScreen", MakeScreen<CTowerInfoScreen>},
    {"SpecialtiesScreen", MakeScreen<CSpecialtiesScreen>},
    {"UpgradeShop", MakeScreen<CUpgradeShopScreen>},
    {"ToggleUnlockPopup", MakeScreen<CToggleUnlockPopup>},
    {"AlertScreen", MakeScreen<CAlertScreen>},
    {"GenericConfirmationScreen", MakeScreen<CGenericConfirmationScreen>}};

const char* GetParadigmName(int paradigm)
{
    if (paradigm == PARADIGM_PHONE)
        return "Phone";
    return paradigm == PARADIGM_TABLET ? "Tablet" : "Undefined";
}

} // namespace

std::vector<std::string> GetScreenNames()
{
    std::vector<std::string> names;
    for (const auto& screen : c_screens)
        names.emplace_back(screen.name);
    return names;
}

std::unique_ptr<CPlimbsBaseScreen> GetScreenForParadigm(const std::string& name, int paradigm,
                                                        CGameSystemPointers* systems)
{
    const auto screen =
        std::find_if(std::begin(c_screens), std::end(c_screens), [&](const auto& entry) { return name == entry.name; });
    if (screen != std::end(c_screens))
        return screen->make(systems);
    QZLog("No screen by name %s for paradigm %s", name, GetParadigmName(paradigm));
    return nullptr;
}

std::unique_ptr<CPlimbsBaseScreen> GetScreen(const std::string& name, CGameSystemPointers* systems)
{
    return GetScreenForParadigm(name, CScreenSettings::GetInstance().desktopLayout, systems);
}

bool IsNarrowScreen()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    return screen.desktopLayout == PARADIGM_PHONE &&
           static_cast<float>(screen.width) / screen.contentScale < static_cast<float>(screen.tabletMinWidth);
}

void OpenInFront(CBaseScreen& parent, CGameSystemPointers* systems, const std::string& name, const IScreenData* data)
{
    constexpr float c_inFront = -1.0f;
    if (std::unique_ptr<CPlimbsBaseScreen> screen = GetScreen(name, systems))
        parent.AddChild(std::move(screen), data, 0, c_inFront);
}

bool HandOver(CGameSystemPointers* systems, const std::string& name, std::shared_ptr<const IScreenData> data,
              float depth)
{
    STransitionScreenData transition;
    transition.nextScreen = GetScreen(name, systems);
    if (!transition.nextScreen)
        return false;
    transition.nextScreenData = std::move(data);
    transition.loader = dynamic_cast<ITransitionLoader*>(transition.nextScreen.get());
    systems->screenManager->AddChild(std::make_unique<CTransitionScreen>(systems), &transition, 0, depth);
    return true;
}
