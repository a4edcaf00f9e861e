#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/IO/Input.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Math/Matrix4.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CBasePositionableObject;

constexpr uint32_t c_anyPointer = 15; // four bits, one a pointer

// Which events of which pointers a delegate wants. {c_anyPointer, BE_CLICK, this} is the usual entry.
struct SButtonDelegateEntry
{
    uint32_t touchMask = c_anyPointer;
    uint32_t eventMask = BE_CLICK;
    IButtonDelegate* delegate = nullptr;
};

// The input half of a button. The joined classes (CSpriteButton, CCompoundSpriteButton, CColouredButton) add what is
// seen, and their drawn half is the one that hangs in the scene tree.
//
// Pointer events are only noted when they come. The input step, which a delegate runs once a frame, tests them in the
// drawn object's own space, so that moved, turned and scaled buttons are hit where they are seen, shows the pressed and
// the hovered look, and calls the delegates.
//
// To track a joined button use CTrackedPointer<CBaseButton>.
class CBaseButton : public IInput, public CTracked
{
public:
    CBaseButton(CInput* input, const std::string& name, bool scaleEffects);
    CBaseButton(const CBaseButton&) = delete;
    CBaseButton& operator=(const CBaseButton&) = delete;
    ~CBaseButton() override;

    void TouchBegan(int index, const CVec2& position) override;
    void TouchMoved(int index, const CVec2& position) override;
    void TouchEnded(int index, const CVec2& position) override;
    void TouchReleased(int index) override;
    // The press is over, and its release will click nothing.
    void TouchCancelled(int index) override;
    // Forgets all pointers; during the input step, at its end.
    void InputReset() override;

    virtual void ProcessInput(const SGameTime& time);
    virtual void AddDelegate(const SButtonDelegateEntry& entry);
    // Once for each click of a pointer, before any delegate hears of it. Keys and code click in silence.
    virtual void OnClicked();
    virtual void OnPressed();
    virtual void OnReleased();
    virtual void SetInputDisabled(bool disabled);
    virtual void SetInvisibleAndDisabled();
    virtual void SetVisibleAndEnabled();
    // Fills the input matrix and the default box from the drawn object.
    virtual void UpdateInputMatrix() {}
    // What is seen; null for a bare button.
    virtual CBasePositionableObject* GetDrawnObject() { return nullptr; }

    // Hands an event to every entry that asks for exactly it. Screens press buttons from code with it.
    void NotifyDelegates(SButtonCB& event);
    // Clicks while the key is held, at most once every repeat interval.
    bool TriggerWhileKeyHeld(int key, const SGameTime& time);
    // Clicks in the frame in which the key goes down.
    bool TriggerOnKeyPress(int key);

    const std::string& GetName() const { return m_name; }
    bool IsInputDisabled() const { return m_inputDisabled; }
    // The mouse is on it, or the first pointer is down on it.
    bool IsPointerOver() const { return m_pointerOver; }
    bool IsHovered() const { return m_hovered; }
    // Whether a press there would be for it, also while its screen gets no input.
    bool IsAt(const CVec2& screenPoint);
    // Where a click would hit it; nowhere when it is disabled or its screen gave it no input step in the last frame.
    std::optional<CVec2> FindClickPoint() const;

    // Used instead of the drawn object's bounds, in that object's own space.
    void SetHitGeometry(std::unique_ptr<CBoundingGeometryBase> geometry);
    // Makes the hit area larger or smaller than what is seen.
    void SetHitScale(CVec2 scale) { m_hitScale = scale; }
    void SetScaleOnPress(bool scale) { m_scaleOnPress = scale; }
    void SetScaleOnHover(bool scale) { m_scaleOnHover = scale; }
    void SetPressScale(float scale) { m_pressScale = scale; }
    void SetHoverScale(float scale) { m_hoverScale = scale; }
    void SetKeyRepeatInterval(double seconds) { m_keyRepeatInterval = seconds; }

    static inline void (*s_clickSound)() = nullptr; // the game's; null without one

protected:
    // Without an inverse (an object scaled to 0) nothing is hit.
    void SetInputTransform(const CMatrix4& world, const AABoundingBox2D& bounds);
    template <class Vertices> static AABoundingBox2D GetQuadBounds(const Vertices& vertices)
    {
        const auto [minX, maxX] = std::minmax(vertices[0].x, vertices[1].x);
        const auto [minY, maxY] = std::minmax(vertices[0].y, vertices[2].y);
        return {minX, maxX, minY, maxY};
    }

private:
    struct SEntry
    {
        uint32_t touchMask;
        uint32_t eventMask;
        CTrackedPointer<IButtonDelegate> delegate;
    };

    struct STouch : SButtonTouch
    {
        uint32_t frame = 0; // in which it began
    };

    void SetShown(bool shown, const char* complaint);
    void DropUnseenTouches();
    void ScaleDrawn(float factor);
    void UpdateHoverLook();
    void ScaleHitArea();
    bool IsInside(const CVec2& screenPoint) const;
    // These return false when a delegate has destroyed the button.
    bool ProcessTouch(SButtonTouch& touch);
    bool Notify(size_t entry, SButtonCB& event);
    bool IsKey(int key, uint32_t flags) const;

    std::unique_ptr<CBoundingGeometryBase> m_hitGeometry;
    std::unique_ptr<CBoundingGeometryBase> m_scaledGeometry; // what the running input step tests
    AABoundingBox2D m_defaultBox;
    AABoundingBox2D m_scaledBox;
    CInput* m_input;
    std::vector<SEntry> m_delegates;
    std::map<int, STouch> m_touches; // by pointer
    uint32_t m_lastStep = 0;         // the frame of the last input step
    std::string m_name;
    CMatrix4 m_inputMatrix; // from the screen into the drawn object's own space
    CVec2 m_hitScale = {1.0f, 1.0f};
    float m_pressScale = 0.9f;
    float m_hoverScale = 1.05f;
    double m_lastKeyTrigger = 0.0;
    double m_keyRepeatInterval = 0.2;
    bool m_hittable = true;
    bool m_inputDisabled = false;
    bool m_pressedLook = false;
    bool m_hoverLook = false;
    bool m_scaleOnPress;
    bool m_scaleOnHover;
    bool m_hovered = false;
    bool m_pointerOver = false;
    bool m_processing = false;
    bool m_resetPending = false;
};
