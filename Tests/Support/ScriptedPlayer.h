#pragma once

// A player with a shopping list, on any track. Between rounds it buys down the list until the cash runs out; what is
// locked or not allowed it passes over and comes back to. It never sells, and uses abilities only when it is told to.
// In co-op it keeps to its own half, and tells the partner.
//
// A list is words with spaces between. "T" buys a Burr Tosser, "T21" buys one and raises it to A2 and B1, "3:21" raises
// the list's third tower. The letters: T Tosser, R Thorn Barrel, P Popper, L Long Pipe, N Prowler, F Firefly Keeper,
// E Peach Tree, G Gourd Swinger, C Eel Charmer, W Basket Weaver, D Dragonfly Rider, M Bramble Mill; and the neighbours,
// which cost no cash: U Tortoise, B Bee Log, H Hornbill Nest, S Tarsier. Where land is short, a Raft Fisher takes a
// tower's place.

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <optional>
#include <random>
#include <string>
#include <vector>

class CBaseTower;
struct CGameSystemPointers;

struct SShoppingList
{
    std::string first;
    std::string thenInTurn;
    bool findsBestSpots = true;     // else any of the better half will do
    std::vector<CVec2> places = {}; // if any, it builds nowhere else: left alone it wastes room
};

inline const SShoppingList c_beginner = {
    "T T R 1:11 2:11 P L 3:11 T11 4:11 1:22 2:22 5:12 R11 P11 3:22 4:22 T22 6:22 5:22 7:22 8:22", "L22 P22 T22 R22",
    false};
inline const SShoppingList c_planner = {
    "T T 1:12 R 2:12 3:11 P L10 1:22 2:22 4:12 1:23 N20 3:21 4:22 5:22 2:32 6:31 3:31 4:23 3:41 5:32 2:42 P23 6:41 "
    "5:42 R41 F22 9:32 L42 P24 T42 R41 L42 N41 P42 L42 R41",
    ""};

// Gives the profile the lab's items that help towers and purse, at this level.
void StockLab(CGameSystemPointers& systems, uint32_t level);

class CScriptedPlayer
{
public:
    // For one game, which may be left and resumed. The seed picks among the spots that will do.
    CScriptedPlayer(CGameSystemPointers& systems, const SShoppingList& list, uint32_t seed = 1);

    // Between rounds.
    void Shop();
    // During a round.
    void PickFruit() const;
    void UseAbilities() const; // all that are ready

private:
    struct SPlannedTower
    {
        std::string type;
        std::optional<CVec2> place; // once it is bought
    };
    struct SWish
    {
        size_t tower;
        int32_t levels[2];
    };
    struct SRoute
    {
        std::vector<CVec2> points; // evenly spaced, where Plimbs can be hit
        float guarded = 0.0f;      // the length that towers reach, summed over the towers
    };
    struct SSpot
    {
        CVec2 place;
        float worth;
    };

    void AddWishes(const std::string& words);
    void SurveyRoutes();
    float GetWorth(CVec2 place, float range) const;
    std::vector<SSpot> RankSpots(const std::string& type, float range) const;
    std::optional<SSpot> ChooseSpot(std::string& type);
    bool MayBuy(const std::string& type) const;
    bool MayUpgrade(const CBaseTower& tower, uint32_t path) const;
    CBaseTower* FindTower(const SPlannedTower& planned) const;
    // These two are false when the cash ran out.
    bool Buy(SPlannedTower& planned);
    bool Raise(CBaseTower& tower, const SWish& wish);

    CGameSystemPointers& m_systems;
    bool m_findsBestSpots;
    std::minstd_rand m_random;
    std::vector<CVec2> m_places;
    std::vector<SPlannedTower> m_towers;
    std::vector<SWish> m_wishes;
    std::vector<SRoute> m_routes;
};
