/*
 * Finds, lists, opens and replaces files through POSIX calls and std::filesystem, reporting
 * failure by return value instead of by exception. Paths from callers first pass through
 * WithSlashes. Opening for reading tries the name as written, then searches folder by folder with
 * the help of ListFolder. ReplaceFile fills a temporary file, lets KeepUnder save the old content,
 * renames, and syncs the folder last.
 */
#include "Platform/files.h"

#include "Platform/steam_client.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace
{

// Absolute paths stay as they are, since a backslash is a legal character in a Linux name. The
// relative "Data\Docs" becomes "Data/Docs".
std::string WithSlashes(std::string path)
{
    if (!path.starts_with('/'))
        std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

// Only the sign of the result counts. A name that is the beginning of the other comes first:
// "Save" against "save1" gives -1. The casts are needed because toupper is undefined for negative
// characters.
int CompareWithoutCase(const std::string& a, const std::string& b)
{
    const size_t length = std::min(a.size(), b.size());
    for (size_t i = 0; i < length; ++i)
    {
        const int difference =
            std::toupper(static_cast<unsigned char>(a[i])) - std::toupper(static_cast<unsigned char>(b[i]));
        if (difference != 0)
            return difference;
    }
    return a.size() == b.size() ? 0 : (a.size() < b.size() ? -1 : 1);
}

bool PathExists(const std::string& path)
{
    struct stat info;
    return stat(path.c_str(), &info) == 0;
}

// The path as it stands on the disk, where some of its names are written in other case; empty when there is none.
std::string FindWithoutCase(const std::string& path)
{
    // Grows by one name per round and holds only what exists. With "/data/maps" on the disk,
    // "/data/Maps" takes "data" as written, then lists "/data/" and continues with "maps".
    std::string found = path.starts_with('/') ? "/" : "";
    for (size_t begin = found.size(); begin < path.size();)
    {
        const size_t end = std::min(path.find('/', begin), path.size());
        std::string name = path.substr(begin, end - begin);
        begin = end + 1;
        if (name.empty())
            continue;
        if (!PathExists(found + name))
        {
            const std::vector<FolderEntry> entries = ListFolder(found.empty() ? "." : found);
            // Where several names match, the first in ListFolder's order wins: a request for
            // "maps" gets "MAPS" before "Maps".
            const auto match =
                std::find_if(entries.begin(), entries.end(),
                             [&](const FolderEntry& entry) { return CompareWithoutCase(entry.name, name) == 0; });
            if (match == entries.end())
                return {};
            name = match->name;
        }
        found += name;
        if (end != path.size())
            found += '/';
    }
    return found;
}

// A renamed file is safe only once its folder is on the disk too.
bool SyncFolderOf(const std::string& path)
{
    const std::string folder = std::filesystem::path(path).parent_path().string();
    const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    const bool synced = fsync(descriptor) == 0 || errno == EINVAL; // some file systems have nothing to sync here
    close(descriptor);
    return synced;
}

// Keeps the file's content under a second name, without a moment in which either name is gone.
bool KeepUnder(const std::string& path, const std::string& previous)
{
    const std::string next = previous + ".tmp";
    unlink(next.c_str()); // of a save that was killed
    std::error_code failure;
    if (link(path.c_str(), next.c_str()) != 0) // no hard links here
        std::filesystem::copy_file(path, next, failure);
    const bool kept = !failure && std::rename(next.c_str(), previous.c_str()) == 0;
    // Taken before the unlink below, which can overwrite errno; the copy reports its error in
    // `failure` instead.
    const int reason = failure ? failure.value() : errno;
    unlink(next.c_str()); // two names of one file are not renamed
    errno = reason;
    return kept;
}

} // namespace

std::string GetExecutableBaseName()
{
    // The link names the running executable whatever the working directory is. If it can't be
    // read, the result is empty.
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).stem().string();
}

std::string GetExecutableFolder()
{
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path().string();
}

std::string LocalDataFolder()
{
    std::string folder;
    // A relative XDG_DATA_HOME is passed over, as the standard demands. HOME comes next, and the
    // user database serves when neither is usable.
    if (const char* dataHome = std::getenv("XDG_DATA_HOME"); dataHome && dataHome[0] == '/')
        folder = dataHome;
    else if (const char* home = std::getenv("HOME"); home && home[0] != '\0')
        folder = std::string(home) + "/.local/share";
    else if (const passwd* user = getpwuid(getuid()))
        folder = std::string(user->pw_dir) + "/.local/share";
    return folder + "/" + GetExecutableBaseName();
}

std::string GetUserDataFolder()
{
    SteamClient* const steam = Steam();
    return steam ? steam->UserDataFolder() : std::string();
}

