#pragma once

#include "Tools/AssetPacker/Tracks/TrackLand.h"
#include "Tools/AssetPacker/Tracks/TrackLine.h"

#include <nlohmann/json.hpp>

// A track as its source describes it; TrackCommands.h explains the words.

constexpr CVec2 c_trackSize = {480.0f, 320.0f};
constexpr float c_bankWidth = 12.0f;  // water reaches this far beyond its line
constexpr float c_humpRadius = 39.0f; // about the line of a tunnel

enum class eStretch
{
    Open,
    Tunnel,
    Roof,
    Bridge,
    Sky,
    Jump,
    Loop
};

struct SStretch
{
    eStretch kind;
    SRoundedLine line;
    bool beginsRoute = false;
    bool endsRoute = false;
};
using Route = std::vector<SStretch>;

enum class eMotion
{
    None,
    Spin,
    Bob,
    Sway,
    Glow,
    Gate
};

struct SPiece
{
    SPieceKind kind;
    CVec2 place;
    float scale = 1.0f;
    float turn = 0.0f; // degrees
    eMotion motion = eMotion::None;
    float seconds = 0.0f; // of one loop
    int route = 0;        // of a gate

    float GetRadius() const { return kind.radius * scale; }
};

// A stage file that somebody wrote by hand.
struct SPlacedStage
{
    std::string file;
    CVec2 place;
};

struct STrack
{
    std::string id;
    SLand land;
    uint32_t seed = 1;
    std::string ground;
    std::string sweep; // empty without one
    std::vector<Route> routes;
    std::vector<SRoundedLine> waters;
    std::vector<SPiece> pieces;
    std::vector<SPlacedStage> stages;
    std::vector<std::string> effects;
    nlohmann::json starts; // both as the game reads them; null without
    nlohmann::json onNewGame;

    // After so many rounds the routes take the same turns again.
    int GetRoundCycle() const;
    std::set<int> GetRoutesOfRound(int round, bool reverse) const;
};

STrack ReadTrack(const std::filesystem::path& tracks, const std::string& id);
float GetLength(const Route& route);

std::string ReadWholeFile(const std::filesystem::path& file);
nlohmann::json ReadJsonFile(const std::filesystem::path& file);
void WriteJsonFile(const std::filesystem::path& file, const nlohmann::json& value);
// Replaces each text "$Word" below `value`.
void FillInWords(nlohmann::json& value, const nlohmann::json& words);
nlohmann::json ToJson(CVec2 point);
// Where the game looks for a track's files.
std::filesystem::path GetTrackFolder(const std::filesystem::path& content, const std::string& id);
