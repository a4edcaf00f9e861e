/*
 * Turns the records of the online API into JSON text and back. A text enters through
 * TryParseFromString, which parses it and hands the root object to the TryParse overload for the
 * record; that one picks members out with GetMember, AsKind or the Get functions. Those helpers
 * throw, and ReadWholeRecord or ReadOneMember inside the TryParse turns the exception into false,
 * so a direct caller of a Get function must expect the throw itself. The other way, ToString lets
 * a Write overload fill an object and prints it. No state is kept between calls.
 */
#include "Framework/Networking/QZAPI/QZMessages.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"

#include <stdexcept>

namespace QZJSON
{

namespace
{

// Logs before it throws: ReadOneMember drops the exception, so this is then the only trace of the
// missing member. The format must take the key as its single %s.
[[noreturn]] void FailMissing(const char* format, std::string_view key)
{
    const std::string message = StringHelper::Format(format, key);
    QZLog("%s", message);
    throw std::runtime_error(message);
}

// The result refers into the object and is valid no longer than the object is.
const JsonValue& GetMember(const JsonObject& object, std::string_view key,
                           const char* missing = "object is missing key: %s")
{
    const auto member = object.find(key);
    if (member == object.end())
        FailMissing(missing, key);
    return member->second;
}

constexpr const char* c_noMember = "object has no member called '%s'";

[[noreturn]] void FailKind(const JsonValue& value, const char* kind)
{
    throw std::runtime_error(StringHelper::Format("value type is %s, not %s", value.type_name(), kind));
}

// get_ptr gives null when the value holds another kind, so 1 is not taken for true. The result
// refers into the value.
template <class T> const T& AsKind(const JsonValue& value, const char* kind)
{
    const T* const content = value.get_ptr<const T*>();
    if (!content)
        FailKind(value, kind);
    return *content;
}

// Reads until the first failure.
template <class Read> bool ReadWholeRecord(const Read& read)
{
    try
    {
        return read();
    }
    catch (const std::exception& failure)
    {
        QZLog("%s", failure.what());
        return false;
    }
}

// Reads one member of a record that goes on with the next when this one fails.
template <class Read> bool ReadOneMember(const Read& read)
{
    try
    {
        return read();
    }
    catch (const std::exception&)
    {
        return false;
    }
}

// On failure the text keeps what it had. A JSON null is no string, so it counts as a failure too.
bool ReadTextMember(const JsonObject& object, const char* key, std::string& text)
{
    return ReadOneMember(
        [&]
        {
            text = AsKind<std::string>(GetMember(object, key, c_noMember), "string");
            return true;
        });
}

JsonValue TextOrNull(const std::string& text)
{
    return text.empty() ? JsonValue() : JsonValue(text);
}

} // namespace

const JsonObject& GetMap(const JsonObject& object, const std::string& key)
{
    return AsKind<JsonObject>(GetMember(object, key), "object");
}

int64_t GetInt(const JsonObject& object, const std::string& key)
{
    const JsonValue& value = GetMember(object, key);
    if (!value.is_number_integer())
        FailKind(value, "integer");
    // An integer above the signed range wraps here: 18446744073709551615 becomes -1, and the cast
    // in GetUInt turns that back into 18446744073709551615.
    return value.get<int64_t>();
}

uint64_t GetUInt(const JsonObject& object, const std::string& key)
{
    return static_cast<uint64_t>(GetInt(object, key));
}

bool GetBool(const JsonObject& object, const std::string& key)
{
    return AsKind<bool>(GetMember(object, key), "boolean");
}

const std::string& GetString(const JsonObject& object, const std::string& key)
{
    return AsKind<std::string>(GetMember(object, key), "string");
}

// Reading

bool TryParse(QZMessageErrorDetails& record, const JsonObject& object)
{
    // Both members are read before the results are joined. With && between the two calls, a
    // missing reason would keep fix from being read.
    const bool reason = ReadTextMember(object, "reason", record.reason);
    const bool fix = ReadTextMember(object, "fix", record.fix);
    return reason && fix;
}

bool TryParse(QZMessageError& record, const JsonObject& object)
{
    const bool type = ReadTextMember(object, "type", record.type);
    // Details that are read only in part still leave their reason or fix in the record, though the
    // result is false.
    const bool details = ReadOneMember(
        [&]
        { return TryParse(record.details, AsKind<JsonObject>(GetMember(object, "details", c_noMember), "object")); });
    return type && details;
}

bool TryParse(QZMessageResponse& record, const JsonObject& object)
{
    // The result is not needed: a null error is what a successful answer carries, and an error
    // read only in part may still have given its type, which is tested next.
    ReadOneMember(
        [&]
        {
            const JsonValue& error = GetMember(object, "error", c_noMember);
            return error.is_object() && TryParse(record.error, AsKind<JsonObject>(error, "object"));
        });
    // A named error is a complete answer without data and sig: {"error":{"type":"X"}} gives true
    // and leaves both empty.
    if (!record.error.type.empty())
        return true;
    return ReadTextMember(object, "data", record.data) && ReadTextMember(object, "sig", record.sig);
}

bool TryParse(QZResponseUtilityTimeDate& record, const JsonObject& object)
{
    return ReadWholeRecord(
        [&]
        {
            record.time = GetUInt(object, "time");
            return true;
        });
}

bool TryParse(QZResponseUtilityTime& record, const JsonObject& object)
{
    // A missing date throws and is caught here; a date that lacks its time has already been caught
    // and logged by the inner TryParse, whose false is passed on.
    return ReadWholeRecord(
        [&] { return TryParse(record.date, AsKind<JsonObject>(GetMember(object, "date", c_noMember), "object")); });
}

bool TryParse(QZResponsePaymentSteamIaps_Tier& record, const JsonObject& object)
{
    return ReadWholeRecord(
        [&]
        {
            record.localized = GetString(object, "localized");
            record.raw = GetInt(object, "raw");
            return true;
        });
}

bool TryParse(QZResponsePaymentSteamIaps_Iap& record, const JsonObject& object)
{
    return ReadWholeRecord(
        [&]
        {
            record.tier = GetString(object, "tier");
            return true;
        });
}

namespace
{

// Stops at the first entry that cannot be read.
template <class Entry> bool ReadEntries(std::map<std::string, Entry>& entries, const JsonObject& object)
{
    // The index operator adds an entry before it is read, so one whose TryParse fails stays in the
    // map with its defaults or whatever was read. A value that is no object throws instead, and
    // that ends the caller's whole record.
    for (const auto& [key, value] : object)
        if (!TryParse(entries[key], AsKind<JsonObject>(value, "object")))
            return false;
    return true;
}

} // namespace

bool TryParse(QZResponsePaymentSteamIaps& record, const JsonObject& object)
{
    return ReadWholeRecord(
        [&]
        {
            record.currency = GetString(object, "currency");
            // A bad entry among the tiers does not keep the iaps from being read, as the results
            // are joined afterwards. A missing tiers object throws, and then the iaps are not
            // reached.
            const bool tiers = ReadEntries(record.tiers, GetMap(object, "tiers"));
            const bool iaps = ReadEntries(record.iaps, GetMap(object, "iaps"));
            return tiers && iaps;
        });
}

bool TryParse(QZResponsePaymentSteamStart& record, const JsonObject& object)
{
    return ReadWholeRecord(
        [&]
        {
            record.orderid = GetString(object, "orderid");
            record.success = GetBool(object, "success");
            return true;
        });
}

// The parser is given a pointer through which it may change the bytes, so the text comes by value
// and the caller's own stays as it was. A text that does not parse, or whose root is no object,
// such as [1], gives false and leaves the record untouched.
template <class Record> bool TryParseFromString(Record& record, std::string text)
{
    JsonValue root;
    const bool quiet = true;
    if (!CJSONWrapper().ParseJSONData(reinterpret_cast<unsigned char*>(text.data()),
                                      static_cast<unsigned int>(text.size()), root, quiet))
        return false;
    const JsonObject* const object = root.get_ptr<const JsonObject*>();
    return object && TryParse(record, *object);
}

// The template's body is in this file alone, so a record needs a line here before other files can
// link against its TryParseFromString. The same holds for ToString below.
template bool TryParseFromString(QZMessageError&, std::string);
template bool TryParseFromString(QZMessageErrorDetails&, std::string);
template bool TryParseFromString(QZMessageResponse&, std::string);
template bool TryParseFromString(QZResponseUtilityTimeDate&, std::string);
template bool TryParseFromString(QZResponseUtilityTime&, std::string);
template bool TryParseFromString(QZResponsePaymentSteamIaps_Tier&, std::string);
template bool TryParseFromString(QZResponsePaymentSteamIaps_Iap&, std::string);
template bool TryParseFromString(QZResponsePaymentSteamIaps&, std::string);
template bool TryParseFromString(QZResponsePaymentSteamStart&, std::string);

// Writing

void Write(const QZMessageRequest& record, JsonObject& object)
{
    // An empty device or session goes out as null and not as ""; the two numbers go out even when
    // they are 0.
    object["auth"] = JsonObject{{"appID", record.appID},
                                {"device", TextOrNull(record.device)},
                                {"session", TextOrNull(record.session)},
                                {"skuID", record.skuID}};
    object["sig"] = record.sig;
    object["data"] = record.data;
    object["nonce"] = record.nonce;
}

void Write(const QZRequestPaymentSteamIaps& record, JsonObject& object)
{
    object["steamid"] = record.steamid;
}

// Empty texts go out as "" here, unlike the device and session of the envelope.
void Write(const QZRequestPaymentSteamStart& record, JsonObject& object)
{
    object["steamid"] = record.steamid;
    object["language"] = record.language;
    object["itemid"] = record.itemid;
    object["description"] = record.description;
}

void Write(const QZRequestPaymentSteamEnd& record, JsonObject& object)
{
    object["orderid"] = record.orderid;
    object["itemid"] = record.itemid;
}

// The record's type picks the Write overload. The object is moved into the value, which spares a
// copy of its members.
template <class Record> std::string ToString(const Record& record)
{
    JsonObject object;
    Write(record, object);
    return WriteJson(JsonValue(std::move(object)));
}

template std::string ToString(const QZMessageRequest&);
template std::string ToString(const QZRequestPaymentSteamIaps&);
template std::string ToString(const QZRequestPaymentSteamStart&);
template std::string ToString(const QZRequestPaymentSteamEnd&);

} // namespace QZJSON
