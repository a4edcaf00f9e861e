/*
 * Assembles a toggle button from shared sprites, adds an icon and a caption to it, and sets its
 * first state before handing it over.
 */
#include "Game/Objects/UI/SwitchPlate.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/BasePointers.h"
#include "Game/Objects/UI/WidgetKit.h"

CToggleButton* CreateSwitchPlate(const IBasePointers& services, IButtonDelegate* delegate, const std::string& name,
                                 const char* icon, bool on, CVec2 position)
{
    constexpr CVec2 c_lightPlace = {33.0f, -2.0f};
    constexpr CVec2 c_iconPlace = {-35.0f, -2.0f};
    const auto cell = [&](const char* sheet, const char* sprite)
    { return services.textureManager->GetSpriteInfoPtr(sheet, sprite); };
    // The lit lamp is passed as the toggle's icon, which stays visible, and the dark one as its
    // inverted indicator in the same place. Switched off, the dark lamp shows over the lit one;
    // switched on, it hides.
    auto* const toggle = new CToggleButton(services.input, delegate, name, cell("game_popups", "switch_plate"),
                                           cell("newshared", "newshared_lightON"),
                                           cell("newshared", "newshared_lightOFF"), true, c_lightPlace, c_lightPlace);
    AddNode<CSprite>(*toggle, cell("game_popups", icon), false, c_iconPlace.x, c_iconPlace.y);
    toggle->SetCaption(services.fontManager->GetFont("oetztype_24_black_stroke"), services.loc->GetText("LOC_PAUSE_ON"),
                       services.loc->GetText("LOC_PAUSE_OFF"), c_White);
    // Needed for both states, because the constructor leaves the indicator's visibility as it is.
    toggle->SetToggled(on);
    toggle->SetXY(position);
    return toggle;
}
