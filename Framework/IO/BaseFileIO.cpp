/*
 * Turns a file name and a policy into an open file, a copy, a move, a rename or a deletion. These
 * calls pass the name through CheckFileName, then go through the policy's locations and build
 * folder paths with GetFilePath. Opening splits by kind: archives come from the C_ZipArchive
 * registry, loose files become a CFile, and the caller gets an IFile either way. FileMove falls
 * back on FileCopy, which relies on OpenFile and FileDelete. AddFolder has to run first, as all
 * folder paths start from its map.
 */
#include "Framework/IO/BaseFileIO.h"

#include "Framework/IO/ArchivePassword.h"
#include "Framework/IO/PlatformFile.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <algorithm>
#include <array>
#include <filesystem>

namespace
{

using eSync = IFile::eWriteSyncBehaviour;

bool HasParentComponent(const std::string& name)
{
    // Compares whole components, so "a/../b" and "save/.." are caught while "a..b" passes. The
    // last component ends at the size of the name; begin then becomes size + 1 and the loop stops.
    for (size_t begin = 0; begin <= name.size();)
    {
        const size_t end = std::min(name.find_first_of("/\\", begin), name.size());
        if (name.compare(begin, end - begin, "..") == 0)
            return true;
        begin = end + 1;
    }
    return false;
}

bool IsFile(const std::string& path)
{
    // With an error code the call doesn't throw: a path that can't be examined counts as no file.
    std::error_code missing;
    return std::filesystem::is_regular_file(path, missing);
}

bool IsSameFile(const std::string& a, const std::string& b)
{
    // An error, as with an empty path, counts as "not the same".
    std::error_code missing;
    return std::filesystem::equivalent(a, b, missing);
}

} // namespace

CBaseFileIO::CBaseFileIO() : m_asset("Asset"), m_document("Document"), m_cache("Cache"), m_external("External")
{
    // FolderAssets makes m_asset read only; the other three are writable until an archive is added
    // to them.
    m_asset.AddFolderLocation(FolderAssets);
    m_document.AddFolderLocation(FolderDocuments);
    m_cache.AddFolderLocation(FolderCache);
    m_external.AddFolderLocation(FolderExternal);
}

bool CBaseFileIO::CheckFileName(const std::string& name, const CFilePolicy& policy)
{
    // Names of saves and downloads come from servers, too: none may leave its folder. Paths given by the user are free.
    const auto& locations = policy.GetLocations();
    // One external location frees the whole policy, not just the names looked up there.
    const bool free = std::any_of(locations.begin(), locations.end(),
                                  [](const SFileLocation& location) { return location.folderId == FolderExternal; });
    if (free || !HasParentComponent(name))
        return true;

    QZLog("Refused file name (%s) using %s policy: it leaves its folder", name, policy.GetName());
    return false;
}

int CBaseFileIO::RenamePath(const std::string& from, const std::string& to)
{
    return RenameFile(from, to) ? 0 : -1;
}

bool CBaseFileIO::ListFolder(const std::string&, const std::string&, std::vector<std::string>*,
                             std::vector<std::string>*)
{
    return false;
}

void CBaseFileIO::AddFolder(int folderId, const std::string& path)
{
    // The separator is added here so that a name can be appended directly: "data" is kept as
    // "data/", and "a.xml" becomes "data/a.xml".
    m_folders.emplace(folderId, path + "/");
}

std::string CBaseFileIO::GetFolderPath(int folderId) const
{
    const auto folder = m_folders.find(folderId);
    return folder == m_folders.end() ? std::string() : folder->second;
}

std::string CBaseFileIO::GetFullPath(int folderId, const std::string& name) const
{
    // For a folder that is not registered the prefix is empty and the name is used as it stands.
    return GetFolderPath(folderId) + name;
}

std::string CBaseFileIO::GetFilePath(const SFileLocation& location, const std::string& name) const
{
    return CFile::SanitisePath(GetFullPath(location.folderId, name));
}

std::string CBaseFileIO::GetWritePath(const std::string& name, const CFilePolicy& policy)
{
    // The checks come before any folder is made, and the last one keeps front() off a policy
    // without locations.
    if (!CheckFileName(name, policy) || !CheckWritable(name, policy) || policy.GetLocations().empty())
        return {};
    const std::string path = GetFilePath(policy.GetLocations().front(), name);
    return MakeFolderOf(path) ? path : std::string();
}

