/*
 * Loads the network settings at construction and again on each settings event. Values are read
 * into a fresh SValues and replace the current ones only when reading has succeeded. One of them
 * is then copied into an atomic for use from other threads.
 */
#include "Framework/Networking/Realtime/Connections/NetworkConfig.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

namespace
{

CNetworkConfig::SValues ReadNetworkConfig(const JsonValue& setting)
{
    JSON_PropertyReader reader;
    // The values are gathered in a local object, so an exception halfway through leaves nothing
    // half-read in m_values.
    reader.SetObjects(&setting.get_ref<const JsonObject&>());
    CNetworkConfig::SValues values;
    reader.GetValue(values.minimumSlowdownTimeScale, "minimum_slowdown_time_scale");
    reader.GetValue(values.inactiveConnectionTimeout, "inactive_connection_timeout");
    reader.GetValue(values.maxFailedSendAttempts, "max_failed_send_attempts");
    reader.GetValue(values.maxFlushAttemptsBeforeShutdown, "max_flush_attempts_before_shutdown");
    reader.GetValue(values.assertOnAuthorityTimeout, "assert_on_authority_timeout");
    reader.GetValue(values.assertOnOperationsTimeout, "assert_on_operations_timeout");
    reader.GetValue(values.dropTimedOutQueuedOperations, "drop_timed_out_queued_operations");
    reader.GetValue(values.authorityRequestTimeout, "authority_request_timeout");
    reader.GetValue(values.queuedOperationsTimeout, "queued_operations_timeout");
    reader.GetValue(values.greenConnectionMaxLatency, "green_connection_max_latency");
    reader.GetValue(values.yellowConnectionMaxLatency, "yellow_connection_max_latency");
    reader.GetValue(values.orangeConnectionMaxLatency, "orange_connection_max_latency");
    return values;
}

} // namespace

CNetworkConfig::CNetworkConfig(CEventManager* eventManager)
{
    QZAssert(eventManager, "No EventManager set");
    Subscribe(eventManager);
    // Until this first load the atomic copy is 0, not the default of 30.
    LoadFromSKUSettings();
}

void CNetworkConfig::LoadFromSKUSettings()
{
    Load(*QZSKUSettings::GetInstance().GetValue("network_config", /*useCache=*/true));
}

void CNetworkConfig::Load(const JsonValue& setting)
{
    // Back to the defaults first: a null setting or a failed read must not leave values from an
    // earlier load in force.
    m_values = {};
    try
    {
        if (!setting.is_null())
            m_values = ReadNetworkConfig(setting);
    }
    catch (const std::exception& error)
    {
        QZLog("Error loading network config: %s", error.what());
    }
    // Stands after the try block so that it runs on every path. After a failed read it publishes
    // the default, 30, and the two copies agree again.
    m_maxFailedSendAttempts = m_values.maxFailedSendAttempts;
}
