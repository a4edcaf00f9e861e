/*
 * Holds references to textures and fonts for one screen and tracks a load state for each.
 * StartUsing takes the reference first and then reads the state; after that TextureEvent keeps it
 * current, matching by texture name, and AllLoaded reads the result. StopUsingAll empties the list
 * and gives the references back, which the destructor does before it stops listening. The asset
 * list is shared between threads, so the lock covers work on the list alone and is released before
 * a manager is called.
 */
#include "Framework/BaseApplication/AssetBag.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

// A queued and a decoded texture both still count as loading. A state not named here counts as
// loaded.
CAssetBag::eLoadState StateOfRequestedTexture(const CTexture& texture)
{
    switch (texture.state)
    {
    case eTextureState::Queued:
    case eTextureState::Decoded:
        return CAssetBag::ASSET_LOADING;
    case eTextureState::Failed:
        return CAssetBag::ASSET_FAILED;
    default:
        return CAssetBag::ASSET_LOADED;
    }
}

} // namespace

CAssetBag::CAssetBag(const IBasePointers& services, std::string name)
    : m_textureManager(services.textureManager), m_textureLoader(services.textureLoader),
      m_fontManager(services.fontManager), m_name(std::move(name))
{
    if (m_textureLoader)
        m_textureLoader->AddListener(this);
}

CAssetBag::~CAssetBag()
{
    StopUsingAll();
    if (m_textureLoader)
        m_textureLoader->RemoveListener(this);
}

void CAssetBag::StartUsing(eAssetType type, const std::string& name)
{
    // A repeated request ends here, so the bag holds one reference per asset and gives back just
    // as many. A font and a texture of the same name are two assets.
    if (IsUsing(type, name))
        return;
    std::string texture = name;
    int references = 0;
    if (type == ASSET_TEXTURE && m_textureManager)
        references = m_textureManager->AddTextureReference(name);
    else if (type == ASSET_FONT && m_fontManager)
    {
        texture = m_fontManager->GetFontTextureName(name);
        references = m_fontManager->AddFontReference(name);
    }
    else
        return;
    // A negative count means that no reference was taken. Nothing is stored, so nothing is
    // released later and AllLoaded does not wait for it.
    if (references < 0)
    {
        QZLog(type == ASSET_FONT ? "Font not found? %s" : "Texture not found? \"%s\"", name);
        return;
    }
    // Textures change between two frames only, so no event is missed here.
    const eLoadState state = GetTextureState(texture);
    const std::lock_guard lock(m_mutex);
    m_assets.push_back({type, name, texture, state});
}

// Loading only where an event will follow, else the screen would wait for ever.
CAssetBag::eLoadState CAssetBag::GetTextureState(const std::string& name) const
{
    const CTexture* const texture = m_textureManager->GetTexturePtr(name);
    if (!texture)
        return ASSET_FAILED;
    if (m_textureManager->IsTextureRequested(name))
        return StateOfRequestedTexture(*texture);
    m_textureManager->RequestTextureLoad(name); // others use it, but it was unloaded over their heads
    return ASSET_LOADING;
}

void CAssetBag::StopUsingAll()
{
    std::vector<SAsset> assets;
    {
        const std::lock_guard lock(m_mutex);
        // Swapping leaves the list empty, so a second call, as from Uninit and then the
        // destructor, releases nothing twice.
        assets.swap(m_assets);
    }
    for (const SAsset& asset : assets)
    {
        if (asset.type == ASSET_TEXTURE)
            m_textureManager->ReleaseTextureReference(asset.name);
        else
            m_fontManager->ReleaseFontReference(asset.name);
    }
}

bool CAssetBag::AllLoaded() const
{
    const std::lock_guard lock(m_mutex);
    // An empty bag counts as loaded, and so do unloaded and failed assets: loaded plus failed
    // gives true, loaded plus loading gives false.
    return std::ranges::find(m_assets, ASSET_LOADING, &SAsset::state) == m_assets.end();
}

void CAssetBag::TextureEvent(eTextureLoaderEvent event, CTexture* texture)
{
    eLoadState state = ASSET_LOADED;
    if (event == eTextureLoaderEvent::Failed)
        state = ASSET_FAILED;
    else if (event == eTextureLoaderEvent::Unloaded)
        state = ASSET_UNLOADED;
    else if (event == eTextureLoaderEvent::AlreadyRequested)
        state = StateOfRequestedTexture(*texture);
    else if (event != eTextureLoaderEvent::Ready)
        return;

    const std::lock_guard lock(m_mutex);
    // The loop goes on after a match, because a font and a texture entry can depend on the same
    // texture.
    for (SAsset& asset : m_assets)
        if (asset.texture == texture->name)
            asset.state = state;
}

bool CAssetBag::IsUsing(eAssetType type, const std::string& name) const
{
    const std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_assets, [&](const SAsset& asset) { return asset.type == type && asset.name == name; });
}
