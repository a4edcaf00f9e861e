#pragma once

#include "Framework/Graphics/Font/TextLayout.h"
#include "Framework/Graphics/Objects/RenderableTextureObject.h"

#include <memory>
#include <string>
#include <vector>

class CFont;

// A text in a font, in one or more lines around its position. Two triangles for each visible character; they are laid
// out anew only after a change, with the next Draw or RefreshVertices, which also gives the object its size. Without a
// font it draws nothing.
//
// A bitmap font's colours lie in the vertices. A distance-field font is drawn by a shader that takes them as
// parameters: every such text is a draw call of its own.
class CTextObject : public CRenderableTextureObject
{
public:
    CTextObject();
    CTextObject(const CVec2& position, const std::shared_ptr<CFont>& font, const std::string& text);
    CTextObject(const std::shared_ptr<CFont>& font, const std::string& text);
    ~CTextObject() override;

    void Draw(bool drawChildren) override;
    void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetVerticalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical) override;

    virtual void SetAlpha(float alpha);
    // From the given visible character on.
    virtual void SetColour(const CRGBA& colour, unsigned int firstChar = 0);
    // Multiplies every colour while drawing.
    virtual void SetTint(const SColourFactors& tint);
    // Every occurrence, until the next layout.
    virtual void SetSubstringColour(const CRGBA& colour, const std::string& part);
    // The first colour on top.
    virtual void SetGradientColours(const CRGBA& colour1, const CRGBA& colour2, unsigned int firstChar = 0);
    // Invalid UTF-8 is reported and shown as "-".
    virtual void SetText(const std::string& text);
    virtual void RefreshVertices();
    virtual unsigned int GetLineCount() const { return static_cast<unsigned int>(m_lineWidths.size()); }
    // -1 past the last line.
    virtual float GetLineWidth(unsigned int index) const;

    void SetFont(const std::shared_ptr<CFont>& font);
    const std::shared_ptr<CFont>& GetFont() const { return m_font; }
    const std::string& GetText() const { return m_text; }
    const CRGBA& GetColour1() const { return m_colour1; }
    const CRGBA& GetColour2() const { return m_colour2; }
    static std::string ErrorAndFixIfInvalidText(std::string text);

    // Lines longer than the width are wrapped; 0 never wraps.
    void SetWrapWidth(float width, bool breakLongWords = true);
    // Added to every advance and to every line.
    void SetSpacing(float letterSpacing, float lineSpacing);
    void SetTabWidth(int spaces);
    // Shrinks the text to fit; below the smallest scale it is wrapped instead.
    void ScaleToFitWidth(float maxWidth, float minScale);

    void SetOutline(bool outline) { m_outline = outline; }
    void SetOutline(const CRGBA& colour, float width);
    void SetOutlineColour(const CRGBA& colour) { m_outlineColour = colour; }
    void SetShadow(bool shadow) { m_shadow = shadow; }
    void SetShadow(const CVec2& offset, const CRGBA& colour);
    // How far the gradient's colours reach in from the top and the bottom, for distance-field fonts.
    void SetGradientMargins(float top, float bottom);
    // Hides the children too, whatever the visible flag says.
    void SetHidden(bool hidden) { m_hidden = hidden; }
    bool IsHidden() const { return m_hidden; }

protected:
    // True after a change of the text, its layout or its font.
    bool NeedsLayout() const;
    bool IsDistanceField() const;

    std::string m_text;
    std::shared_ptr<CFont> m_font;
    CRGBA m_colour1 = c_White;
    CRGBA m_colour2 = c_White;
    float m_gradientMarginTop = 0.0f;
    float m_gradientMarginBottom = 0.0f;
    bool m_outline = false;
    float m_outlineWidth = 0.1f;
    CRGBA m_outlineColour = c_White;
    bool m_shadow = false;
    CVec2 m_shadowOffset = {1.0f, 1.0f};
    CRGBA m_shadowColour = {0, 0, 0, 128};
    SColourFactors m_tint;
    CVec2 m_spacing; // between letters, between lines
    int m_tabWidth = 8;
    float m_wrapWidth = 0.0f;
    bool m_textDirty = true;     // to be laid out again
    uint32_t m_fontRevision = 0; // of the last layout
    bool m_hidden = false;
    bool m_tintActive = false;
    bool m_breakLongWords = true;
    bool m_substituteMissing = true;
    std::vector<float> m_lineWidths;
    std::vector<SCharRenderInfo> m_glyphs;

private:
    STextStyle GetStyle() const { return {*m_font, m_spacing, m_tabWidth, m_substituteMissing}; }
    float GetBlockTop(size_t lines) const;
    void SetShaderColours(bool asShadow);
    void DrawDistanceField();
    void DrawBitmap();
};
