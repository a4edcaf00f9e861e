/*
 * Offers the ways out of a pause and three switches. ButtonPressed sorts the presses: a switch
 * takes effect and is saved at once, a choice that would lose something first opens a
 * confirmation, and any other choice closes the popup. The confirmation reports its buttons to
 * this same screen; m_askedChoice and m_confirmed carry the question and its answer over to
 * ScreenClosed. Act then carries out the choice once the popup has closed.
 */
#include "Game/Screens/Generic/Game/Popups/PauseScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Game/Objects/UI/SwitchPlate.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr float c_pauseColumn = 110.0f; // from the middle
constexpr float c_roundButtonsY = -52.0f;
constexpr float c_roundLabelGap = 11.0f;
constexpr float c_switchLabelY = 58.0f;
constexpr float c_switchY = 88.0f;
constexpr float c_switchWidth = 104.0f;

} // namespace

void CPauseScreen::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    // May be null; the popup is then laid out as for a single player, without a restart button.
    const CGameScreen* const game = GetGame();
    const bool coop = game && game->IsCoop(); // the partner plays on
    CreateLargeBoard(loc->GetText(coop ? "LOC_PAUSE_COOP_TITLE" : "LOC_PAUSE_TITLE"));
    // Has to be set before the first button is added, as the round buttons' cells lie on this
    // sheet.
    m_buttonDef.buttonSheet = "game_popups";
    m_backButton = AddRoundButton("Resume", "resume_button", "LOC_PAUSE_RESUME", 0.0f);
    if (game && game->OffersRestart())
        AddRoundButton("Restart", "restart_button", "LOC_PAUSE_RESTART", -c_pauseColumn);
    AddRoundButton("Home", "home_button", "LOC_POPUP_HOME", c_pauseColumn);

    // Keeps the row centred: two switches stand at -55 and 55, three at -110, 0 and 110.
    const float musicX = coop ? -0.5f * c_pauseColumn : -c_pauseColumn;
    AddSwitch("Music", "music_icon", "LOC_PAUSE_MUSIC", musicX, C_GameMusicManager::GetInstance().IsEnabled());
    AddSwitch("Sound", "sound_icon", "LOC_PAUSE_SOUND", musicX + c_pauseColumn,
              C_GameSFXManager::GetInstance().IsEnabled());
    if (!coop) // there the players start every round
        AddSwitch("AutoRound", "auto_round_icon", "LOC_PAUSE_AUTO_ROUND", c_pauseColumn,
                  m_gameSystems->profile->AutoRoundOn);
}

CMainButton* CPauseScreen::AddRoundButton(const std::string& name, const char* cell, const char* textKey, float x)
{
    CMainButton* const button = AddButton(name, cell, "", "", {x, c_roundButtonsY});
    // The text goes under the button and not on it, 11 below its lower edge.
    button->AddLabel(m_buttonDef.font, loc->GetText(textKey), 0.0f, button->GetHalfHeight() + c_roundLabelGap, c_White);
    return button;
}

void CPauseScreen::AddSwitch(const std::string& name, const char* icon, const char* textKey, float x, bool on)
{
    AddPopupObject(CreateSwitchPlate(*this, this, name, icon, on, {x, c_switchY}), m_main.get(), 2);
    AddParagraph(loc->GetText(textKey), {x, c_switchLabelY}, c_switchWidth);
}

void CPauseScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const std::string name = button->GetName();
    // These two belong to the confirmation, whose listener this screen is. They only note the
    // answer; ScreenClosed acts on it when the question has gone.
    if (name == "ConfirmYes" || name == "ConfirmNo")
        m_confirmed = name == "ConfirmYes";
    else if (dynamic_cast<CToggleButton*>(button))
        Flip(*button);
    else if (const char* const warning = GetWarningKey(name))
        AskBefore(name, warning);
    else
        Choose(name);
}

// Takes only a CToggleButton: the static cast relies on the check in ButtonPressed.
void CPauseScreen::Flip(CBaseButton& button)
{
    CToggleButton& toggle = static_cast<CToggleButton&>(button);
    // The button doesn't turn itself over, so its state here is still the old one.
    const bool on = !toggle.IsToggled();
    toggle.SetToggled(on);
    // A switch with neither of these names counts as the one for automatic rounds, so a fourth
    // switch needs a branch of its own.
    if (button.GetName() == "Music")
        C_GameMusicManager::GetInstance().SetEnabled(on);
    else if (button.GetName() == "Sound")
    {
        C_GameSFXManager::GetInstance().SetEnabled(on);
        PlayTap(); // the button's own came before the sounds were on
    }
    else
        m_gameSystems->profile->AutoRoundOn = on;
    m_gameSystems->profile->Save(fileIO);
}

// The first loss that applies gives the warning, so the order matters. Home in a game that can be
// saved warns only if saving fails or a round is running; between rounds it leaves without a
// question.
const char* CPauseScreen::GetWarningKey(const std::string& choice) const
{
    const CGameScreen* const game = GetGame();
    if (!game || choice == "Resume")
        return nullptr;
    // Nothing has been played yet, so neither restarting nor leaving loses anything.
    if (!game->HasBegun())
        return nullptr;
    if (choice == "Restart")
        return "LOC_PAUSE_RESTART_WARNING";
    // From here on the choice is to leave, as Resume and Restart are dealt with above.
    if (!game->CanSaveGame())
        return "LOC_PAUSE_UNSAVED_WARNING";
    if (DoSavesFail(*m_gameSystems))
        return "LOC_PAUSE_SAVES_FAIL_WARNING";
    return m_gameSystems->roundManager->running ? "LOC_PAUSE_ROUND_WARNING" : nullptr;
}

void CPauseScreen::AskBefore(const std::string& choice, const char* warningKey)
{
    m_askedChoice = choice;
    SConfirmationScreenData question;
    question.listener = this;
    question.titleText = loc->GetText(choice == "Restart" ? "LOC_PAUSE_RESTART_QUESTION" : "LOC_LEAVE_TITLE");
    question.bodyText = loc->GetText(warningKey);
    // The callback holds its own copy of the question, since it may run after this function has
    // returned.
    HideAllButtons([this, question](int)
                   { AddChild(GetScreen("ConfirmationScreen", m_gameSystems), &question, 0, -1.0f); });
}

// A confirmation that goes without an answer leaves m_confirmed false, which counts as a no.
void CPauseScreen::ScreenClosed(SScreenClosed closed)
{
    if (m_confirmed)
        Choose(m_askedChoice);
    else
        CGamePopup::ScreenClosed(closed);
}

// The saved game stays, with what was built since the last round.
void CPauseScreen::GoHome(CGameScreen& game)
{
    game.SaveBeforeLeaving();
    HandOver(m_gameSystems, "MainMenuScreen");
}

// Only resuming ends the pause. The other two leave the game at rest, since it is about to be
// replaced.
void CPauseScreen::Act(CGameScreen& game, const std::string& choice)
{
    if (choice == "Restart")
        RestartBehindTransition(game);
    else if (choice == "Home")
        GoHome(game);
    else
        game.Unpause();
}
