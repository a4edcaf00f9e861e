/*
 * Draws a small or a large mortar reticule at a point.
 */
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <utility>

CReticule::CReticule(CTextureManager& textures, eSize size)
    : CCompoundSprite({}, Load(textures, size), nullptr), m_textures(textures), m_size(size)
{
}

SCompoundSprite* CReticule::Load(CTextureManager& textures, eSize size)
{
    return textures.LoadCompound("Assets/JSON/WeaponSprites/",
                                 size == SMALL ? "mortar_small_reticule.json" : "mortar_large_reticule.json", false);
}

void CReticule::FitTo(const CBaseTower& tower)
{
    // Small takes both manual aiming and an upgrade on path A; either alone gives the large one.
    const eSize size = tower.TargetMode == TARGET_MANUAL_ACTIVE && tower.UpgradePathA > 0 ? SMALL : LARGE;
    // The sprite is loaded again just when the size changes, so repeated calls cost little.
    if (std::exchange(m_size, size) != size)
        CreateFromCompound(Load(m_textures, size));
}

void CReticule::DrawAt(CVec2 point)
{
    SetXY(point);
    Draw(true);
}
