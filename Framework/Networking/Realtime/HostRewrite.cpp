/*
 * Turns a dotted address into a host name by filling its four parts into a pattern from the
 * product settings. GetHostToResolve sits on top and falls back to the plain address where the
 * name could not be looked up.
 */
#include "Framework/Networking/Realtime/HostRewrite.h"

#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <sstream>

JsonObject GetNetworkSettings()
{
    JsonObject network;
    // Kept in a local, because the reader below works on a pointer into this value.
    const std::shared_ptr<const JsonValue> settings = QZSKUSettings::GetInstance().GetValue("settings", true);
    if (settings->is_object())
    {
        JSON_PropertyReader reader;
        reader.SetObjects(settings->get_ptr<const JsonObject*>());
        reader.TryGetValue(network, "network");
    }
    return network;
}

std::string IPv4_to_domain_name(const std::string& address)
{
    std::string pattern = "ip-{}-{}-{}-{}.plimbwars.invalid";
    const JsonObject network = GetNetworkSettings();
    JSON_PropertyReader reader;
    reader.SetObjects(&network);
    reader.TryGetValue(pattern, "ipv4_rewrite_pattern");
    return IPv4_to_domain_name(address, pattern);
}

std::string IPv4_to_domain_name(const std::string& address, const std::string& pattern)
{
    constexpr std::string_view c_placeholder = "{}";
    if (std::ranges::count(address, '.') != 3)
        return address;

    std::string name = pattern;
    // The added dot makes getline yield an empty last part too: "1.2.3." gives 1, 2, 3 and "",
    // which still makes four.
    std::istringstream parts(address + '.');
    for (std::string part; std::getline(parts, part, '.');)
    {
        // Places already filled are gone, so the first one left belongs to this part.
        const size_t place = name.find(c_placeholder);
        if (place == name.npos)
        {
            QZLog("Failed to convert IP address %s using domain pattern %s", address, pattern);
            return address;
        }
        name.replace(place, c_placeholder.size(), part);
    }
    return name;
}

std::string GetHostToResolve(const std::string& address)
{
    const std::string name = IPv4_to_domain_name(address);
    return name.ends_with(".invalid") ? address : name;
}
