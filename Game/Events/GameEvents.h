#pragma once

#include "Framework/Events/Event.h"

#include <cstdint>
#include <string>
#include <utility>

// What the rules and the screen that runs a game tell each other: wishes for popups, cash, the game's end.

// Of two popups that wait, the lower opens first.
enum ePopupKind : int32_t
{
    POPUP_KIND_COOP_WELCOME = 0,
    POPUP_KIND_TOWER_UNLOCKED = 1,
    POPUP_KIND_TOWER_LEVELED_UP = 2,
    POPUP_KIND_ACHIEVEMENT = 3,
    POPUP_KIND_DISCONNECT = 4,
    POPUP_KIND_WON = 6,
    POPUP_KIND_LOST = 7,
    POPUP_KIND_PLIMB_HUNT_INFO = 9,
    POPUP_KIND_HINT = 10,
    POPUP_KIND_TIP = 11
};

// One bit a tip, as in the profile's mask of the tips seen.
enum eTip : int32_t
{
    TIP_NONE = 0,
    TIP_ROUND_20 = 0x1, // these seven warn of what their round brings
    TIP_ROUND_28 = 0x2,
    TIP_ROUND_24 = 0x4,
    TIP_ROUND_17 = 0x8,
    TIP_ROUND_40 = 0x10,
    TIP_ROUND_46 = 0x20,
    TIP_ROUND_85 = 0x40,
    TIP_AGENTS = 0x80,
    TIP_ABILITIES = 0x100,
    TIP_FARM = 0x200,
    TIP_HELICOPTER = 0x400,
    TIP_FREEPLAY = 0x800,
    TIP_FIRST_GAME = 0x1000,
    TIP_SUBMERGE = 0x8000,
    TIP_PRESENT_READY = 0x10000,
    TIP_ODYSSEY = 0x40000,
    TIP_AUTO_ROUNDS = 0x80000,
    TIP_ALL = 0xFFFFF
};

enum eUnlockReason : int32_t
{
    UNLOCK_TOWER = 0,
    UNLOCK_FOURTH_UPGRADE = 3
};

enum eLossReason : int32_t
{
    LOSS_NO_LIVES = 0,
    LOSS_NO_TOWER_LEFT = 1,
    LOSS_GAVE_UP = 2,  // would not go on without the partner
    LOSS_LEFT_COOP = 3 // the same, and leads straight to the menu
};

// Asks for a popup. The game screen queues these and opens one at a time.
struct CPopupEvent : IEvent
{
    explicit CPopupEvent(ePopupKind kind) : kind(kind) {}
    ePopupKind kind;
};

struct CTowerUnlockedEvent : CPopupEvent
{
    CTowerUnlockedEvent(uint64_t towerType, int32_t path, int32_t reason)
        : CPopupEvent(POPUP_KIND_TOWER_UNLOCKED), towerType(towerType), path(path), reason(reason)
    {
    }
    uint64_t towerType;
    int32_t path;
    int32_t reason; // eUnlockReason
};

// An upgrade may now be bought, or an agent has gained its Pro version (its Pro type, 0, 0).
struct CTowerLeveledUpEvent : CPopupEvent
{
    CTowerLeveledUpEvent(uint64_t towerType, int32_t path, int32_t level)
        : CPopupEvent(POPUP_KIND_TOWER_LEVELED_UP), TowerType(towerType), Path(path), Level(level)
    {
    }
    uint64_t TowerType;
    int32_t Path;
    int32_t Level;
};

struct CAchievementUnlockedEvent : CPopupEvent
{
    CAchievementUnlockedEvent(std::string id, float percent, int32_t progress)
        : CPopupEvent(POPUP_KIND_ACHIEVEMENT), id(std::move(id)), percent(percent), progress(progress)
    {
    }
    std::string id;
    float percent;
    int32_t progress;
};

struct CDisconnectGameEvent : CPopupEvent
{
    explicit CDisconnectGameEvent(std::string text) : CPopupEvent(POPUP_KIND_DISCONNECT), text(std::move(text)) {}
    std::string text;
};

// A co-op player's answer to "play on?" or "try again?". The numbers are sent.
enum eCoopDecision : int32_t
{
    DECISION_OPEN = 0,
    DECISION_YES = 1,
    DECISION_NO = 2
};

// The local player has answered.
struct CFreeplayDecision : IEvent
{
    explicit CFreeplayDecision(int32_t decision) : decision(decision) {}
    int32_t decision;
};

// What a won track brought. The amounts are those before an event's multiplier.
struct STrackRewards
{
    int32_t medal = 0; // the difficulty's, when it is new
    uint64_t tokens = 0;
    uint64_t zoderiVerur = 0;
    uint32_t xp = 0;
    int32_t collectibles = 0;
    bool reverseMedal = false;
    bool classicMedal = false;
};

struct CWonGameEvent : CPopupEvent
{
    explicit CWonGameEvent(const STrackRewards& rewards) : CPopupEvent(POPUP_KIND_WON), rewards(rewards) {}
    STrackRewards rewards;
};

struct CLostGameEvent : CPopupEvent
{
    explicit CLostGameEvent(int32_t reason) : CPopupEvent(POPUP_KIND_LOST), reason(reason) {}
    int32_t reason; // eLossReason
};

struct CHintEvent : CPopupEvent
{
    explicit CHintEvent(int32_t hint) : CPopupEvent(POPUP_KIND_HINT), hint(hint) {}
    int32_t hint; // the round that has just ended
};

struct CTipPopupEvent : CPopupEvent
{
    explicit CTipPopupEvent(int32_t tip) : CPopupEvent(POPUP_KIND_TIP), tip(tip) {}
    int32_t tip; // eTip
};

// The player has got the cash of a pickup or a bank.
struct SCollectedCashEvent : IEvent
{
    SCollectedCashEvent(uint32_t amount, uint64_t towerType, bool fromWeapon)
        : amount(amount), towerType(towerType), fromWeapon(fromWeapon)
    {
    }
    uint32_t amount;
    uint64_t towerType;
    bool fromWeapon;
};

struct CMoneyUpdatedEvent : IEvent
{
    explicit CMoneyUpdatedEvent(double money) : money(money) {}
    double money; // the cash after the change
};

struct CFastForwardUpdated : IEvent
{
    explicit CFastForwardUpdated(bool fast) : fast(fast) {}
    bool fast;
};

struct CTrackCompletedEvent : IEvent
{
    CTrackCompletedEvent(int32_t gameType, int32_t gameDifficulty, int32_t mapDifficulty)
        : gameType(gameType), gameDifficulty(gameDifficulty), mapDifficulty(mapDifficulty)
    {
    }
    int32_t gameType;       // eGameType
    int32_t gameDifficulty; // eGameDifficulty
    int32_t mapDifficulty;  // the track's group
};
