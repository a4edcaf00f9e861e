/*
 * Copies bytes out of a caller's memory block from a position that Seek sets, and answers the
 * other reading calls with fixed results.
 */
#include "Framework/IO/PNGInMemory.h"

#include <algorithm>
#include <cstring>

PNG_In_Memory::PNG_In_Memory(const uint8_t* data, uint64_t length) : m_data(data), m_length(length) {}

bool PNG_In_Memory::Close(eWriteSyncBehaviour)
{
    return true;
}

const std::string& PNG_In_Memory::GetPath() const
{
    static const std::string s_noPath;
    return s_noPath;
}

uint64_t PNG_In_Memory::ReadBytes(uint8_t* buffer, uint64_t count)
{
    // The inner min keeps the subtraction from wrapping after a Seek past the end: length 10 and
    // position 12 leave 0 bytes, position 8 leaves 2.
    count = std::min(count, m_length - std::min(m_position, m_length));
    if (count == 0)
        return 0;
    std::memcpy(buffer, m_data + m_position, count);
    m_position += count;
    return count;
}

bool PNG_In_Memory::ReadString(std::string&)
{
    return false;
}

SFileIOResult PNG_In_Memory::ReadBytesWithResult(std::string&)
{
    return {};
}

SFileIOResult PNG_In_Memory::ReadBytesWithResult(uint8_t*, uint64_t)
{
    return {};
}
