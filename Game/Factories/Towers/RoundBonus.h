#pragma once

#include <cstdint>

struct CGameSystemPointers;

// What a specialty building gives when a game starts, or every few rounds.
class CRoundBonus
{
public:
    virtual ~CRoundBonus() = default;
    virtual void Apply() = 0;
};

// Free towers, put into the inventory of the running game.
class CInventoryTowerRoundBonus : public CRoundBonus
{
public:
    CInventoryTowerRoundBonus(CGameSystemPointers* systems, uint64_t towerType, uint32_t count)
        : m_systems(systems), m_towerType(towerType), m_count(count)
    {
    }

    void Apply() override;

private:
    CGameSystemPointers* m_systems;
    uint64_t m_towerType;
    uint32_t m_count;
};
