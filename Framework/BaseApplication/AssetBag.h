#pragma once

#include "Framework/BaseApplication/BasePointers.h"

#include <mutex>
#include <string>
#include <unordered_map>

// The textures and fonts that one screen uses while it is open. Using an asset adds one reference in its manager, which
// loads it when it is the first; StopUsingAll gives them back. The bag follows the texture loader, so that the screen
// knows when everything it needs is there.
class CAssetBag
{
public:
    enum eAssetType
    {
        ASSET_TEXTURE = 0,
        ASSET_FONT = 1
    };

    enum eLoadState
    {
        ASSET_UNLOADED = 0,
        ASSET_LOADING = 1,
        ASSET_LOADED = 2,
        ASSET_FAILED = 3
    };

    CAssetBag(const IBasePointers& services, std::string name);
    CAssetBag(const CAssetBag&) = delete;
    CAssetBag& operator=(const CAssetBag&) = delete;
    virtual ~CAssetBag();

    void StartUsing(eAssetType type, const std::string& name);
    void StopUsingAll();

    // False while anything is loading. What failed to load holds nobody back.
    bool AllLoaded() const;

private:
    using Assets = std::unordered_map<std::string, eLoadState>;

    CTextureManager* m_textureManager;
    CTextureLoader* m_textureLoader;
    CFontManager* m_fontManager;
    std::string m_name;
    Assets m_assets[2];                   // by eAssetType
    mutable std::recursive_mutex m_mutex; // guards the assets: the loader's events arrive on the render thread
};
