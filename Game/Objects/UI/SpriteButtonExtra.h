#pragma once

#include "Framework/Graphics/Widgets/SpriteButton.h"

#include <memory>
#include <string>

class CFont;
class CTextObject;
struct CGameSystemPointers;

// A sprite button with a second sprite behind it and a value on it. Disabled it isn't drawn.
class CSpriteButtonExtra : public CSpriteButton
{
public:
    CSpriteButtonExtra(CGameSystemPointers* systems, CInput* input, const std::string& name, float x, float y,
                       SSpriteInfo* cell);
    ~CSpriteButtonExtra() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_valueText = nullptr; }

    void SetExtraSprite(SSpriteInfo* cell, float offsetX, float offsetY, float scaleX, float scaleY);
    using CSpriteButton::SetScale;
    void SetScale(bool alsoExtra, float x, float y);
    void CreateValueText(const std::shared_ptr<CFont>& font, const std::string& text, CVec2 position,
                         const CRGBA& colour, SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical);
    void SetValueText(const std::string& text);
    CSprite* GetExtraSprite() const { return m_extraSprite.get(); }
    CTextObject* GetValueText() const { return m_valueText; }

    bool anchorRight = false;     // in the top right corner instead of the left one
    bool anchorToContent = false; // at the edge of what is seen instead of the layout's

protected:
    CGameSystemPointers* m_systems;
    CTextObject* m_valueText = nullptr; // a child

private:
    std::unique_ptr<CSprite> m_extraSprite;
    CVec2 m_extraOffset;
};

// Shows one of the player's currencies in a top corner of the screen.
class CPlayerCurrencyButton : public CSpriteButtonExtra
{
public:
    using CSpriteButtonExtra::CSpriteButtonExtra;
    void Reposition();

    CBasePositionableObject* decorations = nullptr; // a child, which holds the plus sign
};
