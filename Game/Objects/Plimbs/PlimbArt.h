#pragma once

#include <array>
#include <optional>

class CTextureManager;
struct SCompoundSprite;
struct SSpriteInfo;

enum class ePlimbCell
{
    Pop,
    Spark,
    Glue,
    GlueRegen,
    CorrosiveGlue,
    CorrosiveGlueRegen,
    Ice,
    IceRegen,
    Snowflake,
    Rock1,
    Rock2,
    Rock3,
    Lava1,
    Lava2,
    Smoke,
    Count
};

enum class ePlimbStage
{
    Confused,
    Napalm,
    Fireball,
    Armour,
    ArmourPiece1,
    ArmourPiece2,
    ArmourPiece3,
    ArmourPiece4,
    SlowedTower,
    StunnedTower,
    BlastDust,
    BlastWind,
    BlastGreenLeaf,
    BlastRedLeaf,
    WeakenedDrop,
    Explosion,
    SlowCast,
    ShreddedVUVA,
    ShreddedBUVA,
    ShreddedZUVA,
    Count
};

// The pictures of pops, status effects and boss abilities, each looked up by name once a game. Null for what is
// missing.
class CPlimbArt
{
public:
    SSpriteInfo* Get(CTextureManager* textures, ePlimbCell cell);
    SCompoundSprite* Get(CTextureManager* textures, ePlimbStage stage);

private:
    std::array<std::optional<SSpriteInfo*>, size_t(ePlimbCell::Count)> m_cells;
    std::array<std::optional<SCompoundSprite*>, size_t(ePlimbStage::Count)> m_stages;
};

struct CGameSystemPointers;
class CCompoundSprite;

// From the art of the registry's Plimb manager.
SSpriteInfo* GetPlimbArt(const CGameSystemPointers* systems, ePlimbCell cell);
SCompoundSprite* GetPlimbArt(const CGameSystemPointers* systems, ePlimbStage stage);

// These take a sprite whose stage file is missing for one that has stopped.
void PlayFromStart(CCompoundSprite& sprite);
void PlayLooping(CCompoundSprite& sprite);
bool IsPlaying(const CCompoundSprite& sprite);
