#pragma once

#include "Framework/BaseApplication/MainWindow.h"

#include <string>

// What the player's config.json keeps of the window, and the texture set: 2 "high", 3 "ultra".
struct SWindowConfig : SWindowPlacement
{
    int textureResolution = 3;

    void SetPlacement(const SWindowPlacement& placement) { static_cast<SWindowPlacement&>(*this) = placement; }

    // "high" and "ultra" as written; anything else changes nothing.
    void SetTextureResolution(const std::string& name);

    // False for a missing or malformed file; what was read before the fault stays read.
    bool LoadConfig();
    bool SaveConfig() const;

    // Empty when no player is signed in.
    static std::string GetConfigPath();
};
