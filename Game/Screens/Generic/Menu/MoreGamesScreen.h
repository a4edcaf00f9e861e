#pragma once

#include "Game/Objects/UI/Town/MoreGamesData.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

// One item of the notice board, to be read: heading, picture and text.
class CMoreGamesScreen : public CPopupScreenBase
{
public:
    explicit CMoreGamesScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "MoreGames") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    SSpriteInfo* FindCell(const std::string& cell) const; // null for what the item's sheet lacks
    bool CreateMainPicture();
    CSpriteButton* CreatePictureButton(const std::string& name, const CMoreGamesData::SPicture& picture);

    CMoreGamesData m_news{"", "", "", ""};
};
