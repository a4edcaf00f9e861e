#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <random>

class CAircraft;
class CBaseTower;
class CGameScreen;
class CSceneRunner;
struct CGameSystemPointers;
struct SPlayerNotes;

// What a player does with the mouse and the keys while a round runs, beside shopping. Each call takes some frames.
class CIdleHands
{
public:
    CIdleHands(CSceneRunner& runner, CGameSystemPointers& systems, SPlayerNotes& notes, uint32_t seed);

    void DoSomething();
    // Until none of the player's own is left.
    void PickFruit();
    bool IsAnythingCarried() const;

private:
    CGameScreen& Game() const;
    bool IsOpen(const char* overlay) const;
    uint32_t Roll(size_t sides) { return static_cast<uint32_t>(m_random() % sides); }
    CVec2 AnyPlace();
    CBaseTower* ChooseTower();
    CAircraft* FindDragonfly() const;

    void UseAbility();
    void HaveATowerCarried();
    void ChangeFlight(CAircraft& dragonfly);

    CSceneRunner& m_runner;
    CGameSystemPointers& m_systems;
    SPlayerNotes& m_notes;
    std::minstd_rand m_random;
};
