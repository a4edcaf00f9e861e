/*
 * Turns an error of the online client into readable text, and reports network failures to
 * analytics as one event with type, info and address.
 */
#include "Framework/Networking/QZAPI/QZError.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Utilities/StringHelper.h"

QZError::QZError(int32_t code, std::string reason, std::string type, std::string fix, int32_t detail)
    : code(code), type(std::move(type)), reason(std::move(reason)), fix(std::move(fix)), detail(detail)
{
}

// Leaves out detail, so whoever needs that number must read the field itself.
std::string QZError::ToString() const
{
    return StringHelper::Format("Code: %d\nType: %s\nReason: %s\nFix: %s", code, type, reason, fix);
}

void ReportQZNetworkingError(const std::string& type, const std::string& info, const std::string& url)
{
    SAnalyticsEvent event("QZNetworkingError");
    event.AddValue("type", type).AddValue("info", info).AddValue("url", url);
    CAnalyticsManager::GetInstance().LogEvent(event, true, ANALYTICS_FRAMEWORK);
}
