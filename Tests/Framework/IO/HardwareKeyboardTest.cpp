/*
 * Types on a CInput and checks which text a CHardwareKeyboard passes to its listener. Typing
 * counts only between Show and Hide with a listener set, so no stray 'x' may turn up in the
 * result.
 */
#include "Framework/IO/HardwareKeyboard.h"

#include <gtest/gtest.h>

TEST(HardwareKeyboard, WhatIsTypedReachesTheListener)
{
    struct CField : IKeyboardListener
    {
        void OnTextEntered(const std::string& entered, const std::map<int, bool>& modifiers) override
        {
            // The brackets make a held shift visible. at() throws on a missing key, so the map
            // needs an entry for shift even while it is up.
            text += (modifiers.at(KEY_SHIFT) ? "<" + entered + ">" : entered);
        }
        void OnBackspace() override { text.pop_back(); }
        void SetText(const char*) override {}
        std::string text;
    } field;

    CInput input;
    input.CharKeyDown('x'); // nobody listens yet
    {
        const auto keyboard = CHardwareKeyboard::Create(&input);
        keyboard->SetListener(&field);
        input.CharKeyDown('x'); // not shown yet
        keyboard->Show();
        input.SpecialKeyDown(KEY_SHIFT);
        input.CharKeyDown('A');
        input.SpecialKeyUp(KEY_SHIFT);
        input.CharKeyDown('b');
        input.CharKeyDown('b');
        input.SpecialKeyDown(KEY_BACKSPACE);
        input.SpecialKeyDown(KEY_SPACE);
        // The first argument names the key, the second the character, here é, which arrives as two
        // bytes of UTF-8.
        input.CharKeyDown('2', 0xe9);
        input.CharKeyDown('A', 0x444); // beyond the characters that keys are known by
        EXPECT_TRUE(input.IsCharState('2', CInput::KEY_HELD) && input.IsCharState('a', CInput::KEY_HELD));
        // Escape adds no text, code 22 arrives as the two characters ^V, and enter as a line feed.
        input.SpecialKeyDown(KEY_ESCAPE);
        input.CharKeyDown(22);
        input.SpecialKeyDown(KEY_ENTER);
        keyboard->Hide();
        input.CharKeyDown('x');
    }
    input.CharKeyDown('x');
    EXPECT_EQ(field.text, "<A>b \xc3\xa9^V\n");
}
