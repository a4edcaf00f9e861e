#include "Framework/Graphics/Widgets/BaseButton.h"

#include "Framework/Console/ConsoleVariable.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/GameTime.h"

#include <utility>

namespace
{

ConsoleVariable s_geometryOutlines("button.geometry_outlines", "Draw the areas that buttons react in", "0");

} // namespace

CBaseButton::CBaseButton(CInput* input, const std::string& name, bool scaleEffects)
    : m_input(input), m_name(name), m_scaleOnPress(scaleEffects), m_scaleOnHover(scaleEffects)
{
    m_input->AddListener(this);
}

CBaseButton::~CBaseButton()
{
    m_input->RemoveListener(this);
}

// Pointers

void CBaseButton::TouchBegan(int index, const CVec2& position)
{
    m_touches[index] = {{index, SButtonTouch::BEGAN, SButtonTouch::NONE, position, position, position},
                        m_input->GetFrame()};
}

void CBaseButton::TouchMoved(int index, const CVec2& position)
{
    const auto touch = m_touches.find(index);
    if (touch == m_touches.end())
        return;
    SButtonTouch& record = touch->second;
    record.previousState = std::exchange(record.state, SButtonTouch::MOVED);
    record.previousPosition = std::exchange(record.position, position);
}

void CBaseButton::TouchEnded(int index, const CVec2& position)
{
    TouchMoved(index, position);
    if (const auto touch = m_touches.find(index); touch != m_touches.end())
        touch->second.state = SButtonTouch::ENDED;
}

void CBaseButton::TouchReleased(int index)
{
    m_touches.erase(index);
}

void CBaseButton::TouchCancelled(int index)
{
    if (m_processing)
        m_resetPending = true;
    else if (m_touches.erase(index) > 0)
        OnReleased();
}

void CBaseButton::InputReset()
{
    m_resetPending = m_processing;
    if (m_processing)
        return;
    m_touches.clear();
    OnReleased();
}

// The input step

void CBaseButton::SetHitGeometry(std::unique_ptr<CBoundingGeometryBase> geometry)
{
    m_hitGeometry = std::move(geometry);
    m_scaledGeometry.reset();
}

void CBaseButton::SetInputTransform(const CMatrix4& world, const AABoundingBox2D& bounds)
{
    m_hittable = world.Inverse(m_inputMatrix);
    m_defaultBox = bounds;
}

void CBaseButton::ScaleHitArea()
{
    if (!m_hitGeometry)
        m_defaultBox.GetScaled(m_hitScale, &m_scaledBox);
    else if (m_scaledGeometry)
        m_hitGeometry->GetScaled(m_hitScale, m_scaledGeometry.get());
    else
        m_scaledGeometry.reset(m_hitGeometry->GetScaled(m_hitScale, nullptr));
}

bool CBaseButton::IsInside(const CVec2& screenPoint) const
{
    const CBoundingGeometryBase* const area = m_hitGeometry ? m_scaledGeometry.get() : &m_scaledBox;
    return m_hittable && area && area->Contains(m_inputMatrix.TransformPoint(screenPoint));
}

bool CBaseButton::IsAt(const CVec2& screenPoint)
{
    UpdateInputMatrix();
    ScaleHitArea();
    return !m_inputDisabled && IsInside(screenPoint);
}

std::optional<CVec2> CBaseButton::FindClickPoint() const
{
    CMatrix4 world;
    if (m_inputDisabled || !m_hittable || m_input->GetFrame() - m_lastStep > 1 || !m_inputMatrix.Inverse(world))
        return std::nullopt;
    return world.TransformPoint(CVec2(m_defaultBox.minX + m_defaultBox.maxX, m_defaultBox.minY + m_defaultBox.maxY) *
                                0.5f);
}

// A button under a popup hears the pointers but takes no step: what was done to the popup is not for it.
void CBaseButton::DropUnseenTouches()
{
    const uint32_t frame = m_input->GetFrame();
    if (frame - std::exchange(m_lastStep, frame) > 1)
        std::erase_if(m_touches, [=](const auto& touch) { return touch.second.frame != frame; });
}

void CBaseButton::ProcessInput(const SGameTime&)
{
    DropUnseenTouches();
    UpdateInputMatrix();
    ScaleHitArea();
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    m_hovered = (pointer.flags & CInput::POINTER_HOVERS) && IsInside(pointer.hover);
    m_pointerOver = m_hovered || ((pointer.flags & CInput::POINTER_DOWN) && IsInside(pointer.current));

    if (!m_inputDisabled)
    {
        m_processing = true;
        for (auto touch = m_touches.begin(); touch != m_touches.end();)
        {
            if (!ProcessTouch(touch->second))
                return;
            touch = touch->second.state == SButtonTouch::ENDED ? m_touches.erase(touch) : std::next(touch);
        }
        m_processing = false;
    }
    if (m_resetPending)
        InputReset();
    if (m_scaleOnHover)
        UpdateHoverLook();
}

