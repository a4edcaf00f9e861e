// Loading and saving the player's profile, and its copy in the cloud.

#include "Framework/Events/EventManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Steam/SteamCloud.h"
#include "Framework/Utilities/Diagnostics/LocalTimer.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileFormat.h"
#include "Game/Objects/Profile/ProfileLists.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Platform/calendar.h"

// Loads the profile from its file, falling back on the previous one, and writes it in the
// background. A read fills a separate copy that replaces this profile only when it has succeeded.
// A running write is held in m_write until its result is collected, and SavePending remembers a
// save that is still owed, which RetryPendingSave and FinishSaving try again. Files that could not
// be read are listed in m_refusedFiles and have to be put aside before anything is written. The
// cloud's copy is read the same way, and uploading starts with a finished save.
struct CPlayerProfileV1::SRunningWrite
{
    std::shared_future<bool> written;
};

bool CPlayerProfileV1::Load(CBaseFileIO* fileIO)
{
    // Whatever is still owed is written first, because a load replaces the profile in memory. If
    // that save fails, nothing is loaded and the progress stays.
    return FinishSaving(fileIO) && InternalLoad(fileIO, m_fileName, true);
}

bool CPlayerProfileV1::InternalLoad(CBaseFileIO* fileIO, const std::string& fileName, bool allowFallback)
{
    // Done before anything can fail, so that a player without a readable file still has the
    // starting towers.
    if (UnlockedTowerLevelUps.empty())
        AddStartingTowers();
    if (!fileIO)
        return false;

    const std::string name = fileName; // it may be a member, which a load replaces
    const std::string oldName = CSafeFile::OldName(name);
    const eReadResult first = ReadFile(*fileIO, name);
    if (first == eReadResult::Read)
        return true;
    // A file of another version never leads to the old one, and a damaged one does so only if the
    // caller allows it.
    const bool tryOld = first == eReadResult::Missing || (first == eReadResult::Damaged && allowFallback);
    if (!tryOld || ReadFile(*fileIO, oldName) != eReadResult::Read)
    {
        // Neither name gave a profile. Those that exist stay listed, so the next save moves them
        // away before it writes; names that are free are dropped from the list.
        m_refusedFiles = {name, oldName};
        std::erase_if(m_refusedFiles,
                      [&](const std::string& file) { return fileIO->IsNameTaken(file, fileIO->m_document) == false; });
        return false;
    }
    // The next save would otherwise keep the damaged file as the previous one.
    if (first == eReadResult::Damaged && !PutRefusedFileAside(*fileIO, name))
        m_refusedFiles = {name};
    else if (first == eReadResult::Damaged && fileIO->FileDelete(name, fileIO->m_document))
        fileIO->FileCopy(oldName, fileIO->m_document, name, fileIO->m_document, IFile::eWriteSyncBehaviour::Flush);
    // The old file was read, so this is a success even if the damaged one could not be moved; in
    // that case it is listed as refused and holds up saving until it can be.
    return true;
}

CPlayerProfileV1::eReadResult CPlayerProfileV1::ReadFile(CBaseFileIO& fileIO, const std::string& fileName)
{
    // A write still under way could be working on this very file.
    CSafeFile::WaitForBackgroundWrites();
    if (fileIO.IsNameTaken(fileName, fileIO.m_document) == false)
        return eReadResult::Missing;

    // Reading can throw halfway, so it works on a copy and this profile stays untouched until the
    // move at the end. Starting from a copy carries over what ResetToDefaults leaves alone.
    CPlayerProfileV1 loaded = *this;
    loaded.ResetToDefaults();
    loaded.AddStartingTowers();
    try
    {
        // Another version is told apart from damage because InternalLoad treats the two
        // differently.
        if (!ReadProfile(CJSONWrapper(&fileIO).ReadObject(fileName, true), loaded, *m_systems->towerFactory))
            return eReadResult::OtherVersion;
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("%s: %s", fileName, failure.what());
        return eReadResult::Damaged;
    }
    catch (const std::exception&)
    {
        QZLog("PlayerProfile loading error");
        return eReadResult::Damaged;
    }
    // Migration also happens on the copy, so this profile never holds an unmigrated state.
    loaded.MigrateVersion1Profile();
    loaded.NewProfile = false;
    *this = std::move(loaded);
    return eReadResult::Read;
}

