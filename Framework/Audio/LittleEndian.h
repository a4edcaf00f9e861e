#pragma once

#include <cstdint>
#include <vector>

// Numbers as sound files hold them, the lowest byte first.
namespace LittleEndian
{
inline uint16_t Read16(const uint8_t* bytes)
{
    return static_cast<uint16_t>(bytes[0] | bytes[1] << 8);
}

inline uint32_t Read32(const uint8_t* bytes)
{
    return Read16(bytes) | static_cast<uint32_t>(Read16(bytes + 2)) << 16;
}

inline void Write32(std::vector<uint8_t>& bytes, uint32_t value)
{
    for (int shift = 0; shift < 32; shift += 8)
        bytes.push_back(static_cast<uint8_t>(value >> shift));
}
} // namespace LittleEndian
