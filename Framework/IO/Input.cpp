/*
 * Turns the platform's touch, mouse and key events into records that screens can poll, and passes
 * changes on to registered listeners. Events set one-frame flags such as POINTER_BEGAN and
 * KEY_WENT_UP, which EndFrame wipes, so polling has to happen before it. Moves of a pressed
 * pointer are just stored and reach the listeners from EndFrame. All notifications go through
 * TellListeners, which lets a listener join, leave or cause another notification while it is being
 * called.
 */
#include "Framework/IO/Input.h"

#include "Framework/IO/GameController.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Platform/clock.h"

#include <algorithm>
#include <cctype>

void IInput::TouchBegan(int, const CVec2&) {}
void IInput::TouchMoved(int, const CVec2&) {}
void IInput::TouchEnded(int, const CVec2&) {}
void IInput::TouchReleased(int) {}
void IInput::TouchCancelled(int) {}
void IInput::KeyDown(int) {}
void IInput::KeyUp(int) {}
void IInput::InputReset() {}
void IInput::MouseWheel(float) {}

namespace
{

// Letters share one place for both cases. -1 for what is no character.
int CharacterSlot(int character)
{
    if (character < 0 || character >= CInput::c_firstSpecialKey)
        return -1;
    // 'a' (97) and 'A' (65) both give slot 65.
    return std::toupper(character) & 0xff;
}

bool IsSpecialKey(int key)
{
    return key >= CInput::c_firstSpecialKey && key < KEY_COUNT;
}

} // namespace

CInput::CInput() : m_gameController(CreateGameController()) {}
CInput::~CInput() = default;

template <typename Tell> void CInput::TellListeners(Tell tell)
{
    ++m_walks;
    // Goes by index, since a listener that calls AddListener may make the vector move its storage.
    for (size_t index = 0, count = m_listeners.size(); index < count; ++index)
        if (m_listeners[index])
            tell(*m_listeners[index]);
    // Notifications can nest, so null entries go when the outermost one ends; erasing earlier
    // would shift the entries under an outer loop.
    if (--m_walks == 0)
        std::erase(m_listeners, nullptr);
}

// Pointers

CInput::SPointer* CInput::FindPointer(int id)
{
    // A known id wins; otherwise the first record with id 0 is taken. With ids 0, 7, 0, 0, 0, 0,
    // id 7 finds record 1 and a new id 9 gets record 0. With six other ids in use the result is
    // null and the callers drop the event.
    auto found = std::ranges::find(m_pointers, id, &SPointer::id);
    if (found == m_pointers.end())
        found = std::ranges::find(m_pointers, 0, &SPointer::id);
    return found == m_pointers.end() ? nullptr : &*found;
}

void CInput::TouchBegan(int index, float x, float y, int id, int kind, float pressure)
{
    SPointer* const pointer = FindPointer(id);
    if (!pointer)
        return;
    pointer->id = id;
    pointer->index = index;
    pointer->flags = POINTER_BEGAN | POINTER_DOWN;
    pointer->start = pointer->current = {x, y};
    pointer->startTime = pointer->moveTime = GetHighResolutionTime();
    pointer->kind = kind;
    pointer->pressure = pressure;
    TellListeners([&](IInput& listener) { listener.TouchBegan(index, pointer->start); });
}

void CInput::TouchMoved(int index, float x, float y, int id, int kind, float pressure)
{
    SPointer* const pointer = FindPointer(id);
    // In the frame of its press a pointer stays at its start, so screens see the exact point.
    if (!pointer || (pointer->flags & POINTER_BEGAN))
        return;
    const double now = GetHighResolutionTime();
    // A mouse without a button moves `hover` and leaves `current` alone, so hovering doesn't look
    // like a drag.
    if (!(pointer->flags & POINTER_DOWN) && kind == c_mouse)
    {
        pointer->flags |= POINTER_HOVERS;
        pointer->hover = {x, y};
        pointer->hoverTime = now;
    }
    else
    {
        pointer->current = {x, y};
        pointer->moveTime = now;
    }
    pointer->index = index;
    pointer->id = id;
    pointer->kind = kind;
    pointer->pressure = pressure;
}

void CInput::TouchEnded(int, float x, float y, int id, int kind)
{
    SPointer* const pointer = FindPointer(id);
    if (!pointer)
        return;
    pointer->flags = POINTER_ENDED;
    pointer->end = {x, y};
    pointer->endTime = GetHighResolutionTime();
    pointer->kind = kind;
    pointer->pressure = 1.0f;
    TellListeners([&](IInput& listener) { listener.TouchEnded(pointer->index, pointer->end); });
}

void CInput::TouchCancelled(int, int id, int kind)
{
    SPointer* const pointer = FindPointer(id);
    if (!pointer)
        return;
    pointer->flags = POINTER_ENDED;
    pointer->end = pointer->current;
    pointer->kind = kind;
    pointer->pressure = 1.0f;
    TellListeners([&](IInput& listener) { listener.TouchCancelled(pointer->index); });
}

const CInput::SPointer& CInput::GetPointer(int number) const
{
    static const SPointer s_none;
    return number >= 0 && number < static_cast<int>(m_pointers.size()) ? m_pointers[static_cast<size_t>(number)]
                                                                       : s_none;
}

bool CInput::IsLongPress(const SPointer& pointer, float minimumPressure, double seconds)
{
    // Time runs to the last move, not to now: begun at 10.0 and last moved at 10.6 is longer than
    // 0.5 seconds.
    return (pointer.flags & POINTER_DOWN) && pointer.pressure > minimumPressure &&
           pointer.moveTime - pointer.startTime > seconds;
}

