/*
 * Counts popped Plimbs that pass filters by Plimb type, status effect and tower, and builds the
 * text that describes them. SetTypeDataFromJSON turns the names in the file into bit masks once,
 * so that HandleEvent has only bits to compare for each pop. The lists of types and levels are
 * kept beside the masks, because the description needs their order, which a mask loses.
 */
#include "Game/Objects/DailyQuests/DailyQuestPopPlimb.h"

#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/TowerTypes.h"

namespace
{

// In the order in which their words are put around the Plimbs' name.
constexpr struct
{
    const char* key;
    uint32_t status;
    const char* text;
} c_questStatuses[] = {{"IsCamo", STATUS_CAMO, "LOC_PLIMBINFO_PLIMBTYPE_CAMO"},
                       {"IsRegen", STATUS_REGEN, "LOC_PLIMBINFO_PLIMBTYPE_REGEN"},
                       {"IsFrozen", STATUS_ICE, "LOC_PLIMBINFO_PLIMBTYPE_FROZEN"}};

uint32_t GetLevelPairBit(int levelA, int levelB)
{
    // Levels 0 and 2 give bit 2, the value 4. The remainder keeps the shift within 32 bits, so
    // pairs whose numbers lie 32 apart share a bit.
    return 1u << (static_cast<uint8_t>(levelA) * STowerInfo::c_Levels + static_cast<uint8_t>(levelB)) % 32;
}

} // namespace

void CDailyQuestPopPlimb::SetTypeDataFromJSON(const JSON_PropertyReader& reader)
{
    ReadPlimbTypes(reader);
    m_statusFilter = 0;
    for (const auto& [key, status, text] : c_questStatuses)
    {
        if (bool wanted = false; reader.TryGetValue(wanted, key) && wanted)
            m_statusFilter |= status;
    }
    ReadTower(reader);
}

void CDailyQuestPopPlimb::ReadPlimbTypes(const JSON_PropertyReader& reader)
{
    m_typeMask = 0;
    m_plimbTypes.clear();
    std::vector<std::string> names;
    reader.TryGetValue(names, "PlimbTypes");
    for (const std::string& name : names)
    {
        const uint32_t type = systems->plimbFactory->GetTypeByName(name);
        // One unknown name is dropped, and the rest still filter.
        if (type == 0)
        {
            QZLog("Couldnt find the specified plimb type : %s (for quest %s)", name, identifier);
            continue;
        }
        m_plimbTypes.push_back(type);
        m_typeMask |= type;
    }
}

void CDailyQuestPopPlimb::ReadTower(const JSON_PropertyReader& reader)
{
    m_pathMask = 0;
    std::string name;
    reader.TryGetValue(name, "WithTower");
    reader.TryGetValue(m_pathALevels, "TowerPathA");
    reader.TryGetValue(m_pathBLevels, "TowerPathB");
    if (name.empty())
        return;

    const CTowerFactory& towers = *systems->towerFactory;
    m_towerType = towers.GetTypeByName(name);
    if (m_towerType == 0)
        QZLog("Couldnt find the specified tower : %s (for quest %s)", name, identifier);
    // Added to what ReadQuest found, because the reward alone may already have set it.
    needsSub |= m_towerType == TOWER_REZADI_DAD;
    // Every pairing counts: A of 3 with B of 0, 1 and 2 sets a bit for each of 3-0, 3-1 and 3-2.
    for (const int levelA : m_pathALevels)
        for (const int levelB : m_pathBLevels)
            m_pathMask |= GetLevelPairBit(levelA, levelB);
    // Pops by the pro version count too; for other towers m_proTowerType stays 0 and adds nothing
    // to the test.
    if (towers.IsNonProTower(m_towerType))
        m_proTowerType = towers.GetProVersion(m_towerType);
}

void CDailyQuestPopPlimb::HandleEvent(const CPlimbPoppedEvent& event)
{
    const CPlimb& plimb = *event.plimb;
    if ((m_statusFilter == 0 || plimb.HadStatusEffect(m_statusFilter)) &&
        (m_typeMask == 0 || (plimb.info->type & m_typeMask) != 0) && (m_towerType == 0 || WasPoppedByTheTower(plimb)))
        Count(1);
}

bool CDailyQuestPopPlimb::WasPoppedByTheTower(const CPlimb& plimb) const
{
    // Both tests ask for one shared bit, so either version of the tower and any one listed pair of
    // levels will do.
    return (plimb.creditedTowerType & (m_towerType | m_proTowerType)) != 0 &&
           (m_pathMask == 0 || (plimb.creditedTowerUpgrades & m_pathMask) != 0);
}

std::string CDailyQuestPopPlimb::GetDescription() const
{
    const std::string number = GetTargetText();
    const std::string plimbs = DescribePlimbs();
    const std::string tower = DescribeTower();
    if (!tower.empty() && !plimbs.empty())
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_POPPLIMBS_OF_TYPE_WITHTOWER"), number, plimbs, tower);
    if (!tower.empty())
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_POPPLIMBS_WITHTOWER"), number, tower);
    if (!plimbs.empty())
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_POPPLIMBS_OF_TYPE"), number, plimbs);
    return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_POPPLIMBS_BASIC"), number);
}

std::string CDailyQuestPopPlimb::DescribePlimbs() const
{
    std::string text;
    // Exactly these three types are named as a class; with one more or one fewer, the types are
    // listed by name.
    if (m_typeMask == (PLIMB_VUVA | PLIMB_BUVA | PLIMB_ZUVA))
        text = GetText("LOC_PLIMBTYPE_VUVACLASS");
    else
        for (const uint32_t type : m_plimbTypes)
        {
            const std::string name = systems->plimbFactory->GetTypeName(type);
            text += (text.empty() ? "" : ", ") + GetTextOr("LOC_PLIMBTYPE_PLURAL_" + name, name);
        }

    // The status words need something to wrap. Without a status the text stays empty, which
    // GetDescription takes to mean any Plimbs.
    if (m_statusFilter != 0 && text.empty())
        text = GetText("LOC_PLIMBINFO_PLIMBS");
    for (const auto& [key, status, wrapping] : c_questStatuses)
    {
        // Each format takes the text so far, so with camo and regen the camo words end up inside
        // the regen ones.
        if (m_statusFilter & status)
            text = StringHelper::Format(GetText(wrapping), text);
    }
    return text;
}

std::string CDailyQuestPopPlimb::DescribeTower() const
{
    if (m_towerType == 0)
        return {};
    if (m_pathALevels.empty() && m_pathBLevels.empty())
        return GetTowerPlural(m_towerType);
    return StringHelper::Format(GetText("LOC_TOWERINFO_TOWER_AT_LEVEL"), DescribeLevels(m_pathALevels),
                                DescribeLevels(m_pathBLevels), GetTowerPlural(m_towerType));
}

// Several levels that begin at 0 read as "any".
std::string CDailyQuestPopPlimb::DescribeLevels(const std::vector<int>& levels) const
{
    // A list of 0, 1 and 2 gives this text, as does an empty one, while 0 alone gives 0, and 2 and
    // 3 give 2, the first level.
    if (levels.empty() || (levels.size() > 1 && levels.front() == 0))
        return GetText("LOC_PLIMBINFO_PATH_X");
    return std::to_string(levels.front());
}