bool CBaseButton::ProcessTouch(SButtonTouch& touch)
{
    const bool began = touch.state == SButtonTouch::BEGAN;
    const bool moved = touch.state == SButtonTouch::MOVED;
    const bool ended = touch.state == SButtonTouch::ENDED;
    const bool wasDown = touch.previousState == SButtonTouch::BEGAN || touch.previousState == SButtonTouch::MOVED;
    const bool inside = IsInside(touch.position);
    const bool wasInside = IsInside(touch.previousPosition);
    const bool startedInside = IsInside(touch.start);
    const bool clicked = ended && startedInside && inside;

    if (inside && (began || (moved && wasDown && !wasInside)))
        OnPressed();
    else if (ended || !inside)
        OnReleased();
    if (clicked && !m_delegates.empty())
        OnClicked();

    const struct
    {
        eButtonEvent event;
        bool happened;
    } events[] = {{BE_PRESS, began && startedInside},
                  {BE_MOVE_INSIDE, moved && inside},
                  {BE_RELEASE_INSIDE, ended && inside},
                  {BE_CLICK, clicked},
                  {BE_DRAG_OUT, moved && wasDown && wasInside && !inside},
                  {BE_MOVE_OUTSIDE, moved && !inside}};
    const uint32_t touchMask = touch.index >= 0 && touch.index < 4 ? 1u << touch.index : c_anyPointer;
    for (size_t entry = 0; entry < m_delegates.size(); ++entry)
    {
        if (!(m_delegates[entry].touchMask & touchMask))
            continue;
        for (const auto& [event, happened] : events)
        {
            if (!happened || !(m_delegates[entry].eventMask & event))
                continue;
            SButtonCB record{touchMask, 0, event, &touch};
            if (!Notify(entry, record))
                return false;
        }
    }
    return true;
}

// Delegates

void CBaseButton::AddDelegate(const SButtonDelegateEntry& entry)
{
    if (!entry.delegate)
        return;
    m_delegates.push_back({entry.touchMask, entry.eventMask, CTrackedPointer<IButtonDelegate>(entry.delegate)});
    entry.delegate->AddButton(this);
}

bool CBaseButton::Notify(size_t entry, SButtonCB& event)
{
    const CTrackedPointer<CBaseButton> self(this);
    if (IButtonDelegate* const delegate = m_delegates[entry].delegate.Get())
        delegate->ButtonPressed(this, event);
    return static_cast<bool>(self);
}

void CBaseButton::NotifyDelegates(SButtonCB& event)
{
    for (size_t entry = 0; entry < m_delegates.size(); ++entry)
    {
        if (m_delegates[entry].eventMask == event.event && !Notify(entry, event))
            return;
    }
}

// Keys

bool CBaseButton::IsKey(int key, uint32_t flags) const
{
    return !m_inputDisabled &&
           (m_input->IsCharState(key, flags) || (key >= CInput::c_firstSpecialKey && m_input->IsKeyState(key, flags)));
}

bool CBaseButton::TriggerWhileKeyHeld(int key, const SGameTime& time)
{
    if (time.totalTime < m_lastKeyTrigger + m_keyRepeatInterval || !IsKey(key, CInput::KEY_HELD))
        return false;
    m_lastKeyTrigger = time.totalTime;
    SButtonCB event{1, 0, BE_CLICK, nullptr};
    NotifyDelegates(event);
    return true;
}

bool CBaseButton::TriggerOnKeyPress(int key)
{
    if (!IsKey(key, CInput::KEY_WENT_DOWN))
        return false;
    SButtonCB event{1, 0, BE_CLICK, nullptr};
    NotifyDelegates(event);
    return true;
}

// Looks and sound

void CBaseButton::OnClicked()
{
    if (s_clickSound)
        s_clickSound();
}

void CBaseButton::SetInputDisabled(bool disabled)
{
    if (disabled == m_inputDisabled)
        return;
    InputReset();
    m_inputDisabled = disabled;
}

void CBaseButton::SetInvisibleAndDisabled()
{
    SetShown(false, "Calling empty base method: CBaseButton::SetInvisibleAndDisabled().");
}

void CBaseButton::SetVisibleAndEnabled()
{
    SetShown(true, "Calling empty base method: CBaseButton::SetVisibleAndEnabled().");
}

void CBaseButton::SetShown(bool shown, const char* complaint)
{
    CBasePositionableObject* const drawn = GetDrawnObject();
    if (!QZAssert(drawn, complaint))
        return;
    drawn->SetVisible(shown);
    SetInputDisabled(!shown);
}

// The hit area keeps its size on the screen.
void CBaseButton::ScaleDrawn(float factor)
{
    CBasePositionableObject* const drawn = GetDrawnObject();
    drawn->SetScale(drawn->GetScale() * factor);
    m_hitScale /= factor;
}

void CBaseButton::OnPressed()
{
    if (!m_scaleOnPress || m_pressedLook || !GetDrawnObject())
        return;
    ScaleDrawn(m_pressScale);
    m_pressedLook = true;
}

void CBaseButton::OnReleased()
{
    if (!m_pressedLook)
        return;
    ScaleDrawn(1.0f / m_pressScale);
    m_pressedLook = false;
}

void CBaseButton::UpdateHoverLook()
{
    const bool hover = m_hovered && (m_hoverLook || !m_inputDisabled);
    if (hover == m_hoverLook || !GetDrawnObject())
        return;
    ScaleDrawn(hover ? m_hoverScale : 1.0f / m_hoverScale);
    m_hoverLook = hover;
}
