/*
 * Fills scrolling lists with tower buttons and keeps the event markers on those buttons up to
 * date. LoadTowerOrder reads a file through ReadItemList, drops the items that may not be shown,
 * and appends one button for each of the rest. CreateTowerButton gives a button its starting
 * marker, and UpdatePreferredMarkers later compares each button in the marked lists with the
 * current game. Both ask IsPreferredTowerMissing, so a new button and an old one follow the same
 * rule.
 */
#include "Game/Screens/Generic/Game/TowerSelectionScreenBase.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"
#include "Game/Screens/Generic/ItemList.h"

#include <span>

namespace
{

constexpr float c_newBadgeScale = 0.5f;

} // namespace

CTowerSelectionScreen_Base::CTowerSelectionScreen_Base(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("TowerSelectionScreen", systems)
{
}

void CTowerSelectionScreen_Base::LoadTowerOrder(CDynamicScroller& list, const std::string& file)
{
    CTowerFactory& factory = *m_gameSystems->towerFactory;
    ReadItemList(fileIO, file,
                 [&](const JSON_PropertyReader& item)
                 {
                     std::string icon, name, shortcut;
                     // This return leaves the lambda, so it skips one item and the list goes on.
                     if (!item.TryGetValue(icon, "Icon") || !item.TryGetValue(name, "FactoryName"))
                         return;
                     const uint64_t type = factory.GetTypeByName(name);
                     // The test for 0, an unknown name, has to come first: the lookup after it is
                     // dereferenced at once.
                     if (type == 0 ||
                         (factory.GetTowerInfo(type)->hideWhenLocked && !m_gameSystems->profile->IsTowerUnlocked(type)))
                         return;
                     item.TryGetValue(shortcut, "KeyboardShortcut");
                     CTowerSelectionButtons* const button = CreateTowerButton(type, icon);
                     // Without a shortcut the string is empty and its first character is the
                     // terminating zero; "Q" gives 'Q'. The string is new for each item, so no key
                     // carries over from the one before.
                     button->shortcut = shortcut.c_str()[0];
                     button->shortcutEnabled = true;
                     list.AddItem(button);
                 });
}

CTowerSelectionButtons* CTowerSelectionScreen_Base::CreateTowerButton(uint64_t type, const std::string& icon)
{
    CTowerFactory& factory = *m_gameSystems->towerFactory;
    CSprite* badge = nullptr;
    if (factory.IsNewToPlayer(type))
    {
        badge = new CSprite(textureManager->GetSpriteInfoPtr("in_game_hud", "new_tower_icon"), false, 0.0f, 0.0f);
        badge->SetXY(-badge->GetHalfWidth(), -badge->GetHalfHeight());
        badge->SetScale(c_newBadgeScale, c_newBadgeScale);
    }
    auto* const button = new CTowerSelectionButtons(type, textureManager->GetSpriteInfoPtr("in_game_hud", icon),
                                                    textureManager->GetSpriteInfoPtr("in_game_hud", "tower_thumbs_box"),
                                                    factory.GetTowerName(type), icon, badge, m_gameSystems,
                                                    fontManager->GetFont("oetztype_22_black_stroke"));
    if (IsPreferredTowerMissing(type))
        button->ShowPreferredIn();
    return button;
}

// True while fewer towers of this type stand than the event wants: with 3 wanted, 2 placed give
// true and 3 give false. Without a valid event, or once its conditions are met, nothing is
// missing.
bool CTowerSelectionScreen_Base::IsPreferredTowerMissing(uint64_t type) const
{
    const CGameProfile& game = *m_gameSystems->currentGame;
    if (!IsPreferredMonkeyInfoValid(game.m_preferredMonkeyInfo) || game.PreferredMonkeyRewardConditionsMet)
        return false;
    const auto& wanted = game.m_preferredMonkeyInfo.preferredTowers;
    // The wanted towers are keyed by type name, so the numeric type is translated first.
    const auto entry = wanted.find(m_gameSystems->towerFactory->GetTypeName(type));
    // std::cmp_less compares by value even if one side is signed and the other is not.
    return entry != wanted.end() && std::cmp_less(m_gameSystems->towerManager->CountTowersOfType(type), entry->second);
}

void CTowerSelectionScreen_Base::UpdatePreferredMarkers()
{
    // Looks at the first two of the four slots. An empty slot ends the pass, so the lists must
    // fill the slots from the front.
    for (const CDynamicScroller* const list : std::span(m_scrollers).first(c_markedLists))
    {
        if (!list)
            return;
        for (CBaseScrollerItem* const item : list->GetItems())
        {
            // The cast is unchecked: a marked list may hold nothing but tower buttons.
            auto& button = static_cast<CTowerSelectionButtons&>(*item);
            const bool missing = IsPreferredTowerMissing(button.towerType);
            // Acts on a difference between the wanted and the shown state, so a call without a
            // change starts nothing.
            if (missing && !button.IsPreferredShown())
                button.PlayPreferredIn();
            else if (!missing && button.IsPreferredShown())
                button.PlayPreferredOut();
        }
    }
}
