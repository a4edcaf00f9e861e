#pragma once

#include <cstdint>
#include <string>

class CPrivateGameInterface;
struct IBasePointers;

// Null when the platform offers no private games of that number.
CPrivateGameInterface* GetPrivateGameInterface(const IBasePointers& services, int32_t index);
// The player's name with the first service for private games that is available.
std::string GetPlayerDisplayName(const IBasePointers& services);
// For a player who reports a lost connection: "3.4" of "1.2.3.4", "-b-c" of "a-b-c.example", else "1".
std::string GetShortServerLabel(const std::string& address);
