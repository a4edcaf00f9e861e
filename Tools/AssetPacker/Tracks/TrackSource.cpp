/*
 * Reads a track's JSON source into an STrack and checks it on the way; the helpers for files and
 * JSON stand beside it. ReadTrack fills the track in a fixed order, because later parts lean on
 * earlier ones: CheckStarts compares the starts with the routes, and ReadPiece looks up kinds in
 * the land and gates among the routes. Demand turns a broken rule into an exception, so a track
 * that fails a check is never returned. Routes and water share one bend for rounding their
 * corners.
 */
#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <fstream>
#include <iterator>
#include <map>
#include <sstream>

namespace
{

constexpr float c_defaultBend = 60.0f;

// A new key has to be added here as well, or ReadTrack refuses the source.
const std::set<std::string> c_trackKeys = {"Land",   "Seed",   "Bend",  "Routes",  "Starts",   "Water",
                                           "Pieces", "Ground", "Sweep", "Effects", "OnNewGame"};
const std::set<std::string> c_effectNames = {"Fireworks", "Snowfall", "AnimatesBetweenRounds"};
const std::map<std::string, eStretch> c_stretchWords = {
    {"open", eStretch::Open}, {"tunnel", eStretch::Tunnel}, {"roof", eStretch::Roof}, {"bridge", eStretch::Bridge},
    {"sky", eStretch::Sky},   {"jump", eStretch::Jump},     {"loop", eStretch::Loop}};
const std::map<std::string, eMotion> c_loopWords = {
    {"spin", eMotion::Spin}, {"bob", eMotion::Bob}, {"sway", eMotion::Sway}, {"glow", eMotion::Glow}};

std::vector<std::string> SplitIntoWords(const std::string& text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

void Demand(bool condition, const std::string& complaint)
{
    if (!condition)
        throw std::runtime_error(complaint);
}

Route ReadRoute(const std::string& text, float bend)
{
    // "A tunnel B open C" is first split into open {A}, tunnel {A, B} and open {B, C}. Each part
    // begins with the last corner of the one before it, so the stretches join up.
    std::vector<std::pair<eStretch, Line>> parts = {{eStretch::Open, {}}};
    for (const std::string& word : SplitIntoWords(text))
    {
        // Taken anew for each word, since emplace_back may move the parts.
        Line& corners = parts.back().second;
        // A word can name a kind only once a place has been read; before that it is parsed as a
        // place. A place that repeats the last corner is dropped, so it can't make up the two
        // points of a stretch.
        if (const auto kind = c_stretchWords.find(word); kind != c_stretchWords.end() && !corners.empty())
            parts.emplace_back(kind->second, Line{corners.back()});
        else if (const CVec2 corner = ParsePlace(word); corners.empty() || !(corner == corners.back()))
            corners.push_back(corner);
    }
    // A word right after the first place leaves an open part of a single point. Dropping it lets a
    // route begin with another kind.
    if (parts.size() > 1 && parts.front().second.size() == 1)
        parts.erase(parts.begin());

    Route route;
    for (auto& [kind, corners] : parts)
    {
        Demand(corners.size() >= 2, "a stretch needs two points: " + text);
        Demand(route.empty() || route.back().kind != eStretch::Loop, "nothing may follow a loop: " + text);
        Demand(kind != eStretch::Jump || corners.size() == 2, "a jump leads to one point, then a word: " + text);
        // A loop may name its first place again at the end or leave it out; its corners are closed
        // either way.
        if (kind == eStretch::Loop && !(corners.back() == corners.front()))
            corners.push_back(corners.front());
        route.push_back({kind, RoundCorners(corners, bend, false)});
    }
    // There is always at least one part, and each has passed the test for two points, so front and
    // back exist.
    route.front().beginsRoute = true;
    route.back().endsRoute = true;
    return route;
}

SRoundedLine ReadWater(const std::string& text, float bend)
{
    Line corners;
    for (const std::string& word : SplitIntoWords(text))
        corners.push_back(ParsePlace(word));
    Demand(corners.size() >= 3, "water needs three points: " + text);
    return RoundCorners(corners, bend, true);
}

void ReadPiece(const std::string& text, STrack& track)
{
    const std::vector<std::string> words = SplitIntoWords(text);
    Demand(words.size() >= 2, "a piece needs a name and a place: " + text);
    // A name that ends in .json is a stage file, which goes to a list of its own and needs no kind
    // from the land.
    if (words[0].ends_with(".json"))
    {
        track.stages.push_back({words[0], ParsePlace(words[1])});
        return;
    }

    const auto numberAt = [&](size_t index)
    {
        float number = 0.0f;
        Demand(bool(std::istringstream(words[index]) >> number), "\"" + words[index] + "\" is no number: " + text);
        return number;
    };
    SPiece piece = {track.land.GetPiece(words[0]), ParsePlace(words[1])};
    // After the scale, if there is one, come pairs of a word and a number.
    size_t next = 2;
    // A name, a place and pairs make an even count, so an odd count means that a scale stands
    // third. What remains is even, which keeps next + 1 in range below.
    if (words.size() % 2 == 1)
        piece.scale = numberAt(next++);
    for (; next < words.size(); next += 2)
    {
        const float number = numberAt(next + 1);
        if (words[next] == "turn")
            piece.turn = number;
        else if (words[next] == "route")
        {
            // A piece has one motion, so of several gates and loops the last one counts. A turn
            // can go with any of them.
            piece.motion = eMotion::Gate;
            piece.route = int(number);
            Demand(piece.route >= 0 && piece.route < int(track.routes.size()), "there is no such route: " + text);
        }
        else
        {
            Demand(c_loopWords.contains(words[next]) && number > 0.0f, "there is no such motion: " + text);
            piece.motion = c_loopWords.at(words[next]);
            piece.seconds = number;
        }
    }
    track.pieces.push_back(piece);
}

// A route that no round takes, or a number that is no route, is a slip of the pen.
void CheckStarts(const STrack& track)
{
    std::set<int> taken;
    for (int round = 0; round < track.GetRoundCycle(); ++round)
        taken.merge(track.GetRoutesOfRound(round, false));
    // Different numbers, as many as there are routes, with 0 the least and the count less one the
    // greatest, must be all of them. With three routes, {0, 1, 3} fails because 3 isn't 2. The
    // sizes are compared first, and ReadTrack has made sure of a route, so begin and rbegin never
    // read an empty set.
    Demand(taken.size() == track.routes.size() && *taken.begin() == 0 && *taken.rbegin() == int(taken.size()) - 1,
           "\"Starts\" must name every route, and no other");
}

} // namespace

int STrack::GetRoundCycle() const
{
    // Without starts, or with the type "random", the choice is the same in each round, so the
    // cycle is 1.
    return !starts.is_null() && starts.at("type") == "pattern" ? int(starts.at("pattern").size()) : 1;
}

std::set<int> STrack::GetRoutesOfRound(int round, bool reverse) const
{
    // Without starts only route 0 is taken, so CheckStarts demands them as soon as there is a
    // second route.
    if (starts.is_null())
        return {0};
    if (starts.at("type") == "random")
        return starts.at("pattern");

    const nlohmann::json& pattern =
        starts.at(reverse && starts.contains("reversePattern") ? "reversePattern" : "pattern");
    Demand(!pattern.empty(), "a pattern of \"Starts\" is empty");
    // The pattern repeats: with three elements, rounds 1, 3 and 16 take elements 1, 0 and 1. An
    // element is a single route or a list of several.
    const nlohmann::json& element = pattern.at(round % pattern.size());
    return element.is_array() ? element.get<std::set<int>>() : std::set{element.get<int>()};
}

STrack ReadTrack(const std::filesystem::path& tracks, const std::string& id)
{
    const nlohmann::json source = ReadJsonFile(tracks / (id + ".json"));
    // The optional keys below fall back to a default, so a misspelt one would go unnoticed without
    // this check.
    for (const auto& member : source.items())
        Demand(c_trackKeys.contains(member.key()), "there is no key \"" + member.key() + "\"");
    const auto texts = [&](const char* key) { return source.value(key, std::vector<std::string>()); };

    STrack track;
    track.id = id;
    // The land has no default: at() throws when the key is missing. Pieces need it, so it is read
    // before them.
    track.land = ReadLand(tracks / "Lands" / (source.at("Land").get<std::string>() + ".svg"));
    track.seed = source.value("Seed", track.seed);
    track.ground = source.value("Ground", "ground");
    track.sweep = source.value("Sweep", "");
    track.starts = source.value("Starts", nlohmann::json());
    track.onNewGame = source.value("OnNewGame", nlohmann::json());
    track.effects = texts("Effects");
    for (const std::string& effect : track.effects)
        Demand(c_effectNames.contains(effect), "there is no effect \"" + effect + "\"");

    const float bend = source.value("Bend", c_defaultBend);
    for (const std::string& text : texts("Routes"))
        track.routes.push_back(ReadRoute(text, bend));
    Demand(!track.routes.empty(), "there are no \"Routes\"");
    CheckStarts(track);
    for (const std::string& text : texts("Water"))
        track.waters.push_back(ReadWater(text, bend));
    for (const std::string& text : texts("Pieces"))
        ReadPiece(text, track);
    return track;
}

// Counts only road that is walked, so long jumps don't make a route the longest.
float GetLength(const Route& route)
{
    float length = 0.0f;
    for (const SStretch& stretch : route)
        if (stretch.kind != eStretch::Jump)
            length += GetLength(stretch.line.points);
    return length;
}

std::string ReadWholeFile(const std::filesystem::path& file)
{
    // Binary mode keeps the line ends as they are in the file, on every platform.
    std::ifstream stream(file, std::ios::binary);
    Demand(stream.is_open(), "cannot read " + file.string());
    return {std::istreambuf_iterator<char>(stream), {}};
}

nlohmann::json ReadJsonFile(const std::filesystem::path& file)
{
    try
    {
        return nlohmann::json::parse(ReadWholeFile(file), nullptr, true, true); // with comments
    }
    catch (const nlohmann::json::exception& failure)
    {
        // The parser doesn't know which file it reads, so the name is added here. A failure of
        // ReadWholeFile names the file already and passes through.
        throw std::runtime_error(file.string() + ": " + failure.what());
    }
}

void WriteJsonFile(const std::filesystem::path& file, const nlohmann::json& value)
{
    std::filesystem::create_directories(file.parent_path());
    std::ofstream stream(file);
    // endl flushes the stream, so a write that fails, say on a full disk, shows in the state that
    // is tested here.
    Demand(bool(stream << value << std::endl), "cannot write " + file.string());
}

void FillInWords(nlohmann::json& value, const nlohmann::json& words)
{
    // Lists and objects are searched down to their values; keys stay as they are. "$Size" becomes
    // the member "Size" of words, whatever its type, and the new value isn't searched again. An
    // unknown word makes at() throw.
    if (value.is_structured())
    {
        for (nlohmann::json& member : value)
            FillInWords(member, words);
    }
    else if (value.is_string() && value.get<std::string>().starts_with('$'))
        value = words.at(value.get<std::string>().substr(1));
}

nlohmann::json ToJson(CVec2 point)
{
    // Rounding as a double keeps the written number short: 0.1f would otherwise come out as
    // 0.10000000149011612.
    const auto rounded = [](float number) { return std::round(double(number) * 100.0) / 100.0; };
    return {rounded(point.x), rounded(point.y)};
}

std::filesystem::path GetTrackFolder(const std::filesystem::path& content, const std::string& id)
{
    return content / "Assets/JSON/LevelDefinitions" / id;
}
