#pragma once

#include <string>

// The lines that were typed into the terminal, or piped in, since the last call; it never waits for any.
std::string ReadTypedLines();
