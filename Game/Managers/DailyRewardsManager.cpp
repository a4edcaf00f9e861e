/*
 * Reads the chest rewards into a list and then picks from it by index, which for a given day is
 * the profile's counter plus an offset.
 */
#include "Game/Managers/DailyRewardsManager.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

void CDailyRewardsManager::LoadData()
{
    constexpr const char* c_chestFile = "Assets/JSON/Challenges/chestRewards.json";
    // A second load replaces the rewards instead of adding to them.
    m_chestRewards.clear();
    try
    {
        const JsonObject file = CJSONWrapper(m_systems.fileIO).ReadObject(c_chestFile, false);
        for (const JsonValue& element : RequireArray(ReaderOf(file), "Data"))
        {
            const JSON_PropertyReader reader{.baseObject = element.get_ptr<const JsonObject*>()};
            m_chestRewards.push_back(CGameRewardData::ReadFromJSON(RequireObject(reader, "Reward"), m_systems));
        }
    }
    catch (const std::exception& failure)
    {
        QZLog("%s: %s", c_chestFile, failure.what());
    }
}

CGameRewardData CDailyRewardsManager::GetChestReward(uint32_t index) const
{
    constexpr size_t c_givenOnce = 31;
    const size_t count = m_chestRewards.size();
    if (count == 0)
        return {};
    // Up to 31 rewards the whole list repeats; this also keeps the divisor below from being zero.
    if (index < count || count <= c_givenOnce)
        return m_chestRewards[index % count];
    // With 40 rewards, index 40 gives 0 % 9 + 31 = 31, and index 45 gives 5 % 9 + 31 = 36.
    return m_chestRewards[index % count % (count - c_givenOnce) + c_givenOnce];
}

CGameRewardData CDailyRewardsManager::GetChestRewardAtOffset(int offset) const
{
    // An offset of -1 wraps as unsigned: 5 + 4294967295 is 4.
    return GetChestReward(m_systems.profile->Chest.ChestRewardIndex + static_cast<uint32_t>(offset));
}
