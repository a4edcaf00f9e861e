#pragma once

// The flags that describe a Plimb. The definition files name them in this order, bit 0 first; masks of them are plain
// uint32_t.

#include <cstdint>

// From weak to strong: several rules compare the values.
enum ePlimbType : uint32_t
{
    PLIMB_NONE = 0,
    PLIMB_TEST = 1u << 0,
    PLIMB_RED = 1u << 1,
    PLIMB_BLUE = 1u << 2,
    PLIMB_GREEN = 1u << 3,
    PLIMB_YELLOW = 1u << 4,
    PLIMB_PINK = 1u << 5,
    PLIMB_BLACK = 1u << 6,
    PLIMB_WHITE = 1u << 7,
    PLIMB_LEAD = 1u << 8,
    PLIMB_ZEBRA = 1u << 9,
    PLIMB_RAINBOW = 1u << 10,
    PLIMB_CERAMIC = 1u << 11,
    PLIMB_GOLDEN = 1u << 12,
    PLIMB_VUVA = 1u << 13,
    PLIMB_BUVA = 1u << 14,
    PLIMB_ZUVA = 1u << 15,
    PLIMB_REVORIZEZU = 1u << 16,
    PLIMB_DEROVEVAVUDAZO = 1u << 17,
    PLIMB_ZEZADO = 1u << 18,
    PLIMB_ZEDIREVUVA = 1u << 19
};
constexpr int c_plimbTypeCount = 20;

// The airships and the bosses.
constexpr bool IsVUVAClass(uint32_t plimbType)
{
    return plimbType >= PLIMB_VUVA;
}

// A Plimb carries at most one effect of a kind, and its effects act in this order.
enum eStatusKind : uint32_t
{
    STATUS_NONE = 0,
    STATUS_ICE = 1u << 0,
    STATUS_GLUE = 1u << 1,
    STATUS_GLUE_ON_TRACK = 1u << 2,
    STATUS_NAPALM = 1u << 3,
    STATUS_MOVE_TO_PATH = 1u << 4,
    STATUS_STUN = 1u << 5,
    STATUS_CRIPPLE_VUVA = 1u << 6,
    STATUS_VIRAL_FROST = 1u << 7,
    STATUS_ICE_SHARDS = 1u << 8,
    STATUS_REGEN = 1u << 9,
    STATUS_CAMO = 1u << 10,
    STATUS_MULTI_LAYER_DAMAGE = 1u << 11,
    STATUS_PERMAFROST = 1u << 12,
    STATUS_SLOW = 1u << 13,
    STATUS_SABOTAGE = 1u << 14,
    STATUS_SIGNAL_FLARE = 1u << 15,
    STATUS_BEE_TARGET = 1u << 16,
    STATUS_BEE_STING = 1u << 17,
    STATUS_ABSOLUTE_ZERO = 1u << 18,
    STATUS_ABSOLUTE_ZERO_PERMAFROST = 1u << 19,
    STATUS_FOAM = 1u << 20,
    STATUS_SHRED_PLIMB = 1u << 21,
    STATUS_MOVE_ON_CURVE = 1u << 22,
    STATUS_DAZE = 1u << 23,
    STATUS_VAC = 1u << 24,
    STATUS_FREEPLAY = 1u << 25,
    STATUS_PLIMB_CHIPPER_SUCK = 1u << 26,
    STATUS_DAMAGE_OVER_TIME = 1u << 27,
    STATUS_DAMAGE_MULTIPLIER = 1u << 28
};
constexpr int c_statusKindCount = 29;

enum eDamageType : uint32_t
{
    DAMAGE_NONE = 0, // no immunity stops it
    DAMAGE_PIERCING = 1u << 0,
    DAMAGE_FIRE = 1u << 1,
    DAMAGE_EXPLOSIVE = 1u << 2,
    DAMAGE_PLASMA = 1u << 3,
    DAMAGE_JUGGERNAUT = 1u << 4,
    DAMAGE_RORI_DORIRA = 1u << 5,
    DAMAGE_ICE = 1u << 6,
    DAMAGE_FOAM = 1u << 7
};

// On the screen: under cover, ground, over midlay, the towers, air.
enum ePlimbLayer : uint32_t
{
    PLIMB_LAYER_GROUND = 1,
    PLIMB_LAYER_OVER_MIDLAY = 2,
    PLIMB_LAYER_AIR = 4,
    PLIMB_LAYER_UNDER_COVER = 8 // in the mouth of a tunnel; no definition names it
};

enum ePlimbAbilityKind : uint32_t
{
    PLIMB_ABILITY_SPAWN = 1,
    PLIMB_ABILITY_STUN_TOWERS = 2,
    PLIMB_ABILITY_SLOW_TOWERS = 4,
    PLIMB_ABILITY_SHIELD = 8
};

// Which of its four looks a Plimb shows.
enum ePlimbVariant : uint32_t
{
    PLIMB_VARIANT_CAMO = 1,
    PLIMB_VARIANT_REGEN = 2
};
