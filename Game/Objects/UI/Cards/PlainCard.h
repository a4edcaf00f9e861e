#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/UI/Cards/Card.h"

#include <array>
#include <memory>
#include <string>

class CCompoundSprite;
class CFont;
class CSprite;
class CSpriteButton;
class CTextObject;
struct SSpriteInfo;

// A card with one face, which is its children in their order. Its buttons report their clicks to the screen.
class CPlainCard : public CCard, public IButtonDelegate
{
public:
    static constexpr size_t c_lights = 4; // on a bar
    using Lights = std::array<CSprite*, c_lights>;

    void Draw(bool drawChildren) override;
    // A press on one of its wide buttons starts no swipe.
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    // The content gives it its measures.
    CPlainCard(CBasePositionableObject* content, CGameSystemPointers* systems, IButtonDelegate* delegate);

    // A card that a screen has borrowed from its deck lies lower.
    void SinkWhileBorrowed();

    // Each of these makes a child.
    CTextObject* AddText(const std::shared_ptr<CFont>& font, SPRITE_ALIGNMENT vertical, float margins, float y);
    CSprite* AddPadlock(float y); // hidden
    CCompoundSprite* AddUpgradeBar(float y);
    // Hidden. The first begins `inset` from the bar's left end.
    Lights AddLights(const CCompoundSprite& bar, float inset, float gap);
    float GetLightWidth() const;
    CSpriteButton* AddCornerButton(const char* name, SSpriteInfo* cell); // upper right; nobody hears it yet
    CSpriteButton* AddWideButton(const char* name, float aboveEdge);
    // On a wide button, with the icon of monkey money.
    CTextObject* AddPrice(CSpriteButton& button, const std::shared_ptr<CFont>& font);

    std::string FormatPrice(int32_t price) const;
    // Bright with a green price, or dimmed with a grey one.
    void ShowPriceWithinReach(CSpriteButton& button, CTextObject& price, bool withinReach) const;

    IButtonDelegate* const m_delegate;

private:
    std::shared_ptr<CFont> m_priceFont;
};
