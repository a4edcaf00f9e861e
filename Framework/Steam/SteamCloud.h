#pragma once

#include "Framework/Steam/CloudSaveSystem.h"

#include <vector>

// The cloud file in the local Steam client's remote storage. A download that finds nothing is tried again every five
// seconds.
class CSteamCloud : public CCloudSaveSystem
{
public:
    explicit CSteamCloud(CBaseFileIO* fileIO);

    bool ReleaseDownload() override;
    void Update() override;
    bool WriteCloudFile(const uint8_t* data, size_t size) override;

protected:
    bool Enable() override;

private:
    void Download();

    std::vector<uint8_t> m_download;
};
