/*
 * Makes skins by rewriting text: colours and hats go into SVG drawings, new names into the stage
 * files. WriteSkins empties its output folders, then for each entry of the list has ReadSkin work
 * out the exchange of colours, WriteStage follow the stages down to their cells, and DrawIcons
 * dress the portrait. The drawings of all skins gather in two JSON objects that are written at the
 * end, so a cell that skins share under its own name is stored once.
 */
#include "Tools/AssetPacker/Skins.h"

#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <regex>
#include <set>

namespace fs = std::filesystem;

namespace
{

const fs::path c_stages = "Assets/JSON/TowerSprites/";
const fs::path c_definitions = "Assets/JSON/TowerSkinDefinitions";
const fs::path c_shopDefinitions = "Assets/JSON/ProjectileSkinDefinitions";

struct SSkin
{
    std::string id;
    std::string tower;
    std::map<std::string, std::string> tones; // the tower's own, and what takes their place
    std::string hat;                          // empty without one

    std::string GetName(const std::string& original) const { return id + "_" + original; }
};

// The result points into `list`, which must outlive it. A missing name gets the message below, a
// missing `part` the JSON library's own exception.
const nlohmann::json& Find(const nlohmann::json& list, const char* part, const std::string& name)
{
    const auto found = list.at(part).find(name);
    if (found == list.at(part).end())
        throw std::runtime_error("Art/Skins/list.json: \"" + name + "\" is not among the \"" + part + "\"");
    return *found;
}

SSkin ReadSkin(const nlohmann::json& list, const nlohmann::json& entry)
{
    const std::string look = entry.at("Look"), tower = entry.at("Tower");
    SSkin skin = {look + tower, tower, {}, {}};
    // A copy, for the fur is added to it: it counts as a part drawn in the tone "fur", so that one
    // loop serves all three parts.
    nlohmann::json drawn = Find(list, "Towers", tower);
    drawn["Fur"] = {"fur"};
    for (const char* const part : {"Vest", "Tool", "Fur"})
    {
        if (!entry.contains(part))
            continue;
        const std::string tone = entry.at(part);
        const nlohmann::json& wanted = Find(list, "Tones", tone);
        // Tones are lists of shades, matched by position. The drawn tone needs at least as many
        // shades as the wanted one, or at(i) throws; any beyond that keep their colour. emplace
        // keeps the first entry, so a shade that vest and tool share follows the vest.
        for (const std::string colour : drawn.at(part))
            for (size_t i = 0; i < wanted.size(); ++i)
                skin.tones.emplace(Find(list, "Tones", colour).at(i), wanted[i]);
    }
    if (const fs::path hat = "Art/Skins/" + look + ".svg"; fs::exists(hat))
        skin.hat = std::regex_replace(ReadWholeFile(hat), std::regex("</?svg[^>]*>"), "");
    return skin;
}

std::string Recolour(const SSkin& skin, std::string drawing)
{
    // The search goes on after the '#' just handled, so a colour is exchanged at most once: with A
    // to B and B to A in the map, the two swap. Digits are compared as text, so upper and lower
    // case differ.
    for (size_t at = drawing.find('#'); at != drawing.npos; at = drawing.find('#', at + 1))
        if (const auto tone = skin.tones.find(drawing.substr(at + 1, 6)); tone != skin.tones.end())
            drawing.replace(at + 1, 6, tone->second);
    return drawing;
}

// The hat lies between head and face.
std::string PutOnHat(const SSkin& skin, std::string drawing)
{
    // SVG paints in document order. With an empty hat or no face the drawing stays as it was, and
    // DrawCell tells from that whether a hat was put on.
    if (const size_t face = drawing.find("<g id=\"face\">"); face != drawing.npos)
        drawing.insert(face, skin.hat);
    return drawing;
}

// This and WriteStage return the new name.
std::string DrawCell(const SSkin& skin, const std::string& cell, nlohmann::json& cells)
{
    const std::string plain = ReadWholeFile("Art/InGame/" + cell + ".svg");
    const std::string recoloured = Recolour(skin, plain);
    std::string drawing = PutOnHat(skin, recoloured);
    if (drawing == plain || cell.starts_with("blossom_")) // the blossoms are everybody's
    {
        cells[cell] = plain;
        return cell;
    }
    // The view box runs from -60 to 60 and from -70 to 70, which keeps the origin in the middle.
    if (drawing != recoloured) // the cell grows round its centre, the pivot, until the hat fits
        drawing = std::regex_replace(drawing, std::regex("width=.* viewBox=\"[^\"]+\""),
                                     "width=\"120\" height=\"140\" viewBox=\"-60 -70 120 140\"");
    cells[skin.GetName(cell)] = drawing;
    return skin.GetName(cell);
}

// An actor may itself be a stage file: that one is written first, and its new name goes into this
// stage. Stages must not lead back to themselves, or the recursion has no end.
std::string WriteStage(const SSkin& skin, const std::string& file, const fs::path& content, nlohmann::json& cells)
{
    nlohmann::json stage = ReadJsonFile(c_stages / file);
    for (nlohmann::json& cell : stage.at("stageOptions").at("SpriteInfo"))
        cell = {{"Texture", "tower_skins"}, {"SpriteInfo", DrawCell(skin, cell.at("SpriteInfo"), cells)}};
    for (nlohmann::json& actor : stage.at("actors"))
    {
        const std::string sprite = actor.at("sprite");
        actor["sprite"] =
            sprite.ends_with(".json") ? WriteStage(skin, sprite, content, cells) : DrawCell(skin, sprite, cells);
    }
    WriteJsonFile(content / c_stages / skin.GetName(file), stage);
    return skin.GetName(file);
}

void DrawIcons(const SSkin& skin, nlohmann::json& icons)
{
    const std::string portrait = Recolour(skin, ReadWholeFile("Art/basic_avatars/" + skin.tower + "_avatar.svg"));
    // A margin, for the hat sticks out of the portrait.
    const std::string drawing = std::regex_replace(
        PutOnHat(skin, portrait), std::regex("width=\"[0-9]+\" height=\"[0-9]+\""),
        "x=\"9\" y=\"9\" width=\"82\" height=\"82\" overflow=\"visible\"", std::regex_constants::format_first_only);
    const auto frame = [&](const std::string& size)
    { return "<svg xmlns=\"http://www.w3.org/2000/svg\" " + size + ">" + drawing + "</svg>"; };
    // The portrait fills 9 to 91 of the 100 units. In the small icon a unit is 0.44 pixels and the
    // view begins at -45, so the portrait starts (45 + 9) * 0.44, about 24 pixels, from the left.
    icons[skin.GetName("icon")] = frame("width=\"160\" height=\"160\" viewBox=\"0 0 100 100\"");
    // Free at the left, for it lies beside the frame of the tower's card, on which its place lies.
    icons[skin.GetName("small_icon")] = frame("width=\"64\" height=\"44\" viewBox=\"-45 0 145 100\"");
}

} // namespace

