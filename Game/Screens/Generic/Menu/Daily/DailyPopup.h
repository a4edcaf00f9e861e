#pragma once

// What the town gives the player day by day: the quests, the chest, the saver's awards and the challenge, and once the
// present. The managers and the profile decide what is due and pay it; these screens show it.

#include "Game/Screens/Generic/PopupScreenBase.h"

// A popup of the town whose content moves and takes input.
class CDailyPopup : public CPopupScreenBase
{
protected:
    CDailyPopup(CGameSystemPointers* systems, const std::string& name) : CPopupScreenBase(systems, name)
    {
        m_passInputToLayers = true;
        m_processLayers = true;
    }

    void UseAssets(CAssetBag::eAssetType type, std::initializer_list<const char*> names)
    {
        for (const char* const name : names)
            StartUsingAsset(type, name);
    }

    void HangVines()
    {
        SetBackgroundCornerSprite("newshared", "newshared_vines", POPUP_TOP_LEFT, 1.0f, 1.0f, 0);
        SetBackgroundCornerSprite("newshared", "newshared_vines", POPUP_TOP_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    }
};