bool CPlayerProfileV1::Save(CBaseFileIO* fileIO, bool stampDateTime, bool refreshQuests)
{
    if (!fileIO)
        return false;
    // A write that has finished is cleared away first; otherwise it would hold up this save as if
    // it were still running.
    CollectWriteResult(false);
    // On a disk that is slower than a second, saves would pile up.
    if (m_write || g_GameTime.wallClock == m_lastSaveSecond)
    {
        // The menu restores the quests from the profile: it must not find a claimed one unclaimed meanwhile.
        if (refreshQuests)
            m_systems->dailyQuestManager->SaveQuestsToProfile();
        // The save is owed, not lost: RetryPendingSave makes up for it. False therefore means that
        // no write was started, and true only that one was, not that it succeeded.
        SavePending = true;
        return false;
    }
    return StartWriting(*fileIO, stampDateTime, refreshQuests);
}

bool CPlayerProfileV1::SaveInBackground(CBaseFileIO* fileIO, std::function<void()> announceGame)
{
    // Goes past the limits in Save, so it starts even within the same second.
    return fileIO && StartWriting(*fileIO, true, true, std::move(announceGame));
}

bool CPlayerProfileV1::SaveNow(CBaseFileIO* fileIO, bool stampDateTime, bool refreshQuests)
{
    if (!fileIO || !StartWriting(*fileIO, stampDateTime, refreshQuests))
        return false;
    CollectWriteResult(true);
    // The wait above sets SavePending if the write failed, so true means that the file has been
    // written.
    return !SavePending;
}

void CPlayerProfileV1::RetryPendingSave(CBaseFileIO* fileIO)
{
    // Collecting comes first because a failure it discovers sets SavePending, and the save is then
    // tried again in this same call.
    CollectWriteResult(false);
    if (SavePending)
        Save(fileIO);
}

bool CPlayerProfileV1::FinishSaving(CBaseFileIO* fileIO)
{
    CollectWriteResult(true);
    // After the wait, one more attempt is made if a save is owed. True means that nothing is left
    // to write.
    return !SavePending || SaveNow(fileIO);
}

bool CPlayerProfileV1::StartWriting(CBaseFileIO& fileIO, bool stampDateTime, bool refreshQuests,
                                    std::function<void()> announceGame)
{
    const CLocalTimer timer;
    // Noted even if the save fails below, so Save waits for another second before it tries again.
    m_lastSaveSecond = g_GameTime.wallClock;
    // As long as a refused file cannot be put aside, nothing is written and the save stays owed;
    // otherwise the unread file would be overwritten.
    SavePending = !SetRefusedFilesAside(fileIO);
    if (SavePending)
    {
        m_saveFailed = true;
        return false;
    }
    // The quests have to be in the profile before it is copied below.
    if (refreshQuests)
        m_systems->dailyQuestManager->SaveQuestsToProfile();
    if (stampDateTime)
        DateTime = g_GameTime.wallClock;
    Version.LastGame = GetRunningVersion();
    CPlayerProfileV1 lasting = *this;
    // The file gets the profile as if the current round had been left: its progress is undone, its
    // taken towers are back and a won hunt is paid. Only the copy changes; the player goes on with
    // the round.
    lasting.UndoRound();
    // The bytes are made before the write starts, so the background work does not read a profile
    // that the game is changing.
    std::string bytes = EncipherSave(WriteProfile(lasting, *m_systems->towerFactory));
    const auto report = [timer] { ReportIfSlowSave(timer.GetElapsed(), "SaveProfile"); };
    m_write = std::make_shared<SRunningWrite>(SRunningWrite{CSafeFile::WriteInBackground(
        fileIO, m_fileName, fileIO.m_document, std::move(bytes), report, std::move(announceGame))});
    return true;
}

