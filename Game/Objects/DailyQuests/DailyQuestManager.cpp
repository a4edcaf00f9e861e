/*
 * Turns the quest file into quest objects, restores saved progress onto them and keeps the slots
 * filled as days pass. m_quests owns the objects, while m_activeQuests only points into it, in
 * slot order. LoadQuestData has to come first; from then on RefreshQuests does the daily work. It
 * expires before it fills, because the quests that ExpireQuests switches off mark the slots that
 * FillActiveQuests serves. Counting happens in the quests themselves, which raise progressUnsaved
 * here.
 */
#include "Game/Objects/DailyQuests/DailyQuestManager.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/CountingQuests.h"
#include "Game/Objects/DailyQuests/DailyQuestPopPlimb.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <algorithm>

namespace
{

constexpr const char* c_questFile = "Assets/JSON/Challenges/DailyQuests.json";
constexpr uint32_t c_longQuestPercent = 20;

template <class Quest> std::unique_ptr<CDailyQuest> MakeQuest(const SDailyQuestDefinition& definition)
{
    return std::make_unique<Quest>(definition);
}

constexpr struct
{
    std::string_view type;
    std::unique_ptr<CDailyQuest> (*make)(const SDailyQuestDefinition&);
} c_questKinds[] = {{"PopPlimb", MakeQuest<CDailyQuestPopPlimb>},
                    {"SpecialityBuilding", MakeQuest<CDailyQuestSpecialtyBuilding>},
                    {"CollectCash", MakeQuest<CDailyQuestCollectCash>},
                    {"BuyAgents", MakeQuest<CDailyQuestBuyAgents>},
                    {"SpecialAbility", MakeQuest<CDailyQuestSpecialAbility>},
                    {"Earn", MakeQuest<CDailyQuestEarnItem>},
                    {"TracksCompleted", MakeQuest<CDailyQuestTrackCompleted>}};

// Null for a type that is not known. Throws when a required key is missing.
std::unique_ptr<CDailyQuest> ReadQuest(const JSON_PropertyReader& reader, CGameSystemPointers& systems)
{
    SDailyQuestDefinition definition;
    std::string type;
    reader.GetValue(definition.identifier, "_ID");
    reader.GetValue(type, "Type");
    reader.GetValue(definition.target, "Target");
    reader.TryGetValue(definition.isLong, "Long");
    if (reader.TryGetValue(definition.descriptionKey, "DescID"))
        reader.TryGetValue(definition.descriptionUsesValue, "DescUseValue");

    const auto kind = std::ranges::find(c_questKinds, type, [](const auto& row) { return row.type; });
    if (kind == std::end(c_questKinds))
    {
        QZLog("The daily quest %s is of the unknown type %s", definition.identifier, type);
        return nullptr;
    }
    std::unique_ptr<CDailyQuest> quest = kind->make(definition);
    // Set before the type data is read, since a kind may look up names in the factories through
    // this pointer.
    quest->systems = &systems;
    quest->reward = CGameRewardData::ReadFromJSON(RequireObject(reader, "Reward"), systems);
    // This assignment must precede SetTypeDataFromJSON: the pop quest adds its own need for the
    // tower with |=, which a later assignment would erase.
    quest->needsSub = quest->reward.Towers.contains(TOWER_REZADI_DAD);
    if (const JsonObject* const typeData = FindObject(reader, "TypeData"))
        quest->SetTypeDataFromJSON(ReaderOf(*typeData));
    return quest;
}

int32_t GetToday()
{
    return static_cast<int32_t>(g_GameTime.wallClock / CDailyQuest::c_secondsPerDay);
}

} // namespace

// Members are initialised in the order of their declaration, so m_currentDay must stay declared
// before m_randomState, whose seed is computed from it.
CDailyQuestManager::CDailyQuestManager(CGameSystemPointers& systems)
    : m_systems(systems), m_currentDay(GetToday()), m_randomState(MinStdSeed(static_cast<uint32_t>(m_currentDay)))
{
}

