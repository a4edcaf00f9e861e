#pragma once

#include "Framework/Graphics/Widgets/SpriteButton.h"

#include <memory>
#include <string>

class CFont;
class CTextObject;

// How a screen wants its menu buttons. Each button keeps a copy.
struct SMainButtonDef
{
    std::shared_ptr<CFont> font;
    CRGBA labelColour = {72, 185, 255, 255};
    float labelX = 0.0f;
    float labelY = 0.0f;
    float iconX = 0.0f;
    float iconY = 0.0f;
    std::string buttonSheet = "shared_sheet"; // for the screen that makes the buttons
    std::string iconSheet = "shared_sheet";
    float labelWrapWidth = 0.0f;
    SPRITE_ALIGNMENT labelAlignH = SA_CENTRE;
    SPRITE_ALIGNMENT labelAlignV = SA_CENTRE;
};

// The large button of the menus: a picture with an icon, a label, and covers for what is locked or new.
class CMainButton : public CSpriteButton
{
public:
    enum eOverlay
    {
        OVERLAY_LOCK = 1, // dims the button while it shows
        OVERLAY_BADGE = 2
    };

    // Without an icon cell or a label the button has none.
    CMainButton(CInput* input, IButtonDelegate* delegate, const std::string& name, const std::string& label,
                SSpriteInfo* button, SSpriteInfo* icon, const SMainButtonDef& definition);

    void OnDeleteChildren() override;
    // With its texts: a name below the button takes clicks too.
    void UpdateInputMatrix() override;
    void OnClicked() override;

    void CreateOverlay(eOverlay kind, SSpriteInfo* cell, float x, float y);
    void ShowOverlay(eOverlay kind, bool visible);
    // The look and the sound: a dimmed button can be pressed, to say why it is.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return m_enabled; }

    CSprite* AddSprite(SSpriteInfo* cell, float x, float y);
    CTextObject* AddLabel(const std::shared_ptr<CFont>& font, const std::string& text, float x, float y,
                          const CRGBA& colour);
    void SetLabelText(const std::string& text);
    CSprite* GetIcon() const { return m_icon; }
    CTextObject* GetLabel() const { return m_label; }

private:
    void SetDimmed(bool dimmed);

    CSprite* m_icon = nullptr; // these are children
    CSprite* m_lockOverlay = nullptr;
    CSprite* m_badgeOverlay = nullptr;
    CTextObject* m_label = nullptr;
    SMainButtonDef m_definition;
    bool m_enabled = true;
};
