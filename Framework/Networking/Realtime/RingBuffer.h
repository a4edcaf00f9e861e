#pragma once

#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

enum class eRingStatus : uint32_t
{
    Empty = 1, // there was nothing to read
    Full,      // a write stopped early
    Ok
};

struct SRingResult
{
    eRingStatus status = eRingStatus::Ok;
    uint32_t lengthBefore = 0;
    uint32_t lengthAfter = 0;
    uint32_t cursorBefore = 0;
    uint32_t cursorAfter = 0;
};

// At most N elements, first in, first out. Reading and removing are two steps: Read moves a cursor over elements that
// stay stored until they are discarded, so a reader that finds half a frame can go back and wait for the rest.
//
//     oldest          cursor
//       v               v
//       a   b   c   d   e   f        length 6, cursor offset 4; Discard(3) leaves d e f and the offset 1
//
// Offsets count from the oldest element. Every operation is atomic; Lock makes a sequence of them so.
template <typename T, uint32_t N> class CRingBuffer
{
public:
    [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(m_mutex); }

    // Keeps what fits.
    SRingResult Write(const T* elements, size_t count)
    {
        const auto lock = Lock();
        const uint32_t lengthBefore = Length();
        const size_t stored = std::min<size_t>(count, N - lengthBefore);
        for (size_t i = 0; i < stored; ++i)
        {
            m_slots[m_write] = elements[i];
            m_write = (m_write + 1) % c_slotCount;
        }
        return {stored < count ? eRingStatus::Full : eRingStatus::Ok, lengthBefore, Length(), m_cursor, m_cursor};
    }

    // Copies the element at the cursor and moves the cursor past it.
    SRingResult Read(T& element)
    {
        const auto lock = Lock();
        const uint32_t cursorBefore = m_cursor;
        if (m_cursor == Length())
            return {eRingStatus::Empty, Length(), Length(), cursorBefore, m_cursor};
        element = Slot(m_cursor++);
        return {eRingStatus::Ok, Length(), Length(), cursorBefore, m_cursor};
    }

    // Copies elements from any offset and leaves the cursor alone. False, with nothing copied, unless all are there.
    bool Peek(uint32_t offset, T* elements, size_t count) const
    {
        const auto lock = Lock();
        if (offset > Length() || count > Length() - offset)
            return false;
        for (uint32_t i = 0; i < count; ++i)
            elements[i] = Slot(offset + i);
        return true;
    }

    // Removes the oldest elements, and returns how many there were to remove.
    uint32_t Discard(uint32_t count)
    {
        const auto lock = Lock();
        count = std::min(count, Length());
        for (uint32_t i = 0; i < count; ++i)
        {
            m_slots[m_read] = T();
            m_read = (m_read + 1) % c_slotCount;
        }
        m_cursor -= std::min(m_cursor, count);
        return count;
    }

    void Clear()
    {
        const auto lock = Lock();
        m_write = m_read = m_cursor = 0;
    }

    void Seek(uint32_t offset)
    {
        const auto lock = Lock();
        m_cursor = std::min(offset, Length());
    }

    uint32_t GetLength() const
    {
        const auto lock = Lock();
        return Length();
    }

    bool IsFull() const { return GetLength() == N; }

    uint32_t GetCursorOffset() const
    {
        const auto lock = Lock();
        return m_cursor;
    }

    // The first offset from the cursor on at which the pattern stands; the length when there is none.
    template <typename Element> uint32_t Search(const Element* pattern, size_t patternLength) const
    {
        const auto lock = Lock();
        for (uint32_t offset = m_cursor; offset + patternLength <= Length(); ++offset)
        {
            uint32_t matched = 0;
            while (matched < patternLength && Slot(offset + matched) == static_cast<T>(pattern[matched]))
                ++matched;
            if (matched == patternLength)
                return offset;
        }
        return Length();
    }

    // "51 5a a " for the log: the oldest `limit` bytes. Puts the cursor on the oldest.
    std::string ToHexString(uint32_t limit = N)
    {
        const auto lock = Lock();
        std::string listing;
        for (uint32_t offset = 0; offset < std::min(limit, Length()); ++offset)
            listing += StringHelper::Format("%x ", static_cast<unsigned>(Slot(offset)));
        m_cursor = 0;
        return listing;
    }

private:
    static constexpr uint32_t c_slotCount = N + 1; // one stays free, to tell a full ring from an empty one

    uint32_t Length() const { return (m_write + c_slotCount - m_read) % c_slotCount; }
    const T& Slot(uint32_t offset) const { return m_slots[(m_read + offset) % c_slotCount]; }

    uint32_t m_write = 0;  // the slot of the next element
    uint32_t m_read = 0;   // the slot of the oldest
    uint32_t m_cursor = 0; // an offset
    std::vector<T> m_slots = std::vector<T>(c_slotCount);
    mutable std::recursive_mutex m_mutex;
};

using ByteRing = CRingBuffer<unsigned char, 65535>;               // what a connection has received
using PacketRing = CRingBuffer<std::vector<unsigned char>, 1024>; // what it is about to send
