/*
 * Gives the profile and the saved games their common steps: enciphering a document, keeping a copy
 * of a file that was refused, and telling of saves that fail or take long. The functions hold no
 * state of their own. PutRefusedFileAside must succeed before a refused file is overwritten or
 * deleted, since its result tells the caller whether the content is kept.
 */
#include "Game/Objects/Profile/SaveFiles.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Version.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SavedGames.h"
#include "Platform/system_info.h"

#include <optional>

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

// No value means that the file could not be opened or read; an empty file gives an empty string.
static std::optional<std::string> ReadBytes(CBaseFileIO& fileIO, const std::string& name)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(name, fileIO.m_document, eFileOpenMode::Read);
    std::string bytes;
    if (!file || file->ReadBytesWithResult(bytes).code != SFileIOResult::Success)
        return std::nullopt;
    return bytes;
}

bool PutRefusedFileAside(CBaseFileIO& fileIO, const std::string& name)
{
    const CFilePolicy& documents = fileIO.m_document;
    if (fileIO.IsNameTaken(name, documents) == false)
        return true;
    const std::optional<std::string> bytes = ReadBytes(fileIO, name);
    std::string copy = "Refused" + name;
    for (int number = 2; fileIO.IsNameTaken(copy, documents) == true; ++number)
    {
        // An earlier try may have made this copy already, so repeated calls do not pile up equal
        // files. Bytes that could not be read match nothing, and the search goes on to a free
        // name.
        if (bytes && ReadBytes(fileIO, copy) == bytes)
            return true;
        copy = "Refused" + std::to_string(number) + name;
    }
    // To rename it takes no right to read it.
    return bytes ? CSafeFile::Write(fileIO, copy, documents, *bytes) : fileIO.FileRename(name, copy, documents);
}

bool DoSavesFail(const CGameSystemPointers& systems)
{
    return systems.profile->HasFailedToSave() || systems.savedGames->HasFailed();
}

void ReportIfSlowSave(double seconds, const char* saveType)
{
    constexpr double c_slowSeconds = 5.0;
    if (seconds <= c_slowSeconds)
        return;
    const auto [major, minor, patch] = GetRunningVersion();
    SVersion version;
    // Version 1.2.3 becomes 10203. Minor and patch must stay below 100, or two versions share a
    // number: 1.0.100 and 1.1.0 both give 10100.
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
