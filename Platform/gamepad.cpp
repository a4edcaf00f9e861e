/*
 * Polls game controllers through SDL and gives each a fixed place whose state ReadPad hands out.
 * Nothing happens between calls: ReadPad starts SDL's part on first use, updates it, lets FindPads
 * close lost pads and open new ones, and then reads the requested place. Dead zones are not
 * applied there; ApplyRadialDeadZone does that for raw axes.
 */
#include "Platform/gamepad.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace
{

// The position is the pad's index for callers; null marks a free place.
std::array<SDL_GameController*, c_maxPads> s_pads = {};

// Tried once per run: a failed start stays failed.
bool StartPads()
{
    static const bool s_started = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    return s_started;
}

// A pad keeps its index until it is unplugged.
void FindPads()
{
    // Lost pads go first, so that their places are free for the new ones in the same call.
    for (SDL_GameController*& pad : s_pads)
    {
        if (pad && !SDL_GameControllerGetAttached(pad))
        {
            SDL_GameControllerClose(pad);
            pad = nullptr;
        }
    }
    for (int device = 0; device < SDL_NumJoysticks(); ++device)
    {
        const auto free = std::ranges::find(s_pads, nullptr);
        if (free == s_pads.end())
            return;
        // Device numbers shift as pads come and go, so the instance ID tells whether this one is
        // already open. A failed opening leaves the place free.
        if (SDL_IsGameController(device) && !SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(device)))
            *free = SDL_GameControllerOpen(device);
    }
}

int16_t Upwards(int16_t down)
{
    // -32768 turned round would be 32768, one more than the type holds, so it becomes 32767.
    return static_cast<int16_t>(std::min(-down, 32767));
}

} // namespace

bool ReadPad(int index, PadState& state)
{
    // The order must follow PadButton, since the position becomes the bit: DPAD_UP stands at 6, as
    // PadButton::Up does, and sets 0x40.
    static constexpr std::array<SDL_GameControllerButton, 14> c_buttons = {SDL_CONTROLLER_BUTTON_BACK,
                                                                           SDL_CONTROLLER_BUTTON_START,
                                                                           SDL_CONTROLLER_BUTTON_A,
                                                                           SDL_CONTROLLER_BUTTON_B,
                                                                           SDL_CONTROLLER_BUTTON_X,
                                                                           SDL_CONTROLLER_BUTTON_Y,
                                                                           SDL_CONTROLLER_BUTTON_DPAD_UP,
                                                                           SDL_CONTROLLER_BUTTON_DPAD_DOWN,
                                                                           SDL_CONTROLLER_BUTTON_DPAD_LEFT,
                                                                           SDL_CONTROLLER_BUTTON_DPAD_RIGHT,
                                                                           SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
                                                                           SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
                                                                           SDL_CONTROLLER_BUTTON_LEFTSTICK,
                                                                           SDL_CONTROLLER_BUTTON_RIGHTSTICK};

    if (index < 0 || index >= c_maxPads || !StartPads())
        return false;
    SDL_GameControllerUpdate();
    FindPads();
    SDL_GameController* const pad = s_pads[static_cast<size_t>(index)];
    if (!pad)
        return false;
    state = PadState();
    for (size_t button = 0; button < c_buttons.size(); ++button)
        state.buttons |= static_cast<uint32_t>(SDL_GameControllerGetButton(pad, c_buttons[button])) << button;
    const auto axis = [&](SDL_GameControllerAxis which) { return SDL_GameControllerGetAxis(pad, which); };
    // SDL's triggers run from 0 to 32767; dropping seven bits gives 0 to 255, with 16384 becoming
    // 128.
    state.leftTrigger = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) >> 7);
    state.rightTrigger = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) >> 7);
    state.leftX = axis(SDL_CONTROLLER_AXIS_LEFTX);
    state.leftY = Upwards(axis(SDL_CONTROLLER_AXIS_LEFTY));
    state.rightX = axis(SDL_CONTROLLER_AXIS_RIGHTX);
    state.rightY = Upwards(axis(SDL_CONTROLLER_AXIS_RIGHTY));
    return true;
}

void ApplyRadialDeadZone(int16_t rawX, int16_t rawY, float deadZone, float& x, float& y)
{
    x = static_cast<float>(rawX) / 32767.0f;
    y = static_cast<float>(rawY) / 32767.0f;
    const float length = std::sqrt(x * x + y * y);
    // The dead zone must be below 1. With 0.2, a stick at 0.6 along one axis gets the factor 0.4 /
    // 0.8 = 0.5 and ends at 0.3. In the corners the length exceeds 1 and so does the factor, hence
    // the clamping.
    const float factor = length < deadZone ? 0.0f : (length - deadZone) / (1.0f - deadZone);
    x = std::clamp(x * factor, -1.0f, 1.0f);
    y = std::clamp(y * factor, -1.0f, 1.0f);
}
