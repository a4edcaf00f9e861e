/*
 * Puts questions to the player and shows alerts. A question does not report its answer at once:
 * ButtonPressed remembers the button and starts the closing, and OnClosed then tells the listener.
 * Each Init calls SetupQuestion first, then AddAnswer for its buttons, and LayoutButtons last to
 * place them. An alert has no listener and only a button to leave by.
 */
#include "Game/Screens/Generic/ConfirmationScreen.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/IO/Input.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"

void CQuestionScreen::SetupQuestion(IButtonDelegate* listener, const std::string& title, const std::string& body)
{
    m_listener = listener;
    m_passInputToLayers = true;
    CreateBoard();
    CreateTitle(title);
    CreateBodyText(body);
}

void CQuestionScreen::AddAnswer(const std::string& name, const std::string& label, bool declines)
{
    CMainButton* const button = AddButton(name, "newshared_button_wide", "", label, {});
    if (CTextObject* const text = button->GetLabel(); text && !declines)
        text->SetColour(c_GoldText); // both have the same face
    // A declining answer takes the back press wherever it stands in the order; without one, the
    // first answer added has it.
    if (declines || !m_backButton)
        m_backButton = button;
}

void CQuestionScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    m_answer = button;
    input->Reset();
    ClosePopup();
}

void CQuestionScreen::OnClosed()
{
    SButtonCB press;
    // A screen closed in another way than by one of its answers tells the listener nothing.
    if (m_listener && m_answer)
        m_listener->ButtonPressed(m_answer.Get(), press);
}

void CConfirmationScreen::Init(const IScreenData* data)
{
    CQuestionScreen::Init(data);
    // Used when the data is null or of another type, so that the screen opens with default values.
    static const SConfirmationScreenData s_nothing;
    const auto* const given = dynamic_cast<const SConfirmationScreenData*>(data);
    const SConfirmationScreenData& question = given ? *given : s_nothing;
    // Added to the layout's own position, and before SetupQuestion creates the text there.
    m_layout.body += question.bodyTextOffset;
    SetupQuestion(question.listener, question.titleText, question.bodyText);
    if (question.buttonSet == BUTTON_SET_NO_YES)
    {
        AddAnswer("ConfirmNo", GetText(c_textNo), true);
        AddAnswer("ConfirmYes", GetText(c_textYes), false);
    }
    else if (question.buttonSet == BUTTON_SET_OK)
        AddAnswer("ConfirmOk", GetText(c_textOk), true);
    // An origin of zero means that none was given and keeps the layout's own.
    if (question.buttonOrigin != CVec2())
    {
        m_layout.x = question.buttonOrigin.x;
        m_layout.y = question.buttonOrigin.y;
    }
    LayoutButtons();
}

void CGenericConfirmationScreen::Init(const IScreenData* data)
{
    CQuestionScreen::Init(data);
    static const SGenericConfirmationScreenData s_nothing;
    const auto* const given = dynamic_cast<const SGenericConfirmationScreenData*>(data);
    const SGenericConfirmationScreenData& question = given ? *given : s_nothing;
    m_layout.bodyScale = 0.85f;
    SetupQuestion(question.listener, question.titleText, question.bodyText);
    if (!question.extraLine.empty())
    {
        // Placed from the buttons' origin: with that at y 100, the line stands at y 67.
        CTextObject* const extra = new CTextObject({m_layout.x, m_layout.y - 33.0f}, m_font24, question.extraLine);
        AddPopupObject(extra, m_main.get(), 1);
    }
    AddAnswer(question.noName, question.noLabel, true);
    AddAnswer(question.yesName, question.yesLabel, false);
    LayoutButtons();
}

void CAlertScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    CreateBoard();
    if (const auto* const alert = dynamic_cast<const SAlertScreenData*>(data))
    {
        CreateTitle(GetText(static_cast<unsigned int>(alert->titleTextId)));
        CreateBodyText(GetText(static_cast<unsigned int>(alert->bodyTextId)));
    }
    // Added with or without data, so that even an empty alert can be closed.
    AddNavButton();
}
