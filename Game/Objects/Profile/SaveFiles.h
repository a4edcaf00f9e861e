#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <array>
#include <cstdint>
#include <string>

class CBaseFileIO;
struct CGameSystemPointers;

// What the player's profile and the saved game share.

// Major, minor and patch of this program.
std::array<int32_t, 3> GetRunningVersion();

// The bytes of a save file.
std::string EncipherSave(const OrderedJson& document);

// Copies a document that could not be understood to "Refused" + name, or where another one lies there to "Refused2" +
// name and so on. One that can't even be opened is renamed. True also when there is no such document.
bool PutRefusedFileAside(CBaseFileIO& fileIO, const std::string& name);

// The disk did not take the last save of the player's profile or of a game in progress. They are written again.
bool DoSavesFail(const CGameSystemPointers& systems);

// Tells the analytics of a save that took seconds, its write included. Any thread may call.
void ReportIfSlowSave(double seconds, const char* saveType);
