#pragma once

#include <cstdint>

enum class PadButton : uint8_t
{
    Back,
    Start,
    A,
    B,
    X,
    Y,
    Up,
    Down,
    Left,
    Right,
    LeftShoulder,
    RightShoulder,
    LeftStick,
    RightStick
};

struct PadState
{
    uint32_t buttons = 0; // bit n is PadButton n
    uint8_t leftTrigger = 0;
    uint8_t rightTrigger = 0;
    int16_t leftX = 0; // to the right
    int16_t leftY = 0; // upwards
    int16_t rightX = 0;
    int16_t rightY = 0;

    bool IsDown(PadButton button) const { return (buttons >> static_cast<unsigned>(button) & 1) != 0; }
};

constexpr int c_maxPads = 4;

// False when no pad has this index. Main thread only.
bool ReadPad(int index, PadState& state);

// Takes raw axes to -1..1, with nothing inside the dead zone.
void ApplyRadialDeadZone(int16_t rawX, int16_t rawY, float deadZone, float& x, float& y);
