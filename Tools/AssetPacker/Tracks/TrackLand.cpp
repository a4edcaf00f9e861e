/*
 * Reads a land's SVG into an SLand and answers questions about it by name. The definitions are
 * kept as text to be put into drawings, while the ids of their direct children become the groups
 * that Use can refer to; those with a radius also become pieces. Whatever is missing or malformed
 * throws here, with its name in the message.
 */
#include "Tools/AssetPacker/Tracks/TrackLand.h"

#include <tinyxml2.h>

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace
{

// The group must have an id, which ReadLand checks before the call. hasMovingPart stays false
// until ReadLand knows all groups.
SPieceKind ReadPieceKind(const tinyxml2::XMLElement& group)
{
    SPieceKind kind;
    kind.name = group.Attribute("id");
    kind.radius = group.FloatAttribute("data-r");
    if (const char* classes = group.Attribute("class"))
    {
        std::istringstream words(classes);
        kind.classes.insert(std::istream_iterator<std::string>(words), {});
    }
    if (const char* pivot = group.Attribute("data-pivot"))
        kind.pivot = ParsePlace(pivot);
    return kind;
}

} // namespace

CVec2 ParsePlace(const std::string& word)
{
    CVec2 place;
    char rest = 0;
    // The %c catches anything left over: "12,5" fills two fields and passes, "12,5x" fills three,
    // and "open" none.
    if (std::sscanf(word.c_str(), "%f,%f%c", &place.x, &place.y, &rest) != 2)
        throw std::runtime_error("\"" + word + "\" is neither a place nor a word that may stand there");
    return place;
}

// The reference points into `pieces` and holds as long as that vector is unchanged.
const SPieceKind& SLand::GetPiece(const std::string& piece) const
{
    const auto kind = std::ranges::find(pieces, piece, &SPieceKind::name);
    if (kind == pieces.end())
        throw std::runtime_error("the land " + name + " has no piece \"" + piece + "\"");
    return *kind;
}

std::string SLand::Use(const std::string& group, const std::string& transform) const
{
    // A reference to an id that doesn't exist would simply draw nothing, so it is stopped here.
    if (!groups.contains(group))
        throw std::runtime_error("the land " + name + " has no group \"" + group + "\"");
    return "<use href=\"#" + group + "\" transform=\"" + transform + "\"/>\n";
}

SLand ReadLand(const std::filesystem::path& file)
{
    tinyxml2::XMLDocument document;
    if (document.LoadFile(file.c_str()) != tinyxml2::XML_SUCCESS)
        throw std::runtime_error(file.string() + ": " + document.ErrorStr());
    const tinyxml2::XMLElement* root = document.RootElement();
    const tinyxml2::XMLElement* definitions = root ? root->FirstChildElement("defs") : nullptr;
    if (!definitions || !root->Attribute("data-road") || !root->Attribute("data-music"))
        throw std::runtime_error(file.string() + " needs data-road, data-music and <defs>");

    SLand land;
    land.name = file.stem().string();
    land.roadWidth = root->FloatAttribute("data-road");
    land.music = root->Attribute("data-music");
    tinyxml2::XMLPrinter printer(nullptr, true);
    definitions->Accept(&printer);
    land.definitions = printer.CStr();

    for (const auto* group = definitions->FirstChildElement(); group; group = group->NextSiblingElement())
    {
        if (!group->Attribute("id"))
            continue;
        land.groups.insert(group->Attribute("id"));
        if (group->Attribute("data-r"))
            land.pieces.push_back(ReadPieceKind(*group));
    }
    // Only after the loop, for a moving part may stand behind its piece in the file.
    for (SPieceKind& kind : land.pieces)
        kind.hasMovingPart = land.groups.contains(kind.name + "_moving");
    return land;
}
