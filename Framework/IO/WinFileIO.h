#pragma once

#include "Framework/IO/BaseFileIO.h"

// The desktop's file layer: assets in the working folder; "Docs", "Cache" and "Temp" in the Steam user-data folder when
// there is one, else in the user's local data folder, below a folder named after the program.
class WinFileIO : public CBaseFileIO
{
public:
    WinFileIO();

    uint64_t GetFreeDiskSpace(const std::string& path) override;
    bool ListFolder(const std::string& folder, const std::string& extensions, std::vector<std::string>* files,
                    std::vector<std::string>* folders) override;
    bool CreateFolders(const std::string& path) override;
};
