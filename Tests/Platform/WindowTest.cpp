#include "Platform/window.h"

#include "Platform/sdl_window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <cstring>

TEST(Window, KeysOfEveryLayoutReachTheShortcuts)
{
    const struct
    {
        SDL_Scancode key;
        int held;
        const char* text;
        int code; // 0: nothing is reported
        int typed;
    } cases[] = {
        {SDL_SCANCODE_Q, 0, "a", 'a', 0}, // French: what the key says
        {SDL_SCANCODE_2, 0, "é", '2', 0xe9},       {SDL_SCANCODE_2, KMOD_SHIFT, "2", '2', 0},
        {SDL_SCANCODE_2, KMOD_RALT, "~", '~', 0},  {SDL_SCANCODE_COMMA, 0, ";", ';', 0}, // has the full stop on it
        {SDL_SCANCODE_A, 0, "ф", 'A', 0x444},      {SDL_SCANCODE_A, KMOD_SHIFT, "Ф", 'A', 0x424},
        {SDL_SCANCODE_COMMA, 0, "б", ',', 0x431},  {SDL_SCANCODE_COMMA, KMOD_SHIFT, "Б", 0, 0},
        {SDL_SCANCODE_Q, 0, ";", 'Q', ';'},        // Greek
        {SDL_SCANCODE_M, KMOD_SHIFT, "?", '?', 0}, // French, on the key of the comma
        {SDL_SCANCODE_1, KMOD_SHIFT, "!", '!', 0}, {SDL_SCANCODE_LEFTBRACKET, 0, "х", 0, 0},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.text);
        const auto translate = [&](Uint32 type)
        {
            SDL_Event event = {};
            event.type = type;
            if (type == SDL_TEXTINPUT)
            {
                std::strcpy(event.text.text, test.text);
            }
            else
            {
                event.key.keysym.scancode = test.key;
                event.key.keysym.mod = static_cast<Uint16>(test.held);
            }
            TranslateEvent(event);
        };
        translate(SDL_KEYDOWN);
        translate(SDL_TEXTINPUT);
        translate(SDL_KEYUP);
        Event event;
        if (test.code != 0)
        {
            ASSERT_TRUE(NextEvent(event));
            EXPECT_EQ(event.kind, EventKind::CharDown);
            EXPECT_EQ(event.code, test.code);
            EXPECT_EQ(event.typed, test.typed);
            ASSERT_TRUE(NextEvent(event));
            EXPECT_EQ(event.kind, EventKind::CharUp);
            EXPECT_EQ(event.code, test.code);
        }
        EXPECT_FALSE(NextEvent(event));
    }
}

TEST(Window, OnlyWholeNotchesOfTheWheelCount)
{
    SDL_Event wheel = {};
    wheel.type = SDL_MOUSEWHEEL;
    wheel.wheel.y = 1; // the system has added a touchpad's quarters up, and turned them as the player set it
    wheel.wheel.preciseY = 0.25f;
    wheel.wheel.direction = SDL_MOUSEWHEEL_FLIPPED;
    TranslateEvent(wheel);
    Event event;
    ASSERT_TRUE(NextEvent(event));
    EXPECT_EQ(event.wheel, 120.0f);
}
