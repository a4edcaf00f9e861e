#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/TrackedPointer.h"

#include <cstdint>
#include <vector>

class CBaseButton;
struct SGameTime;

// What can happen to a button. Bits, for the masks of SButtonDelegateEntry.
enum eButtonEvent : uint32_t
{
    BE_PRESS = 1, // a pointer went down inside
    BE_RELEASE_INSIDE = 2,
    BE_MOVE_INSIDE = 4,
    BE_CLICK = 8,     // went down and was released inside
    BE_DRAG_OUT = 16, // a pressed pointer left
    BE_MOVE_OUTSIDE = 32
};

// A pointer that is down on a button.
struct SButtonTouch
{
    enum eState : int32_t
    {
        NONE = 0,
        BEGAN = 1,
        MOVED = 2,
        ENDED = 4
    };

    int32_t index = 0; // the pointer's
    eState state = NONE;
    eState previousState = NONE;
    CVec2 start;
    CVec2 position;
    CVec2 previousPosition;
};

// One event of a button, for its delegates.
struct SButtonCB
{
    uint32_t touchMask = 0; // 1, 2, 4, 8 for the first four pointers, 15 for any other
    uint32_t reserved = 0;
    eButtonEvent event = BE_CLICK;
    const SButtonTouch* touch = nullptr; // null when a key did it
};

// Receives the presses of buttons and drives the buttons it was registered with: a screen is one. Any button, the one
// that was pressed included, may be destroyed from inside ButtonPressed, and so may the delegate.
class IButtonDelegate : public CTracked
{
public:
    IButtonDelegate() = default;
    IButtonDelegate(const IButtonDelegate&) = delete;
    IButtonDelegate& operator=(const IButtonDelegate&) = delete;
    virtual ~IButtonDelegate();

    virtual void ButtonPressed(CBaseButton* button, SButtonCB& event) = 0;

    // The input step of every driven button, the last added first. Call it once a frame.
    virtual void ProcessButtons(const SGameTime& time);
    // Changes made during ProcessButtons count from its end.
    virtual void AddButton(CBaseButton* button);
    virtual void RemoveButton(CBaseButton* button);
    // Whether a press there would be for one of the driven buttons.
    bool HasButtonAt(const CVec2& screenPoint) const;

    // Pointers to this delegate that turn null with it.
    virtual void AddReference(IButtonDelegate** reference);
    virtual void RemoveReference(IButtonDelegate** reference);

private:
    std::vector<CTrackedPointer<CBaseButton>> m_buttons;
    std::vector<CTrackedPointer<CBaseButton>> m_toAdd;
    std::vector<CTrackedPointer<CBaseButton>> m_toRemove;
    std::vector<IButtonDelegate**> m_references;
    bool m_iterating = false;
};
