#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <functional>
#include <future>
#include <map>
#include <set>
#include <string>

class CBaseFileIO;

// The files of the games in progress, written in the background. One that the disk refuses stays here, is read as if it
// were on the disk, and is written again every second until the disk takes it. Main thread only.
class CSavedGames
{
public:
    void Write(CBaseFileIO& fileIO, const std::string& name, std::string bytes);
    // The profile and the game are two files, yet a tower from the player's stock must be in one of them, and in one
    // only. So the game is written beside its file first, between the profile's bytes and the moment that they count.
    // After a kill the next start sees from what is left whether that moment had come, and completes or drops the game.
    static std::function<void()> Announce(CBaseFileIO& fileIO, const std::string& name, std::string bytes);
    static void FinishAnnounced(CBaseFileIO& fileIO, const std::string& name, const std::string& profileName);
    void RetryFailed(CBaseFileIO& fileIO); // each frame
    bool HasFailed() const;

    // These wait for what is still being written.
    bool Exists(CBaseFileIO& fileIO, const std::string& name);
    JsonObject Read(CBaseFileIO& fileIO, const std::string& name);
    void Delete(CBaseFileIO& fileIO, const std::string& name);
    // What Read gave can't be used: puts the file aside. While that fails, nothing replaces or deletes it.
    void Refuse(CBaseFileIO& fileIO, const std::string& name);
    bool Flush(const std::string& name); // true when it is on the disk

private:
    struct SWrite
    {
        bool IsRunning() const;

        std::string bytes;
        std::shared_future<bool> written;
        int64_t second = 0; // of the wall clock, when it began
        bool failed = false;
    };

    void Start(CBaseFileIO& fileIO, const std::string& name, SWrite& write);
    void CollectResults();
    bool SetRefusedFileAside(CBaseFileIO& fileIO, const std::string& name); // true when there is none (any more)

    std::map<std::string, SWrite> m_writes; // by file name, until they have succeeded
    std::set<std::string> m_refusedFiles;   // not yet put aside
};
