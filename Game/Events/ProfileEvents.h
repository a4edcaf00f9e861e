#pragma once

#include "Framework/Events/Event.h"

#include <cstdint>

struct CZoderiVerurEarned : IEvent
{
    explicit CZoderiVerurEarned(uint64_t amount) : amount(amount) {}
    uint64_t amount;
};

struct CZoderiVerurUpdated : IEvent
{
    explicit CZoderiVerurUpdated(uint64_t balance) : balance(balance) {}
    uint64_t balance;
};

struct CTokensUpdated : IEvent
{
    explicit CTokensUpdated(uint64_t balance) : balance(balance) {}
    uint64_t balance;
};

struct CRankUpEvent : IEvent
{
    explicit CRankUpEvent(uint64_t rank) : rank(rank) {}
    uint64_t rank;
};

// The whole profile was replaced: by the cloud's copy, or by a new one.
struct SProfileRefreshedEvent : IEvent
{
};

// The daily quests on offer have changed, or one was claimed.
struct CDailyQuestsUpdated : IEvent
{
};

// Asks for the daily quests whose time is over to be replaced.
struct CDailyQuestRefreshRequest : IEvent
{
};

// A level of a specialty building was bought.
struct SSpecialityBuildingPurchasedEvent : IEvent
{
};

// The money saver was bought.
struct CFakeSubPurchasedEvent : IEvent
{
};

// A script has changed which reward of the collectible event comes next.
struct CollectibleRewardIndexUpdated : IEvent
{
};
