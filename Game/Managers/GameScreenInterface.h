#pragma once

#include "Game/Objects/Maps/PlayArea.h"

class CBaseTower;
class COverclockTowerTask;
class CWeapon;

// All that the rules may ask of the screen that runs a game. The registry's gameScreen is one, or null outside a game.
class IGameScreen
{
public:
    virtual ~IGameScreen() = default;

    virtual bool IsCoop() const = 0;
    virtual int GetLocalPlayer() const = 0; // 0 alone and for the host

    // The track's play area; in co-op its left half for player 0 and its right half for the other.
    virtual SPlayArea GetPlayerArea(int player) const = 0;

    // The unseen tower that carries the weapons of the game itself. May be null.
    virtual CBaseTower* GetDummyTower() const = 0;

    // Lets the player pick the tower to overclock; the overlay gives the task its point.
    virtual void OpenTowerTargetScreen(CBaseTower* ownerTower, COverclockTowerTask* task) = 0;
    // Lets the player pick a tower to move, and where to.
    virtual void OpenRedeployScreen(CBaseTower* ownerTower, CWeapon* abilityWeapon) = 0;

    // The HUD counts the tasks that follow the pointer. Without a HUD these do nothing; the count never falls below 0.
    virtual void AddTouchGuidedTask() = 0;
    virtual void RemoveTouchGuidedTask() = 0;

    // Chooses the players' skins again, after the game in progress has changed.
    virtual void ReapplySkins() = 0;
};