void CPlayerProfileV1::CollectWriteResult(bool wait)
{
    // Waiting for zero seconds only asks whether the write is done. Without wait, a running write
    // is left alone.
    if (!m_write || (!wait && m_write->written.wait_for(std::chrono::seconds(0)) != std::future_status::ready))
        return;
    m_saveFailed = !m_write->written.get();
    // A save requested while this write was running must stay owed even if the write succeeded, as
    // its changes are not in that file.
    SavePending = SavePending || m_saveFailed;
    m_write.reset();
}

bool CPlayerProfileV1::SetRefusedFilesAside(CBaseFileIO& fileIO)
{
    // Names that were put aside leave the list; the others stay and are tried again at the next
    // save.
    std::erase_if(m_refusedFiles, [&](const std::string& name) { return PutRefusedFileAside(fileIO, name); });
    return m_refusedFiles.empty();
}

bool CPlayerProfileV1::HasCloudCopy() const
{
    CSteamCloud* const cloud = m_systems->cloudSave;
    CBaseFileIO* const fileIO = m_systems->fileIO;
    return cloud && cloud->IsInitialised() && cloud->IsCloudEnabled() && cloud->HasDownloaded() &&
           fileIO->FileExists(cloud->GetFileName(), fileIO->m_document);
}

bool CPlayerProfileV1::ReadCloudFileDateTime(int64_t& out) const
{
    if (!HasCloudCopy())
        return false;
    // Both kinds of failure are logged and end in false, so the date is to be used only after
    // true.
    try
    {
        const JsonObject copy = CJSONWrapper(m_systems->fileIO).ReadObject(m_systems->cloudSave->GetFileName(), true);
        JSON_PropertyReader{.baseObject = &copy}.GetValue(out, "DateTime");
        return true;
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("%s", failure.what());
    }
    catch (const std::exception&)
    {
        QZLog("Cloud Profile loading error");
    }
    return false;
}

bool CPlayerProfileV1::ShouldShowCloudSavePrompt(const std::string& helpKey)
{
    constexpr uint64_t c_firstRank = 10;
    constexpr int32_t c_daysBetweenPrompts = 30;
    const CSteamCloud* const cloud = m_systems->cloudSave;
    if (!cloud || !cloud->IsInitialised() || !cloud->IsCloudEnabled() || Rank < c_firstRank)
        return false;
    // A time is recent until 30 local days after it have passed; the last second still counts.
    const auto isRecent = [](int64_t time)
    { return AddLocalDays(time, c_daysBetweenPrompts) >= g_GameTime.GetServerSeconds(); };
    // Both are needed to stay silent: a recent prompt alone does not do it if this help was never
    // viewed.
    if (isRecent(LastCloudSavePromptTime) && IsScreenHelpViewed(helpKey))
        return false;
    int64_t uploaded = 0;
    // A copy that is missing, unreadable or too old leads to the prompt.
    if (!ReadCloudFileDateTime(uploaded) || !isRecent(uploaded))
        return true;
    // A recent upload counts like a prompt, so the 30 days run from it.
    LastCloudSavePromptTime = uploaded;
    return false;
}

bool CPlayerProfileV1::RestoreFromCloud(bool resetQuests)
{
    // Taken before ReadFile, which replaces the whole profile, and merged back below without
    // doubling orders that the cloud's copy also has.
    const auto openHere = PaidOrders; // their goods are in neither profile yet
    if (!HasCloudCopy() || ReadFile(*m_systems->fileIO, m_systems->cloudSave->GetFileName()) != eReadResult::Read)
        return false;
    for (const auto& order : openHere)
        ProfileLists::AddOnce(PaidOrders, order);
    if (resetQuests)
        m_systems->dailyQuestManager->ClearActiveQuests();
    // The quests are not refreshed from the manager, which would write its own over those just
    // read from the cloud.
    SaveNow(m_systems->fileIO, resetQuests, false);
    m_systems->odysseyManager->SyncWithProfile();
    // Sent last, so listeners find the restored profile with the odyssey already brought into
    // line.
    m_systems->eventManager->SendEvent(SProfileRefreshedEvent());
    return true;
}

bool CPlayerProfileV1::UploadToCloud()
{
    // After a failed save the file is older than what the player means to upload, or not this player's at all.
    return SaveNow(m_systems->fileIO) && m_systems->cloudSave && m_systems->cloudSave->UploadFile(m_fileName);
}