// Defined here because the header only declares CDailyQuest, and unique_ptr needs the complete
// type to delete it.
CDailyQuestManager::~CDailyQuestManager() = default;

void CDailyQuestManager::LoadQuestData()
{
    Subscribe(m_systems.eventManager);
    m_activeQuests.clear();
    m_quests.clear();
    try
    {
        const JsonObject file = CJSONWrapper(m_systems.fileIO).ReadObject(c_questFile, false);
        for (const JsonValue& element : RequireArray(ReaderOf(file), "Data"))
        {
            if (auto quest = ReadQuest({.baseObject = element.get_ptr<const JsonObject*>()}, m_systems))
                m_quests.push_back(std::move(quest));
        }
    }
    catch (const std::exception& failure)
    {
        QZLog("%s: %s", c_questFile, failure.what());
    }
    PopulateQuestsFromProfile();
}

void CDailyQuestManager::PopulateQuestsFromProfile()
{
    // With no quests loaded this is false, so SaveQuestsToProfile leaves the saved progress alone
    // and the next refresh tries to restore again.
    m_restored = !m_quests.empty();
    for (const auto& quest : m_quests)
    {
        const SQuestProgress* const saved = m_systems.profile->FindQuestProgress(quest->identifier);
        // An active quest may take its saved values again, but a new one needs a free slot. Quests
        // without a saved entry never reach the assertion.
        if (!saved ||
            !QZAssert(quest->active || m_activeQuests.size() < c_slots, "TOO many quests found in profile data"))
            continue;
        quest->rewardClaimed = saved->RewardClaimed;
        quest->progress = saved->Progress;
        quest->day = ClampToToday(*quest, saved->Day);
        progressUnsaved = true;
        if (quest->active)
            continue;
        Activate(*quest);
        m_activeQuests.push_back(quest.get());
    }
    // Each keeps its slot.
    const std::vector<SQuestProgress>& slots = m_systems.profile->Quests.QuestProgress;
    // The loop found them in file order, but SaveQuestsToProfile writes them by slot. Sorting by
    // position in the saved list turns A, B, C back into B, C, A if the profile has them so; a
    // quest that it doesn't name sorts last.
    std::ranges::stable_sort(m_activeQuests, {},
                             [&](const CDailyQuest* quest)
                             { return std::ranges::find(slots, quest->identifier, &SQuestProgress::Name); });
}

// The machine's clock may have been set back.
int32_t CDailyQuestManager::ClampToToday(const CDailyQuest& quest, int32_t day) const
{
    if (day <= m_currentDay)
        return day;
    // A future start would keep the quest on offer too long: with today 100, a one-day quest saved
    // for day 105 would last until 106, but clamped it ends on day 101.
    LogGameEvent(SAnalyticsEvent("questStartedOnFutureDay")
                     .AddValue("questID", quest.identifier)
                     .AddIntValue("currentDay", m_currentDay)
                     .AddIntValue("questDay", day));
    return m_currentDay;
}

void CDailyQuestManager::SaveQuestsToProfile()
{
    if (!m_restored)
        return;
    m_systems.profile->Quests.QuestProgress.clear();
    for (const CDailyQuest* const quest : m_activeQuests)
        m_systems.profile->SetQuestProgress(quest->identifier, quest->rewardClaimed, quest->day, quest->progress);
}

void CDailyQuestManager::ClearActiveQuests()
{
    for (CDailyQuest* const quest : m_activeQuests)
        Deactivate(*quest);
    m_activeQuests.clear();
    m_restored = false;
}

void CDailyQuestManager::RefreshQuests(bool restoreFromProfile)
{
    // Comes first, since restoring, expiring and filling all measure against this day.
    m_currentDay = GetToday();
    if (restoreFromProfile || !m_restored)
        PopulateQuestsFromProfile();
    const bool expired = ExpireQuests();
    const bool filled = FillActiveQuests();
    SaveProfile();
    if (!expired && !filled)
        return;
    newQuests = true;
    m_systems.eventManager->SendEvent(CDailyQuestsUpdated());
}

