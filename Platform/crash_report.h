#pragma once

#include <string>

// When the process fails, it leaves a readable text: what happened, where (the calls of the failing thread and the
// modules they lie in), in which version. No memory contents: they hold the player's session.

// The reports go to the folder as "CrashDump__YYYYMMDD_HHMMSS.dmp" (UTC). The title opens the message to the player.
// An exception that nobody catches is reported too, and ends the program with code 255.
//
// For the player to see the message, the program names the option with which it can be started anew to show one: the
// message is the argument after it.
void InstallCrashHandler(const std::string& title, const std::string& folder, const std::string& messageOption = "");
