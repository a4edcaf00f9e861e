/*
 * Moves the save between Steam's remote storage and the local copy. Enable tries a first download,
 * and Update repeats it while m_downloadPending is set. WriteCloudFile serves the base class's
 * UploadFile.
 */
#include "Framework/Steam/SteamCloud.h"

#include "Platform/steam_client.h"

CSteamCloud::CSteamCloud(CBaseFileIO* fileIO, SteamClient* steam) : CCloudSaveSystem(fileIO), m_steam(steam)
{
    m_updateInterval = 5.0f;
}

bool CSteamCloud::Enable()
{
    if (m_steam)
    {
        m_cloudEnabled = m_steam->CloudEnabled();
        Download();
    }
    return true;
}

void CSteamCloud::Update()
{
    if (m_initialised && m_downloadPending)
        Download();
}

bool CSteamCloud::WriteCloudFile(std::string_view bytes)
{
    // Set only where there is a client, so this also keeps a null m_steam from being used.
    return m_cloudEnabled &&
           m_steam->FileWrite(m_fileName, reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
}

void CSteamCloud::Download()
{
    m_downloadPending = true;
    if (!m_steam->FileExists(m_fileName))
        return;
    std::string bytes(m_steam->FileSize(m_fileName), '\0');
    const size_t read = m_steam->FileRead(m_fileName, reinterpret_cast<uint8_t*>(bytes.data()), bytes.size());
    // A short read must not replace the local copy; the download then stays pending.
    if (read == 0 || read != bytes.size() || !WriteLocalCopy(bytes))
        return;
    m_downloaded = true;
    m_downloadPending = false;
}
