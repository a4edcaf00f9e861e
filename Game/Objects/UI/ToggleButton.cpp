/*
 * Shows a state through an indicator's visibility and a caption's text. SetToggled writes both,
 * and IsToggled reads the state back from the indicator. Nothing here flips it on a click: the
 * delegate is told, and the state changes when SetToggled is called.
 */
#include "Game/Objects/UI/ToggleButton.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"

CToggleButton::CToggleButton(CInput* input, IButtonDelegate* delegate, const std::string& name, SSpriteInfo* button,
                             SSpriteInfo* icon, SSpriteInfo* indicator, bool inverted, CVec2 iconPosition,
                             CVec2 indicatorPosition)
    : CSpriteButton(input, name, button, true, 0.0f, 0.0f),
      m_indicator(new CSprite(indicator, false, indicatorPosition.x, indicatorPosition.y)), m_inverted(inverted)
{
    AddDelegate({1, BE_CLICK, delegate});
    if (icon)
    {
        m_icon = new CSprite(icon, false, iconPosition.x, iconPosition.y);
        AddChild(m_icon);
    }
    // Added after the icon, so it comes later among the children and can cover it.
    AddChild(m_indicator);
}

CToggleButton::~CToggleButton()
{
    // After OnDeleteChildren these are null, and deleting null does nothing.
    delete m_icon;
    delete m_indicator;
    delete m_caption;
}

void CToggleButton::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    CSpriteButton::SetHorizontalAlignment(alignment);
    // Icon and caption keep their own alignment.
    if (m_indicator)
        m_indicator->SetHorizontalAlignment(alignment);
}

void CToggleButton::OnDeleteChildren()
{
    m_icon = m_indicator = nullptr;
    m_caption = nullptr;
}

void CToggleButton::SetCaption(const std::shared_ptr<CFont>& font, const std::string& onText,
                               const std::string& offText, const CRGBA& colour)
{
    m_onText = onText;
    m_offText = offText;
    // Starts with the current state's word, so SetCaption may come before or after SetToggled.
    m_caption = new CTextObject({-7.0f, 0.0f}, font, m_toggled ? onText : offText);
    m_caption->SetColour(colour);
    AddChild(m_caption);
}

void CToggleButton::SetToggled(bool toggled)
{
    m_toggled = toggled;
    // A plain button shows the indicator when on (true != false), an inverted one when off (false
    // != true).
    if (m_indicator)
        m_indicator->SetVisible(toggled != m_inverted);
    if (m_caption)
        m_caption->SetText(toggled ? m_onText : m_offText);
}

bool CToggleButton::IsToggled() const
{
    // The same comparison backwards: inverted and visible gives true != true, so off. Once the
    // children are deleted it reads as off.
    return m_indicator && m_indicator->IsVisible() != m_inverted;
}
