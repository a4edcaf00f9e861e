#pragma once

#include "Framework/BaseApplication/AssetBag.h"

// What every game draws with. Decoding it is most of the wait before a game, so the screens that lead to one ask for it
// ahead of time: see CPlimbsBaseScreen::LoadGameAhead.
inline void StartUsingGameAssets(CAssetBag& bag)
{
    for (const char* const sheet :
         {"InGame", "in_game_hud", "upgrade_icons", "upgrades_popup", "shared_sheet", "newshared", "game_popups"})
        bag.StartUsing(CAssetBag::ASSET_TEXTURE, sheet);
    bag.StartUsing(CAssetBag::ASSET_FONT, "oetztype_30_black_stroke");
}
