#include "Framework/Graphics/Widgets/DynamicScroller.h"

#include "Framework/IO/Input.h"
#include "Framework/Math/Angles.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace
{

constexpr float c_springRate = 10.0f;   // of the way to rest, a second
constexpr float c_tapDistance = 20.0f;  // a touch that moved further is no tap
constexpr float c_flickSeconds = 0.25f; // how far a flick carries, at its speed
constexpr float c_tapExpired = 1.0e9f;

// Offsets from which a scroller does not move by itself.
struct SScrollRange
{
    float lower;
    float upper;

    float Clamp(float offset) const { return std::min(std::max(offset, lower), upper); }
};

SScrollRange GetScrollRange(const CDynamicScroller& scroller, float overscroll)
{
    float inset = 0.0f; // half the view, in items
    if (scroller.limitMode == CDynamicScroller::LIMIT_VIEW && scroller.itemLength != 0.0f)
        inset = scroller.GetScale().x * scroller.GetHalfWidth() / scroller.itemLength;
    const float first = scroller.margin - inset;
    const float last = inset + 1.0f - static_cast<float>(scroller.GetItemCount()) - scroller.margin;
    // A list shorter than its view rests at its start.
    return {std::min(first, last) - overscroll, first + overscroll};
}

float RoundToItem(float offset)
{
    return std::floor(offset + 0.5f);
}

} // namespace

void CBaseScrollSorter::Sort(const std::vector<CBaseScrollerItem*>& items, std::vector<int>& order)
{
    order.resize(items.size());
    std::iota(order.begin(), order.end(), 0);
}

CDynamicScroller::CDynamicScroller(const IBasePointers& services, float x, float y, float width, float height)
    : m_input(services.input), m_transitions(services.transitions), m_transition(m_transitions->CreateTransition())
{
    SetXY(x, y);
    SetWH(width, height);
}

CDynamicScroller::~CDynamicScroller()
{
    for (CBaseScrollerItem* const item : m_items)
    {
        item->owner = nullptr;
        delete item;
    }
    m_transitions->DeleteTransition(m_transition);
}

// Items

void CDynamicScroller::AddItem(CBaseScrollerItem* item)
{
    InsertItem(item, GetItemCount());
}

void CDynamicScroller::InsertItem(CBaseScrollerItem* item, int index)
{
    if (CDynamicScroller* const before = dynamic_cast<CDynamicScroller*>(item->owner))
        before->RemoveItem(item);
    AddChild(item);
    item->owner = this;
    m_items.insert(m_items.begin() + std::clamp(index, 0, GetItemCount()), item);
    Renumber();
}

void CDynamicScroller::RemoveItem(CBaseScrollerItem* item)
{
    const auto found = std::find(m_items.begin(), m_items.end(), item);
    if (found == m_items.end())
        return;
    m_items.erase(found);
    item->owner = nullptr;
    item->index = -1;
    item->RemoveFromParent();
    m_pendingTaps.clear(); // they name items by their numbers
    m_lastTappedItem = -1;
    Renumber();
}

void CDynamicScroller::DeleteItem(CBaseScrollerItem* item)
{
    delete item; // which leaves the list
}

void CDynamicScroller::RemoveFirstItem()
{
    if (!m_items.empty())
        DeleteItem(m_items.front());
}

CBaseScrollerItem* CDynamicScroller::GetItem(int index) const
{
    const int count = GetItemCount();
    return count == 0 ? nullptr : m_items[static_cast<size_t>((index % count + count) % count)];
}

void CDynamicScroller::Renumber()
{
    for (size_t index = 0; index < m_items.size(); ++index)
        m_items[index]->index = static_cast<int>(index);
    Layout();
}

void CDynamicScroller::OnDeleteChildren()
{
    for (CBaseScrollerItem* const item : m_items)
        item->owner = nullptr;
    m_items.clear();
    m_pendingTaps.clear();
    m_lastTappedItem = -1;
}

void CDynamicScroller::DeleteChildren()
{
    CBasePositionableObject::DeleteChildren();
    Layout();
}

// Where items lie

bool CDynamicScroller::IsItemVisible(int index) const
{
    const float position = static_cast<float>(index) + m_offset;
    const auto meets = [=](float itemStep, float halfView)
    {
        const float centre = position * itemStep;
        const float half = std::abs(itemStep) * 0.5f;
        return centre - half <= halfView && centre + half >= -halfView;
    };
    return meets(step.x, m_halfWidth) && meets(step.y, m_halfHeight);
}

