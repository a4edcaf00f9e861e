/*
 * Draws a button with a loose sprite behind it, and places the currency buttons in the screen's
 * top corners. The extra sprite is owned here and isn't a child, so it has to be moved, drawn and
 * processed by hand, while the value's text is a child and goes with the tree.
 */
#include "Game/Objects/UI/SpriteButtonExtra.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <cmath>

CSpriteButtonExtra::CSpriteButtonExtra(CGameSystemPointers* systems, CInput* input, const std::string& name, float x,
                                       float y, SSpriteInfo* cell)
    : CSpriteButton(input, name, cell, false, x, y), m_systems(systems)
{
}

CSpriteButtonExtra::~CSpriteButtonExtra()
{
    // Called from here, a virtual call still reaches this class's OnDeleteChildren; in the base's
    // destructor it no longer would.
    DeleteChildren();
}

void CSpriteButtonExtra::SetExtraSprite(SSpriteInfo* cell, float offsetX, float offsetY, float scaleX, float scaleY)
{
    m_extraOffset = {offsetX, offsetY};
    m_extraSprite = std::make_unique<CSprite>(cell, false, GetX() + offsetX, GetY() + offsetY);
    m_extraSprite->SetScale(scaleX, scaleY);
}

void CSpriteButtonExtra::SetScale(bool alsoExtra, float x, float y)
{
    // The version with two arguments comes from the base and scales the button itself.
    SetScale(x, y);
    if (alsoExtra && m_extraSprite)
        m_extraSprite->SetScale(x, y);
}

void CSpriteButtonExtra::CreateValueText(const std::shared_ptr<CFont>& font, const std::string& text, CVec2 position,
                                         const CRGBA& colour, SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    m_valueText = new CTextObject(position, font, text);
    m_valueText->SetAlignment(horizontal, vertical);
    m_valueText->SetColour(colour);
    AddChild(m_valueText);
}

void CSpriteButtonExtra::SetValueText(const std::string& text)
{
    // Without an earlier CreateValueText this does nothing.
    if (m_valueText)
        m_valueText->SetText(text);
}

void CSpriteButtonExtra::Draw(bool drawChildren)
{
    // A disabled button hides its extra sprite and its children too.
    if (IsInputDisabled())
        return;
    if (m_extraSprite)
    {
        // Set anew in every draw, since the sprite doesn't follow the button by itself. It is
        // drawn first and so lies behind.
        m_extraSprite->SetXY(GetXY() + m_extraOffset);
        m_extraSprite->Draw(true);
    }
    CSpriteButton::Draw(drawChildren);
}

void CSpriteButtonExtra::Process(const SGameTime& time)
{
    if (m_extraSprite)
        m_extraSprite->Process(time);
}

void CPlayerCurrencyButton::Reposition()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float width = static_cast<float>(screen.width);
    // How far the seen area reaches past the layout on each side: 1200 logical on 1000 wide gives
    // 100. A button with a half width of 60 then stands at 100 + 1000 - 5 - 60 = 1035 on the
    // right, or at 60 - 100 + 5 = -35 on the left.
    const float beyond = anchorToContent ? static_cast<float>((screen.logicalWidth - screen.width) / 2) : 0.0f;
    const float x = anchorRight ? beyond + width - 5.0f - GetHalfWidth() : GetHalfWidth() - beyond + 5.0f;
    const float y = anchorRight ? 23.0f : GetHalfHeight() + 5.0f;
    // Rounded to whole units, halves upwards: 34.5 becomes 35.
    SetXY(std::floor(x + 0.5f), std::floor(y + 0.5f));
}