std::FILE* OpenRegularFile(const std::string& path, const char* mode)
{
    const std::string cleaned = WithSlashes(path);
    std::FILE* file = std::fopen(cleaned.c_str(), mode);
    // Only modes that begin with "r" search for other case; writing creates the name exactly as
    // given.
    if (!file && errno == ENOENT && mode[0] == 'r')
    {
        const std::string found = FindWithoutCase(cleaned);
        // The search has made calls of its own that change errno, so the reason is restored for
        // the case that nothing is found.
        errno = ENOENT;
        file = found.empty() ? nullptr : std::fopen(found.c_str(), mode);
    }
    struct stat info;
    // On Linux fopen opens a folder for reading without complaint, and only later reads would
    // fail.
    if (file && (fstat(fileno(file), &info) != 0 || S_ISDIR(info.st_mode)))
    {
        std::fclose(file);
        errno = EISDIR;
        return nullptr;
    }
    return file;
}

std::optional<bool> IsPathTaken(const std::string& path)
{
    struct stat info;
    // lstat does not follow links, so a link that leads nowhere still takes the name.
    if (lstat(WithSlashes(path).c_str(), &info) == 0)
        return true;
    return errno == ENOENT || errno == ENOTDIR ? std::optional(false) : std::nullopt;
}

bool RemoveFile(const std::string& path)
{
    return unlink(WithSlashes(path).c_str()) == 0;
}

bool RenameFile(const std::string& from, const std::string& to)
{
    return std::rename(WithSlashes(from).c_str(), WithSlashes(to).c_str()) == 0;
}

bool MakeFolder(const std::string& path)
{
    const std::string cleaned = WithSlashes(path);
    std::error_code ignored;
    std::filesystem::create_directories(cleaned, ignored);
    // create_directories returns false for a folder that was already there, so the folder itself
    // is asked.
    return std::filesystem::is_directory(cleaned, ignored);
}

std::vector<FolderEntry> ListFolder(const std::string& path)
{
    std::vector<FolderEntry> entries;
    std::error_code failure;
    std::filesystem::directory_iterator it(WithSlashes(path), failure);
    // An error while advancing ends the loop too, and the entries found so far are returned.
    while (!failure && it != std::filesystem::directory_iterator())
    {
        std::error_code ignored;
        entries.push_back({it->path().filename().string(), it->is_directory(ignored)});
        it.increment(failure);
    }
    std::sort(entries.begin(), entries.end(),
              [](const FolderEntry& a, const FolderEntry& b)
              {
                  const int order = CompareWithoutCase(a.name, b.name);
                  // Names that differ only in case are ordered by their bytes, which keeps the
                  // order independent of how the disk lists them.
                  return order != 0 ? order < 0 : a.name < b.name;
              });
    return entries;
}

uint64_t GetFreeSpace(const std::string& path)
{
    struct statvfs volume;
    if (statvfs(WithSlashes(path).c_str(), &volume) != 0)
        return 0;
    // Widened before multiplying, so that large volumes don't overflow. 1000 free blocks of 4096
    // bytes give 4096000.
    return static_cast<uint64_t>(volume.f_bavail) * volume.f_frsize;
}

bool SyncToDisk(std::FILE* file)
{
    // The order matters: fflush hands the program's buffer to the system, ferror catches a write
    // that failed earlier, and only then can fsync bring all of it to the disk.
    return std::fflush(file) == 0 && !std::ferror(file) && fsync(fileno(file)) == 0;
}

bool ReplaceFile(const std::string& path, std::string_view bytes, std::string temporary, const std::string& previous,
                 bool sync, const std::function<void()>& beforeReplacing)
{
    const std::string target = WithSlashes(path);
    temporary = temporary.empty() ? target + ".tmp" : WithSlashes(temporary);
    std::FILE* file = OpenRegularFile(temporary, "wb");
    if (!file)
        return false;
    const bool written = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0 &&
                         (!sync || SyncToDisk(file));
    const bool closed = std::fclose(file) == 0;
    // The old content is touched only after the new one is completely written. Without a target
    // there is nothing to keep, which counts as success.
    const bool kept =
        previous.empty() || !PathExists(target) || (written && closed && KeepUnder(target, WithSlashes(previous)));
    if (written && closed && kept && beforeReplacing)
        beforeReplacing();
    // The renaming swaps the content in one step, but only within one file system: a `temporary`
    // on another volume makes it fail.
    if (!written || !closed || !kept || std::rename(temporary.c_str(), target.c_str()) != 0)
    {
        // Saved so that the caller learns why it failed, not how the unlink went.
        const int reason = errno;
        unlink(temporary.c_str());
        errno = reason;
        return false;
    }
    return !sync || SyncFolderOf(target);
}

std::string GetErrorString(int errorNumber)
{
    char buffer[256];
    // The GNU strerror_r returns the text, which need not lie in the buffer, so the return value
    // is used.
    return strerror_r(errorNumber, buffer, sizeof(buffer));
}
