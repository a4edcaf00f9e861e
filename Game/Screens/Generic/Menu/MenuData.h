#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Events/Event.h"
#include "Framework/Math/Vec2.h"
#include "Game/Objects/Profile/GameRewardData.h"

#include <string>

class CPlayerCurrencyButton;

// What the town is given, and what it gives to the screens behind its buildings.

struct SMainMenuScreenData : IScreenData
{
    bool intro = false;
};

struct SDailyRewardPopupData : IScreenData
{
    CGameRewardData reward;
    bool isNewReward = false; // the chest has just been opened
};

struct SBossFightPopUpData : IScreenData
{
    explicit SBossFightPopUpData(std::string eventId) : eventId(std::move(eventId)) {}
    std::string eventId;
};

struct SDailyChallengeSelectDifficultyPacket : IScreenData
{
};

enum eRewardCurrency : int32_t
{
    REWARD_ZODERI_VERUR = 0,
    REWARD_TOKENS = 1
};

struct SCurrencyRewardScreenData : IScreenData
{
    int32_t amount = 0;
    int32_t currency = REWARD_ZODERI_VERUR;
    float startX = 0.0f; // on the screen
    float startY = 0.0f;
    float endX = 0.0f;
    float endY = 0.0f;
    CPlayerCurrencyButton* targetButton = nullptr; // shows the new balance at the end
};

// Asks the town to let a reward fly to its currency's button.
struct CMoveToTopBarEvent : IEvent
{
    CMoveToTopBarEvent(int32_t amount, eRewardCurrency currency, CVec2 start)
        : amount(amount), currency(currency), start(start)
    {
    }
    int32_t amount;
    eRewardCurrency currency;
    CVec2 start;
};
