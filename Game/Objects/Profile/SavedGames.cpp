/*
 * Keeps the bytes of each game in memory from the moment it is written until the disk has taken
 * them. Write stores them by file name and starts a background write; RetryFailed collects the
 * results and starts failed writes again. Exists, Read and Delete first wait for the background,
 * then go by what is left in the map. Refused files are tracked apart, and both writing and
 * deleting try to put them aside first.
 */
#include "Game/Objects/Profile/SavedGames.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/FileNames.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/Diagnostics/LocalTimer.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Platform/files.h"

#include <algorithm>
#include <utility>

static std::string GetAnnouncedPath(CBaseFileIO& fileIO, const std::string& name)
{
    return fileIO.GetWritePath(c_nextPrefix + name, fileIO.m_document);
}

// Only polls, without waiting. The future must be valid, which Start sees to by setting it on both
// of its paths.
bool CSavedGames::SWrite::IsRunning() const
{
    return written.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void CSavedGames::Write(CBaseFileIO& fileIO, const std::string& name, std::string bytes)
{
    // A newer save of the same name takes over the entry. The result of an earlier write is then
    // no longer looked at, and `failed` keeps its value until the new result is collected.
    SWrite& write = m_writes[name];
    write.bytes = std::move(bytes);
    Start(fileIO, name, write);
}

void CSavedGames::Start(CBaseFileIO& fileIO, const std::string& name, SWrite& write)
{
    write.second = g_GameTime.wallClock;
    if (!SetRefusedFileAside(fileIO, name))
    {
        // A result that is ready at once and false makes this look like any failed write, so
        // RetryFailed tries again in a later second.
        std::promise<bool> refused;
        refused.set_value(false);
        write.written = refused.get_future().share();
        return;
    }
    // The path is worked out before the task starts, so the callback needs neither `fileIO` nor
    // this object. The bytes stay in the entry for Read and for another try.
    write.written = CSafeFile::WriteInBackground(fileIO, name, fileIO.m_document, write.bytes,
                                                 [timer = CLocalTimer(), announced = GetAnnouncedPath(fileIO, name)]
                                                 {
                                                     RemoveFile(announced);
                                                     ReportIfSlowSave(timer.GetElapsed(), "SaveGame");
                                                 });
}

// Writes nothing itself: the file appears when the returned function is called, which owns its
// path and bytes.
std::function<void()> CSavedGames::Announce(CBaseFileIO& fileIO, const std::string& name, std::string bytes)
{
    return [path = GetAnnouncedPath(fileIO, name), bytes = std::move(bytes)] { ReplaceFile(path, bytes); };
}

void CSavedGames::FinishAnnounced(CBaseFileIO& fileIO, const std::string& name, const std::string& profileName)
{
    const CFilePolicy& documents = fileIO.m_document;
    if (!fileIO.FileExists(c_nextPrefix + name, documents))
        return;
    // A temporary file of the profile that is still there means its new save had not yet counted,
    // so the announced game must not count either.
    const bool profileIsOld = fileIO.FileExists(CSafeFile::TempName(profileName), documents);
    // A name that is taken while FileExists says otherwise belongs to a file that can't be read.
    // The announced game is dropped rather than renamed over it.
    const bool isUnreadable = fileIO.IsNameTaken(name, documents) != fileIO.FileExists(name, documents);
    if (profileIsOld || isUnreadable)
        fileIO.FileDelete(c_nextPrefix + name, documents);
    else
        fileIO.FileRename(c_nextPrefix + name, name, documents);
}

void CSavedGames::CollectResults()
{
    for (auto& [name, write] : m_writes)
    {
        // A failed entry is asked again on later calls, which a shared_future allows; a plain
        // future gives its result only once.
        if (!write.IsRunning())
            write.failed = !write.written.get();
    }
    std::erase_if(m_writes, [](const auto& entry) { return !entry.second.IsRunning() && !entry.second.failed; });
}

void CSavedGames::RetryFailed(CBaseFileIO& fileIO)
{
    CollectResults();
    for (auto& [name, write] : m_writes)
    {
        // Called each frame, yet a file gets at most one try per second of the wall clock.
        if (!write.IsRunning() && write.second != g_GameTime.wallClock)
            Start(fileIO, name, write);
    }
}

bool CSavedGames::HasFailed() const
{
    return std::ranges::any_of(m_writes, [](const auto& entry) { return entry.second.failed; });
}

bool CSavedGames::Flush(const std::string& name)
{
    CSafeFile::WaitForBackgroundWrites();
    CollectResults();
    // Nothing runs after the wait, so an entry that is left is a failed write. A name that was
    // never written gives true.
    return !m_writes.contains(name);
}

bool CSavedGames::Exists(CBaseFileIO& fileIO, const std::string& name)
{
    return !Flush(name) || fileIO.IsNameTaken(name, fileIO.m_document) != false;
}

JsonObject CSavedGames::Read(CBaseFileIO& fileIO, const std::string& name)
{
    if (Flush(name))
        return CJSONWrapper(&fileIO).ReadObject(name, true);
    // Flush returned false, so the entry exists and `at` can't throw.
    std::string bytes = m_writes.at(name).bytes; // a copy, for it is deciphered where it lies
    JsonValue document;
    CJSONWrapper().ParseJSONData(reinterpret_cast<unsigned char*>(bytes.data()),
                                 static_cast<unsigned int>(bytes.size()), document);
    return document.is_object() ? document.get<JsonObject>() : JsonObject();
}

void CSavedGames::Delete(CBaseFileIO& fileIO, const std::string& name)
{
    // A write still running could otherwise put the file back after it was deleted. Erasing the
    // entry likewise keeps RetryFailed from writing it again.
    CSafeFile::WaitForBackgroundWrites();
    m_writes.erase(name);
    if (SetRefusedFileAside(fileIO, name))
        fileIO.FileDelete(name, fileIO.m_document);
}

void CSavedGames::Refuse(CBaseFileIO& fileIO, const std::string& name)
{
    // Must come before Delete, which looks in this set to decide whether the file may go.
    m_refusedFiles.insert(name);
    Delete(fileIO, name);
}

bool CSavedGames::SetRefusedFileAside(CBaseFileIO& fileIO, const std::string& name)
{
    // Start and Delete both come through here, so each of them tries again. Once the file is put
    // aside the name is free for normal use.
    if (m_refusedFiles.contains(name) && PutRefusedFileAside(fileIO, name))
        m_refusedFiles.erase(name);
    return !m_refusedFiles.contains(name);
}
