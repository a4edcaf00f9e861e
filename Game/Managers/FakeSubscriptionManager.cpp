/*
 * Hands out the awards of a subscription from records in the player's profile, keyed by type.
 * Starting one writes a fresh record; the availability check compares its last claim with the
 * server's time; a claim stamps that time, counts down and grants the reward. Claiming for all
 * types goes through the single claim and saves the profile once at the end.
 */
#include "Game/Managers/FakeSubscriptionManager.h"

#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

constexpr int32_t c_fakeSubscriptionTypes[] = {FAKE_SUBSCRIPTION_NONE, FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER};
// 30 awards of 200 make 6000 in all.
constexpr int32_t c_saverAwards = 30;
constexpr uint32_t c_saverAwardAmount = 200;
constexpr int64_t c_timeBetweenAwards = 24 * 60 * 60 * 1000; // milliseconds

int64_t GetAwardTime()
{
    // Signed, so that taking a day from a small time gives a negative number rather than a huge
    // one.
    return static_cast<int64_t>(QZManager::GetInstance().GetServerTime());
}

} // namespace

void CFakeSubscriptionManager::StartZoderiVerurSaver()
{
    m_systems.profile->FakeSubscriptionArray[FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER] = {
        .SubType = FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER, .AwardsRemaining = c_saverAwards};
    m_systems.profile->Save(m_systems.fileIO);
}

CGameRewardData CFakeSubscriptionManager::GetSubscriptionAwardReward(int32_t type)
{
    CGameRewardData reward;
    if (type == FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER)
        reward.ZoderiVerur = c_saverAwardAmount;
    return reward;
}

bool CFakeSubscriptionManager::IsSubscriptionAwardAvailable(int32_t type) const
{
    const auto found = m_systems.profile->FakeSubscriptionArray.find(type);
    if (found == m_systems.profile->FakeSubscriptionArray.end())
        return false;
    const SFakeSubscription& record = found->second;
    const int64_t now = GetAwardTime();
    // A last claim more than a day ahead means that the clock was wrong then or is wrong now;
    // without this the award would stay locked until a day after that time. With a claim at hour
    // 100, hour 123 is too early, 124 is due, and so is 75.
    const bool byWrongClock = record.TimeLastCollected > now + c_timeBetweenAwards;
    return record.SubType == FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER && record.AwardsRemaining > 0 &&
           (record.TimeLastCollected <= now - c_timeBetweenAwards || byWrongClock);
}

bool CFakeSubscriptionManager::IsAnySubscriptionAwardAvailable() const
{
    return std::ranges::any_of(c_fakeSubscriptionTypes,
                               [this](int32_t type) { return IsSubscriptionAwardAvailable(type); });
}

CGameRewardData CFakeSubscriptionManager::GetPendingSubscriptionAwards() const
{
    CGameRewardData sum;
    for (const int32_t type : c_fakeSubscriptionTypes)
    {
        if (IsSubscriptionAwardAvailable(type))
            sum.Add(GetSubscriptionAwardReward(type));
    }
    return sum;
}

void CFakeSubscriptionManager::ClaimSubscriptionAwards()
{
    // Gives at most one award per type, however many days have passed.
    for (const int32_t type : c_fakeSubscriptionTypes)
    {
        if (IsSubscriptionAwardAvailable(type))
            ClaimSubscriptionAward(type);
    }
    m_systems.profile->Save(m_systems.fileIO);
}

void CFakeSubscriptionManager::ClaimSubscriptionAward(int32_t type)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    const auto found = profile.FakeSubscriptionArray.find(type);
    if (found == profile.FakeSubscriptionArray.end() || found->second.AwardsRemaining <= 0)
        return;
    found->second.TimeLastCollected = GetAwardTime();
    // The record may be gone after this, so found is not used again.
    if (--found->second.AwardsRemaining == 0)
        profile.RemoveFakeSubscription(type);
    GetSubscriptionAwardReward(type).Grant(profile, m_systems);
}
