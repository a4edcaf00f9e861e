/*
 * Saves bytes by way of a temporary name beside the target, with ReplaceFile doing the exchange.
 * Write does this on the calling thread. WriteInBackground starts a task per write, which first
 * waits for the write started before it; the newest future alone is kept, so waiting for that one
 * waits for the whole chain.
 */
#include "Framework/IO/SafeFile.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/FileNames.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <cerrno>
#include <utility>

namespace
{

std::string WithPrefix(std::string path, const char* prefix)
{
    const size_t separator = path.find_last_of("/\\");
    // Without a folder the prefix goes to the front: "a.json" gives "Tempa.json".
    return path.insert(separator == std::string::npos ? 0 : separator + 1, prefix);
}

bool WriteAtPath(const std::string& path, const std::string& name, std::string_view bytes, bool flush,
                 const std::function<void()>& beforeReplacing = {})
{
    if (path.empty())
        return false;
    if (ReplaceFile(path, bytes, CSafeFile::TempName(path), CSafeFile::OldName(path), flush, beforeReplacing))
        return true;
    QZLog("Couldn't save file (%s): %s. The old one stays.", name, GetErrorString(errno));
    return false;
}

std::shared_future<bool>& LastBackgroundWrite()
{
    static std::shared_future<bool> last;
    return last;
}

} // namespace

std::string CSafeFile::TempName(const std::string& name)
{
    return WithPrefix(name, c_temporaryPrefix);
}

std::string CSafeFile::OldName(const std::string& name)
{
    return WithPrefix(name, c_previousPrefix);
}

bool CSafeFile::Write(CBaseFileIO& fileIO, const std::string& name, const CFilePolicy& policy, std::string_view bytes,
                      IFile::eWriteSyncBehaviour sync)
{
    return WriteAtPath(fileIO.GetWritePath(name, policy), name, bytes, sync == IFile::eWriteSyncBehaviour::Flush);
}

std::shared_future<bool> CSafeFile::WriteInBackground(CBaseFileIO& fileIO, const std::string& name,
                                                      const CFilePolicy& policy, std::string bytes,
                                                      std::function<void()> whenWritten,
                                                      std::function<void()> beforeReplacing)
{
    std::shared_future<bool>& last = LastBackgroundWrite();
    // The path is worked out on the calling thread and the rest is copied or moved in, so the new
    // thread uses neither fileIO nor the caller's strings.
    auto write = [before = last, path = fileIO.GetWritePath(name, policy), name, bytes = std::move(bytes),
                  whenWritten = std::move(whenWritten), beforeReplacing = std::move(beforeReplacing)]() mutable
    {
        if (before.valid())
            std::exchange(before, {}).wait(); // let go, or each write would keep all earlier ones
        const bool written = WriteAtPath(path, name, bytes, true, beforeReplacing);
        if (whenWritten)
            whenWritten();
        return written;
    };
    // The new task holds the previous future in `before`. Without that, this assignment could drop
    // the last reference to it and block until that write ended.
    last = std::async(std::launch::async, std::move(write)).share();
    return last;
}

void CSafeFile::WaitForBackgroundWrites()
{
    // Emptied as well, so the next write starts a new chain.
    if (std::shared_future<bool>& last = LastBackgroundWrite(); last.valid())
        std::exchange(last, {}).wait();
}
