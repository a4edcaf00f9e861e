#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <memory>
#include <string>

class CFont;
class CPlayerCurrencyButton;
class CSprite;
class CSpriteButton;
class CTextObject;
class IButtonDelegate;
struct CGameSystemPointers;
struct SSpriteInfo;

// The base of every screen of the game: reaches the game's systems, has the menus' font, and makes the furniture that
// all screens share. What these operations create belongs to the caller.
class CPlimbsBaseScreen : public CBaseScreen
{
public:
    CPlimbsBaseScreen(const std::string& name, CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;

    const std::shared_ptr<CFont>& GetFont() const { return m_mainFont; }

    // The input step of all buttons and decks in a tree, the inner ones first.
    static void PassInputToButtons(CBasePositionableObject* root, const SGameTime& time);

    // In the top left corner of their parent. "back" shows an arrow instead of a cross.
    CSpriteButton* CreateBackButton(IButtonDelegate* delegate, const std::string& name, bool back);
    // Into the corner of what the window shows, which may be wider than the layout.
    static void PlaceBackButton(CSpriteButton& button);
    CSpriteButton* CreateHelpButton(IButtonDelegate* delegate, const std::string& name);

    // What the player owns, for a top corner of a parent that lies at (0, 0). "canAdd" shows a plus sign.
    CPlayerCurrencyButton* CreateTokensButton(IButtonDelegate* delegate, bool canAdd, bool rightAligned);
    CPlayerCurrencyButton* CreateZoderiVerurButton(IButtonDelegate* delegate, bool canAdd, const std::string& name,
                                                   bool atSeenEdge);
    // "$12,500"
    std::string FormatZoderiVerur(uint64_t amount) const;

    // The shop for monkey money, and that for tokens; while there is none, a notice. The delegate hears its OK.
    void ShowShopPopup(CBaseScreen* parent, IButtonDelegate* delegate, bool resumeGameOnClose);
    void ShowBuyPopup(CBaseScreen* parent);

    // The new tracks of "tracklist.json" or "coop_tracklist.json" that the player can see and has never played. The
    // suffix is that of their records in the profile.
    int CountTracksInListFile(const std::string& fileName, const std::string& suffix) const;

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
    // The player still sees, or already sees, the picture between two screens.
    bool IsTransitionShown() const;
    CSpriteButton* CreateNavigationSprite(IButtonDelegate* delegate, const std::string& name, const std::string& cell);
    // The sound of a press on what is no button. A key that does the same makes none.
    void PlayTap() const;
    // For a screen that leads to a game: the sheets are decoded while the player chooses. Its closing doesn't wait.
    void LoadGameAhead();

    CGameSystemPointers* const m_gameSystems;
    std::shared_ptr<CFont> m_mainFont;

private:
    CPlayerCurrencyButton* CreateCurrencyButton(IButtonDelegate* delegate, const std::string& name, SSpriteInfo* icon,
                                                bool rightAligned, bool atSeenEdge);
    void FinishCurrencyButton(CPlayerCurrencyButton& button, const std::string& value, const CRGBA& colour,
                              bool canAdd);

    std::unique_ptr<CAssetBag> m_gameAhead;
};
