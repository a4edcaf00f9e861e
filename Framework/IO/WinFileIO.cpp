/*
 * Registers the desktop's four folders and passes questions about space, listings and new folders
 * to the platform's functions. The three writable folders share one root.
 */
#include "Framework/IO/WinFileIO.h"

#include "Platform/files.h"

WinFileIO::WinFileIO()
{
    const std::string userFolder = GetUserDataFolder();
    const std::string root = userFolder.empty() ? LocalDataFolder() : userFolder + "/Data";
    AddFolder(FolderAssets, ".");
    AddFolder(FolderDocuments, root + "/Docs");
    AddFolder(FolderCache, root + "/Cache");
    AddFolder(FolderTemporary, root + "/Temp");
}

uint64_t WinFileIO::GetFreeDiskSpace(const std::string& path)
{
    return GetFreeSpace(path);
}

bool WinFileIO::ListFolder(const std::string& folder, const std::string& extensions, std::vector<std::string>* files,
                           std::vector<std::string>* folders)
{
    bool listed = false;
    // The leading "::" picks the platform's function; without it the name would mean this method.
    for (const FolderEntry& entry : ::ListFolder(folder))
    {
        if (entry.isFolder && folders)
        {
            folders->push_back(entry.name);
        }
        else if (files)
        {
            // One text may name several extensions. A name without "." counts as its own.
            const std::string extension = entry.name.substr(entry.name.rfind('.') + 1);
            // This is a plain text search, so "png" is found in "png;jpg". An empty list takes
            // every name.
            if (extensions.empty() || extensions.find(extension) != std::string::npos)
            {
                files->push_back(entry.name);
                // Only an added file makes the result true; found folders alone leave it false.
                listed = true;
            }
        }
    }
    return listed;
}

bool WinFileIO::CreateFolders(const std::string& path)
{
    return MakeFolder(path);
}
