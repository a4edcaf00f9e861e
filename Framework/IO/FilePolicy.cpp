/*
 * Keeps the ordered list of places to search and works out, after each addition, whether the
 * policy may be written.
 */
#include "Framework/IO/FilePolicy.h"

#include <algorithm>

CFilePolicy::CFilePolicy(std::string name) : m_name(std::move(name)) {}

// Goes to the very front, so the archive added last is searched first: A, then B, gives B, A,
// folders.
void CFilePolicy::AddArchiveLocation(const std::string& archiveName)
{
    m_locations.insert(m_locations.begin(), {SFileLocation::Archive, -1, archiveName});
    UpdateWritable();
}

void CFilePolicy::AddFolderLocation(int folderId)
{
    m_locations.push_back({SFileLocation::Folder, folderId, ""});
    UpdateWritable();
}

CFilePolicy CFilePolicy::WithoutDownloads() const
{
    CFilePolicy policy = *this;
    std::erase_if(policy.m_locations, [](const SFileLocation& location)
                  { return location.kind == SFileLocation::Folder && location.folderId == FolderCache; });
    return policy;
}

void CFilePolicy::UpdateWritable()
{
    // One archive or the asset folder makes the whole policy read only.
    m_writable = std::none_of(m_locations.begin(), m_locations.end(),
                              [](const SFileLocation& location)
                              { return location.kind == SFileLocation::Archive || location.folderId == FolderAssets; });
}
