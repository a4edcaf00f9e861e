/*
 * Looks up a switch by exact key; an unknown key is logged, an unloaded table answers silently.
 */
#include "Framework/Utilities/Diagnostics/DebugXml.h"

#include "Framework/Utilities/Logger.h"

bool CDebugXml::GetValue(const std::string& key) const
{
    if (!m_loaded)
        return false;
    const auto found = m_values.find(key);
    if (found != m_values.end())
        return found->second.value;
    QZLog("Could not find debug value with key '%s'.", key);
    return false;
}
