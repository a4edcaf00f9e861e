#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <string>

class CAircraft;
class CBaseTower;
class CGameHudScreen_Tablet;
class CGameScreen;
class COverclockTowerTask;
class CWeapon;
struct SGameScreenPacket;

// What the HUD, its bars and the overlays of a running game are given when they open. The records own nothing.

struct SGameHudData : IScreenData
{
    CGameScreen* gameScreen = nullptr;
    const SGameScreenPacket* packet = nullptr;
    bool beforeFirstRound = false;
};

struct SInGameBordersData : IScreenData
{
    CGameScreen* gameScreen = nullptr;
};

// For the bar of towers and the bar of abilities.
struct STowerSelectionData : IScreenData
{
    CGameScreen* gameScreen = nullptr;
    CGameHudScreen_Tablet* hud = nullptr;
};

struct SPlimbSpawningData : IScreenData
{
    CGameScreen* gameScreen = nullptr;
};

struct STowerUpgradeData : IScreenData
{
    CBaseTower* tower = nullptr;
    CGameHudScreen_Tablet* hud = nullptr;
};

// The pages that describe the towers, opened at this one.
struct STowerInfoScreenData : IScreenData
{
    uint64_t towerType = 0;
    CGameScreen* gameScreen = nullptr;
};

// The shop of agents.
struct SSpecialAgentScreenData : IScreenData
{
    bool flag = false;
};

struct STowerPlacementData : IScreenData
{
    std::string towerName;
    CVec2 position;                // where the ghost begins
    bool placeImmediately = false; // without any input
    bool manualTargetHidesBelow = false;
};

struct SManualTargetData : IScreenData
{
    CBaseTower* tower = nullptr;
    bool hidesScreensBelow = false;
};

struct STowerTargetScreenData : IScreenData
{
    CBaseTower* ownerTower = nullptr;
    COverclockTowerTask* task = nullptr; // waits for the tower that the player picks
};

struct SInGameTowerSelectionData : IScreenData
{
    CBaseTower* ownerTower = nullptr; // the aircraft that will carry a tower
    CWeapon* abilityWeapon = nullptr;
};

struct SAircraftPathData : IScreenData
{
    CAircraft* aircraft = nullptr;
    bool coversScreensBelow = false;
    int32_t startStep = 0; // 0: the two points of a patrol, 2: a single point
};
