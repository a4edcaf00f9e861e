#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <string>
#include <vector>

class CApp;
class CEventManager;
class IAdListener;
struct IBasePointers;

// A watched advertisement earned the player something.
class CAdRewardEvent : public IEvent
{
public:
    CAdRewardEvent(std::string currency, int32_t amount) : currency(std::move(currency)), amount(amount) {}

    std::string currency;
    int32_t amount;
};

// Keeps the settings of advertisements. There is no provider, so it never shows one, and its listeners hear nothing.
class C_AdManager
{
public:
    C_AdManager(CApp* app, CEventManager* eventManager);
    C_AdManager(const C_AdManager&) = delete;
    C_AdManager& operator=(const C_AdManager&) = delete;
    ~C_AdManager();

    void SetApplicationKey(const std::string& key) { m_applicationKey = key; }
    void Setup(const std::string& skuName, const IBasePointers& services, uint32_t providers);
    void Configure(const JsonObject& settings, bool force, uint32_t loadMode, const std::string& version);
    // Until either of the two goes.
    void AddListener(IAdListener* listener);
    void RemoveListener(IAdListener* listener);

    // For the providers' own clocks and sessions.
    void Update(float /*frameTime*/) {}
    void OnSuspend() {}
    void OnResume() {}
    void OnShutdown() {}

    bool FetchesOnLoad() const { return m_fetchOnLoad; }

private:
    std::vector<IAdListener*> m_listeners;
    CApp* m_app;
    CEventManager* m_eventManager;
    std::string m_applicationKey;
    std::string m_skuName;
    uint32_t m_providers = 0;
    bool m_fetchOnLoad = false;
    uint32_t m_loadMode = 0;
};
