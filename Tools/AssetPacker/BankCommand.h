#pragma once

#include <string>
#include <vector>

// Writes the wave bank that the music plays from.
void PackBank(const std::string& output, const std::vector<std::string>& waves);
