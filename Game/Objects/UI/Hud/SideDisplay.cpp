/*
 * Lays a half-transparent quad, as large as the local player's area, under a caption, and hides
 * both on the first event that makes them needless. Nothing here shows them again. Only the size
 * of the area is used, so the owner has to set the position.
 */
#include "Game/Objects/UI/Hud/SideDisplay.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr unsigned int c_textOwnSide = 258;
constexpr CRGBA c_ownSideShade = {94, 214, 0, 128};
constexpr float c_ownSideTextShare = 0.8f; // of the width

} // namespace

CSideDisplay::CSideDisplay(CGameSystemPointers* systems)
{
    const SPlayArea area = systems->gameScreen->GetPlayerArea(systems->gameScreen->GetLocalPlayer());
    AddNode<CColouredQuad>(*this, 0.0f, 0.0f, area.GetWidth(), area.GetHeight())->SetColour(c_ownSideShade);
    CTextObject* const caption = AddNode<CTextObject>(*this, systems->fontManager->GetFont("oetztype_30_black_stroke"),
                                                      systems->loc->GetText(c_textOwnSide));
    // An area 400 wide wraps the caption at 320.
    caption->SetWrapWidth(c_ownSideTextShare * area.GetWidth());
    caption->SetColour(c_GreenText);
    SubscribeAll(systems->eventManager);
}

CSideDisplay::~CSideDisplay()
{
    DeleteChildren();
}

void CSideDisplay::HandleEvent(const CTowerSpawnedEvent& event)
{
    // A tower that is not local leaves the marking up, and an event without a tower is ignored.
    if (event.Tower && event.Tower->IsLocal())
        SetVisible(false);
}
