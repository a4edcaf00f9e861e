#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <map>
#include <string>

// The records of the online API, and their reading from and writing to JSON.
//
// A call posts an envelope, and gets one back. What is asked and answered travels inside it as a text, so that both
// sides can sign exactly what they wrote:
//
//     {"auth":{"appID":9,"device":null,"session":null,"skuID":904},"data":"{}","nonce":"0:1:2","sig":"b2cf3d45..."}
//     {"data":"{\"date\":{\"time\":5000}}","error":null,"sig":"56eed3fb..."}

struct QZMessageRequest
{
    std::string session;
    std::string device;
    int32_t appID = 0;
    int32_t skuID = 0;
    std::string data;
    std::string sig;
    std::string nonce;
};

struct QZMessageErrorDetails
{
    std::string reason;
    std::string fix;
};

struct QZMessageError
{
    std::string type; // empty: no error
    QZMessageErrorDetails details;
};

struct QZMessageResponse
{
    QZMessageError error;
    std::string data;
    std::string sig;
};

struct QZResponseUtilityTimeDate
{
    uint64_t time = 0; // milliseconds since 1970
};

struct QZResponseUtilityTime
{
    QZResponseUtilityTimeDate date;
};

struct QZRequestPaymentSteamIaps
{
    std::string steamid;
};

struct QZRequestPaymentSteamStart
{
    std::string steamid;
    std::string language;
    std::string itemid;
    std::string description;
};

struct QZRequestPaymentSteamEnd
{
    std::string orderid;
    std::string itemid;
};

struct QZResponsePaymentSteamIaps_Tier
{
    std::string localized; // the price as the player sees it
    int64_t raw = 0;
};

struct QZResponsePaymentSteamIaps_Iap
{
    std::string tier; // a key of the tiers
};

struct QZResponsePaymentSteamIaps
{
    std::string currency;
    std::map<std::string, QZResponsePaymentSteamIaps_Iap> iaps;
    std::map<std::string, QZResponsePaymentSteamIaps_Tier> tiers;
};

struct QZResponsePaymentSteamStart
{
    std::string orderid;
    bool success = false;
};

using QZResponsePaymentSteamEnd = QZResponsePaymentSteamStart;

namespace QZJSON
{

// A member of one kind. They throw std::exception when it is missing or of another kind: nothing is converted, and 5.0
// is no integer. The integers give the same 64 bits whatever the sign.
const JsonObject& GetMap(const JsonObject& object, const std::string& key);
int64_t GetInt(const JsonObject& object, const std::string& key);
uint64_t GetUInt(const JsonObject& object, const std::string& key);
bool GetBool(const JsonObject& object, const std::string& key);
const std::string& GetString(const JsonObject& object, const std::string& key);

// These never throw. False when a record is not complete; what was read up to there is filled in.
bool TryParse(QZMessageError& record, const JsonObject& object);
bool TryParse(QZMessageErrorDetails& record, const JsonObject& object);
bool TryParse(QZMessageResponse& record, const JsonObject& object);
bool TryParse(QZResponseUtilityTimeDate& record, const JsonObject& object);
bool TryParse(QZResponseUtilityTime& record, const JsonObject& object);
bool TryParse(QZResponsePaymentSteamIaps_Tier& record, const JsonObject& object);
bool TryParse(QZResponsePaymentSteamIaps_Iap& record, const JsonObject& object);
bool TryParse(QZResponsePaymentSteamIaps& record, const JsonObject& object);
bool TryParse(QZResponsePaymentSteamStart& record, const JsonObject& object);

// Any record above that has a TryParse; the text may be enciphered (CJSONWrapper).
template <class Record> bool TryParseFromString(Record& record, std::string text);

void Write(const QZMessageRequest& record, JsonObject& object);
void Write(const QZRequestPaymentSteamIaps& record, JsonObject& object);
void Write(const QZRequestPaymentSteamStart& record, JsonObject& object);
void Write(const QZRequestPaymentSteamEnd& record, JsonObject& object);

// Any record above that has a Write, on one line without blanks.
template <class Record> std::string ToString(const Record& record);

} // namespace QZJSON
