#pragma once

#include "Framework/Math/Vec2.h"

#include <filesystem>
#include <set>
#include <string>
#include <vector>

// A thing of a land that tracks place or that is strewn over them.
struct SPieceKind
{
    std::string name;
    std::set<std::string> classes;
    float radius = 0.0f;
    bool hasMovingPart = false;
    CVec2 pivot; // of that part

    bool Is(const char* pieceClass) const { return classes.contains(pieceClass); }
};

// The kit that the tracks of one land are painted with.
struct SLand
{
    std::string name;
    float roadWidth = 0.0f;
    std::string music;
    std::string definitions; // SVG
    std::set<std::string> groups;
    std::vector<SPieceKind> pieces;

    // Both throw for what the land lacks.
    const SPieceKind& GetPiece(const std::string& piece) const;
    std::string Use(const std::string& group, const std::string& transform = "") const;
};

SLand ReadLand(const std::filesystem::path& file);

// "x,y"; throws for anything else.
CVec2 ParsePlace(const std::string& word);
