/*
 * Turns game events into progress on daily quests. Where a quest has a filter, it is read from
 * JSON first; the event handler then compares each event with it and passes matches to Count, and
 * the description picks its text by the same filter. A filter that is not set, 0 or an empty
 * optional, lets everything through and selects the more general text.
 */
#include "Game/Objects/DailyQuests/CountingQuests.h"

#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

// The position is the map difficulty's number, as in "Intermediate" for 1, and the name is also
// the end of a text key. Reordering or renaming entries changes which maps count and which texts
// are found.
constexpr std::string_view c_mapDifficultyNames[] = {"Beginner", "Intermediate", "Advanced", "Expert", "Extreme"};

std::string ReadOptionalName(const JSON_PropertyReader& reader, const char* key)
{
    std::string name;
    reader.TryGetValue(name, key);
    return name;
}

// 0 stands for every tower, which is why an empty name is not looked up.
uint64_t ReadTowerType(const JSON_PropertyReader& reader, const CGameSystemPointers& systems)
{
    const std::string name = ReadOptionalName(reader, "Type");
    return name.empty() ? 0 : systems.towerFactory->GetTypeByName(name);
}

} // namespace

void CDailyQuestBuyAgents::SetTypeDataFromJSON(const JSON_PropertyReader& reader)
{
    m_towerType = ReadTowerType(reader, *systems);
}

std::string CDailyQuestBuyAgents::GetDescription() const
{
    if (m_towerType == 0)
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_BUYAGENTS_n"), GetTargetText());
    return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_BUYAGENTS_OFTYPE_n"), GetTargetText(),
                                GetTowerPlural(m_towerType));
}

void CDailyQuestBuyAgents::HandleEvent(const CTowerPurchaseAgentEvent& event)
{
    // Agents bought during a game do not count.
    if (!event.InGame && (m_towerType == 0 || event.AgentType == m_towerType))
        Count(1);
}

void CDailyQuestCollectCash::SetTypeDataFromJSON(const JSON_PropertyReader& reader)
{
    m_towerType = ReadTowerType(reader, *systems);
}

std::string CDailyQuestCollectCash::GetDescription() const
{
    if (m_towerType == 0)
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_COLLECTFROMFARMS"), GetTargetText());
    return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_COLLECTFROMTOWER"), GetTargetText(),
                                GetTowerPlural(m_towerType));
}

void CDailyQuestCollectCash::HandleEvent(const SCollectedCashEvent& event)
{
    if (m_towerType == 0 || event.towerType == m_towerType)
        Count(event.amount);
}

std::string CDailyQuestEarnItem::GetDescription() const
{
    return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_EARN_n"), GetTargetText());
}

void CDailyQuestSpecialAbility::SetTypeDataFromJSON(const JSON_PropertyReader& reader)
{
    m_abilityName = ReadOptionalName(reader, "Ability");
    // Without a name the type is not looked up, and with 0 every ability counts. The name itself
    // is kept for the description.
    if (!m_abilityName.empty())
        m_weaponType = systems->weaponFactories[0]->StringToFlags(CWeaponFactory::CATEGORY_WEAPON_TYPE, m_abilityName);
}

std::string CDailyQuestSpecialAbility::GetDescription() const
{
    if (m_weaponType == 0)
        return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_SPECIALABILITY_n"), GetTargetText());
    return StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_SPECIALABILITY_TYPE_n"), GetTargetText(),
                                GetTextOr("LOC_SPECIALABILITY_" + m_abilityName, m_abilityName));
}

void CDailyQuestSpecialAbility::HandleEvent(const SFiredSpecialAbilityEvent& event)
{
    if (m_weaponType == 0 || event.WeaponType == m_weaponType)
        Count(1);
}

