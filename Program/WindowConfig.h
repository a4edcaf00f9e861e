#pragma once

#include "Framework/BaseApplication/MainWindow.h"

#include <string>

// The texture sets "high" and "ultra".
constexpr int c_highTextures = 2;
constexpr int c_ultraTextures = 3;

// What the player's config.json keeps of the window, and the texture set.
struct SWindowConfig : SWindowPlacement
{
    int textureResolution = c_ultraTextures;

    void SetPlacement(const SWindowPlacement& placement) { static_cast<SWindowPlacement&>(*this) = placement; }

    // "high" and "ultra" as written; anything else changes nothing.
    void SetTextureResolution(const std::string& name);

    // False for a missing or malformed file; what was read before the fault stays read.
    bool LoadConfig();
    bool SaveConfig() const;

    // Empty when no player is signed in.
    static std::string GetConfigPath();
};
