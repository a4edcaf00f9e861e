#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Looks below the folders `sources` for cells and sheets that are not among the sheets packed into `textures`, and
// returns a line for each. It reads the look-ups of code and scripts, where both names are texts or constants of the
// same file, and the "SpriteInfo" lists of stage files.
std::vector<std::string> FindMissingCells(const std::filesystem::path& textures,
                                          const std::vector<std::filesystem::path>& sources);
