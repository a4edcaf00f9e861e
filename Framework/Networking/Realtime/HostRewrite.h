#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"
#include "Platform/network_address.h"

#include <string>

// A deployment can have dotted addresses reached by name: its product settings give a pattern such as
// "ip-{}-{}-{}-{}.example", which makes "ip-10-0-0-7.example" of "10.0.0.7". Main thread only, like those settings.

// The member "network" of the product's settings; empty when there is none.
JsonObject GetNetworkSettings();

// Fills the pattern with any text of four dotted parts, address or not. Other texts come back as they are, and so do
// all when the pattern has too few places.
std::string IPv4_to_domain_name(const std::string& address);
std::string IPv4_to_domain_name(const std::string& address, const std::string& pattern);

// What a connection looks up: the rewritten name, but the address itself where that name is one that cannot exist, as
// those of the built-in pattern are.
std::string GetHostToResolve(const std::string& address);
