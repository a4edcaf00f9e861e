#pragma once

#include "Framework/Steam/CloudSaveSystem.h"

class SteamClient;

// The cloud file in the Steam client's remote storage. A download that finds nothing is tried again every five seconds.
class CSteamCloud : public CCloudSaveSystem
{
public:
    // The client must live longer. Null: it isn't running, and only the local copy is written.
    CSteamCloud(CBaseFileIO* fileIO, SteamClient* steam);

    void Update() override;
    bool WriteCloudFile(std::string_view bytes) override;

protected:
    bool Enable() override;

private:
    void Download();

    SteamClient* m_steam;
};
