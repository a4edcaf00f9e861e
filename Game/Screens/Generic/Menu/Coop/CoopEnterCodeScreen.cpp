/*
 * Lets the player type or paste a six-letter code and hands it to a delegate. Typed text, pasted
 * text and backspaces all end in SetCode, which cleans and cuts the code, shows it and reports the
 * change. Submit reports a complete code and closes the popup. Keyboard events only set m_code,
 * m_flashWanted or the count of backspaces; Process then turns these into colour, cursor and flash
 * once a frame. The panel must exist before SetCode runs, because that writes to its text objects.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopEnterCodeScreen.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Platform/dialogs.h"

#include <algorithm>
#include <utility>

#include <utf8.h>

namespace
{

enum eEnterCodeText : unsigned int
{
    ENTER_CODE_PLACEHOLDER = 418
};

constexpr size_t c_lettersToEnter = 6;
constexpr float c_widestCode = 10000.0f;
constexpr std::u32string_view c_excludedFromCodes = U"";
constexpr float c_codeFlashSeconds = 0.25f;
constexpr float c_cursorBlinkSeconds = 0.5f;
constexpr CRGBA c_placeholderGrey = {128, 128, 128, 255};

constexpr const char* c_codeHeadingFont = "oetztype_20";
constexpr const char* c_codeEntryFont = "oetztype_20_black_stroke";
constexpr float c_codePanelY = 10.0f;
constexpr float c_codePanelScale = 0.65f;
constexpr float c_codeParchmentY = -40.0f;
constexpr float c_codeParchmentScale = 1.25f;
constexpr float c_codeHeadingScale = 1.25f;
constexpr float c_codeBoxY = 17.0f;
constexpr float c_codeBoxScale = 1.4f;
constexpr float c_codeCursorY = 4.0f;
constexpr float c_pasteButtonScale = 0.7f;
constexpr float c_pasteButtonInset = 5.0f;
constexpr float c_joinByCodeY = 62.0f;
constexpr float c_joinByCodeScale = 0.75f;
constexpr float c_joinByCodeLabelScale = 1.25f;

// Upper case comes first, so small letters survive the filter: "ab-1c" becomes "ABC".
std::string KeepLetters(const std::string& text)
{
    std::string letters = StringHelper::ToUpper(text);
    std::erase_if(letters, [](char letter) { return letter < 'A' || letter > 'Z'; });
    return letters;
}

} // namespace

void CCoopEnterCodeScreen::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    // CreatePanel and its helpers take both fonts from the font manager, so they are requested
    // here beforehand.
    for (const char* const font : {c_codeHeadingFont, c_codeEntryFont})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CCoopEnterCodeScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = m_processLayers = true;
    // Without this data the delegate is not set here, and so each use of it checks for null.
    if (const auto* const entry = dynamic_cast<const SCoopEnterCodeScreenData*>(data))
        m_delegate = entry->delegate;
    CreateTitle(GetText(c_textPrivateMatch));
    SetBackgroundCornerSprite("newshared", "newshared_vines", POPUP_TOP_LEFT, 1.0f, 1.0f, 0);
    SetBackgroundCornerSprite("newshared", "newshared_vines", POPUP_TOP_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    AddNavButton();
    CreatePanel();

    m_keyboard = CHardwareKeyboard::Create(input);
    // The listener is set after the panel is built, since entered text goes straight to
    // m_codeText.
    m_keyboard->SetListener(this);
    m_keyboard->Show();
    m_flash = TransitionSlot(transitions);
    // Starts with an empty code: this shows the placeholder and tells the delegate that nothing is
    // entered yet.
    SetCode("");
}

void CCoopEnterCodeScreen::Uninit()
{
    // The keyboard has this screen as its listener, so it goes before the base class takes the
    // screen down.
    m_keyboard.reset();
    m_flash = TransitionSlot();
    CPopupScreenBase::Uninit();
}

void CCoopEnterCodeScreen::CreatePanel()
{
    auto* const root = new CBasePositionableObject;
    const auto addStage = [&](const char* file, float y, float scale)
    {
        auto* const stage = AddNode<CCompoundSprite>(
            *root, CVec2(0.0f, y), textureManager->LoadCompound("Assets/JSON/UILayout/Totem/", file, false), nullptr);
        stage->SetScale(scale, scale);
    };
    addStage("panel_back.json", c_codePanelY, c_codePanelScale);
    addStage("panel_parchment.json", c_codeParchmentY, c_codeParchmentScale);
    auto* const heading = AddNode<CTextObject>(*root, CVec2(0.0f, c_codeParchmentY),
                                               fontManager->GetFont(c_codeHeadingFont), GetText(c_textJoinMatch));
    heading->SetColour(c_InkText);
    heading->SetUniformScale(c_codeHeadingScale);
    CreateTextBox(*root);
    CreateJoinButton(*root);
    AddPopupObject(root, m_main.get(), 0);
}

void CCoopEnterCodeScreen::CreateTextBox(CBasePositionableObject& root)
{
    m_textBox = AddNode<CCompoundSpriteButton>(
        root, input, "textbox", false, CVec2(0.0f, c_codeBoxY),
        textureManager->LoadCompound("Assets/JSON/UILayout/", "xp_progress_bar.json", false));
    m_textBox->SetScale(c_codeBoxScale, c_codeBoxScale);
    const std::shared_ptr<CFont> font = fontManager->GetFont(c_codeEntryFont);
    m_codeText = AddNode<CTextObject>(*m_textBox, font, "");
    m_cursor = AddNode<CTextObject>(*m_textBox, CVec2(0.0f, c_codeCursorY), font, "_");
    m_cursor->SetVerticalAlignment(SA_BOTTOM);
    m_cursor->SetVisible(false);

    // The paste button sits in a holder that starts hidden; Process pops it in and out as the
    // clipboard fills and empties.
    m_pasteHolder =
        AddNode<CPoppingObject>(root, this, CPoppingObject::Hidden, TRANSITION_BACK_OUT, TRANSITION_BACK_IN, 0.2f);
    // Places the holder 5 inside the right edge of the box: a scaled width of 200 gives x = 95.
    m_pasteHolder->SetXY(m_textBox->GetScaledWidth() * 0.5f - c_pasteButtonInset, c_codeBoxY);
    m_pasteButton = AddNode<CSpriteButton>(*m_pasteHolder, input, "PasteFromClipboard",
                                           textureManager->GetSpriteInfoPtr("newshared", "paste"), true, 0.0f, 0.0f);
    m_pasteButton->SetUniformScale(c_pasteButtonScale);
    m_pasteButton->AddDelegate({c_anyPointer, BE_CLICK, this});
}

void CCoopEnterCodeScreen::CreateJoinButton(CBasePositionableObject& root)
{
    auto* const join = AddNode<CSpriteButton>(root, input, "join",
                                              textureManager->GetSpriteInfoPtr("newshared", "newshared_button_wide"),
                                              true, 0.0f, c_joinByCodeY);
    join->SetUniformScale(c_joinByCodeScale);
    join->AddDelegate({c_anyPointer, BE_CLICK, this});
    AddNode<CTextObject>(*join, fontManager->GetFont(c_codeEntryFont), GetText(c_textJoin))
        ->SetUniformScale(c_joinByCodeLabelScale);
}

// Entering

std::string CCoopEnterCodeScreen::Filter(const std::string& text) const
{
    // utf8to32 throws on malformed input, so invalid sequences are replaced before the conversion.
    std::u32string characters = utf8::utf8to32(utf8::replace_invalid(text)); // the clipboard holds anything
    std::erase_if(characters,
                  [&](char32_t character)
                  {
                      // A character that the font cannot draw is dropped. This needs m_codeText,
                      // so the panel must exist.
                      return !m_codeText->GetFont()->HasCharacter(character) ||
                             c_excludedFromCodes.find(character) != c_excludedFromCodes.npos;
                  });
    return utf8::utf32to8(characters);
}

// Cuts by count and then by drawn width, and tells whether anything was lost. "ABCDEFGH" becomes
// "ABCDEF" and gives true; "ABC", if it fits, stays and gives false.
bool CCoopEnterCodeScreen::CutCodeToFit()
{
    const size_t entered = m_code.size();
    m_code.resize(std::min(entered, c_lettersToEnter));
    // Drops one letter from the end at a time until the text fits; if not even one letter did, the
    // code would end up empty.
    for (; !m_code.empty(); m_code.pop_back())
    {
        m_codeText->SetText(m_code);
        // The width is read next, so the vertices must be those of the text just set.
        m_codeText->RefreshVertices();
        if (m_codeText->GetWidth() <= c_widestCode)
            break;
    }
    return m_code.size() < entered;
}

// Every change of m_code passes through here, so the shown text and the delegate stay in step with
// it.
void CCoopEnterCodeScreen::SetCode(const std::string& text)
{
    m_code = KeepLetters(text);
    if (CutCodeToFit())
        m_flashWanted = true;
    // An empty code never enters the loop in CutCodeToFit, so the text has to be set here for the
    // placeholder to appear.
    m_codeText->SetText(m_code.empty() ? GetText(ENTER_CODE_PLACEHOLDER) : m_code);
    if (m_delegate)
        m_delegate->OnCodeChanged(m_code);
    // The cursor belongs to the empty box. It is hidden at the first letter, and BlinkCursor
    // brings it back once the code is empty again.
    if (!m_code.empty())
        m_cursor->SetVisible(false);
}

void CCoopEnterCodeScreen::OnTextEntered(const std::string& text, const std::map<int, bool>& modifiers)
{
    // A modifier that is not in the map counts as not held.
    const auto control = modifiers.find(KEY_CONTROL);
    const bool controlHeld = control != modifiers.end() && control->second;
    // A paste can arrive as the text "^V" or as a v while control is held; both are accepted.
    if (text == "^V" || (controlHeld && (text == "v" || text == "V")))
        Paste();
    else if (controlHeld)
        return;
    else if (text == "\n")
        Submit();
    else
        SetCode(Filter(m_code + text));
}

void CCoopEnterCodeScreen::Paste()
{
    std::string text = GetClipboardText();
    if (text.empty()) // whoever holds it may have answered too late
        text = GetClipboardText();
    // A paste replaces the code instead of adding to it. With "ABC" entered, "xyz" gives "XYZ",
    // while "123" holds no letters and leaves "ABC" alone.
    if (const std::string letters = KeepLetters(Filter(text)); !letters.empty())
        SetCode(letters);
}

void CCoopEnterCodeScreen::Submit()
{
    if (GetPopupState() != POPUP_OPEN) // keys arrive while it opens and closes, too
        return;
    // A short code keeps the popup open and answers with a flash; the delegate hears nothing.
    if (m_code.size() < c_lettersToEnter)
    {
        m_flashWanted = true;
        return;
    }
    if (m_delegate)
        m_delegate->OnCodeEntered(m_code);
    input->Reset();
    ClosePopup();
}

void CCoopEnterCodeScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button == m_pasteButton)
        Paste();
    else if (button->GetName() != "join")
        CPopupScreenBase::ButtonPressed(button, event);
    else if (!m_code.empty())
        Submit();
}

// The frame

void CCoopEnterCodeScreen::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // Backspaces are applied before the colouring, so the colour of this frame fits the code that
    // is left.
    ApplyBackspaces();
    HasClipboardText() ? m_pasteHolder->PopIn() : m_pasteHolder->PopOut();
    ColourCode(time.frameTime);
}

void CCoopEnterCodeScreen::ApplyBackspaces()
{
    // The exchange resets the count, so no press is used twice. The smaller of the two numbers
    // keeps the subtraction from wrapping: 5 presses on 3 letters leave an empty code.
    if (const size_t presses = std::exchange(m_pendingBackspaces, 0))
        SetCode(m_code.substr(0, m_code.size() - std::min(presses, m_code.size())));
}

void CCoopEnterCodeScreen::ColourCode(float frameTime)
{
    // The wish is cleared as it is read, so one refusal starts one flash.
    if (std::exchange(m_flashWanted, false))
        m_flash.Play(0.0f, 1.0f, c_codeFlashSeconds, TRANSITION_LINEAR);
    // A running flash outranks the other colours. Its red goes from 235 to 255, with 245 at half
    // way, which stays within a byte while the value lies between 0 and 1.
    if (m_flash.IsRunning())
        m_codeText->SetColour({static_cast<uint8_t>(235.0f + 20.0f * m_flash.GetValue()), 100, 100, 255});
    else if (!m_code.empty())
        m_codeText->SetColour(c_White);
    else
    {
        BlinkCursor(frameTime);
        m_codeText->SetColour(c_placeholderGrey);
    }
}

// Called while the code is empty and no flash runs, so the time stands still otherwise. The cursor
// switches once more than half a second has gathered; the count then restarts at 0 and the excess
// is dropped.
void CCoopEnterCodeScreen::BlinkCursor(float frameTime)
{
    if ((m_cursorTime += frameTime) <= c_cursorBlinkSeconds)
        return;
    m_cursorTime = 0.0f;
    m_cursor->SetVisible(!m_cursor->IsVisible());
    m_cursor->SetX(-m_codeText->GetScaledWidth() * m_textBox->GetScale().x);
}
