#pragma once

#include "Game/Objects/UI/ToggleButton.h"

struct IBasePointers;

// A wooden switch with an icon of the sheet "game_popups", its state in a word, and a light. The caller owns the tree.
CToggleButton* CreateSwitchPlate(const IBasePointers& services, IButtonDelegate* delegate, const std::string& name,
                                 const char* icon, bool on, CVec2 position);
