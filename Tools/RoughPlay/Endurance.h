#pragma once

// Plays so many games in a row in one process, each on the next track and from the town, and prints the memory in use
// after each. False when it passed the budget or went on growing after the first few.
bool PlayGamesInARow(int games);
