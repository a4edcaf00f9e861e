#include "Platform/network_address.h"

#include <arpa/inet.h>

bool IsIPv4Address(const std::string& text)
{
    // The system's parser stops at a blank, and accepts whatever follows.
    in_addr address;
    return text.find_first_not_of("0123456789abcdefABCDEFxX.") == text.npos && inet_aton(text.c_str(), &address) != 0;
}
