#pragma once

#include <string>
#include <string_view>

class CBaseFileIO;
class CMapMask;

// Reads a ".mask" file: width and height, four bytes each with the lowest first, then runs of two bytes, a count and a
// value that holds two cells. A row of road above a row of land, four cells wide:
//
//     04 00 00 00  02 00 00 00  02 33  02 00
class CMapMaskHelper
{
public:
    // False, with a log line, for a file that is missing or damaged: the mask keeps its size then, all free land.
    static bool Load(CBaseFileIO* fileIO, const std::string& path, CMapMask& mask);
    // The same for a file's bytes. False leaves the mask as it was.
    static bool Decode(std::string_view bytes, CMapMask& mask);
};