bool CBaseFileIO::CheckWritable(const std::string& name, const CFilePolicy& policy) const
{
    if (policy.IsWritable())
        return true;
    QZLog("Attempted to open file (%s) in write mode using %s policy which contains non-writable locations or archives",
          name, policy.GetName());
    return false;
}

bool CBaseFileIO::MakeFolderOf(const std::string& path)
{
    const size_t separator = path.find_last_of("/\\");
    // For "a/b/c.sav" this makes "a/b". A bare name, or one directly under the root, needs no
    // folder.
    return separator == std::string::npos || separator == 0 || CreateFolders(path.substr(0, separator));
}

std::unique_ptr<IFile> CBaseFileIO::OpenFile(const std::string& name, const CFilePolicy& policy, eFileOpenMode mode)
{
    if (!CheckFileName(name, policy) || (mode != eFileOpenMode::Read && !CheckWritable(name, policy)))
        return nullptr;

    // The first location that opens wins, also for writing. A miss in one location is normal and
    // goes on to the next; only when all have failed is it logged.
    for (const SFileLocation& location : policy.GetLocations())
    {
        std::unique_ptr<IFile> file = location.kind == SFileLocation::Archive
                                          ? OpenPackedFile(location.path, name)
                                          : OpenPlatformFile(GetFilePath(location, name), mode);
        if (file)
            return file;
    }
    QZLog("Error loading file (%s) using %s policy.", name, policy.GetName());
    return nullptr;
}

std::unique_ptr<IFile> CBaseFileIO::OpenPackedFile(const std::string& archiveName, const std::string& name)
{
    C_ZipArchive* archive = C_ZipArchive::GetRegistry().Find(archiveName);
    std::string errorText;
    // An archive that isn't registered counts like a missing file. The error text is dropped,
    // since OpenFile simply tries the next location.
    return archive ? archive->OpenFile(name, errorText, GetArchivePassword()) : nullptr;
}

std::unique_ptr<IFile> CBaseFileIO::OpenPlatformFile(const std::string& path, eFileOpenMode mode)
{
    // Only writing makes folders; a search for a file to read must not leave empty ones behind.
    if (mode != eFileOpenMode::Read && !MakeFolderOf(path))
        return nullptr;
    auto file = std::make_unique<CFile>();
    std::string errorText;
    if (!file->Open(path, mode, errorText))
        return nullptr;
    return file;
}

bool CBaseFileIO::FileExists(const std::string& name, const CFilePolicy& policy)
{
    if (!CheckFileName(name, policy))
        return false;
    // A loose file is opened as a test and closed at once, so one that can't be read doesn't
    // count.
    return std::any_of(policy.GetLocations().begin(), policy.GetLocations().end(),
                       [&](const SFileLocation& location)
                       {
                           if (location.kind == SFileLocation::Folder)
                               return OpenPlatformFile(GetFilePath(location, name), eFileOpenMode::Read) != nullptr;
                           C_ZipArchive* archive = C_ZipArchive::GetRegistry().Find(location.path);
                           return archive && archive->HasFile(name);
                       });
}

std::optional<bool> CBaseFileIO::IsNameTaken(const std::string& name, const CFilePolicy& policy)
{
    if (FileExists(name, policy))
        return true;
    // FileExists misses a file that can't be opened, so the path itself is asked next. The policy
    // needs at least one location here.
    return IsPathTaken(GetFilePath(policy.GetLocations().front(), name));
}

