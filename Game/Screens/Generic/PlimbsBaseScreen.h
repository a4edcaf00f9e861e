#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <memory>
#include <string>

class CFont;
class CSprite;
class CSpriteButton;
class CTextObject;
class IButtonDelegate;
struct CGameSystemPointers;

// The base of every screen of the game: reaches the game's systems, has the menus' font, and makes the furniture that
// all screens share. What these operations create belongs to the caller.
class CPlimbsBaseScreen : public CBaseScreen
{
public:
    CPlimbsBaseScreen(const std::string& name, CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;

    const std::shared_ptr<CFont>& GetFont() const { return m_mainFont; }

    // The input step of all buttons in a tree, the inner ones first.
    static void PassInputToButtons(CBasePositionableObject* root, const SGameTime& time);

    // In the top left corner of their parent. "back" shows an arrow instead of a cross.
    CSpriteButton* CreateBackButton(IButtonDelegate* delegate, const std::string& name, bool back);
    CSpriteButton* CreateHelpButton(IButtonDelegate* delegate, const std::string& name);

    void SetupSpriteObject(CSprite** out, CBasePositionableObject* parent, const std::string& sheet,
                           const std::string& sprite, SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical, float x,
                           float y);
    static void SetupFontObject(CTextObject** out, CBasePositionableObject* parent, const std::shared_ptr<CFont>& font,
                                CVec2 position, SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical,
                                const std::string& text, const CRGBA& colour);
    static void UpdateTextObject(CTextObject* object, const std::string& text);

protected:
    // How much is seen, in logical units; the layout lies in the middle of it.
    static CVec2 GetSeenSize();
    CSpriteButton* CreateNavigationSprite(IButtonDelegate* delegate, const std::string& name, const std::string& cell);

    CGameSystemPointers* const m_gameSystems;
    std::shared_ptr<CFont> m_mainFont;
};
