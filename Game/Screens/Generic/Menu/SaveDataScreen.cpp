/*
 * Shows the dates of the local profile and of its cloud copy, and uploads, restores or resets on
 * request. ButtonPressed either acts at once or goes through Ask, which keeps the question in
 * m_question and opens a confirmation whose yes comes back to ButtonPressed and on to AnswerYes.
 * Restore and Reset both end in AdoptProfile, which brings the managers in line with the new
 * profile. Outcomes are reported through ShowState, which also refreshes the dates and buttons.
 */
#include "Game/Screens/Generic/Menu/SaveDataScreen.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Steam/SteamCloud.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/calendar.h"

namespace
{

constexpr float c_saveColumn = 84.0f; // from the middle
constexpr float c_saveColumnWidth = 156.0f;
constexpr float c_saveHeadingY = -88.0f;
constexpr float c_saveDateY = -66.0f;
constexpr float c_cloudButtonsY = -26.0f;
constexpr float c_saveOutcomeY = 32.0f;
constexpr float c_resetButtonY = 94.0f;

} // namespace

void CSaveDataScreen::Init(const IScreenData* data)
{
    CSettingsBoard::Init(data);
    CreateSettingsBoard("LOC_SAVE_TITLE");
    // Adds a heading with an empty date line below it and returns the date line, which ShowState
    // fills.
    const auto addColumn = [this](const char* headingKey, float x)
    {
        AddLine(loc->GetText(headingKey), {x, c_saveHeadingY}, c_saveColumnWidth)->SetColour({255, 205, 107, 255});
        return AddLine("", {x, c_saveDateY}, c_saveColumnWidth);
    };
    m_profileDate = addColumn("LOC_SAVE_HERE", -c_saveColumn);
    m_cloudDate = addColumn("LOC_SAVE_IN_CLOUD", c_saveColumn);
    m_upload = AddTextButton("Upload", "newshared_button_wide_green", loc->GetText("LOC_SAVE_UPLOAD"),
                             {-c_saveColumn, c_cloudButtonsY});
    m_restore = AddTextButton("Restore", "newshared_button_wide", loc->GetText("LOC_SAVE_RESTORE"),
                              {c_saveColumn, c_cloudButtonsY});
    m_layout.body = {0.0f, c_saveOutcomeY};
    m_outcome = CreateBodyText("");
    AddTextButton("Reset", "newshared_button_mid_red", loc->GetText("LOC_SAVE_RESET"), {0.0f, c_resetButtonY});
    ShowState();
}

std::string CSaveDataScreen::FormatDate(int64_t time) const
{
    const LocalDate date = GetLocalDate(time);
    // The month counts from 0, so December, 11, is printed as 12.
    return StringHelper::Format(loc->GetText("LOC_SAVE_DATE"), date.day, date.month + 1, date.year, date.hour,
                                date.minute);
}

// Can be repeated after Init, as it rebuilds the texts and button states from the profile and the
// cloud. Without an outcome to report, it says so if the cloud cannot be used.
void CSaveDataScreen::ShowState(const std::string& outcomeKey)
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    CSteamCloud* const cloud = m_gameSystems->cloudSave;
    const bool hasCloud = cloud && cloud->IsInitialised() && cloud->IsCloudEnabled();
    int64_t uploaded = 0;
    const bool hasCopy = player.ReadCloudFileDateTime(uploaded);
    // The profile knows of no copy although the cloud works, so the cloud is asked again; this
    // call still shows hasCopy as read above.
    if (hasCloud && !hasCopy)
        cloud->RefreshCloudCopy();

    m_profileDate->SetText(FormatDate(player.DateTime));
    m_cloudDate->SetText(hasCopy ? FormatDate(uploaded) : loc->GetText("LOC_SAVE_NO_COPY"));
    // Upload needs a working cloud, but restoring needs only a copy whose date the profile can
    // read.
    for (const auto& [button, usable] : {std::pair(m_upload, hasCloud), {m_restore, hasCopy}})
    {
        button->SetEnabled(usable);
        button->SetInputDisabled(!usable);
        button->GetLabel()->SetAlpha(usable ? 1.0f : 0.5f);
    }
    std::string outcome = outcomeKey.empty() ? "" : loc->GetText(outcomeKey);
    if (outcomeKey.empty() && !hasCloud)
        outcome = loc->GetText("LOC_SAVE_NO_CLOUD");
    // Two zero words add nothing; 0 and 5 would add a line reading 0x0:0x5.
    if (cloud && cloud->GetStatusWords() != std::array<uint32_t, 2>())
        outcome += StringHelper::Format("\n0x%x:0x%x", cloud->GetStatusWords()[0], cloud->GetStatusWords()[1]);
    m_outcome->SetText(outcome);
}

void CSaveDataScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string name = button->GetName();
    // An upload asks only when it would replace a copy; without one it starts at once.
    if (int64_t uploaded = 0; name == "Upload" && m_gameSystems->profile->ReadCloudFileDateTime(uploaded))
        Ask(eQuestion::Upload);
    else if (name == "Upload")
        Upload();
    else if (name == "Restore")
        Ask(eQuestion::Restore);
    else if (name == "Reset")
        Ask(eQuestion::Reset);
    else if (name == "ConfirmYes")
        AnswerYes();
    else
        CSettingsBoard::ButtonPressed(button, event);
}

void CSaveDataScreen::Ask(eQuestion question)
{
    // Indexed by eQuestion, so the rows must keep the order of its values: Reset is 2 and takes
    // the third row.
    constexpr std::pair<const char*, const char*> c_texts[] = {
        {"LOC_SAVE_UPLOAD", "LOC_SAVE_UPLOAD_QUESTION"},
        {"LOC_SAVE_RESTORE", "LOC_SAVE_RESTORE_QUESTION"},
        {"LOC_SAVE_RESET", "LOC_SAVE_RESET_QUESTION"},
        {"LOC_SAVE_RESET_REALLY_TITLE", "LOC_SAVE_RESET_REALLY"}};
    m_question = question;
    SConfirmationScreenData data;
    data.listener = this;
    data.titleText = loc->GetText(c_texts[static_cast<size_t>(question)].first);
    data.bodyText = loc->GetText(c_texts[static_cast<size_t>(question)].second);
    // The lambda holds its own copy of data, since the local one is gone once Ask returns.
    HideAllButtons([this, data](int) { AddChild(GetScreen("ConfirmationScreen", m_gameSystems), &data, 0, -1.0f); });
}

// Relies on m_question, which the last Ask has set. A yes to Reset only leads to the second
// question; the profile is untouched until ResetReally is answered.
void CSaveDataScreen::AnswerYes()
{
    if (m_question == eQuestion::Upload)
        Upload();
    else if (m_question == eQuestion::Reset)
        Ask(eQuestion::ResetReally);
    else if (m_question == eQuestion::ResetReally)
        ShowState(Reset() ? "LOC_SAVE_WAS_RESET" : "LOC_SAVE_FAILED");
    else
        ShowState(Restore() ? "LOC_SAVE_RESTORED" : "LOC_SAVE_FAILED");
}

void CSaveDataScreen::Upload()
{
    ShowState(m_gameSystems->profile->UploadToCloud() ? "LOC_SAVE_UPLOADED" : "LOC_SAVE_FAILED");
}

bool CSaveDataScreen::Restore()
{
    if (!m_gameSystems->profile->RestoreFromCloud(true)) // which tells everybody
        return false;
    AdoptProfile();
    return true;
}

// Writes a fresh profile over the saved file and loads that file into the living object, so
// pointers to the profile stay valid. Each failure returns before AdoptProfile, so the saved games
// are not deleted then.
bool CSaveDataScreen::Reset()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (!player.FinishSaving(fileIO)) // a pending save would bring the old profile back
        return false;
    CPlayerProfileV1 fresh;
    fresh.SetPointers(m_gameSystems);
    // The same name makes SaveNow overwrite the file that player.Load reads below.
    fresh.SetFileName(player.GetFileName());
    fresh.LanguageCode = player.LanguageCode; // the player must still be able to read the town
    fresh.PaidOrders = player.PaidOrders;     // which are yet to come
    if (!fresh.SaveNow(fileIO, true, false))
        return false;
    m_gameSystems->dailyQuestManager->ClearActiveQuests();
    if (!player.Load(fileIO))
        return false;
    m_gameSystems->odysseyManager->ResetOdyssey();
    AdoptProfile();
    // Sent after AdoptProfile, so that listeners find the managers already in step with the new
    // profile.
    eventManager->SendEvent(SProfileRefreshedEvent());
    return true;
}

// Nothing of the profile before may live on.
void CSaveDataScreen::AdoptProfile()
{
    // A saved game was begun under the old profile, so none of these three types is kept.
    for (const eGameType type : {eGameType::Standard, eGameType::Odyssey, eGameType::Plimbvasion})
        CGameProfile::DeleteSavedGame(*m_gameSystems, type);
    CPlayerProfileV1& player = *m_gameSystems->profile;
    player.ReverseActive = player.ClassicActive = false; // a load keeps them, and this rank may not have them
    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(player);
    m_gameSystems->plimbvasionManager->LoadPendingPrizes();
    m_gameSystems->dailyQuestManager->RefreshQuests(true);
    m_gameSystems->towerFactory->needsRefresh = true;
    C_GameMusicManager::GetInstance().SetEnabled(player.MusicOn);
    C_GameSFXManager::GetInstance().SetEnabled(player.SFXOn);
    // The system's "en-US" is the game's "en".
    if (const SLanguage* const own = loc->FindLanguage(true, player.LanguageCode);
        own && own != loc->GetCurrentLanguage())
        ChangeLanguage(player.LanguageCode);
}