bool CBaseFileIO::FileCopy(const std::string& source, const CFilePolicy& sourcePolicy, const std::string& destination,
                           const CFilePolicy& destinationPolicy, eSync sync)
{
    if (!CheckFileName(source, sourcePolicy) || !CheckFileName(destination, destinationPolicy))
        return false;
    if (!destinationPolicy.IsWritable())
    {
        QZLog("Attempted to copy file (%s) to (%s) using %s policy which contains non-writeable locations or archives",
              source, destination, destinationPolicy.GetName());
        return false;
    }

    const std::unique_ptr<IFile> from = OpenFile(source, sourcePolicy, eFileOpenMode::Read);
    if (!from)
    {
        QZLog("Cannot open source file (%s) for copying", source);
        return false;
    }
    // Opening the destination empties it, which must not happen to the source itself.
    if (dynamic_cast<CFile*>(from.get()) && IsSameFile(from->GetPath(), GetWritePath(destination, destinationPolicy)))
        return true;

    const std::unique_ptr<IFile> to = OpenFile(destination, destinationPolicy, eFileOpenMode::Write);
    if (!to)
    {
        QZLog("Cannot open destination file (%s) for copying", destination);
        return false;
    }

    // Blocks hold up to 16384 bytes: 40000 bytes can go over as 16384, 16384 and 7232. An empty
    // source skips the loop and gives an empty destination, which is a success.
    const uint64_t size = from->GetSize();
    uint64_t total = 0;
    std::array<uint8_t, 16384> buffer;
    while (total < size)
    {
        const uint64_t read = from->ReadBytes(buffer.data(), buffer.size());
        // A read of nothing sets written to 0, which ends the loop instead of repeating it for
        // ever; total then stays below size and the copy fails.
        const uint64_t written = read == 0 ? 0 : to->WriteBytes(buffer.data(), read, eSync::NoFlush);
        total += written;
        if (written == 0 || written < read)
            break;
    }

    // One flush at the end serves all blocks.
    if (to->Close(sync) && total == size)
        return true;
    // Half a copy must not pass for the whole file. The earlier content is gone in any case, since
    // opening emptied it.
    FileDelete(destination, destinationPolicy);
    return false;
}

bool CBaseFileIO::FileMove(const std::string& source, const CFilePolicy& sourcePolicy, const std::string& destination,
                           const CFilePolicy& destinationPolicy, eSync sync)
{
    // A rename has no moment in which half a file stands there. Between two volumes only a copy helps.
    if (sourcePolicy.IsWritable() && destinationPolicy.IsWritable() && !sourcePolicy.GetLocations().empty() &&
        CheckFileName(source, sourcePolicy))
    {
        // The rename tries only the first source location. For a file in a later one "to" stays
        // empty, and the copy below searches them all.
        const std::string from = GetFilePath(sourcePolicy.GetLocations().front(), source);
        const std::string to = IsFile(from) ? GetWritePath(destination, destinationPolicy) : std::string();
        if (!to.empty() && RenamePath(from, to) == 0)
            return true;
    }

    if (!FileCopy(source, sourcePolicy, destination, destinationPolicy, sync))
        return false;
    // The move counts as done once the copy stands, even if the source remains, as it does with a
    // read-only source policy.
    FileDelete(source, sourcePolicy);
    return true;
}

bool CBaseFileIO::FileRename(const std::string& from, const std::string& to, const CFilePolicy& policy)
{
    if (!CheckFileName(from, policy) || !CheckFileName(to, policy))
        return false;
    if (!policy.IsWritable())
    {
        QZLog("Attempted to rename file (%s) using %s policy which contains non-writable locations or archives", from,
              policy.GetName());
        return false;
    }

    bool renamed = true;
    // All locations are renamed, or a copy in a later folder would still answer to the old name.
    for (const SFileLocation& location : policy.GetLocations())
    {
        const std::string path = GetFilePath(location, from);
        // IsPathTaken may have no answer. Only a clear "false" skips the rename; otherwise it is
        // tried and its failure is reported.
        if (IsPathTaken(path) != false && RenamePath(path, GetFilePath(location, to)) != 0)
            renamed = false;
    }
    return renamed;
}

bool CBaseFileIO::FileDelete(const std::string& name, const CFilePolicy& policy)
{
    if (!CheckFileName(name, policy))
        return false;
    if (!policy.IsWritable())
    {
        QZLog("Attempted to delete file (%s) using %s policy which contains non-writable locations or archives", name,
              policy.GetName());
        return false;
    }

    bool deleted = true;
    for (const SFileLocation& location : policy.GetLocations())
    {
        const std::string path = GetFilePath(location, name);
        // A failed removal counts only while a regular file is still there, so a missing one is no
        // failure. The other locations are still visited, as a copy left there would turn up in
        // the next search.
        if (!RemoveFile(path) && IsFile(path))
            deleted = false;
    }
    return deleted;
}
