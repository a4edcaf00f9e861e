#include "Framework/BaseApplication/AssetBag.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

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
    if (references < 0)
    {
        QZLog(type == ASSET_FONT ? "Font not found? %s" : "Texture not found? \"%s\"", name);
        return;
    }
    // The first reference has the texture loaded between this frame and the next, so no event is missed here.
    const eLoadState state = references > 1 ? GetTextureState(texture) : ASSET_LOADING;
    const std::lock_guard lock(m_mutex);
    m_assets.push_back({type, name, texture, state});
}

// Of a texture that others use already. One that is on its way still tells when it has arrived.
CAssetBag::eLoadState CAssetBag::GetTextureState(const std::string& name) const
{
    if (!m_textureManager->IsTextureRequested(name))
        return ASSET_LOADING;
    const CTexture* const texture = m_textureManager->GetTexturePtr(name);
    const eTextureState state = texture ? texture->state.load() : eTextureState::Failed;
    return state == eTextureState::Queued || state == eTextureState::Decoded ? ASSET_LOADING : ASSET_LOADED;
}

void CAssetBag::StopUsingAll()
{
    std::vector<SAsset> assets;
    {
        const std::lock_guard lock(m_mutex);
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
    return std::ranges::find(m_assets, ASSET_LOADING, &SAsset::state) == m_assets.end();
}

void CAssetBag::TextureEvent(eTextureLoaderEvent event, CTexture* texture)
{
    eLoadState state = ASSET_LOADED;
    if (event == eTextureLoaderEvent::Failed)
        state = ASSET_FAILED;
    else if (event == eTextureLoaderEvent::Unloaded)
        state = ASSET_UNLOADED;
    else if (event != eTextureLoaderEvent::Ready && event != eTextureLoaderEvent::AlreadyRequested)
        return;

    const std::lock_guard lock(m_mutex);
    for (SAsset& asset : m_assets)
        if (asset.texture == texture->name)
            asset.state = state;
}

bool CAssetBag::IsUsing(eAssetType type, const std::string& name) const
{
    const std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_assets, [&](const SAsset& asset) { return asset.type == type && asset.name == name; });
}
