#pragma once

#include "Tools/AssetPacker/Picture.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

// Sheets of sprites: every SVG in Art/<sheet>/ becomes the cell of that name. A sheet is drawn twice from the same
// sources, into the quality folders High (two pixels a unit) and Ultra (four), each an image with its XML beside it.
// A drawing whose root has data-greyed="yes" gives a second cell "<name>_greyed", without colours.

struct SCellSource
{
    std::string name;
    std::function<SPicture(double scale)> draw; // 1 for High, 2 for Ultra
    bool greyedTwin = false;
};

// A cell that is drawn already, in Ultra; High is scaled down from it.
SCellSource MakeCellOfUltra(std::string name, SPicture ultra);

// Packs cells into `textures`/High and `textures`/Ultra, as images of a type of WritePicture.
void WriteSheet(const std::string& sheet, const std::vector<SCellSource>& cells, const std::filesystem::path& textures,
                const std::string& type, bool highOnly = false);

// The same for the drawings in a folder, and for what the build has made: a PNG file is a cell drawn in Ultra, a JSON
// file holds the texts of SVG drawings by their cells' names.
void PackSheet(const std::filesystem::path& cells, const std::filesystem::path& textures, const std::string& type,
               bool highOnly, const std::vector<std::filesystem::path>& madeCells);

// Writes the list of all sheets that the game reads at its start.
void WriteSheetIndex(const std::filesystem::path& file, const std::vector<std::string>& sheets);

// A picture that is a texture of its own: whole, without a border and in no sheet. The file's ending is its type.
void WriteSingleImage(const std::filesystem::path& file, const SPicture& picture);

// Draws an SVG as the single image `name`, say "news_welcome.png", into both quality folders.
void PackSingleImage(const std::filesystem::path& drawing, const std::filesystem::path& textures,
                     const std::string& name);