void WriteSkins(const fs::path& content, const fs::path& cells)
{
    // The copy at the end needs this too: fs::copy fails on files that are already there.
    for (const fs::path& folder : {c_stages, c_definitions, c_shopDefinitions})
        fs::remove_all(content / folder); // with what an earlier list asked for

    nlohmann::json towerCells, icons, files;
    const nlohmann::json list = ReadJsonFile("Art/Skins/list.json");
    for (const nlohmann::json& entry : list.at("Skins"))
    {
        const SSkin skin = ReadSkin(list, entry);
        nlohmann::json map;
        // A set, for without "Aircraft" the value falls back to the tower itself, which would then
        // be handled twice.
        for (const std::string& type :
             std::set{skin.tower, list.at("Towers").at(skin.tower).value("Aircraft", skin.tower)})
        {
            const nlohmann::json looks = ReadJsonFile("Assets/JSON/TowerSpriteUpgradeDefinitions/" + type + ".json");
            for (const std::string stage : looks.at("Sprites"))
            {
                WriteStage(skin, stage + ".json", content, towerCells);
                // The key is the tower's own file; prefix and name joined are the name under which
                // WriteStage wrote the copy.
                map[stage + ".json"] = {
                    {"Prefix", skin.GetName("")}, {"Name", stage + ".json"}, {"Location", c_stages}};
            }
        }
        DrawIcons(skin, icons);
        files.push_back(skin.id + ".json");
        WriteJsonFile(content / c_definitions / files.back(), {{"ID", skin.id},
                                                               {"RequiresTower", skin.tower},
                                                               {"Cost", list.at("Cost")},
                                                               {"DisplayIcon", skin.GetName("icon")},
                                                               {"SmallIcon", skin.GetName("small_icon")},
                                                               {"TowerMap", map}});
    }
    // Written before the copy, so that the shop's folder gets the list as well.
    WriteJsonFile(content / c_definitions / "CacheList.json", {{"Files", files}});
    fs::copy(content / c_definitions, content / c_shopDefinitions);
    WriteJsonFile(cells / "tower_skins/skins.json", towerCells);
    WriteJsonFile(cells / "premium_store_building/skins.json", icons);
}
