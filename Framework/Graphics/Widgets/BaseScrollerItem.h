#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

// An item of a CDynamicScroller; list rows and cards derive from it. The scroller that shows it writes where it lies.
class CBaseScrollerItem : public CBasePositionableObject
{
public:
    ~CBaseScrollerItem() override; // leaves its scroller

    // The item's input pass: notes whether the pointer is on it and, when asked to, shrinks it a little meanwhile.
    virtual void UpdateTouch(const SGameTime& time, const CVec2& point);

    char shortcut = 0; // the key that chooses the item
    bool shortcutEnabled = false;
    float pixelOffset = 0.0f;                 // from the middle of the scroller, along its axis
    float itemOffset = 0.0f;                  // the same in items: 0 for the one in the middle
    int index = -1;                           // in its list
    CBasePositionableObject* owner = nullptr; // the scroller
    bool inView = true;                       // else it gets no input, and its Draw should leave out what can be
    bool touched = false;
    bool scaleOnTouch = false;
    float touchScale = 0.95f;

private:
    bool m_touchScaled = false;
};
