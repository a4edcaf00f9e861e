#pragma once

#include "Framework/AdServer/AdManager.h"
#include "Framework/Events/Observer.h"
#include "Framework/Networking/QZAPI/QZCrossPromo.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"

#include <string>

struct CGameSystemPointers;

// What the online service announces reaches the game here. The product settings are asked for until they have come
// once, and again whenever somebody calls QZSKUSettings::Update; each time they bring the timed events and whatever
// else follows them. Without a service there are the events that the last run knew.
class CLiveContent : CObservers<QZSKUSettingsAvailableEvent, QZSKUSettingsCacheAvailableEvent,
                                QZSKUSettingsUpdatedEvent, CSpecialsLoadedEvent, CAdRewardEvent>
{
public:
    explicit CLiveContent(CGameSystemPointers& systems);
    ~CLiveContent() override;

    void Update(float frameTime);

    bool WereSettingsDownloaded() const { return m_skuSettingsAvailable; } // at any time in this run
    const QZCrossPromo& GetCrossPromo() const { return m_crossPromo; }
    const std::string& GetNextGameURL() const { return m_nextGameURL; } // empty: nobody has told
    static std::string GetStorePageURL() { return "https://store.plimbwars.example/plimb-wars"; }
    static std::string GetCrossPromoGameURL() { return "https://plimbwars.example/more-games"; }

private:
    void HandleEvent(const QZSKUSettingsAvailableEvent&) override { OnSKUSettingsAvailable(); }
    void HandleEvent(const QZSKUSettingsCacheAvailableEvent&) override;
    void HandleEvent(const QZSKUSettingsUpdatedEvent&) override;
    void HandleEvent(const CSpecialsLoadedEvent&) override { OnSpecialsLoaded(); }
    void HandleEvent(const CAdRewardEvent& event) override { OnAdReward(event); }
    void OnSKUSettingsLoaded();
    void OnSKUSettingsAvailable();
    void OnSpecialsLoaded();
    void OnAdReward(const CAdRewardEvent& event);

    static void AskForMissingTime();
    void UpdateSpecialEvents();
    void SetupEventManagers();
    void RefreshNews();
    void ReadSwitches(bool useCache);
    void ConfigureAdManager();
    void RequestCrossPromotion();

    CGameSystemPointers& m_systems;
    QZSKUSettings& m_settings;
    CPWARSpecialEvents m_specialEvents;
    QZCrossPromo m_crossPromo;
    C_AdManager m_adManager;
    std::string m_nextGameURL;
    bool m_skuSettingsAvailable = false;
    float m_skuRefreshCountdown; // seconds
};
