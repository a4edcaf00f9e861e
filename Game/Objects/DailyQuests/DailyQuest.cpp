/*
 * Adds to a quest's counter and supplies the pieces of text from which the kinds of quest build
 * their descriptions; everything here goes through the systems pointer, so that must be set first.
 */
#include "Game/Objects/DailyQuests/DailyQuest.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"

#include <algorithm>
#include <limits>

// The amount is cut to the 32-bit limit before it turns signed, and the sum is made in 64 bits, so
// progress stops at 2147483647 instead of wrapping negative.
void CDailyQuest::Count(uint64_t amount)
{
    constexpr int64_t c_most = std::numeric_limits<int32_t>::max();
    const auto added = static_cast<int64_t>(std::min<uint64_t>(amount, c_most));
    progress = static_cast<int32_t>(std::min(progress + added, c_most));
    systems->dailyQuestManager->progressUnsaved = true;
}

std::string CDailyQuest::GetText(const std::string& key) const
{
    return systems->loc->GetText(key);
}

std::string CDailyQuest::GetTextOr(const std::string& key, const std::string& fallback) const
{
    return systems->loc->HasText(key) ? GetText(key) : fallback;
}

std::string CDailyQuest::GetTargetText() const
{
    return StringHelper::FormatThousands(static_cast<unsigned int>(target), GetText("LOC_DELIMITER"));
}

std::string CDailyQuest::GetTowerPlural(uint64_t towerType) const
{
    const std::string name = systems->towerFactory->GetTypeName(towerType);
    return GetTextOr(StringHelper::Format("LOC_%s_TOWER_PLURAL", name), name);
}