bool CDailyQuestManager::ExpireQuests()
{
    bool expired = false;
    for (const auto& quest : m_quests)
    {
        // A one-day quest from day 100 stays while 101 > today, so it goes on day 101; a long one
        // goes on day 105. An owed quest is passed over, and goes at a refresh after its reward
        // was claimed.
        if (!quest->active || quest->day + quest->GetDuration() > m_currentDay || quest->IsOwed())
            continue;
        // Past the check above, a complete quest is one whose reward was claimed, so only failures
        // are logged. This must precede Deactivate, which resets the progress.
        if (!quest->IsComplete())
            LogGameEvent(SAnalyticsEvent("questExpired")
                             .AddValue("questID", quest->identifier)
                             .AddIntValue("progress", quest->progress)
                             .AddIntValue("goal", quest->target));
        m_systems.profile->RemoveQuestProgress(quest->identifier);
        Deactivate(*quest);
        expired = true;
    }
    return expired;
}

// The retired quests stay in the list until all slots are served, so that none of them comes straight back.
bool CDailyQuestManager::FillActiveQuests()
{
    bool filled = false;
    // A copy, because the insertions below shift m_activeQuests while the loop still needs the old
    // slots.
    const std::vector<CDailyQuest*> before = m_activeQuests;
    for (size_t slot = 0; slot < before.size(); ++slot)
    {
        if (CDailyQuest* const successor = before[slot]->active ? nullptr : ActivateForSlot(slot))
        {
            // Put right before the quest it replaces: A, B, C with B retired becomes A, D, B, C,
            // and the erasure leaves A, D, C.
            m_activeQuests.insert(std::ranges::find(m_activeQuests, before[slot]), successor);
            filled = true;
        }
    }
    std::erase_if(m_activeQuests, [](const CDailyQuest* quest) { return !quest->active; });
    // Fills slots that were empty or found no successor. The retired quests have left the list by
    // now, so they can be picked again.
    while (m_activeQuests.size() < c_slots)
    {
        CDailyQuest* const quest = ActivateForSlot(m_activeQuests.size());
        if (!quest)
            break;
        m_activeQuests.push_back(quest);
        filled = true;
    }
    return filled;
}

CDailyQuest* CDailyQuestManager::ActivateForSlot(size_t slot)
{
    // Each day has three hints of its own: day 100 gives 300, 301 and 302, and day 101 starts at
    // 303. Slots thus begin their search at neighbouring candidates.
    CDailyQuest* const quest = PickQuest(static_cast<uint32_t>(slot + c_slots * static_cast<size_t>(m_currentDay)));
    if (!quest)
        return nullptr;
    quest->day = m_currentDay;
    Activate(*quest);
    return quest;
}

CDailyQuest* CDailyQuestManager::PickQuest(uint32_t hint)
{
    m_randomState = MinStdRandNext(c_MinStdMultiplier, m_randomState);
    // Remainders 0 to 19 ask for a long quest, about one pick in five. If none of that length can
    // be offered, the other length is tried.
    const bool isLong = m_randomState % 100 < c_longQuestPercent;
    CDailyQuest* const quest = FindQuestToOffer(isLong, hint);
    return quest ? quest : FindQuestToOffer(!isLong, hint);
}

CDailyQuest* CDailyQuestManager::FindQuestToOffer(bool isLong, uint32_t hint) const
{
    std::vector<CDailyQuest*> candidates;
    for (const auto& quest : m_quests)
    {
        if (quest->isLong == isLong)
            candidates.push_back(quest.get());
    }
    for (size_t tried = 0; tried < candidates.size(); ++tried)
    {
        // With 4 candidates and hint 301 the search starts at 301 % 4 = 1 and goes on to 2, 3 and
        // 0, so each is tried once. Without candidates the loop is not entered, and nothing is
        // divided by zero.
        CDailyQuest* const quest = candidates[(hint + tried) % candidates.size()];
        if (std::ranges::find(m_activeQuests, quest) == m_activeQuests.end() &&
            (!quest->needsSub || m_systems.profile->IsTowerUnlocked(TOWER_REZADI_DAD)))
            return quest;
    }
    return nullptr;
}

