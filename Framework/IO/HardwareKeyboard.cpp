/*
 * Turns key events from CInput into text for one listener. The constructor registers the object
 * with CInput and the destructor takes it out again, so the CInput must outlive it.
 */
#include "Framework/IO/HardwareKeyboard.h"

#include <iterator>
#include <utf8.h>

namespace
{

constexpr int c_pasteCharacter = 22; // what Ctrl+V types
constexpr int c_lastModifier = 260;

} // namespace

std::unique_ptr<CHardwareKeyboard> CHardwareKeyboard::Create(CInput* input)
{
    return std::make_unique<CHardwareKeyboard>(input);
}

CHardwareKeyboard::CHardwareKeyboard(CInput* input) : m_input(input)
{
    // Gives each special key an entry, so a listener finds "not held" rather than no entry.
    for (int key = CInput::c_firstSpecialKey; key < KEY_COUNT; ++key)
        m_modifiers[key] = false;
    m_input->AddListener(this);
}

CHardwareKeyboard::~CHardwareKeyboard()
{
    m_input->RemoveListener(this);
}

void CHardwareKeyboard::KeyDown(int key)
{
    if (!m_shown || !m_listener)
        return;
    std::string text;
    // Tested first, or a later branch would take 22 for an ordinary key.
    if (key == c_pasteCharacter)
        text = "^V";
    else if (key < CInput::c_firstSpecialKey)
        utf8::append(static_cast<char32_t>(key), std::back_inserter(text));
    else if (key <= c_lastModifier)
        m_modifiers[key] = true;
    else if (key == KEY_BACKSPACE)
        m_listener->OnBackspace();
    else if (key == KEY_ENTER)
        text = "\n";
    else if (key == KEY_SPACE)
        text = " ";
    if (!text.empty())
        m_listener->OnTextEntered(text, m_modifiers);
}

void CHardwareKeyboard::KeyUp(int key)
{
    // Not tied to m_shown: a modifier let go after Hide must not stay held.
    if (key >= CInput::c_firstSpecialKey && key <= c_lastModifier)
        m_modifiers[key] = false;
}
