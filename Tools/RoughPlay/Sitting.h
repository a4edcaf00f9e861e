#pragma once

#include "Tools/RoughPlay/Setting.h"

#include <set>
#include <string>

// One run of the game from its start to its end, in a process of its own and in the folder of its seed. What the player
// does and what the game logs goes to the standard output; what counts goes to the file c_notesFile, one note a line,
// with tabs between its kind, its subject and the details:
//
//     exists CWinScreen          a screen that the game has
//     seen   CWinScreen
//     quit   CWinScreen          the window was closed while it showed
//     frames 600                 so many more were played
//     log    Loc.cpp:80   ...    a line of the game's log
//     fault  dead end     ...
struct SSitting
{
    static constexpr const char* c_notesFile = "notes.txt";

    SSetting setting;
    int number = 0;                 // 0 only makes the profile
    int frames = 0;                 // at most; with none it only looks for what the last quit has lost
    std::set<std::string> quitFrom; // it may end early on any other screen
};

void PlaySitting(const SSitting& sitting);
