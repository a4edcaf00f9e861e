#pragma once

#include "Framework/Math/Vec2.h"
#include "Platform/window.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class C_GameController;
class CTextureManager;

// Hears of every change of the pointers, keys and the wheel. Who joins during a notification hears the next one.
class IInput
{
public:
    virtual ~IInput() = default;
    virtual void TouchBegan(int index, const CVec2& position);
    virtual void TouchMoved(int index, const CVec2& position);
    virtual void TouchEnded(int index, const CVec2& position);
    virtual void TouchReleased(int index);
    virtual void TouchCancelled(int index);
    virtual void KeyDown(int key);
    virtual void KeyUp(int key);
    virtual void InputReset();
    virtual void MouseWheel(float delta);
};

// The state of pointers, keys and the wheel in the running frame, for screens that look, and the list of those that
// listen. Positions are logical screen units. Main thread only.
class CInput
{
public:
    enum ePointerFlags : uint32_t
    {
        POINTER_BEGAN = 1, // in this frame
        POINTER_DOWN = 2,
        POINTER_HOVERS = 4, // a mouse over the window with no button held
        POINTER_ENDED = 8   // in this frame
    };

    enum eKeyFlags : uint32_t
    {
        KEY_WENT_DOWN = 1, // in this frame
        KEY_WENT_UP = 4,   // in this frame
        KEY_HELD = 8
    };

    static constexpr int c_mouse = 1;                   // the kind of pointer that hovers
    static constexpr int c_firstSpecialKey = KEY_SHIFT; // smaller codes are characters

    struct SPointer
    {
        int index = -1;
        uint32_t flags = 0;
        CVec2 start;
        CVec2 current;
        CVec2 hover;
        CVec2 end;
        double startTime = 0.0;
        double moveTime = 0.0;
        double hoverTime = 0.0;
        double endTime = 0.0;
        float pressure = 0.0f;
        int kind = 0;
        int id = 0; // 0: the mouse, or a record that is free
    };

    CInput();
    CInput(const CInput&) = delete;
    CInput& operator=(const CInput&) = delete;
    virtual ~CInput();

    virtual void TouchBegan(int index, float x, float y, int id, int kind, float pressure);
    virtual void TouchMoved(int index, float x, float y, int id, int kind, float pressure);
    virtual void TouchEnded(int index, float x, float y, int id, int kind);
    virtual void TouchCancelled(int index, int id, int kind);
    virtual void SpecialKeyDown(int key);
    // What the key writes, where that is not the character that it counts as, is only told to the listeners.
    virtual void CharKeyDown(int character, int typed = 0);
    virtual void SpecialKeyUp(int key);
    virtual void CharKeyUp(int character);
    virtual void MouseWheel(float delta);
    virtual void CreateSoftwareCursor(CTextureManager*) {}
    virtual void SetSoftwareCursor(bool) {}
    virtual bool HasSoftwareCursor() const { return false; } // there is a picture of one
    virtual void Update() {}
    virtual void BeginFrame();
    virtual void EndFrame();

    void AddListener(IInput* listener);
    void RemoveListener(IInput* listener);
    const std::vector<IInput*>& GetListeners() const { return m_listeners; }

    // Drops what is pressed, so that the next screen does not see it.
    void Reset();

    bool IsKeyState(int key, uint32_t flags) const;
    bool IsCharState(int character, uint32_t flags) const;
    bool IsAnyKeyHeld() const;
    void ClearKey(int key);

    // Pointers are numbered 0 to 5; the mouse is 0.
    const SPointer& GetPointer(int number) const;
    CVec2 GetPointerPosition(int number) const { return GetPointer(number).current; }
    bool IsPointerState(int number, uint32_t flags) const { return (GetPointer(number).flags & flags) != 0; }
    static bool IsLongPress(const SPointer& pointer, float minimumPressure, double seconds);

    // Counts the frames, for listeners that are not asked in each.
    uint32_t GetFrame() const { return m_frame; }

    float GetWheel() const { return m_wheel; }
    C_GameController* GetGameController() const { return m_gameController.get(); }

private:
    SPointer* FindPointer(int id);
    void HoldKey(int slot);
    void TellKeyDown(int key);
    void ReleaseKey(int slot, int reported);

    std::array<SPointer, 6> m_pointers;
    std::array<uint32_t, KEY_COUNT> m_keys = {}; // eKeyFlags
    float m_wheel = 0.0f;
    uint32_t m_frame = 0;
    template <typename Tell> void TellListeners(Tell tell);

    std::vector<IInput*> m_listeners; // null: left during a notification
    int m_walks = 0;                  // notifications running on the stack
    std::unique_ptr<C_GameController> m_gameController;
};
