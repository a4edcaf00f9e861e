#pragma once

#include <cstdint>
#include <string>

struct SWindowConfig;

// What the command line asks for beyond the configuration.
struct SCommandLine
{
    uint64_t lobby = 0; // the Steam lobby to join; 0: none
};

// Applies the options over the configuration. Steam writes them with a leading plus ("+connect_lobby 5"), which is as
// good as two dashes. False, with the reason, for an unknown option or a missing or malformed value.
bool ParseCommandLine(int argc, const char* const* argv, SWindowConfig& config, SCommandLine& commandLine,
                      std::string& error);
