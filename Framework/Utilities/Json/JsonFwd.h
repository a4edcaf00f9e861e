#pragma once

#include <nlohmann/json_fwd.hpp>

#include <functional>
#include <map>
#include <string>
#include <vector>

// JSON values, named for headers. Sources that look inside include Json.h.

// Objects list their members in the order of their names.
using JsonValue = nlohmann::json;
using JsonObject = std::map<std::string, JsonValue, std::less<>>;
using JsonArray = std::vector<JsonValue>;

// Objects keep the order in which their members were added.
using OrderedJson = nlohmann::ordered_json;
