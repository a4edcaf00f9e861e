/*
 * Gives the HUD's screens one common way to load, find and place what they draw. UseHudAssets asks
 * for the in_game_hud sheet and the stroked fonts, GetHudCell finds a cell on that sheet, and the
 * two Add functions hang a sprite or button made from such a cell into the caller's node tree.
 * Nothing is kept here between calls.
 */
#include "Game/Screens/Tablet/Game/HudParts.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

namespace
{

constexpr unsigned int c_textShortcut = 3057;

} // namespace

void UseHudAssets(CBaseScreen& screen)
{
    screen.StartUsingAsset(CAssetBag::ASSET_TEXTURE, "in_game_hud");
    for (const char* const font : {"oetztype_16_black_stroke", "oetztype_20_black_stroke", "oetztype_22_black_stroke",
                                   "oetztype_24_black_stroke", "oetztype_30_black_stroke"})
        screen.StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

SSpriteInfo* GetHudCell(const CBaseScreen& screen, const std::string& cell)
{
    return screen.textureManager->GetSpriteInfoPtr("in_game_hud", cell);
}

CSprite* AddHudSprite(const CBaseScreen& screen, CBasePositionableObject& parent, const char* cell, CVec2 place)
{
    return AddNode<CSprite>(parent, GetHudCell(screen, cell), false, place.x, place.y);
}

CSpriteButton* AddHudButton(const CBaseScreen& screen, CBasePositionableObject& parent, const std::string& name,
                            const char* cell, IButtonDelegate* delegate, CVec2 place)
{
    auto* const button =
        AddNode<CSpriteButton>(parent, screen.input, name, GetHudCell(screen, cell), true, place.x, place.y);
    // The delegate is registered for clicks alone, from whichever pointer.
    button->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    return button;
}

std::string GetShortcutText(CLoc& loc, char key)
{
    const auto getName = [&]
    {
        switch (key)
        {
        case ',':
            return loc.GetText("LOC_KEY_COMMA");
        case '.':
            return loc.GetText("LOC_KEY_DOT");
        case '-':
            return loc.GetText("LOC_KEY_MINUS");
        default:
            // Letters are shown as capitals, so 'u' becomes "U"; a digit stays as it is.
            return StringHelper::ToUpper(std::string(1, key));
        }
    };
    return StringHelper::Format(loc.GetText(c_textShortcut), getName());
}

void DrawButtonOverlays(const CDynamicScroller& list)
{
    // The cast is unchecked, so a list with other items must not come here. Callers draw the list
    // first, which puts the overlays above all of its buttons.
    for (CBaseScrollerItem* const item : list.GetItems())
        static_cast<CTowerSelectionButtons*>(item)->DrawOverlay();
}
