#pragma once

#include <string>

// Stands for this player's machine towards the online service: a digest of the Steam account in braces, or nothing
// without the Steam client.
std::string GetDeviceID();
