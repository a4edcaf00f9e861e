/*
 * Lays out the settings board and the list of languages, and carries out their presses. A button's
 * name ties it to its effect: a switch's name goes to IsOn and Flip, a door's name becomes the
 * name of a screen, and a language button is named by its code. The switches don't hold the truth;
 * Process compares them with IsOn each frame and corrects those that differ. ChangeLanguage swaps
 * the language and hands over to the main menu, after which the language screen notes the choice
 * in the profile.
 */
#include "Game/Screens/Generic/Menu/SettingsScreen.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SwitchPlate.h"
#include "Game/Screens/Screens.h"
#include "Platform/window.h"

#include <utility>

namespace
{

constexpr float c_settingsColumn = 112.0f; // from the middle
constexpr float c_settingsLabelAbove = 28.0f;
constexpr float c_settingsLabelWidth = 106.0f;
constexpr float c_controlSchemeY = 36.0f;
constexpr float c_settingsDoorsY = 80.0f;
constexpr float c_settingsPairX = 72.0f; // of two things in a row
constexpr CVec2 c_versionPlace = {0.0f, 106.0f};
constexpr float c_buttonTextMargin = 18.0f;

// A row makes a switch and its label, but its effect lies elsewhere: a new name also needs a
// branch in IsOn, which answers false for names it doesn't know, and in Flip.
constexpr struct
{
    const char* name;
    const char* icon;
    const char* textKey;
    CVec2 position;
} c_settingsSwitches[] = {{"Music", "music_icon", "LOC_PAUSE_MUSIC", {-c_settingsColumn, -72.0f}},
                          {"Sound", "sound_icon", "LOC_PAUSE_SOUND", {0.0f, -72.0f}},
                          {"Hints", "hints_icon", "LOC_SETTINGS_HINTS", {c_settingsColumn, -72.0f}},
                          {"AutoRound", "auto_round_icon", "LOC_PAUSE_AUTO_ROUND", {-c_settingsColumn, -8.0f}},
                          {"FullScreen", "full_screen_icon", "LOC_SETTINGS_FULL_SCREEN", {0.0f, -8.0f}},
                          {"Cursor", "cursor_icon", "LOC_SETTINGS_CURSOR", {c_settingsColumn, -8.0f}}};

} // namespace

void CSettingsBoard::CreateSettingsBoard(const char* titleKey)
{
    m_passInputToLayers = true;
    CreateLargeBoard(loc->GetText(titleKey));
    AddNavButton();
}

CTextObject* CSettingsBoard::AddLine(const std::string& text, CVec2 position, float width)
{
    CTextObject* const line = new CTextObject(position, m_font24, text);
    line->ScaleToFitWidth(width, 0.0f);
    AddPopupObject(line, m_main.get(), 1);
    return line;
}

CMainButton* CSettingsBoard::AddTextButton(const std::string& name, const char* cell, const std::string& text,
                                           CVec2 position)
{
    CMainButton* const button = AddButton(name, cell, "", text, position);
    if (CTextObject* const label = button->GetLabel())
        label->ScaleToFitWidth(button->GetWidth() - c_buttonTextMargin, 0.0f);
    return button;
}

// The screen opens in the callback, once the buttons have gone. The lambda copies the name,
// because the caller may pass a temporary, as ButtonPressed does.
void CSettingsBoard::OpenInstead(const std::string& name)
{
    HideAllButtons([this, name](int) { AddChild(GetScreen(name, m_gameSystems), nullptr, 0, -1.0f); });
}

bool CSettingsBoard::ChangeLanguage(const std::string& code)
{
    const std::string before = loc->GetCurrentLanguage()->code;
    loc->UnloadLanguage(before);
    // SetLanguage runs only once the load has worked. If either fails, the earlier language is
    // loaded and set again, which is why its code was copied before the unloading.
    if (!loc->LoadLanguage(code) || !loc->SetLanguage(code))
    {
        loc->LoadLanguage(before);
        loc->SetLanguage(before);
        return false;
    }
    // The fonts come first, so that the screen that follows is built with those of the new
    // language.
    app->ApplyLanguageFonts();
    HandOver(m_gameSystems, "MainMenuScreen");
    return true;
}

// The settings

void CSettingsScreen::PreloadAssets()
{
    CSettingsBoard::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "game_popups");
}

void CSettingsScreen::Init(const IScreenData* data)
{
    CSettingsBoard::Init(data);
    CreateSettingsBoard("LOC_SETTINGS_TITLE");
    for (const auto& [name, icon, textKey, position] : c_settingsSwitches)
    {
        m_switches.push_back(CreateSwitchPlate(*this, this, name, icon, IsOn(name), position));
        AddPopupObject(m_switches.back(), m_main.get(), 2);
        // The label of Music, whose switch is at (-112, -72), ends up at (-112, -100): a smaller y
        // is higher.
        AddLine(loc->GetText(textKey), position - CVec2(0.0f, c_settingsLabelAbove), c_settingsLabelWidth);
    }
    AddLine(loc->GetText("LOC_SETTINGS_CONTROLS"), {-c_settingsPairX, c_controlSchemeY}, 140.0f);
    // Not a row of the table, as it shows a text instead of a state; its press still ends in Flip.
    m_controlScheme = AddTextButton("ControlScheme", "newshared_button_wide_green", GetControlSchemeText(),
                                    {c_settingsPairX, c_controlSchemeY});
    AddTextButton("Language", "newshared_button_wide", loc->GetText("LOC_LANGUAGE_TITLE"),
                  {-c_settingsPairX, c_settingsDoorsY});
    AddTextButton("SaveData", "newshared_button_wide", loc->GetText("LOC_SAVE_TITLE"),
                  {c_settingsPairX, c_settingsDoorsY});
    AddLine(StringHelper::Format(loc->GetText("LOC_SETTINGS_VERSION"), app->m_version.GetText()), c_versionPlace,
            50.0f);
}

