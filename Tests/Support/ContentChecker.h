#pragma once

#include <string>
#include <vector>

class CHeadlessGame;

// The strict checker of the game's content. It lets the game's own readers read every file below "Assets/JSON/" as this
// game sees them, watches what they forgive, and returns a line "file: key: reason" for
//
//   - whatever a reader logs: a missing required key; a file or a cell that does not exist,
//   - a key that no reader asks for or that has the wrong type, and a name that no table knows,
//   - an upgrade, a sub-task, a product, a sound or a text that does not exist, and a file that its cache list lacks,
//   - a definition that is not named after its file, a Plimb that descends from itself, gateways out of order, and two
//     slots with one weapon but different task upgrades,
//   - a text that a language lacks, or that has other placeholders there.
//
// A new kind of file gets a row in the table of ContentChecker.cpp; without one only the texts that it names are
// checked. With `only`, just the files whose path contains it are read.
std::vector<std::string> CheckContent(CHeadlessGame& game, const std::string& only = "");