void CDynamicScroller::Layout()
{
    int centred = -1;
    for (int index = 0; index < GetItemCount(); ++index)
    {
        CBaseScrollerItem& item = *m_items[static_cast<size_t>(index)];
        item.inView = IsItemVisible(index);
        item.itemOffset = static_cast<float>(index) + m_offset;
        item.pixelOffset = item.itemOffset * itemLength;
        item.SetXY(item.itemOffset * step);
        if (centred < 0 || std::abs(item.itemOffset) < std::abs(m_items[static_cast<size_t>(centred)]->itemOffset))
            centred = index;
    }
    if (centred == m_centredItem)
        return;
    m_previousCentredItem = std::exchange(m_centredItem, centred);
    if (centred >= 0) // an empty list is often one whose screen is being taken down
        Notify(&CDynamicScrollerDelegate::CurrentItemChanged, centred);
}

void CDynamicScroller::SetOffset(float offset)
{
    m_offset = offset;
    m_pixelOffset = offset * itemLength;
}

void CDynamicScroller::SetScrollOffset(float offset)
{
    m_transitionActive = false;
    SetOffset(offset);
    ClampScrollOffset(true);
    const CTrackedPointer<CBasePositionableObject> self(this);
    Layout();
    const SGameTime noTime;
    for (size_t index = 0; self && index < m_items.size(); ++index)
        m_items[index]->Process(noTime);
}

void CDynamicScroller::ShiftScrollOffset(float items)
{
    SetOffset(m_offset + items);
    m_dragStartOffset += items * itemLength;
    m_transitionActive = false;
    Layout();
}

void CDynamicScroller::ClampScrollOffset(bool ignoreOverscroll)
{
    if (limitMode != LIMIT_NONE)
        SetOffset(GetScrollRange(*this, ignoreOverscroll ? 0.0f : overscroll).Clamp(m_offset));
}

void CDynamicScroller::SetLimits(eLimitMode mode, float newMargin, float newOverscroll)
{
    limitMode = mode;
    margin = newMargin;
    overscroll = newOverscroll;
    ClampScrollOffset(true);
}

void CDynamicScroller::StartScrollTransition(float from, float to, float duration)
{
    m_transitionActive = true;
    m_transitions->ResetTransition(m_transition, from, to, duration, TRANSITION_QUAD_OUT);
}

bool CDynamicScroller::ContainsPoint(float x, float y) const
{
    const CVec2 distance = CVec2(x, y) - GetAbsolutePosition();
    return std::abs(distance.x) < m_halfWidth && std::abs(distance.y) < m_halfHeight;
}

int CDynamicScroller::NearestItemAt(float x, float y) const
{
    if (!ContainsPoint(x, y))
        return -1;
    const CVec2 point = CVec2(x, y) - GetAbsolutePosition();
    int nearest = -1;
    float distance = itemLength;
    for (const CBaseScrollerItem* const item : m_items)
    {
        const float itemDistance = (item->itemOffset * step - point).Length();
        if (!item->inView || itemDistance >= distance)
            continue;
        nearest = item->index;
        distance = itemDistance;
    }
    return nearest;
}

// Delegates

void CDynamicScroller::AddDelegate(CDynamicScrollerDelegate* delegate)
{
    if (std::find(m_delegates.begin(), m_delegates.end(), delegate) == m_delegates.end())
        m_delegates.push_back(delegate);
}

void CDynamicScroller::RemoveDelegate(CDynamicScrollerDelegate* delegate)
{
    // The list may be in use: Process closes the gap.
    std::replace(m_delegates.begin(), m_delegates.end(), delegate, static_cast<CDynamicScrollerDelegate*>(nullptr));
}

bool CDynamicScroller::Notify(void (CDynamicScrollerDelegate::*operation)(CDynamicScroller*, int), int item)
{
    const CTrackedPointer<CBasePositionableObject> self(this);
    for (size_t index = 0; index < m_delegates.size(); ++index)
    {
        if (!m_delegates[index])
            continue;
        (m_delegates[index]->*operation)(this, item);
        if (!self)
            return false;
    }
    return true;
}

// The frame

void CDynamicScroller::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    UpdateTransform();
    if (!m_sorter)
    {
        for (CBaseScrollerItem* const item : m_items)
            item->Draw(drawChildren);
        return;
    }
    m_drawOrder.clear();
    m_sorter->Sort(m_items, m_drawOrder);
    for (const int index : m_drawOrder)
        m_items[static_cast<size_t>(index)]->Draw(drawChildren);
}

void CDynamicScroller::Process(const SGameTime& time)
{
    Update(time, true);
}

