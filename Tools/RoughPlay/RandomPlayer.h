#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <map>
#include <random>
#include <string>
#include <vector>

class CGameScreen;
class CSceneRunner;
struct CGameSystemPointers;

// Clicks, drags, types, scrolls and resizes without a plan. So that he gets everywhere he likes the buttons best that
// he has pressed least, builds and upgrades when he is in a game, and now and then is handed cash or a later round.
class CRandomPlayer
{
public:
    CRandomPlayer(CSceneRunner& runner, CGameSystemPointers& systems, uint32_t seed, bool seeksPartner);

    // Queues one deed for the next frames, and says which.
    std::string Act();
    // How many frames he then looks on: often too few for an animation to end.
    int Hesitate();

private:
    int Roll(int sides) { return static_cast<int>(m_random() % static_cast<uint32_t>(sides)); }
    float Between(float low, float high) { return low + (high - low) * static_cast<float>(Roll(1000)) / 1000.0f; }
    CVec2 PickPoint();
    void Drag(CVec2 from, CVec2 to, int frames); // and holds
    std::vector<std::pair<std::string, CVec2>> ListTargets() const;
    CGameScreen* GetOpenGame() const; // null under a popup

    std::string SeekPartner();
    std::string PressButton();
    std::string ClickAnywhere();
    std::string DragAnywhere();
    std::string MovePointer();
    std::string PressKey();
    std::string GoBack();
    std::string TurnWheel();
    std::string Resize();
    std::string BuildTower();
    std::string UpgradeTower();
    std::string UseAbility();
    std::string StartRound();
    std::string GetLucky();

    CSceneRunner& m_runner;
    CGameSystemPointers& m_systems;
    bool m_seeksPartner;
    int m_deedsInGame = 0;
    std::mt19937 m_random;
    std::map<std::string, int> m_presses; // by the front screen and the button's name
};
