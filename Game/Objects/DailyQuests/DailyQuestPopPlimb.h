#pragma once

#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"

#include <vector>

// Counts pops: of certain Plimbs, with certain status effects, by a certain tower at certain levels, or all.
class CDailyQuestPopPlimb : public CInGameQuest<CPlimbPoppedEvent>
{
public:
    using CInGameQuest::CInGameQuest;
    void SetTypeDataFromJSON(const JSON_PropertyReader& reader) override;
    std::string GetDescription() const override;

private:
    void HandleEvent(const CPlimbPoppedEvent& event) override;
    bool WasPoppedByTheTower(const CPlimb& plimb) const;

    void ReadPlimbTypes(const JSON_PropertyReader& reader);
    void ReadTower(const JSON_PropertyReader& reader);

    // Empty when any will do.
    std::string DescribePlimbs() const;
    std::string DescribeTower() const;
    std::string DescribeLevels(const std::vector<int>& levels) const;

    // 0 lets everything pass.
    uint32_t m_statusFilter = 0;
    uint32_t m_typeMask = 0;
    uint64_t m_towerType = 0;
    uint64_t m_proTowerType = 0;
    uint32_t m_pathMask = 0; // one bit a pair of levels, as a tower carries it

    // As the file lists them, for the description.
    std::vector<int> m_pathALevels;
    std::vector<int> m_pathBLevels;
    std::vector<uint32_t> m_plimbTypes;
};
