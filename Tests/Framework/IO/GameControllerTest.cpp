/*
 * Feeds a virtual SDL joystick into the Windows and the Steam controller class and checks what
 * they report. Input set on the pad reaches a controller with its next Update, so each group of
 * checks follows one. HoldButton plays the same press through both classes, which must answer with
 * the same run of states.
 */
#include "Framework/IO/GameController.h"

#include "Framework/Events/Observer.h"
#include "Tests/Support/SteamPlayers.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

// A pad that SDL takes for a real one.
class CVirtualPad
{
public:
    // The subsystem has to run before a device can be attached. The setters below take an open
    // joystick, not a device index, hence the open at the end.
    CVirtualPad()
    {
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        m_device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                             SDL_CONTROLLER_BUTTON_MAX, 0);
        m_pad = SDL_JoystickOpen(m_device);
    }
    ~CVirtualPad()
    {
        SDL_JoystickClose(m_pad);
        SDL_JoystickDetachVirtual(m_device);
    }
    void Press(int button, bool down = true) { SDL_JoystickSetVirtualButton(m_pad, button, down); }
    void Turn(int axis, int value) { SDL_JoystickSetVirtualAxis(m_pad, axis, static_cast<Sint16>(value)); }

private:
    int m_device;
    SDL_Joystick* m_pad;
};

struct SPresses : CObserver<GameControllerInputPressed>
{
    void HandleEvent(const GameControllerInputPressed&) override { ++count; }
    int count = 0;
};

// Updates 0 to 2 hold A and the left stick, updates 3 and 4 let go. A then reads 1 when it goes
// down, 2 while held, 3 on the update that sees the release and 0 after it.
std::vector<int> HoldButton(C_GameController& controller, CVirtualPad& pad)
{
    std::vector<int> states;
    for (int update = 0; update < 5; ++update)
    {
        pad.Press(SDL_CONTROLLER_BUTTON_A, update < 3);
        pad.Press(SDL_CONTROLLER_BUTTON_LEFTSTICK, update < 3);
        controller.Update();
        states.push_back(controller.GetState(C_GameController::c_buttonA));
    }
    return states;
}

} // namespace

TEST(GameController, StatesAndValuesOfAPad)
{
    CEventManager events;
    SPresses presses;
    presses.Subscribe(&events);
    C_Win_GameController controller;
    controller.SetEventManager(&events);
    controller.Update();
    EXPECT_FALSE(controller.IsConnected());

    auto pad = std::make_unique<CVirtualPad>();
    EXPECT_THAT(HoldButton(controller, *pad), ElementsAre(1, 2, 2, 3, 0));
    EXPECT_EQ(presses.count, 1); // for both buttons

    // A trigger's byte is its raw value / 256 + 128.
    for (const auto& [byte, value] : {std::pair(30, 0.0f), std::pair(142, 0.5f), std::pair(255, 1.0f)})
    {
        // Byte 142 gives 14 * 256 + 128 = 3712, the middle of the raw values 3584 to 3839 that
        // share this byte.
        pad->Turn(SDL_CONTROLLER_AXIS_TRIGGERLEFT, (byte - 128) * 256 + 128);
        controller.Update();
        EXPECT_FLOAT_EQ(controller.GetValue(C_GameController::c_leftTrigger), value) << byte;
    }
    // 3000 lies in the dead zone. The raw range is lopsided by one, yet both ends must reach a
    // full 1.
    for (const auto& [raw, value] : {std::pair(3000, 0.0f), std::pair(32767, 1.0f), std::pair(-32768, -1.0f)})
    {
        pad->Turn(SDL_CONTROLLER_AXIS_RIGHTY, raw);
        controller.Update();
        EXPECT_FLOAT_EQ(controller.GetValue(C_GameController::c_rightStickY), -value) << raw; // upwards is positive
    }

    // The loop above left the trigger fully pulled, so losing the pad has to let go of it.
    pad.reset();
    controller.Update();
    EXPECT_FALSE(controller.IsConnected());
    EXPECT_EQ(controller.GetState(C_GameController::c_leftTrigger), C_GameController::c_released);
}

TEST(GameController, ServedByTheSteamClient)
{
    SSteamPlayer player(1);
    C_Steam_GameController controller(*player.client);
    CVirtualPad pad;
    EXPECT_THAT(HoldButton(controller, pad), ElementsAre(1, 2, 2, 3, 0));
    pad.Turn(SDL_CONTROLLER_AXIS_LEFTX, 32767);
    pad.Turn(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    controller.Update();
    EXPECT_FLOAT_EQ(controller.GetValue(C_GameController::c_leftStickX), 1.0f);
    EXPECT_FLOAT_EQ(controller.GetValue(C_GameController::c_rightTrigger), 1.0f);
}
