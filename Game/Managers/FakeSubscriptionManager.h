#pragma once

#include "Game/Objects/Profile/GameRewardData.h"

enum eFakeSubscriptionType : int32_t
{
    FAKE_SUBSCRIPTION_NONE = 0,
    FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER = 1
};

// Awards that are bought at once and claimed one by one, each at least a day after the last by the service's clock. The
// profile keeps how many are left.
class CFakeSubscriptionManager
{
public:
    explicit CFakeSubscriptionManager(CGameSystemPointers& systems) : m_systems(systems) {}

    // Begins anew, whatever was left; the first award is there at once. Saves the profile.
    void StartZoderiVerurSaver();

    static CGameRewardData GetSubscriptionAwardReward(int32_t type);
    bool IsSubscriptionAwardAvailable(int32_t type) const;
    bool IsAnySubscriptionAwardAvailable() const;
    CGameRewardData GetPendingSubscriptionAwards() const; // all that a claim would give now

    void ClaimSubscriptionAwards();            // those that are available; saves the profile
    void ClaimSubscriptionAward(int32_t type); // without asking whether it is time

private:
    CGameSystemPointers& m_systems;
};
