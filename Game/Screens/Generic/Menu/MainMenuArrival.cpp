/*
 * Decides which popup greets the player once the town is at rest, and opens them one at a time.
 * RunStartUpPopups sets the flags, and Process calls OpenNextStartUpPopup while popups are due and
 * no child is open. Each step spends its flag or saves a mark in the profile before it opens
 * anything, so the pass after one popup closes goes on to the next.
 */
#include "Game/Screens/Generic/Menu/MainMenuScreen.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <utility>

// The popups that wait for the player in the town.

namespace
{

constexpr const char* c_welcomeMark = "WelcomePopup4.0";
constexpr const char* c_cloudPromptMark = "CloudPrompt";

// Packed; 0 when the service names none.
int32_t GetMinimumVersion()
{
    const std::shared_ptr<const JsonValue> versions = QZSKUSettings::GetInstance().GetValue("versions", true);
    const auto minimum = versions->find("minimum");
    return minimum != versions->end() && minimum->is_number_integer() ? minimum->get<int32_t>() : 0;
}

} // namespace

// What can wait for another day is not asked at every return from a game.
void CMainMenuScreen::RunStartUpPopups(bool afterIntro)
{
    m_arrived = m_popupsDue = true;
    // Or-ed, so that a check asked for by new settings survives a return from a game; the cloud
    // prompt is set outright.
    m_versionCheckDue |= afterIntro;
    m_cloudPromptDue = afterIntro;
}

void CMainMenuScreen::OpenNextStartUpPopup()
{
    // The first step that opens a popup ends the chain, so the order is the priority. True keeps
    // the popups due for another pass; false, when no step opened one, rests them until
    // RunStartUpPopups or OnNewSettings.
    m_popupsDue =
        OpenVersionNotice() || OpenWelcome() || OpenSubscriptionAward() || OpenCloudPrompt() || OpenOdysseyWarning();
}

bool CMainMenuScreen::OpenVersionNotice()
{
    // The exchange comes first, so the check is spent even when the version is new enough.
    if (!std::exchange(m_versionCheckDue, false) || m_versionNoticed || m_version.GetPacked() >= GetMinimumVersion())
        return false;
    m_versionNoticed = true;
    Ask(eQuestion::GetNewVersion, "LOC_MENU_VERSION_TITLE",
        StringHelper::Format(loc->GetText("LOC_MENU_VERSION_BODY"), m_version.GetText()));
    return true;
}

bool CMainMenuScreen::IsWelcomeDue() const
{
    return !m_gameSystems->profile->IsGenericUnlockViewed(c_welcomeMark);
}

bool CMainMenuScreen::OpenWelcome()
{
    if (!IsWelcomeDue())
        return false;
    m_gameSystems->profile->MarkGenericUnlockViewed(c_welcomeMark);
    m_gameSystems->profile->Save(fileIO);
    OpenChild("WelcomePopup");
    return true;
}

bool CMainMenuScreen::OpenSubscriptionAward()
{
    // Asked once in the life of this screen, whether or not an award was there.
    if (std::exchange(m_awardOffered, true) ||
        !m_gameSystems->fakeSubscriptionManager->IsAnySubscriptionAwardAvailable())
        return false;
    OpenChild("FakeSubscriptionAwardScreen");
    return true;
}

bool CMainMenuScreen::OpenCloudPrompt()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (!std::exchange(m_cloudPromptDue, false) || !player.ShouldShowCloudSavePrompt(c_cloudPromptMark))
        return false;
    player.MarkScreenHelpViewed(c_cloudPromptMark);
    player.LastCloudSavePromptTime = g_GameTime.GetServerSeconds();
    player.Save(fileIO);
    Ask(eQuestion::KeepCloudCopy, "LOC_MENU_CLOUD_TITLE", loc->GetText("LOC_MENU_CLOUD_BODY"));
    return true;
}

bool CMainMenuScreen::OpenOdysseyWarning()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    COdysseyManager& odyssey = *m_gameSystems->odysseyManager;
    if (player.Odyssey.ExpiryWarningSeen || !odyssey.loaded || odyssey.name != player.Odyssey.CurrentID)
        return false;
    odyssey.RestoreFromProfile(); // after a start only its paths are loaded
    // Nothing is marked as seen here, so a later pass can still warn.
    if (!odyssey.IsOdysseyEndingSoon())
        return false;
    player.Odyssey.ExpiryWarningSeen = true;
    player.Save(fileIO);
    SConfirmationScreenData notice;
    notice.titleText = loc->GetText(c_textTrekTitle);
    notice.bodyText = odyssey.GetHoursLeftText();
    notice.buttonSet = BUTTON_SET_OK;
    OpenChild("ConfirmationScreen", &notice);
    return true;
}
