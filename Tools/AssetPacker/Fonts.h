#pragma once

#include <filesystem>

// Draws fonts from the outlines of a font file. Art/Fonts/<page>.txt lists the fonts that share the image <page>.png,
// one a line:
//
//     # font              size  weight  outline  colour
//     rounded_24          24    0.5
//     rounded_24_dark     24    0.5     2.5      3a2414
//     rounded_title       32    1       3.5      distances
//
// The size is that of the font's em, in pixels of the folder High (two a unit). Letters are made bolder by the weight
// on every side, and the outline lies around that. Colours multiply: white letters take any, a dark outline stays dark.
//
// A font of distances holds, in its alpha, how far each pixel lies from the edge of the letter; the game draws letters
// and outline from that, in any colour and sharp at any size. Its outline is the widest that there is room for.
//
// Each font becomes <font>.fnt beside the image, in `fonts`/High and in `fonts`/Ultra. Throws when something is
// missing.
void PackFonts(const std::filesystem::path& recipes, const std::filesystem::path& face,
               const std::filesystem::path& fonts);
