#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Sheets of sprites: every SVG in Art/<sheet>/ becomes the cell of that name. A sheet is drawn twice from the same
// sources, into the quality folders High (two pixels a unit) and Ultra (four), each an image with its XML beside it.

// Packs one folder of cells into `textures`/High and `textures`/Ultra, as images of a type of WritePicture.
void PackSheet(const std::filesystem::path& cells, const std::filesystem::path& textures, const std::string& type);

// Writes the list of all sheets that the game reads at its start.
void WriteSheetIndex(const std::filesystem::path& file, const std::vector<std::string>& sheets);

// Looks through code and data for cells of the sheets below `art` that nobody drew. Returns a line for each.
std::vector<std::string> FindMissingCells(const std::filesystem::path& art,
                                          const std::vector<std::filesystem::path>& sources);
