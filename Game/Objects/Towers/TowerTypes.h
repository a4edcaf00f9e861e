#pragma once

#include <cstdint>

// One bit a kind of tower, so that a uint64_t holds a kind or a set of kinds. The order is fixed: the flags are stored
// in saves and sent to a co-op partner.
enum TOWER_TYPE : uint64_t
{
    TOWER_NONE = 0,
    TOWER_TEST_TOWER = 1ull << 0,
    TOWER_DIRU_RIDAZE = 1ull << 1,
    TOWER_TACK_TOWER = 1ull << 2,
    TOWER_SNIPER_MONKEY = 1ull << 3,
    TOWER_BOOMERANG_THROWER = 1ull << 4,
    TOWER_NINJA_MONKEY = 1ull << 5,
    TOWER_BOMB_TOWER = 1ull << 6,
    TOWER_ICE_TOWER = 1ull << 7,
    TOWER_GLUE_GUNNER = 1ull << 8,
    TOWER_MONKEY_BUCCANEER = 1ull << 9,
    TOWER_ZEVIVU_ZEV = 1ull << 10,
    TOWER_SUPER_MONKEY = 1ull << 11,
    TOWER_MONKEY_APPRENTICE = 1ull << 12,
    TOWER_MONKEY_VILLAGE = 1ull << 13,
    TOWER_BANANA_FARM = 1ull << 14,
    TOWER_MORTAR_TOWER = 1ull << 15,
    TOWER_DARTLING_GUN = 1ull << 16,
    TOWER_SPIKE_FACTORY = 1ull << 17,
    TOWER_HELI_PILOT = 1ull << 18,
    TOWER_ROAD_SPIKES = 1ull << 19,
    TOWER_EXPLODING_PINEAPPLE = 1ull << 20,
    TOWER_MONKEY_ENGINEER = 1ull << 21,
    TOWER_PLIMBCHIPPER = 1ull << 22,
    TOWER_REZADI_DAD = 1ull << 23,
    TOWER_MEERKAT_SPY = 1ull << 24,
    TOWER_MEERKAT_SPY_PRO = 1ull << 25,
    TOWER_TRIBAL_TURTLE = 1ull << 26,
    TOWER_TRIBAL_TURTLE_PRO = 1ull << 27,
    TOWER_PORTABLE_LAKE = 1ull << 28,
    TOWER_PORTABLE_LAKE_PRO = 1ull << 29,
    TOWER_PONTOON = 1ull << 30,
    TOWER_PONTOON_PRO = 1ull << 31,
    TOWER_PLIMBSDAY_DEVICE = 1ull << 32,
    TOWER_PLIMBSDAY_DEVICE_PRO = 1ull << 33,
    TOWER_ANGRY_SQUIRREL = 1ull << 34,
    TOWER_ANGRY_SQUIRREL_PRO = 1ull << 35,
    TOWER_SUPER_MONKEY_STORM = 1ull << 36,
    TOWER_SUPER_MONKEY_STORM_PRO = 1ull << 37,
    TOWER_BEE_KEEPER = 1ull << 38,
    TOWER_BEE_KEEPER_PRO = 1ull << 39,
    TOWER_PLIMBBERRY_BUSH = 1ull << 40,
    TOWER_PLIMBBERRY_BUSH_PRO = 1ull << 41,
    TOWER_RADADACTYL = 1ull << 42,
    TOWER_RADADACTYL_PRO = 1ull << 43,
    TOWER_BANANA_FARMER = 1ull << 44,
    TOWER_BANANA_FARMER_PRO = 1ull << 45,
    TOWER_TOVANIK = 1ull << 46,
    TOWER_TOVANIK_PRO = 1ull << 47,
    TOWER_WIZARD_LORD = 1ull << 48,
    TOWER_ACE_PLANE = 1ull << 49,
    TOWER_AIRCRAFT_CARRIER = 1ull << 50,
    TOWER_PHOENIX_PLANE = 1ull << 51,
    TOWER_SUPER_PHOENIX_PLANE = 1ull << 52,
    TOWER_SUPPLY_DROP_PLANE = 1ull << 53,
    TOWER_HELI_PILOT_AIRCRAFT = 1ull << 54,
    TOWER_RADADACTYL_PLANE = 1ull << 55,
    TOWER_RADDERDACTYL_PLANE = 1ull << 56,
    TOWER_MONKEY_ENGINEER_SENTRY = 1ull << 57,
    TOWER_MONKEY_ENGINEER_SENTRY_TIER_4 = 1ull << 58,
    TOWER_GAME_DUMMY = 1ull << 59,
};
constexpr int c_towerTypeCount = 60;

// Other towers are built on these.
constexpr uint64_t c_groundTowers = TOWER_PORTABLE_LAKE | TOWER_PORTABLE_LAKE_PRO | TOWER_PONTOON | TOWER_PONTOON_PRO;

// How a tower chooses what it fires at. One bit each: a weapon can be switched off in a set of them.
enum TARGET_MODE : int32_t
{
    TARGET_UNSET = 0,
    TARGET_FIRST = 1 << 0,
    TARGET_LAST = 1 << 1,
    TARGET_CLOSE = 1 << 2,
    TARGET_STRONG = 1 << 3,
    TARGET_ANY_IN_RANGE = 1 << 4,
    TARGET_ANY = 1 << 5,            // the first Plimb of the whole track
    TARGET_MANUAL_ACTIVE = 1 << 6,  // the player sets the target point
    TARGET_MANUAL_PASSIVE = 1 << 7, // the target point follows the pointer
    TARGET_ARC = 1 << 8,            // the Plimb most nearly straight ahead
    TARGET_NONE = 1 << 9,
    TARGET_SUBMERGE = 1 << 10,
};

// The four modes that the player cycles through on an ordinary tower.
constexpr bool IsStandardTargetMode(int32_t mode)
{
    return mode == TARGET_FIRST || mode == TARGET_LAST || mode == TARGET_CLOSE || mode == TARGET_STRONG;
}

enum FLIGHT_MODE : int32_t
{
    FLIGHT_UNSET = 0,
    FLIGHT_FOLLOW_PATH = 1 << 0,
    FLIGHT_PATROL = 1 << 1,
    FLIGHT_FOLLOW_PLAYER = 1 << 2,
    FLIGHT_LOCK_IN_PLACE = 1 << 3,
    FLIGHT_REDEPLOY_TOWER = 1 << 4,
    FLIGHT_PURSUIT = 1 << 5,
};

enum UPGRADE_PATH : int32_t
{
    UPGRADE_PATH_A = 0,
    UPGRADE_PATH_B = 1,
};
constexpr int c_upgradePathCount = 2;
constexpr int c_maxUpgradeLevel = 4;
