#pragma once

#include "Framework/Graphics/Widgets/SpriteButton.h"

#include <memory>
#include <string>

class CFont;
class CTextObject;

// A button with two states, told apart by a sprite that shows in one of them and by its caption.
class CToggleButton : public CSpriteButton
{
public:
    // An inverted one shows its indicator while it is off.
    CToggleButton(CInput* input, IButtonDelegate* delegate, const std::string& name, SSpriteInfo* button,
                  SSpriteInfo* icon, SSpriteInfo* indicator, bool inverted, CVec2 iconPosition,
                  CVec2 indicatorPosition);
    ~CToggleButton() override;

    void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment) override;
    void OnDeleteChildren() override;

    void SetCaption(const std::shared_ptr<CFont>& font, const std::string& onText, const std::string& offText,
                    const CRGBA& colour);
    void SetToggled(bool toggled);
    bool IsToggled() const;

private:
    CSprite* m_icon = nullptr; // these are children
    CSprite* m_indicator;
    CTextObject* m_caption = nullptr;
    bool m_inverted;
    bool m_toggled = false;
    std::string m_onText;
    std::string m_offText;
};
