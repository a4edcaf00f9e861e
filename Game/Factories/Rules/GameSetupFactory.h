#pragma once

#include "Game/Factories/Rules/ModeFileFactory.h"

#include <cstdint>

struct SSetupInventoryEntry
{
    uint64_t type = 0;
    int32_t amount = 0; // never negative
};

// A tower that stands on the track when the game starts.
struct SSetupTower
{
    std::string type;
    std::vector<double> position;  // at least x and y
    std::vector<int32_t> upgrades; // at least the levels of both paths
};

// What a game starts with: the "Setup" of its mode files.
struct SGameSetup
{
    int32_t health = 0;
    float money = 0.0f;
    int32_t startRound = 0;
    std::vector<std::string> roundFiles;         // those of later mode files first
    std::vector<SSetupInventoryEntry> inventory; // likewise
    std::vector<SSetupTower> towers;
};

class CGameSetupFactory : public CModeFileFactory<SGameSetup, SGameSetup>
{
public:
    explicit CGameSetupFactory(CGameSystemPointers* systems = nullptr) : CModeFileFactory(systems) {}

    void Apply(const JsonObject& object, SGameSetup& record, bool adjust) override;
    // A copy.
    std::unique_ptr<SGameSetup> Instantiate(SGameSetup* info, int context) override;
};