// With every listed building already at the top level, the quest is completed as soon as it
// becomes active.
void CDailyQuestSpecialtyBuilding::OnActivated()
{
    const auto isBuiltUp = [this](const char* building)
    { return systems->profile->GetSpecialtyBuildingLevel(building) == c_topSpecialtyLevel; };
    if (!std::ranges::all_of(c_specialtyBuildings, isBuiltUp))
        return;
    progress = target;
    // Progress was set directly and not through Count, so it has to be marked for saving here.
    systems->dailyQuestManager->progressUnsaved = true;
}

void CDailyQuestTrackCompleted::SetTypeDataFromJSON(const JSON_PropertyReader& reader)
{
    // "Advanced" is found at position 2, which becomes the filter. A missing or unknown name
    // leaves it unset, so maps of every difficulty count.
    const auto group = std::ranges::find(c_mapDifficultyNames, ReadOptionalName(reader, "MapDifficulty"));
    if (group != std::end(c_mapDifficultyNames))
        m_mapDifficulty = static_cast<int32_t>(group - c_mapDifficultyNames);
    if (eGameDifficulty difficulty; ParseDifficultyName(ReadOptionalName(reader, "GameDifficulty"), difficulty))
    {
        m_gameDifficulty = difficulty;
        // Read only along with a valid difficulty, since "and above" needs a lower bound.
        reader.TryGetValue(m_andAbove, "GameDifficultyAndAbove");
    }
    if (eGameType type; ParseGameTypeName(ReadOptionalName(reader, "Type"), type))
        m_gameType = type;
}

std::string CDailyQuestTrackCompleted::GetDescription() const
{
    const std::string number = GetTargetText();
    // The texts for challenges and special missions mention neither map nor game difficulty, so
    // these two types are dealt with before the key is built.
    if (m_gameType == eGameType::Challenge)
        return StringHelper::Format(GetText("LOC_DAILYQUEST_COMPLETIONTYPE_DailyChallenges"), number);
    if (m_gameType == eGameType::Special)
        return target == 1 ? GetText("LOC_DAILYQUEST_DESC_SPECIALMISSION")
                           : StringHelper::Format(GetText("LOC_DAILYQUEST_DESC_SPECIALMISSION_n"), number);

    // The key is put together from the filters: with a map difficulty and "and above" it becomes
    // LOC_DAILYQUEST_COMPLETIONTYPE_MapsTypeAtLevelOrAbove. Each combination needs its own text.
    std::string key = m_mapDifficulty ? "LOC_DAILYQUEST_COMPLETIONTYPE_MapsType" : "LOC_DAILYQUEST_COMPLETIONTYPE_Maps";
    std::string level;
    if (m_gameDifficulty)
    {
        key += m_andAbove ? "AtLevelOrAbove" : "AtLevel";
        level = GetText("LOC_GM_" + DifficultyName(*m_gameDifficulty));
    }
    if (!m_mapDifficulty)
        return StringHelper::Format(GetText(key), number, level);
    const std::string pack = GetText("LOC_PACK_" + std::string(c_mapDifficultyNames[*m_mapDifficulty]));
    // The pack comes before the level here, so the level is the third value and not the second as
    // in the texts without a pack.
    return StringHelper::Format(GetText(key), number, pack, level);
}

void CDailyQuestTrackCompleted::HandleEvent(const CTrackCompletedEvent& event)
{
    const auto difficulty = static_cast<eGameDifficulty>(event.gameDifficulty);
    // The upper bound. Without "and above" it equals the lower one, so only that exact difficulty
    // passes. It is empty when no difficulty is set, and is read below only after m_gameDifficulty
    // has been tested. The comparison relies on the enum rising with difficulty.
    const auto hardest = m_andAbove ? eGameDifficulty::Dorovedidi : m_gameDifficulty;
    if (m_gameDifficulty && (difficulty < *m_gameDifficulty || difficulty > *hardest))
        return;
    if (m_gameType && static_cast<eGameType>(event.gameType) != *m_gameType)
        return;
    // The event must number map difficulties in the order of c_mapDifficultyNames.
    if (m_mapDifficulty && event.mapDifficulty != *m_mapDifficulty)
        return;
    Count(1);
}
