#pragma once

// What the HUD and its bars build themselves from.

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Game/Objects/UI/ScissorObject.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CBasePositionableObject;
class CBaseScreen;
class CDynamicScroller;
class CLoc;
class CSprite;
class CSpriteButton;
class IButtonDelegate;
struct CGameSystemPointers;

// Screens that are looked for in every frame: a literal this long would allocate each time.
inline const std::string c_upgradePanelName = "TowerUpgradeScreen";
inline const std::string c_placementOverlayName = "TowerPlacementScreen";

// Degrees off the axis of a bar with more than it can show: a steeper drag takes the tower out.
constexpr float c_barScrollAngle = 20.0f;

constexpr float c_doubleClickSeconds = 0.4f;

// The sheet and the fonts.
void UseHudAssets(CBaseScreen& screen);
SSpriteInfo* GetHudCell(const CBaseScreen& screen, const std::string& cell);

// These make the parent's last child.
CSprite* AddHudSprite(const CBaseScreen& screen, CBasePositionableObject& parent, const char* cell, CVec2 place = {});
CSpriteButton* AddHudButton(const CBaseScreen& screen, CBasePositionableObject& parent, const std::string& name,
                            const char* cell, IButtonDelegate* delegate, CVec2 place = {});

// The tooltips' line on a key. Its character alone would be overlooked where it is a comma, a dot or a minus.
std::string GetShortcutText(CLoc& loc, char key);

// For lists of CTowerSelectionButtons.
void DrawButtonOverlays(const CDynamicScroller& list);
