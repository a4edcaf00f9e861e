#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the standard library lacks for files. Paths are UTF-8; in relative ones "\" counts as "/". Any thread.

// The program's own folder among the player's data (XDG data home, then the name of the executable). It may not exist
// yet.
std::string LocalDataFolder();
// The folder of the signed-in player, below it "Data/Docs" and the saves. Empty: none, LocalDataFolder() serves.
std::string GetUserDataFolder();
// The executable's name without folder and extension.
std::string GetExecutableBaseName();
std::string GetExecutableFolder();

// Opens a file, never a folder; null on failure, with errno telling why. Mode as for fopen. For reading, a name that
// does not exist as written is also found in other upper and lower case.
std::FILE* OpenRegularFile(const std::string& path, const char* mode);

// Whether anything of that name lies there, be it unreadable. No answer while its folder can't be looked into.
std::optional<bool> IsPathTaken(const std::string& path);

// Files only; false when there is none or when it stays.
bool RemoveFile(const std::string& path);
// Replaces a file of the new name.
bool RenameFile(const std::string& from, const std::string& to);
// Creates the folder with all its parents; true when it exists afterwards.
bool MakeFolder(const std::string& path);

struct FolderEntry
{
    std::string name;
    bool isFolder = false;
};
// Without "." and "..", sorted without regard to case. Empty for a missing folder.
std::vector<FolderEntry> ListFolder(const std::string& path);

// Bytes free to this user on the volume of the path; 0 when unknown.
uint64_t GetFreeSpace(const std::string& path);

// Brings everything written to the file onto the disk; false when any of it did not get there.
bool SyncToDisk(std::FILE* file);

// Gives the file this content, whole or not at all: writes `temporary` (by default the path with ".tmp" behind), syncs
// it and renames it over the path. When `previous` names a file, the old content is kept there. False leaves the old
// file. Without `sync` the content survives the end of the program, but perhaps not a power cut. `beforeReplacing` runs
// when all that is left to do is the renaming.
bool ReplaceFile(const std::string& path, std::string_view bytes, std::string temporary = {},
                 const std::string& previous = {}, bool sync = true, const std::function<void()>& beforeReplacing = {});

// The text of an error number.
std::string GetErrorString(int errorNumber);