void CSettingsScreen::Process(const SGameTime& time)
{
    CSettingsBoard::Process(time);
    ShowStates();
}

// The window answers a frame later, F11 switches too, and a restored profile brings its own.
void CSettingsScreen::ShowStates()
{
    for (CToggleButton* const toggle : m_switches)
    {
        // Only a difference reaches SetToggled, so a switch that is right already isn't set again
        // each frame.
        if (const bool on = IsOn(toggle->GetName()); on != toggle->IsToggled())
            toggle->SetToggled(on);
    }
    // The exchange stores the scheme while comparing it with the one last shown. That starts at
    // -1, so a scheme of any other value sets the label on the first frame, and later only a
    // change does.
    if (const int32_t scheme = m_gameSystems->profile->GetControlScheme();
        scheme != std::exchange(m_shownControlScheme, scheme))
        m_controlScheme->SetLabelText(GetControlSchemeText());
}

std::string CSettingsScreen::GetControlSchemeText() const
{
    const bool drags = m_gameSystems->profile->GetControlScheme() == CONTROL_SCHEME_OFF;
    return loc->GetText(drags ? "LOC_SETTINGS_DRAG" : "LOC_SETTINGS_CLICK_AND_CLICK");
}

bool CSettingsScreen::IsOn(const std::string& name) const
{
    if (name == "Music")
        return C_GameMusicManager::GetInstance().IsEnabled();
    if (name == "Sound")
        return C_GameSFXManager::GetInstance().IsEnabled();
    if (name == "Hints")
        return m_gameSystems->profile->ShowHints;
    if (name == "AutoRound")
        return m_gameSystems->profile->AutoRoundOn;
    if (name == "FullScreen")
        return !app->IsWindowed();
    return name == "Cursor" && app->IsSoftwareCursor();
}

void CSettingsScreen::Flip(const std::string& name)
{
    // The events are only posted, so IsOn keeps giving the old state until they are handled. The
    // return skips the save, as nothing in the profile changes here.
    if (name == "FullScreen" || name == "Cursor") // the window keeps these
        return PostEvent(name == "Cursor" ? EventKind::ToggleSoftwareCursor : EventKind::ToggleFullScreen);
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (name == "Music")
        C_GameMusicManager::GetInstance().SetEnabled(!IsOn(name));
    else if (name == "Sound")
    {
        C_GameSFXManager::GetInstance().SetEnabled(!IsOn(name));
        PlayTap(); // the button's own came before the sounds were on
    }
    else if (name == "Hints")
        player.ShowHints = !player.ShowHints;
    else if (name == "AutoRound")
        player.AutoRoundOn = !player.AutoRoundOn;
    else if (name == "ControlScheme")
        player.ToggleControlScheme();
    player.Save(fileIO);
}

void CSettingsScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Tested first, so that the close button doesn't reach Flip, where even an unknown name saves
    // the profile.
    if (button == m_backButton)
        CSettingsBoard::ButtonPressed(button, event);
    else if (button->GetName() == "Language" || button->GetName() == "SaveData")
        OpenInstead(button->GetName() + "Screen");
    else
        Flip(button->GetName());
}

// The language

void CLanguageScreen::Init(const IScreenData* data)
{
    CSettingsBoard::Init(data);
    m_passInputToLayers = true;
    CreateBoard();
    CreateTitle(loc->GetText("LOC_LANGUAGE_TITLE"));
    AddNavButton();
    for (const auto& [code, name] : loc->GetLanguageNames())
    {
        const bool current = code == loc->GetCurrentLanguage()->code;
        // Made without a place; LayoutButtons below sets the places once all the buttons exist.
        CMainButton* const button =
            AddTextButton(code, current ? "newshared_button_wide_green" : "newshared_button_wide", name, {});
        // Near the top right corner: on a button of 140 by 40 this is (64, -16) from the middle.
        if (current)
            button->AddSprite(textureManager->GetSpriteInfoPtr("newshared", "newshared_lightON"),
                              button->GetHalfWidth() - 6.0f, 4.0f - button->GetHalfHeight());
    }
    LayoutButtons(m_buttonParent, 0.0f, 16.0f, 150.0f, 46.0f, 2);
}

void CLanguageScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string code = button->GetName();
    // A press on the language that is already set is passed on as the close button's, so nothing
    // is reloaded.
    if (button == m_backButton || code == loc->GetCurrentLanguage()->code)
        CSettingsBoard::ButtonPressed(m_backButton, event);
    else if (ChangeLanguage(code))
    {
        // Reached only when the language has loaded; after a failure the profile keeps its old one
        // and the list stays open.
        m_gameSystems->profile->SetLanguage(code);
        m_gameSystems->profile->Save(fileIO);
    }
}
