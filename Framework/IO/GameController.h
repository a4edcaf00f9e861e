#pragma once

#include "Framework/Events/Event.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

class CEventManager;
class SteamClient;

// At least one input of the controller was pressed in this update.
struct GameControllerInputPressed : IEvent
{
};

// A game controller: 21 inputs, each with a value and a state. Without a device all are 0.
class C_GameController
{
public:
    enum eInput
    {
        c_none,
        c_view,
        c_pause,
        c_buttonA,
        c_buttonB,
        c_buttonX,
        c_buttonY,
        c_dpadUp,
        c_dpadDown,
        c_dpadLeft,
        c_dpadRight,
        c_leftShoulder,
        c_rightShoulder,
        c_leftTrigger, // 0 to 1
        c_rightTrigger,
        c_leftStickX, // -1 to 1
        c_leftStickY,
        c_leftStick,
        c_rightStickX,
        c_rightStickY,
        c_rightStick,
        c_inputCount
    };

    enum eState
    {
        c_up,
        c_pressed, // in this update
        c_held,
        c_released // in this update
    };

    virtual ~C_GameController() = default;

    virtual void Update() {} // once a frame
    virtual float GetValue(int input) const { return m_inputs[input].value; }
    virtual int GetState(int input) const { return m_inputs[input].state; }

    bool IsConnected() const { return m_connected; }
    void SetEventManager(CEventManager* eventManager) { m_eventManager = eventManager; }

protected:
    struct SInput
    {
        float value = 0.0f;
        int state = c_up;
    };

    void UpdateInputStates();
    void ClearValues();

    bool m_connected = false;
    CEventManager* m_eventManager = nullptr;
    std::array<SInput, c_inputCount> m_inputs;
};

// A pad that the system knows. It may be plugged in at any time.
class C_Win_GameController : public C_GameController
{
public:
    void Update() override;

private:
    float GetTriggerValue(uint8_t trigger) const;

    int m_userIndex = -1; // -1: none is known
    float m_stickDeadZone = 0.12f;
    uint8_t m_triggerThreshold = 30;
};

// A controller whose buttons the player assigned in the Steam client, read by the names of its actions.
class C_Steam_GameController : public C_GameController
{
public:
    explicit C_Steam_GameController(SteamClient& steam) : m_steam(steam) {}
    void Update() override;

private:
    SteamClient& m_steam;
};

std::unique_ptr<C_GameController> CreateGameController();
