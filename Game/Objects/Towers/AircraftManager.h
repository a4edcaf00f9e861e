#pragma once

#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Towers/TowerManager.h"

#include <memory>

// The nodes of CAircraftManager::FlightShapes.
enum FLIGHT_SHAPE : int32_t
{
    FLIGHT_SHAPE_UPRIGHT_EIGHT = 0,
    FLIGHT_SHAPE_LYING_EIGHT = 1,
    FLIGHT_SHAPE_CIRCLE = 2,
    FLIGHT_SHAPE_COUNT
};

// The aircraft of a game: all its towers are CAircraft.
class CAircraftManager : public CTowerManager
{
public:
    CAircraftManager();
    ~CAircraftManager() override;

    void Add(CBaseTower* tower) override;
    void AddPreviewTower(CBaseTower* tower) override;
    // Helicopters that follow the player fly to the pointer.
    void HandleFollowPointer(const CInput::SPointer& pointer);

    // The helicopter that carries this tower, or is on its way to fetch it.
    CAircraft* FindPorterOf(uint32_t towerId) const;

    const std::unique_ptr<CSparseGraph> FlightShapes; // around the origin, reaching 1 at most
};
