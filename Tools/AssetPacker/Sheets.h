#pragma once

#include "Tools/AssetPacker/Picture.h"

#include <filesystem>
#include <string>
#include <vector>

// Sheets of sprites: every SVG in Art/<sheet>/ becomes the cell of that name. A sheet is drawn twice from the same
// sources, into the quality folders High (two pixels a unit) and Ultra (four), each an image with its XML beside it.
// A drawing whose root has data-greyed="yes" gives a second cell "<name>_greyed", without colours.

// Packs one folder of cells into `textures`/High and `textures`/Ultra, as images of a type of WritePicture.
void PackSheet(const std::filesystem::path& cells, const std::filesystem::path& textures, const std::string& type,
               bool highOnly = false);

// Writes the list of all sheets that the game reads at its start.
void WriteSheetIndex(const std::filesystem::path& file, const std::vector<std::string>& sheets);

// A picture that is a texture of its own: whole, without a border and in no sheet. The file's ending is its type.
void WriteSingleImage(const std::filesystem::path& file, const SPicture& picture);

// Draws an SVG as the single image `name`, say "news_welcome.png", into both quality folders.
void PackSingleImage(const std::filesystem::path& drawing, const std::filesystem::path& textures,
                     const std::string& name);
