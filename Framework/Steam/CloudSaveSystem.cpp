/*
 * Ties one file in a platform's cloud to a copy among the player's documents. Init has Enable
 * prepare the platform, and UploadFile refuses to work until that has succeeded. The cloud's side
 * is left to virtual functions, while the local copy goes through CSafeFile.
 */
#include "Framework/Steam/CloudSaveSystem.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/Logger.h"

void CCloudSaveSystem::Init(const std::string& fileName)
{
    if (m_initialised)
        return;
    m_fileName = fileName;
    m_initialised = Enable();
}

bool CCloudSaveSystem::UploadFile(const std::string& documentName)
{
    if (!m_initialised)
        return false;
    const std::unique_ptr<IFile> file = m_fileIO->OpenFile(documentName, m_fileIO->m_document, eFileOpenMode::Read);
    std::string bytes;
    if (!file || !file->ReadString(bytes) || bytes.empty())
        return false;
    const bool uploaded = WriteCloudFile(bytes);
    if (!uploaded)
        QZLog("%s is not in the cloud", documentName);
    // The copy is written even if the cloud refused the bytes; m_downloaded needs both.
    if (WriteLocalCopy(bytes) && uploaded)
        m_downloaded = true;
    return uploaded;
}

bool CCloudSaveSystem::WriteLocalCopy(std::string_view bytes)
{
    return CSafeFile::Write(*m_fileIO, m_fileName, m_fileIO->m_document, bytes);
}

void CCloudSaveSystem::CountDown(float seconds)
{
    m_updateCountdown -= seconds;
    if (m_updateCountdown < 0.0f)
    {
        m_updateCountdown = m_updateInterval;
        Update();
    }
}
