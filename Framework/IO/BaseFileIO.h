#pragma once

#include "Framework/IO/File.h"
#include "Framework/IO/FilePolicy.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// Every file that the program reads or writes goes through this object. A caller names a file relative to a policy,
// never a folder; the layer looks in the policy's archives and folders in order and takes the first that has it. So
// with the asset archive mounted
//
//     std::unique_ptr<IFile> file = fileIO.OpenFile("Assets/Loc/Languages.xml", fileIO.m_asset, eFileOpenMode::Read);
//
// reads the packed file, and a loose one of that name only when the archive has none.
//
// Folders and archives are set up at start-up on the main thread; after that files may be opened from any thread.
// To replace a file that must not be lost use CSafeFile.
class CBaseFileIO
{
public:
    class CFile; // a file in a folder, see PlatformFile.h

    CBaseFileIO();
    virtual ~CBaseFileIO() = default;
    CBaseFileIO(const CBaseFileIO&) = delete;
    CBaseFileIO& operator=(const CBaseFileIO&) = delete;

    // Bytes free for the caller on the volume of the path.
    virtual uint64_t GetFreeDiskSpace(const std::string& path) = 0;

    // Sees every file name before it is used. False refuses it.
    virtual bool CheckFileName(const std::string& name, const CFilePolicy& policy);

    // Renames a full path, replacing the target; 0 on success.
    virtual int RenamePath(const std::string& from, const std::string& to);

    // Appends the bare names in a folder (a full path) to the lists. An empty text of extensions takes every file. True
    // when at least one file was listed.
    virtual bool ListFolder(const std::string& folder, const std::string& extensions, std::vector<std::string>* files,
                            std::vector<std::string>* folders);

    // True when the folder (a full path) exists afterwards.
    virtual bool CreateFolders(const std::string& path) = 0;

    // The first path registered for a folder stays.
    void AddFolder(int folderId, const std::string& path);
    std::string GetFolderPath(int folderId) const; // ends in "/"; empty when the folder is not registered
    std::string GetFullPath(int folderId, const std::string& name) const;

    // Null when no location has the file, or when the policy can't be written.
    std::unique_ptr<IFile> OpenFile(const std::string& name, const CFilePolicy& policy, eFileOpenMode mode);
    bool FileExists(const std::string& name, const CFilePolicy& policy); // and can be opened
    // Whether anything lies where that file would be written, be it unreadable: only "false" means that there is none.
    // No answer while the folder can't be looked into.
    std::optional<bool> IsNameTaken(const std::string& name, const CFilePolicy& policy);

    bool FileCopy(const std::string& source, const CFilePolicy& sourcePolicy, const std::string& destination,
                  const CFilePolicy& destinationPolicy, IFile::eWriteSyncBehaviour sync);
    bool FileMove(const std::string& source, const CFilePolicy& sourcePolicy, const std::string& destination,
                  const CFilePolicy& destinationPolicy, IFile::eWriteSyncBehaviour sync);

    // Both are true when there is nothing to rename or delete.
    bool FileRename(const std::string& from, const std::string& to, const CFilePolicy& policy);
    bool FileDelete(const std::string& name, const CFilePolicy& policy);

    // Where a new file of that name goes, with its folders made; empty when it can't be written.
    std::string GetWritePath(const std::string& name, const CFilePolicy& policy);

    CFilePolicy m_asset;    // what comes with the game; read only
    CFilePolicy m_document; // saves and configuration
    CFilePolicy m_cache;    // downloads
    CFilePolicy m_external; // paths given from outside, used as they are

private:
    std::string GetFilePath(const SFileLocation& location, const std::string& name) const;
    bool CheckWritable(const std::string& name, const CFilePolicy& policy) const;
    bool MakeFolderOf(const std::string& path);
    std::unique_ptr<IFile> OpenPackedFile(const std::string& archiveName, const std::string& name);
    std::unique_ptr<IFile> OpenPlatformFile(const std::string& path, eFileOpenMode mode);

    std::map<int, std::string> m_folders;
};
