/*
 * Finds the sprites that sources name but no packed sheet holds. The constructor of CCellCheck
 * lists the cells of each sheet, Read then takes one source file at a time, searching code with
 * expressions and JSON by its structure, and each pair of sheet and cell goes to Require, which
 * notes the missing ones. Names that cannot be worked out are passed over, so an empty result does
 * not prove that each look-up succeeds.
 */
#include "Tools/AssetPacker/CellCheck.h"

#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <map>
#include <regex>
#include <set>

namespace
{

// Calls `found` for each match that begins with `opening`: far quicker than a search with the expression alone.
template <typename Found>
void ForEachMatch(const std::string& text, const std::string& opening, const std::regex& rest, Found found)
{
    std::smatch match;
    for (size_t at = text.find(opening); at != std::string::npos; at = text.find(opening, at + 1))
    {
        const auto from = text.begin() + static_cast<std::ptrdiff_t>(at + opening.size());
        // match_continuous lets the expression match only right behind the opening, so a failing
        // one does not search the rest of the text.
        if (std::regex_search(from, text.end(), match, rest, std::regex_constants::match_continuous))
            found(match);
    }
}

class CCellCheck
{
public:
    explicit CCellCheck(const std::filesystem::path& textures)
    {
        static const std::regex name(R"re(([^"]+))re");
        for (const auto& entry : std::filesystem::directory_iterator(textures / "High"))
        {
            if (entry.path().extension() != ".xml")
                continue;
            // The sheet is entered even if it has no cells, so that Require can tell an empty
            // sheet from an unknown one.
            std::set<std::string>& cells = m_sheets[entry.path().stem().string()];
            ForEachMatch(ReadWholeFile(entry.path()), "<Cell name=\"", name,
                         [&](const std::smatch& match) { cells.insert(match[1]); });
        }
    }

    void Read(const std::filesystem::path& file)
    {
        m_file = file.string();
        const std::string ending = file.extension().string();
        // JSON is parsed with comments allowed and without exceptions: a broken file gives a
        // discarded value, in which ReadData finds nothing.
        if (ending == ".cpp" || ending == ".h" || ending == ".lua")
            ReadCode(ReadWholeFile(file));
        else if (ending == ".json" || ending == ".props")
            ReadData(nlohmann::json::parse(ReadWholeFile(file), nullptr, false, true));
    }

    std::vector<std::string> GetMissing() const { return {m_missing.begin(), m_missing.end()}; }

private:
    void ReadCode(const std::string& text)
    {
        static const std::regex constant(R"re((\w+)(?:\[\])? =\s*"([\w ]+)";)re");
        // Constants are gathered from the whole text before the look-ups are read, so they may
        // stand below their use. The line ' c_sheet[] = "Menu";' enters "Menu" as c_sheet.
        std::map<std::string, std::string> constants;
        ForEachMatch(text, " c_", constant,
                     [&](const std::smatch& match) { constants["c_" + match[1].str()] = match[2]; });
        // A quoted argument loses its quotes. A constant without a text in this source resolves to
        // an empty one, which Require skips.
        const auto resolve = [&](const std::string& argument)
        { return argument[0] == '"' ? argument.substr(1, argument.size() - 2) : constants[argument]; };

        static const std::string names = R"re(\s*("[\w ]+"|c_\w+),\s*("[\w ]+"|c_\w+)\s*[,)])re";
        // The expressions differ in what they skip before the two names: nothing, two arguments,
        // or one that is a word or a table in braces. The skipped part must not capture, since
        // groups 1 and 2 are read as sheet and cell.
        static const std::pair<std::string, std::regex> lookUps[] = {
            {"GetSpriteInfoPtr(", std::regex(names)},
            {"SetupSpriteObject(", std::regex("[^,;]+,[^,;]+," + names)},
            {"ui.make_sprite(", std::regex(R"re((?:\{[^}]*\}|\w+),)re" + names)},
        };
        for (const auto& [opening, arguments] : lookUps)
            ForEachMatch(text, opening, arguments,
                         [&](const std::smatch& match) { Require(resolve(match[1]), resolve(match[2])); });
    }

    void ReadData(const nlohmann::json& value)
    {
        // Where both names are texts, the object counts as one use and is not searched further;
        // other objects and arrays are searched down to their members.
        if (value.is_object() && value.contains("Texture") && value.contains("SpriteInfo") &&
            value["Texture"].is_string() && value["SpriteInfo"].is_string())
            Require(value["Texture"], value["SpriteInfo"]);
        else if (value.is_structured())
            for (const nlohmann::json& member : value)
                ReadData(member);
    }

    // An empty name is one that only the running program knows.
    void Require(const std::string& sheet, const std::string& cell)
    {
        if (sheet.empty() || cell.empty())
            return;
        const auto found = m_sheets.find(sheet);
        if (found == m_sheets.end())
            m_missing.insert(m_file + " names \"" + cell + "\" of sheet \"" + sheet + "\": there is no such sheet");
        else if (!found->second.contains(cell))
            m_missing.insert(m_file + " names \"" + cell + "\" of sheet \"" + sheet + "\", which nobody drew");
    }

    std::map<std::string, std::set<std::string>> m_sheets;
    std::set<std::string> m_missing;
    std::string m_file;
};

} // namespace

std::vector<std::string> FindMissingCells(const std::filesystem::path& textures,
                                          const std::vector<std::filesystem::path>& sources)
{
    CCellCheck check(textures);
    for (const std::filesystem::path& source : sources)
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source))
            if (entry.is_regular_file()) // an editor's lock is a link to nowhere
                check.Read(entry.path());
    return check.GetMissing();
}