// Keys

void CInput::HoldKey(int slot)
{
    uint32_t& state = m_keys[static_cast<size_t>(slot)];
    // A repeat of a held key changes nothing, so KEY_WENT_DOWN shows for one frame.
    if (!(state & KEY_HELD))
        state = KEY_WENT_DOWN | KEY_HELD;
}

// Also while the key repeats: text fields want that.
void CInput::TellKeyDown(int key)
{
    TellListeners([&](IInput& listener) { listener.KeyDown(key); });
}

void CInput::ReleaseKey(int slot, int reported)
{
    m_keys[static_cast<size_t>(slot)] = KEY_WENT_UP;
    TellListeners([&](IInput& listener) { listener.KeyUp(reported); });
}

void CInput::SpecialKeyDown(int key)
{
    if (!IsSpecialKey(key))
        return;
    HoldKey(key);
    TellKeyDown(key);
}

void CInput::CharKeyDown(int character, int typed)
{
    const int slot = CharacterSlot(character);
    if (slot < 0)
        return;
    HoldKey(slot);
    // With character 'a' and typed '@', slot 65 is held while listeners hear 64. A written code
    // outside the character range isn't told, as it could be taken for a special key; the slot is
    // held all the same.
    const int written = typed != 0 ? typed : character;
    if (CharacterSlot(written) >= 0)
        TellKeyDown(written);
}

void CInput::SpecialKeyUp(int key)
{
    if (IsSpecialKey(key))
        ReleaseKey(key, key);
}

void CInput::CharKeyUp(int character)
{
    if (const int slot = CharacterSlot(character); slot >= 0)
        ReleaseKey(slot, character);
}

bool CInput::IsKeyState(int key, uint32_t flags) const
{
    // One matching flag is enough. The -1 that CharacterSlot gives for no character is refused
    // here, which IsCharState relies on.
    return key >= 0 && key < KEY_COUNT && (m_keys[static_cast<size_t>(key)] & flags);
}

bool CInput::IsCharState(int character, uint32_t flags) const
{
    return IsKeyState(CharacterSlot(character), flags);
}

bool CInput::IsAnyKeyHeld() const
{
    return std::ranges::any_of(m_keys, [](uint32_t key) { return (key & KEY_HELD) != 0; });
}

void CInput::ClearKey(int key)
{
    if (IsSpecialKey(key))
        m_keys[static_cast<size_t>(key)] = 0;
}

void CInput::MouseWheel(float delta)
{
    m_wheel += delta;
    TellListeners([&](IInput& listener) { listener.MouseWheel(delta); });
}

// The frame

void CInput::BeginFrame()
{
    m_gameController->Update();
}

void CInput::EndFrame()
{
    // KEY_WENT_UP (4) becomes 0, and a fresh press (1 + 8 = 9) becomes 8, held.
    for (uint32_t& key : m_keys)
        key = (key & KEY_WENT_UP) ? 0 : key & ~KEY_WENT_DOWN;
    for (size_t number = 0; number < m_pointers.size(); ++number)
    {
        SPointer& pointer = m_pointers[number];
        if (pointer.flags & POINTER_ENDED)
        {
            if (LegacyFeatures::ReportReleasedTouches)
                TellListeners([&](IInput& listener) { listener.TouchReleased(pointer.index); });
            if (pointer.kind == c_mouse)
            {
                pointer.flags = POINTER_HOVERS;
                pointer.hover = pointer.end;
            }
            else
            {
                pointer.flags = 0;
                pointer.id = 0;
                pointer.index = -1;
            }
            pointer.start = pointer.current = pointer.end = CVec2();
            continue;
        }
        // POINTER_BEGAN goes, but the pointer falls through to the notification below, so
        // listeners get a TouchMoved already in the frame of the press, at its start point.
        if (pointer.flags & POINTER_BEGAN)
        {
            pointer.flags = POINTER_DOWN;
            pointer.current = pointer.start;
        }
        if (pointer.flags & POINTER_DOWN)
            TellListeners([&](IInput& listener) { listener.TouchMoved(static_cast<int>(number), pointer.current); });
    }
    m_wheel = 0.0f;
    ++m_frame;
}

void CInput::Reset()
{
    for (SPointer& pointer : m_pointers)
    {
        if (pointer.kind == c_mouse)
        {
            // It hovers where the drag has taken it, not where that began.
            if (pointer.flags & (POINTER_DOWN | POINTER_ENDED))
                pointer.hover = pointer.flags & POINTER_ENDED ? pointer.end : pointer.current;
            pointer.flags = POINTER_HOVERS;
            pointer.start = pointer.current = pointer.end = CVec2();
        }
        else
            pointer = SPointer();
    }
    m_keys.fill(0);
    m_wheel = 0.0f;
    // Listeners get this one call instead of a KeyUp or TouchEnded for what was pressed.
    TellListeners([&](IInput& listener) { listener.InputReset(); });
}

void CInput::AddListener(IInput* listener)
{
    // Not owned: a listener has to be removed before it is destroyed. Added twice, it is told
    // twice, and RemoveListener drops both entries.
    m_listeners.push_back(listener);
}

void CInput::RemoveListener(IInput* listener)
{
    // During a walk the entry becomes null, so the indexes stay valid and the running loop skips
    // the listener.
    if (m_walks > 0)
        std::ranges::replace(m_listeners, listener, nullptr);
    else
        std::erase(m_listeners, listener);
}
