#pragma once

#include <string>
#include <vector>

// The folders the program knows, by number. The platform says where they are.
enum eFolderId
{
    FolderDocuments = 0,
    FolderCache = 1,
    FolderTemporary = 2,
    FolderAssets = 3, // the working folder; never written
    FolderExternal = 5,
};

// One place where a file is looked for.
struct SFileLocation
{
    enum eKind
    {
        Archive = 0,
        Folder = 1,
    };

    int kind = Folder;
    int folderId = -1;
    std::string path; // the name the archive is registered under; empty for a folder
};

// Where files of one kind are looked for, in order: an archive in front overrides the loose files behind it.
class CFilePolicy
{
public:
    explicit CFilePolicy(std::string name = "Unnamed");

    // The archive is searched before everything that is already there.
    void AddArchiveLocation(const std::string& archiveName);

    // The folder is searched after everything that is already there: downloads never replace the game's own files.
    void AddFolderLocation(int folderId);

    // The same locations without the cache folder: for scripts and whatever else must come with the game itself.
    CFilePolicy WithoutDownloads() const;

    const std::string& GetName() const { return m_name; }
    const std::vector<SFileLocation>& GetLocations() const { return m_locations; }
    bool IsWritable() const { return m_writable; }

private:
    void UpdateWritable();

    std::string m_name;
    std::vector<SFileLocation> m_locations;
    bool m_writable = false;
};
