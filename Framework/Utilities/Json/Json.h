#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <nlohmann/json.hpp>

#include <string>
#include <string_view>

// JSON values and texts. Include this in sources only: it costs two seconds a file.

// Reads the first value of a text; comments are skipped, and whatever follows the value is ignored. False for text that
// is no JSON or nests deeper than 100 levels: `out` is untouched then, and `error` says why and where.
bool ParseJson(std::string_view text, JsonValue& out, std::string* error = nullptr);
bool ParseJson(std::string_view text, OrderedJson& out, std::string* error = nullptr);

// One line without blanks. Invalid UTF-8 is replaced.
std::string WriteJson(const JsonValue& value);
std::string WriteJson(const OrderedJson& value);

// Four blanks a level, for files that people edit.
std::string WriteJsonPretty(const JsonValue& value);
std::string WriteJsonPretty(const OrderedJson& value);

// Adds a member at the end, also when the object has one of that name.
void AppendPair(OrderedJson& object, std::string name, OrderedJson value);
