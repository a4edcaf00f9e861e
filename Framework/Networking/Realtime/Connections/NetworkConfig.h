#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"

#include <atomic>

// The product setting "network_config". It counts as a whole: with one key missing or wrong, all have their defaults.
class CNetworkConfig : public CObserver<QZSKUSettingsUpdatedEvent>
{
public:
    struct SValues
    {
        double minimumSlowdownTimeScale = 0.75;
        double inactiveConnectionTimeout = 15.0;
        int32_t maxFailedSendAttempts = 30;
        int32_t maxFlushAttemptsBeforeShutdown = 10;
        bool assertOnAuthorityTimeout = true;
        bool assertOnOperationsTimeout = true;
        bool dropTimedOutQueuedOperations = true;
        double authorityRequestTimeout = 24.0;
        double queuedOperationsTimeout = 20.0;
        int32_t greenConnectionMaxLatency = 200;
        int32_t yellowConnectionMaxLatency = 500;
        int32_t orangeConnectionMaxLatency = 1000;
    };

    explicit CNetworkConfig(CEventManager* eventManager);

    void LoadFromSKUSettings();
    void Load(const JsonValue& setting); // null for none

    const SValues& GetValues() const { return m_values; }
    // The only one that another thread than the main thread may call.
    int32_t GetMaxFailedSendAttempts() const { return m_maxFailedSendAttempts; }

private:
    using CObserver::HandleEvent;
    void HandleEvent(const QZSKUSettingsUpdatedEvent&) override { LoadFromSKUSettings(); }

    SValues m_values;
    std::atomic<int32_t> m_maxFailedSendAttempts = 0;
};
