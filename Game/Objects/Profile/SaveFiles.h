#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <array>
#include <cstdint>
#include <string>

class CBaseFileIO;

// What the player's profile and the saved game share.

// Major, minor and patch of this program.
std::array<int32_t, 3> GetRunningVersion();

// The bytes of a save file.
std::string EncipherSave(const OrderedJson& document);

// Copies a document that could not be read to "Refused" + name. True also when there is no such document.
bool PutRefusedFileAside(CBaseFileIO& fileIO, const std::string& name);

// Tells the analytics of a save that took seconds, its write included. Any thread may call.
void ReportIfSlowSave(double seconds, const char* saveType);
