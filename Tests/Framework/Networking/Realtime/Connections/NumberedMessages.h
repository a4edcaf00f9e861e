/*
 * Makes and reads messages that carry a number, so tests can compare what arrived with a plain
 * list.
 */
#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

#include <numeric>

// The size includes 8 bytes for the number and the string's length. A smaller size would wrap
// around in the subtraction.
inline CNetworkMessage MakeNumberedMessage(uint32_t number, size_t size = 8)
{
    CNetworkMessage message;
    message.WriteUInt32(number);
    message.WriteString(std::string(size - 8, 'x'));
    return message;
}

// -1 for a message that is cut short.
inline int ReadMessageNumber(CNetworkMessage message)
{
    uint32_t number = 0;
    std::string filling;
    return message.ReadUInt32(number) && message.ReadString(filling) ? static_cast<int>(number) : -1;
}

inline std::vector<int> NumbersBelow(size_t count)
{
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}
