#include "Framework/BaseApplication/AssetBag.h"

#include <algorithm>

CAssetBag::CAssetBag(const IBasePointers& services, std::string name)
    : m_textureManager(services.textureManager), m_textureLoader(services.textureLoader),
      m_fontManager(services.fontManager), m_name(std::move(name))
{
}

CAssetBag::~CAssetBag()
{
    StopUsingAll();
}

void CAssetBag::StartUsing(eAssetType, const std::string&) {}

void CAssetBag::StopUsingAll()
{
    const std::lock_guard lock(m_mutex);
    for (Assets& assets : m_assets)
        assets.clear();
}

bool CAssetBag::AllLoaded() const
{
    const std::lock_guard lock(m_mutex);
    return std::ranges::none_of(m_assets, [](const Assets& assets)
                                { return std::ranges::any_of(assets, [](const auto& asset)
                                                             { return asset.second == ASSET_LOADING; }); });
}