void CDailyQuestManager::Activate(CDailyQuest& quest)
{
    quest.active = true;
    // For a restored quest the saved progress is already in place when this runs. In-game kinds
    // inherit an empty Subscribe and wait for SubscribeInGame.
    quest.OnActivated();
    quest.Subscribe(m_systems.eventManager);
}

void CDailyQuestManager::Deactivate(CDailyQuest& quest)
{
    quest.Unsubscribe(m_systems.eventManager);
    quest.UnsubscribeInGame(m_systems.eventManager);
    quest.active = false;
    // The object stays in m_quests and may be offered again, so it must start from zero.
    quest.rewardClaimed = false;
    quest.progress = 0;
    quest.day = 0;
}

void CDailyQuestManager::ClaimQuestReward(CDailyQuest* quest)
{
    if (quest->rewardClaimed)
        return;
    quest->rewardClaimed = true; // first, so that no save holds the reward without it
    quest->GetRewardData().Grant(*m_systems.profile, m_systems);
    LogGameEvent(SAnalyticsEvent("questComplete").AddValue("questID", quest->identifier));
    SaveProfile();
    // Listeners are told only after the save. The closing request leads back to RefreshQuests,
    // which can now replace the quest if its days ran out while it waited for the claim.
    m_systems.eventManager->SendEvent(CDailyQuestsUpdated());
    m_systems.eventManager->SendEvent(CZoderiVerurUpdated(m_systems.profile->ZoderiVerur));
    m_systems.eventManager->SendEvent(CDailyQuestRefreshRequest());
}

void CDailyQuestManager::SaveProfile()
{
    m_systems.profile->Save(m_systems.fileIO);
    progressUnsaved = false;
}

void CDailyQuestManager::SubscribeInGame()
{
    for (CDailyQuest* const quest : m_activeQuests)
        quest->SubscribeInGame(m_systems.eventManager);
}

void CDailyQuestManager::UnsubscribeInGame()
{
    for (CDailyQuest* const quest : m_activeQuests)
        quest->UnsubscribeInGame(m_systems.eventManager);
}

std::vector<SQuestProgress> CDailyQuestManager::GetQuestsOfRounds() const
{
    std::vector<SQuestProgress> quests;
    for (const CDailyQuest* const quest : m_activeQuests)
    {
        if (quest->CountsOnlyInGames())
            quests.push_back({quest->identifier, quest->rewardClaimed, quest->day, quest->progress});
    }
    return quests;
}

std::string CDailyQuestManager::GetQuestDisplayName(const CDailyQuest* quest) const
{
    if (!quest)
    {
        QZLog("Invalid quest passed to GetQuestDisplayName");
        return {};
    }
    const std::string key = "LOC_DAILYQUEST_NAME_" + quest->identifier;
    if (m_systems.loc->HasText(key))
        return m_systems.loc->GetText(key);
    QZLog("TEXT ID NOT FOUND (%s)!", key);
    return quest->identifier;
}

std::string CDailyQuestManager::GetQuestDescription(const CDailyQuest* quest) const
{
    if (!quest)
    {
        QZLog("Invalid quest passed to GetQuestDescription");
        return {};
    }
    if (quest->descriptionKey.empty())
        return quest->GetDescription();
    const std::string text = m_systems.loc->GetText(quest->descriptionKey);
    return quest->descriptionUsesValue ? StringHelper::Format(text, quest->target) : text;
}

std::string CDailyQuestManager::GetQuestTimeLeftText(const CDailyQuest* quest) const
{
    // A one-day quest from day 100 expires at 101 * 86400 = 8726400, so at 8722800 it has 3600
    // seconds left. Below zero it is waiting for a refresh or a claim.
    const int64_t left = quest->GetExpiryTime() - g_GameTime.wallClock;
    if (left >= 0)
        return m_systems.loc->FormatTimeSpan(left);
    return m_systems.loc->GetText(quest->IsOwed() ? "LOC_DAILYQUEST_DONE" : "LOC_DAILYQUEST_EXPIRED");
}
