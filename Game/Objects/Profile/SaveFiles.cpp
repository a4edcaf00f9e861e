#include "Game/Objects/Profile/SaveFiles.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Version.h"
#include "Game/Managers/GameAnalytics.h"
#include "Platform/system_info.h"

std::array<int32_t, 3> GetRunningVersion()
{
    std::array<int32_t, 3> version = {};
    int revision = 0;
    GetProductVersion(version[0], version[1], version[2], revision);
    return version;
}

std::string EncipherSave(const OrderedJson& document)
{
    return CJSONWrapper::Encipher(WriteJson(document));
}

bool PutRefusedFileAside(CBaseFileIO& fileIO, const std::string& name)
{
    const CFilePolicy& documents = fileIO.m_document;
    return !fileIO.FileExists(name, documents) ||
           fileIO.FileCopy(name, documents, "Refused" + name, documents, IFile::eWriteSyncBehaviour::Flush);
}

void ReportIfSlowSave(double seconds, const char* saveType)
{
    constexpr double c_slowSeconds = 5.0;
    if (seconds <= c_slowSeconds)
        return;
    const auto [major, minor, patch] = GetRunningVersion();
    SVersion version;
    version.SetFromPacked(major * 10000 + minor * 100 + patch);
    SAnalyticsEvent event("slowSave");
    event.AddValue("client_version", StringHelper::Format("%s:%i", version.GetText(), version.GetPacked()))
        .AddValue("device", GetDeviceModelString())
        .AddValue("device_id", CAnalyticsManager::GetInstance().GetUserID())
        .AddValue("os_language", GetSystemLanguageCode())
        .AddIntValue("save_time", static_cast<int32_t>(seconds))
        .AddValue("save_type", saveType);
    LogGameEvent(event);
}