void CDynamicScroller::Update(const SGameTime& time, bool processItems)
{
    m_itemsProcessed |= processItems;
    const CTrackedPointer<CBasePositionableObject> self(this);
    std::erase(m_delegates, nullptr);

    m_sinceLastTap += time.frameTime;
    for (SPendingTap& tap : m_pendingTaps)
        tap.timeLeft -= time.frameTime;
    while (!m_pendingTaps.empty() && m_pendingTaps.front().timeLeft < 0.0f &&
           !m_input->IsPointerState(0, CInput::POINTER_DOWN))
    {
        const int item = m_pendingTaps.front().item;
        m_pendingTaps.erase(m_pendingTaps.begin());
        if (m_inputEnabled && !Notify(&CDynamicScrollerDelegate::ItemSelected, item))
            return;
    }

    for (size_t index = 0; processItems && index < m_items.size(); ++index)
    {
        m_items[index]->Process(time);
        if (!self)
            return;
    }

    if (m_dragging)
        return;
    if (m_transitionActive)
        FollowTransition();
    else if (!MoveToRest(time.frameTime))
        return;
    Layout();
}

// Where Process has given the items their turn, only what hangs below them is left.
void CDynamicScroller::ProcessTree(const SGameTime& time)
{
    const CTrackedPointer<CBasePositionableObject> self(this);
    m_itemsProcessed = false;
    Process(time);
    if (!self)
        return;
    CChildWalk children(*this);
    while (CBasePositionableObject* const child = children.Next())
    {
        const CBaseScrollerItem* const item = dynamic_cast<CBaseScrollerItem*>(child);
        if (!m_itemsProcessed || !item || item->owner != this)
        {
            child->ProcessTree(time);
            continue;
        }
        CChildWalk contents(*child);
        while (CBasePositionableObject* const content = contents.Next())
            content->ProcessTree(time);
    }
}

void CDynamicScroller::FollowTransition()
{
    m_transitionActive = m_transitions->IsTransitionRunning(m_transition);
    if (!m_transitionActive)
        return;
    const float offset = m_transitions->GetValue(m_transition);
    SetOffset(offset);
    ClampScrollOffset(false);
    if (m_offset != offset)
        m_transitions->FinishTransition(m_transition);
}

bool CDynamicScroller::MoveToRest(float frameTime)
{
    float offset = m_offset;
    SScrollRange rest = GetScrollRange(*this, 0.0f);
    float target;
    if (limitMode == LIMIT_VIEW)
    {
        offset = GetScrollRange(*this, overscroll).Clamp(offset);
        target = rest.Clamp(offset);
    }
    else
    {
        if (snap)
            rest = {std::ceil(rest.lower), std::floor(rest.upper)};
        target = rest.Clamp(snap ? RoundToItem(offset) : offset);
    }
    const float distance = target - offset;
    if (distance == 0.0f && offset == m_offset)
        return false;
    const bool arrives = std::abs(distance * itemLength) <= (limitMode == LIMIT_VIEW ? 0.1f : 0.125f);
    SetOffset(arrives ? target : offset + distance * std::min(1.0f, c_springRate * frameTime));
    return true;
}

// Input

void CDynamicScroller::ProcessInput(const SGameTime& time)
{
    const CTrackedPointer<CBasePositionableObject> self(this);
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    DropEndedPress();
    if ((pointer.flags & CInput::POINTER_BEGAN) && m_inputEnabled && ContainsPoint(pointer.start.x, pointer.start.y))
    {
        m_pressedInside = true;
        m_pressTime = pointer.startTime;
        m_sideDragged = false;
    }
    if ((pointer.flags & CInput::POINTER_DOWN) && m_pressedInside && !m_dragging && !m_sideDragged && !ProcessPress())
        return;
    if (m_dragging)
        FollowDrag(time.frameTime);
    if (self)
        ProcessWheel();
    if (self && ((pointer.flags & CInput::POINTER_ENDED) || !m_inputEnabled))
        ProcessRelease(time.frameTime);
    if (!self)
        return;

    int chosen = -1;
    for (const CBaseScrollerItem* const item : m_items)
    {
        if (item->shortcutEnabled && m_input->IsCharState(item->shortcut, CInput::KEY_WENT_DOWN))
            chosen = item->index;
    }
    if (chosen >= 0 && !Notify(&CDynamicScrollerDelegate::ItemShortcutPressed, chosen))
        return;

    const CVec2 hover = pointer.flags & CInput::POINTER_HOVERS ? pointer.hover : CVec2();
    m_activeItem = -1;
    for (size_t index = 0; index < m_items.size(); ++index)
    {
        CBaseScrollerItem* const item = m_items[index];
        if (!item->IsVisible() || !item->inView)
            continue;
        const CTrackedPointer<CBasePositionableObject> alive(item); // cards hold buttons
        item->UpdateTouch(time, hover);
        if (!self)
            return;
        if (alive && item->touched)
            m_activeItem = item->index;
    }
}

// Under a popup the scroller takes no input: a press that ended there is over, and another one may have begun.
void CDynamicScroller::DropEndedPress()
{
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    if (!(pointer.flags & (CInput::POINTER_DOWN | CInput::POINTER_ENDED)) || pointer.startTime != m_pressTime)
        m_pressedInside = m_dragging = false;
}

