#pragma once

#include "Framework/Graphics/Management/TextureLoaderListener.h"
#include "Framework/Utilities/BasePointers.h"

#include <mutex>
#include <string>
#include <vector>

// The textures and fonts that one screen uses while it is open. Using an asset adds one reference in its manager, which
// loads it when it is the first; StopUsingAll gives them back. The bag follows the texture loader, so that the screen
// knows when everything it needs is there.
class CAssetBag : public ITextureLoaderListener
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
    ~CAssetBag() override;

    void StartUsing(eAssetType type, const std::string& name);
    void StopUsingAll();

    // False while anything is loading. What failed to load holds nobody back.
    bool AllLoaded() const;

    void TextureEvent(eTextureLoaderEvent event, CTexture* texture) override;

private:
    struct SAsset
    {
        eAssetType type;
        std::string name;
        std::string texture; // the one that has to load: a font's page, or the texture itself
        eLoadState state;
    };

    bool IsUsing(eAssetType type, const std::string& name) const;
    eLoadState GetTextureState(const std::string& texture) const;

    CTextureManager* m_textureManager;
    CTextureLoader* m_textureLoader;
    CFontManager* m_fontManager;
    std::string m_name;

    // Guards the assets: the loader's events arrive on the render thread, with the loader's locks held. So no manager
    // is called while this one is.
    mutable std::mutex m_mutex;
    std::vector<SAsset> m_assets;
};
