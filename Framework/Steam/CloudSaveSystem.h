#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

class CBaseFileIO;

// One file in the platform's cloud, and a local copy of the same name among the player's documents. Main thread only.
class CCloudSaveSystem
{
public:
    explicit CCloudSaveSystem(CBaseFileIO* fileIO) : m_fileIO(fileIO) {}
    virtual ~CCloudSaveSystem() = default;

    // Names the cloud file. Once it has succeeded the name stays.
    void Init(const std::string& fileName);

    // Makes the bytes of one of the player's documents the cloud file and the local copy. False: the cloud has not
    // got them.
    bool UploadFile(const std::string& documentName);

    // Each frame: calls Update when its interval has passed.
    void CountDown(float seconds);

    virtual std::string GetFileName() { return m_fileName; }
    virtual bool ReleaseDownload() { return true; }
    virtual void Update() {}
    virtual bool WriteCloudFile(std::string_view /*bytes*/) { return false; }
    virtual void RefreshCloudCopy() {}

    bool IsInitialised() const { return m_initialised; }
    bool IsCloudEnabled() const { return m_cloudEnabled; } // the platform allows this program cloud files
    bool HasDownloaded() const { return m_downloaded; }    // the local copy is what the cloud held
    const std::array<uint32_t, 2>& GetStatusWords() const { return m_statusWords; } // a platform's codes of a failure

protected:
    virtual bool Enable() { return false; }
    bool WriteLocalCopy(std::string_view bytes);

    CBaseFileIO* m_fileIO;
    std::string m_fileName;
    bool m_initialised = false;
    bool m_cloudEnabled = false;
    bool m_downloaded = false;
    bool m_downloadPending = false;
    std::array<uint32_t, 2> m_statusWords = {};
    float m_updateCountdown = 0.0f;
    float m_updateInterval = 0.0f;
};
