#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/UI/Cards/Card.h"

#include <memory>
#include <string>

class CCompoundSprite;
class CFont;
class COneShotLayout;
class CSprite;
class CSpriteButton;
class CTextObject;
class CToggleButton;
struct SSpriteInfo;

// A card with two faces: title, icon and "InfoButton" in front; a description and "BackButton" behind. On both lie a
// bar, when it is given a fill, and, when it is given a delegate, a bottom row: "CardButton", "Toggle" or a status
// text. Only the buttons of the deck's current card can be pressed.
class CCardUpgrades : public CCard, public IButtonDelegate
{
public:
    // Icon and background become its own. The background gives it its measures.
    CCardUpgrades(CBasePositionableObject* icon, const std::shared_ptr<CFont>& font,
                  CBasePositionableObject* background, CGameSystemPointers* systems, IButtonDelegate* delegate,
                  const std::string& title, const std::string& buttonLabel, SSpriteInfo* barFill,
                  const std::shared_ptr<CFont>& barFont, float iconOffsetX, float iconOffsetY);
    ~CCardUpgrades() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void SetInputLocked(bool locked) override;
    void OnTransitionEnded(int transition) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void SetTitle(const std::string& text, bool alsoBack);
    // (0, 0) is its usual place.
    void SetBackDescription(const std::string& text, float x, float y);
    // In place of the buttons, for good.
    void SetStatusText(const std::string& text);
    // After a change of the two switches below.
    void UpdateBottomRow();
    // The toggle's state.
    void SetSelected(bool on);
    void SetCardButtonLabel(const std::string& text);
    CSprite* AddCardButtonIcon(SSpriteInfo* cell, float x, float y);

    bool IsShowingBack() const { return m_showingBack; }

    bool useToggle = false;             // the row shows the toggle instead of the card button
    bool cardButtonUnavailable = false; // the card button is hidden and disabled

protected:
    // Nothing on a card without a bar, or without a text on it.
    void SetBarFill(float fraction);
    void SetBarText(const std::string& text, const CRGBA& colour);
    CVec2 GetIconPlace() const { return m_icon ? m_icon->GetXY() : CVec2(); }
    // Behind the icon.
    COneShotLayout* AddUnlockFlare();
    // "$20" on the card button.
    void SetPriceLabel(const std::string& sign, int price, const CRGBA& colour);

    // All of these hang below the card. The layers lie under everything else of their face, for derived cards to fill.
    CBasePositionableObject* const m_frontFace;
    CBasePositionableObject* const m_backFace;
    CBasePositionableObject* const m_commonFace;
    CBasePositionableObject* const m_frontLayer;
    CBasePositionableObject* const m_backLayer;
    CBasePositionableObject* const m_commonLayer;
    CBasePositionableObject* const m_icon; // may be null
    CTextObject* m_titleText = nullptr;
    CTextObject* m_backTitleText = nullptr;
    CTextObject* m_backDescriptionText = nullptr;
    CSpriteButton* m_infoButton = nullptr;
    CSpriteButton* m_backButton = nullptr;
    CSpriteButton* m_cardButton = nullptr; // these four only with a delegate
    CToggleButton* m_toggleButton = nullptr;
    CTextObject* m_cardButtonLabel = nullptr;
    CTextObject* m_statusText = nullptr;
    CCompoundSprite* m_xpBar = nullptr; // these three only with a fill
    CSprite* m_xpFill = nullptr;
    CTextObject* m_xpText = nullptr;
    bool m_statusMode = false;

private:
    void QuickenTransitions();
    CTextObject* AddInk(CBasePositionableObject& face, const std::shared_ptr<CFont>& font, const std::string& text,
                        float y, float margins);
    CSpriteButton* AddCornerButton(CBasePositionableObject& face, const char* name, SSpriteInfo* cell,
                                   IButtonDelegate* delegate);
    void CreateBar(SSpriteInfo* fill, const std::shared_ptr<CFont>& font);
    void CreateBottomRow(IButtonDelegate* delegate, const std::string& label);

    bool m_showingBack = false;
};
