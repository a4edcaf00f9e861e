/*
 * Reads a controller into one value per input and derives from it whether the input is up,
 * pressed, held or released. CreateGameController picks the source: the Steam client if there is
 * one, else a pad of the system. Both Update methods fill m_inputs first and call
 * UpdateInputStates last, which compares the new values with the states of the previous update.
 * When the device is lost the values become 0, so a held input still passes through c_released
 * instead of hanging.
 */
#include "Framework/IO/GameController.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/gamepad.h"
#include "Platform/steam_client.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

float Digital(bool down)
{
    return down ? 1.0f : 0.0f;
}

// Triggers, sticks and the presses of the sticks take a firm hand.
float GetThreshold(size_t input)
{
    // This relies on the order of eInput: whatever stands from c_leftTrigger on gets the higher
    // threshold.
    return input >= C_GameController::c_leftTrigger ? 0.5f : 0.1f;
}

} // namespace

// The Steam controller keeps a reference to the client, which must therefore outlive it.
std::unique_ptr<C_GameController> CreateGameController()
{
    if (SteamClient* const steam = Steam())
        return std::make_unique<C_Steam_GameController>(*steam);
    QZLog("!! FAILED TO INITIALISE THE STEAM CONTROLLER !!");
    return std::make_unique<C_Win_GameController>();
}

void C_GameController::ClearValues()
{
    for (SInput& input : m_inputs)
        input.value = 0.0f;
}

void C_GameController::UpdateInputStates()
{
    bool pressed = false;
    for (size_t i = 0; i < m_inputs.size(); ++i)
    {
        SInput& input = m_inputs[i];
        // Without the sign a stick at -0.8 counts as pressed just like one at 0.8.
        const float value = std::abs(input.value);
        const float threshold = GetThreshold(i);
        switch (input.state)
        {
        // A value exactly on the threshold changes neither c_up nor c_held.
        case c_up:
            if (value > threshold)
            {
                input.state = c_pressed;
                pressed = true;
            }
            break;
        // c_pressed lasts a single update: a button with the values 1, 1, 0, 0 goes through
        // pressed, held, released, up.
        case c_pressed:
            input.state = value < threshold ? c_released : c_held;
            break;
        case c_held:
            if (value < threshold)
                input.state = c_released;
            break;
        // A release is followed by c_up whatever the value is, so a quick new press shows one
        // update later.
        default:
            input.state = c_up;
        }
    }
    // One event serves all presses of the update. It is sent after the loop, so that a receiver
    // finds every state already renewed.
    if (pressed && m_eventManager)
        m_eventManager->SendEvent(std::make_unique<GameControllerInputPressed>());
}

// A pad of the system

void C_Win_GameController::Update()
{
    static constexpr std::pair<eInput, PadButton> c_buttons[] = {{c_view, PadButton::Back},
                                                                 {c_pause, PadButton::Start},
                                                                 {c_buttonA, PadButton::A},
                                                                 {c_buttonB, PadButton::B},
                                                                 {c_buttonX, PadButton::X},
                                                                 {c_buttonY, PadButton::Y},
                                                                 {c_dpadUp, PadButton::Up},
                                                                 {c_dpadDown, PadButton::Down},
                                                                 {c_dpadLeft, PadButton::Left},
                                                                 {c_dpadRight, PadButton::Right},
                                                                 {c_leftShoulder, PadButton::LeftShoulder},
                                                                 {c_rightShoulder, PadButton::RightShoulder},
                                                                 {c_leftStick, PadButton::LeftStick},
                                                                 {c_rightStick, PadButton::RightStick}};

    PadState pad;
    // The pad used last is asked first, so a second pad at a lower index doesn't take over. Only
    // when it is gone are the indices searched from 0.
    m_connected = m_userIndex >= 0 && ReadPad(m_userIndex, pad);
    for (int index = 0; !m_connected && index < c_maxPads; ++index)
    {
        m_userIndex = index;
        m_connected = ReadPad(index, pad);
    }
    if (!m_connected)
    {
        // The search left the last index behind; -1 makes the next update go straight to a new
        // search.
        m_userIndex = -1;
        ClearValues();
        UpdateInputStates();
        return;
    }
    for (const auto& [input, button] : c_buttons)
        m_inputs[input].value = Digital(pad.IsDown(button));
    m_inputs[c_leftTrigger].value = GetTriggerValue(pad.leftTrigger);
    m_inputs[c_rightTrigger].value = GetTriggerValue(pad.rightTrigger);
    ApplyRadialDeadZone(pad.leftX, pad.leftY, m_stickDeadZone, m_inputs[c_leftStickX].value,
                        m_inputs[c_leftStickY].value);
    ApplyRadialDeadZone(pad.rightX, pad.rightY, m_stickDeadZone, m_inputs[c_rightStickX].value,
                        m_inputs[c_rightStickY].value);
    UpdateInputStates();
}

float C_Win_GameController::GetTriggerValue(uint8_t trigger) const
{
    // With a threshold of 30 the range is 224: a raw 30 gives 0, 142 gives 0.5 and 254 gives 1.
    // The clamp catches values below 30 and also 255, which would end just above 1.
    const float range = 254.0f - m_triggerThreshold;
    return std::clamp(static_cast<float>(trigger - m_triggerThreshold) / range, 0.0f, 1.0f);
}

// A controller of the Steam client

void C_Steam_GameController::Update()
{
    static constexpr std::pair<eInput, const char*> c_actions[] = {
        {c_view, "view"},          {c_pause, "pause"},          {c_buttonA, "button_a"}, {c_buttonB, "button_b"},
        {c_buttonX, "button_x"},   {c_buttonY, "button_y"},     {c_dpadUp, "dpad_up"},   {c_dpadDown, "dpad_down"},
        {c_dpadLeft, "dpad_left"}, {c_dpadRight, "dpad_right"}, {c_leftShoulder, "l1"},  {c_rightShoulder, "r1"},
        {c_leftStick, "l3"},       {c_rightStick, "r3"}};

    // The previous connection state is kept so that the values are cleared once, on the loss;
    // after that they stay 0.
    const bool wasConnected = std::exchange(m_connected, m_steam.ControllerConnected());
    if (m_connected)
    {
        for (const auto& [input, action] : c_actions)
            m_inputs[input].value = Digital(m_steam.DigitalAction(action));
        const auto trigger = [this](const char* action)
        {
            // An analog action has two axes; the larger one counts, whichever carries the pull.
            const auto [x, y] = m_steam.AnalogAction(action);
            return std::max(x, y);
        };
        m_inputs[c_leftTrigger].value = trigger("l2");
        m_inputs[c_rightTrigger].value = trigger("r2");
        std::tie(m_inputs[c_leftStickX].value, m_inputs[c_leftStickY].value) = m_steam.AnalogAction("Move");
        std::tie(m_inputs[c_rightStickX].value, m_inputs[c_rightStickY].value) = m_steam.AnalogAction("Fire");
    }
    else if (wasConnected)
        ClearValues();
    UpdateInputStates();
}
