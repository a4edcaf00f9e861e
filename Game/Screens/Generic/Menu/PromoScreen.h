#pragma once

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

// The picture with which the online service advertises another game. A click on it opens that game's page.
class CPromoScreen : public CPopupScreenBase
{
public:
    static constexpr const char* c_pictureTag = "landscape";

    explicit CPromoScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "PromoScreen") {}

    void Init(const IScreenData* data) override;
    void Activate() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    bool CreatePicture();

    std::string m_textureName;
    std::string m_storeUrl;
    SSpriteInfo m_picture;
};