bool CDynamicScroller::ProcessPress()
{
    const CInput::SPointer pointer = m_input->GetPointer(0);
    const int item = NearestItemAt(pointer.current.x, pointer.current.y);
    if (!Notify(&CDynamicScrollerDelegate::ItemTouched, item))
        return false;
    if (longPressDetection && CInput::IsLongPress(pointer, longPressPressure, longPressTime) &&
        !Notify(&CDynamicScrollerDelegate::ItemLongPressed, item))
        return false;

    const CVec2 travel = pointer.current - pointer.start;
    if (!m_dragEnabled || travel.Length() <= dragThreshold)
        return true;
    if (sideDragDetection)
    {
        // Degrees between the drag and the axis; 90 is straight across.
        const float cosine = travel.Dot(GetAxis()) / travel.Length();
        const float angle = ToDegrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
        m_sideDragged = std::abs(angle - 90.0f) < 90.0f - sideDragAngle;
        if (m_sideDragged)
            return Notify(&CDynamicScrollerDelegate::ItemDragged, NearestItemAt(pointer.start.x, pointer.start.y));
    }
    if (dragScrolling)
    {
        m_dragging = true;
        m_transitionActive = false;
        m_dragStartPoint = pointer.current;
        m_dragStartOffset = m_pixelOffset;
        m_velocity = 0.0f;
    }
    return true;
}

CVec2 CDynamicScroller::GetAxis() const
{
    return step == CVec2() ? CVec2(1.0f, 0.0f) : CVec2(step).Normalise();
}

void CDynamicScroller::FollowDrag(float frameTime)
{
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    const float target = m_dragStartOffset + (pointer.current - m_dragStartPoint).Dot(GetAxis());
    if (pointer.moveTime != m_lastVelocitySample)
    {
        m_velocity = frameTime > 0.0f ? (target - m_pixelOffset) * velocityFactor / frameTime : 0.0f;
        m_lastVelocitySample = pointer.moveTime;
    }
    if (itemLength != 0.0f)
        SetOffset(target / itemLength);
    ClampScrollOffset(false);
    Layout();
}

void CDynamicScroller::ProcessWheel()
{
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    const float wheel = m_input->GetWheel();
    if (wheel == 0.0f || !dragScrolling || !(pointer.flags & CInput::POINTER_HOVERS) ||
        !ContainsPoint(pointer.hover.x, pointer.hover.y))
        return;
    const float direction = wheel > 0.0f ? 1.0f : -1.0f; // up goes to earlier items
    if (wheelByItems)
    {
        float target = static_cast<float>(-m_centredItem);
        if (m_transitionActive && m_transitions->IsTransitionRunning(m_transition))
        {
            target = m_transitions->GetTransition(m_transition)->segments.back().to;
            SetOffset(m_transitions->GetValue(m_transition)); // else a wheel that turns freely would hold it
        }
        target += direction;
        if (limitMode != LIMIT_NONE)
            target = std::min(std::max(target, 1.0f - static_cast<float>(GetItemCount())), 0.0f);
        StartScrollTransition(m_offset, target, 0.5f);
    }
    else if (itemLength != 0.0f)
        SetOffset(m_offset + direction * wheelStep / itemLength);
    ClampScrollOffset(false);
    Layout();
}

void CDynamicScroller::ProcessRelease(float frameTime)
{
    const CInput::SPointer pointer = m_input->GetPointer(0);
    const bool dragged = std::exchange(m_dragging, false);
    const bool pressed = std::exchange(m_pressedInside, false);
    if (dragged && momentum && std::abs(m_velocity) > flingThreshold && itemLength != 0.0f)
    {
        const float speed = m_velocity / itemLength;
        const float carried = std::copysign(std::max(1.0f, std::abs(speed) * c_flickSeconds), speed);
        StartScrollTransition(m_offset + speed * frameTime, RoundToItem(m_offset + carried), 1.0f);
    }
    if (dragged || !pressed || m_sideDragged || !m_inputEnabled ||
        (pointer.current - pointer.start).Length() >= c_tapDistance ||
        std::abs((pointer.end - GetAbsolutePosition()).Dot(GetAxis())) > tapReach)
        return;

    const int item = NearestItemAt(pointer.end.x, pointer.end.y);
    if (item < 0)
        return;
    if (!doubleTapDetection)
        Notify(&CDynamicScrollerDelegate::ItemSelected, item);
    else if (item == m_lastTappedItem && m_sinceLastTap <= doubleTapWindow)
    {
        m_pendingTaps.clear();
        m_lastTappedItem = -1;
        m_sinceLastTap = c_tapExpired;
        Notify(&CDynamicScrollerDelegate::ItemDoubleTapped, item);
    }
    else
    {
        m_lastTappedItem = item;
        m_sinceLastTap = 0.0f;
        m_pendingTaps.push_back({item, doubleTapWindow});
    }
}
