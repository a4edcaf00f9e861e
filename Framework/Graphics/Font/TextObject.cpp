/*
 * Shows a text in one font and keeps its laid-out vertices between frames. Changes to text, font
 * or layout settings just mark it dirty; drawing, and the methods that need current vertices, then
 * rebuild them in one place. Colours are written straight into the stored vertices, and a new
 * layout brings back just the two main colours over the whole text, so colours given to a part
 * must be set again. Drawing works on copies, either plain with shadow and tint mixed in, or
 * through a distance field shader that gets colours and outline as parameters.
 */
#include "Framework/Graphics/Font/TextObject.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/DrawVertices.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <utf8.h>

#include <algorithm>
#include <cmath>

namespace
{

constexpr uint32_t c_distanceFieldShader = StringHelper::HashFNV1a("sdf_font");
constexpr uint32_t c_outlineShader = StringHelper::HashFNV1a("sdf_font_outline");
constexpr uint32_t c_defaultShader = StringHelper::HashFNV1a("default");
constexpr size_t c_glyphVertices = 6;

// Must skip the same characters as generate_draw_vertices, because the result times six serves as
// an index into the vertices. It decodes without checks and needs valid UTF-8.
size_t CountVisible(std::string_view text)
{
    size_t visible = 0;
    for (const char* at = text.data(); at != text.data() + text.size();)
        visible += !IsWhiteSpace(utf8::unchecked::next(at));
    return visible;
}

} // namespace

CTextObject::CTextObject() = default;

CTextObject::CTextObject(const CVec2& position, const std::shared_ptr<CFont>& font, const std::string& text)
    : CTextObject(font, text)
{
    m_position = position;
}

CTextObject::CTextObject(const std::shared_ptr<CFont>& font, const std::string& text)
    : m_text(ErrorAndFixIfInvalidText(text))
{
    SetFont(font);
}

CTextObject::~CTextObject() = default;

// Text and layout

std::string CTextObject::ErrorAndFixIfInvalidText(std::string text)
{
    try
    {
        // Called for its exception on an invalid sequence, not for the count. The layout decodes
        // unchecked, so broken text has to be replaced before it is stored.
        utf8::distance(text.begin(), text.end());
        return text;
    }
    catch (const utf8::exception& error)
    {
        QZAssert(false, StringHelper::Format("Invalid string error %s for string %s", error.what(), text));
        return "-";
    }
}

void CTextObject::SetText(const std::string& text)
{
    if (text == m_text)
        return;
    m_text = ErrorAndFixIfInvalidText(text);
    m_textDirty = true;
}

void CTextObject::SetFont(const std::shared_ptr<CFont>& font)
{
    if (!font)
    {
        QZLog("Attempting to set font of text object to NULL, please don't do that!");
        return;
    }
    m_font = font;
    // The font's outline replaces one set before, so SetOutline has to follow SetFont to have an
    // effect.
    m_outline = font->HasOutline();
    m_outlineColour = font->GetOutlineColour();
    m_outlineWidth = font->GetOutlineThickness();
    m_textDirty = true;
}

void CTextObject::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    CRenderableTextureObject::SetHorizontalAlignment(alignment);
    // Alignment is built into the vertex positions, so changing it takes a new layout.
    m_textDirty = true;
}

void CTextObject::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    CRenderableTextureObject::SetVerticalAlignment(alignment);
    m_textDirty = true;
}

void CTextObject::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    CRenderableTextureObject::SetAlignment(horizontal, vertical);
    m_textDirty = true;
}

// The width is measured before the object's scale, and 0 or less turns wrapping off.
// `breakLongWords` matters for the legacy layout alone.
void CTextObject::SetWrapWidth(float width, bool breakLongWords)
{
    m_wrapWidth = width;
    m_breakLongWords = breakLongWords;
    m_textDirty = true;
}

void CTextObject::SetSpacing(float letterSpacing, float lineSpacing)
{
    m_spacing = {letterSpacing, lineSpacing};
    m_textDirty = true;
}

void CTextObject::SetTabWidth(int spaces)
{
    m_tabWidth = spaces;
    m_textDirty = true;
}

// Tells the widths of the last layout, without refreshing it, and -1 for an index beyond its
// lines. A line of 80 at scale 0.5 gives 40.
float CTextObject::GetLineWidth(unsigned int index) const
{
    return index < m_lineWidths.size() ? m_lineWidths[index] * m_scale.x : -1.0f;
}

bool CTextObject::NeedsLayout() const
{
    // The font is shared and can change without this object being told; its revision number shows
    // that.
    return m_font && (m_textDirty || m_fontRevision != m_font->GetRevision());
}

bool CTextObject::IsDistanceField() const
{
    return m_font && m_font->GetDefinition() && m_font->GetDefinition()->sdf;
}

// Relative to the object's position.
float CTextObject::GetBlockTop(size_t lines) const
{
    float half =
        static_cast<float>(lines) * m_font->GetLineHeight() * 0.5f + static_cast<float>(lines - 1) * m_spacing.y;
    if (LegacyFeatures::FloorTextBlockOffset)
        half = std::floor(half);
    switch (m_verticalAlignment)
    {
    case SA_CENTRE:
        return -half;
    case SA_TOP:
        return 0.0f;
    case SA_BOTTOM:
        return -2.0f * half;
    default:
        QZLog("Unhandled vertical alignment '%d'", m_verticalAlignment);
        return half;
    }
}

void CTextObject::RefreshVertices()
{
    if (!NeedsLayout())
        return;
    // Marked as done before the early return below, so an empty text or a font without a page is
    // not tried again in each frame but after the next change.
    m_textDirty = false;
    m_fontRevision = m_font->GetRevision();
    m_vertices.clear();
    m_lineWidths.clear();
    m_glyphs.clear();
    CBasePositionableObject::SetWH(0.0f, 0.0f);
    m_texture = m_font->GetPage();
    if (m_text.empty() || !m_texture)
        return;

    const STextStyle style = GetStyle();
    // Negative widths are raised to 0 before the conversion to unsigned, and 0 means no wrapping.
    const auto wrapWidth = static_cast<uint32_t>(std::max(m_wrapWidth, 0.0f));
    const std::vector<STextLine> lines = LegacyFeatures::LegacyTextLayout
                                             ? SplitTextLegacy(style, m_text, wrapWidth, m_breakLongWords)
                                             : SplitText(style, m_text, wrapWidth);
    const size_t visible = CountVisible(m_text);
    m_vertices.reserve(visible * c_glyphVertices);
    m_glyphs.reserve(visible);
    // The vertical offset belongs to the whole block, while horizontal alignment depends on the
    // width of each line and is left to the vertex step.
    const CVec2 position = {0.0f, GetBlockTop(lines.size())};
    for (const STextLine& line : lines)
    {
        generate_draw_vertices(style, position, m_horizontalAlignment, line, m_vertices, m_glyphs);
        m_lineWidths.push_back(static_cast<float>(line.width));
    }

    m_shaderId = IsDistanceField() ? c_distanceFieldShader : c_defaultShader;
    // New vertices come out white, so the stored colours are applied again.
    if (m_colour1 == m_colour2)
        SetColour(m_colour1);
    else
        SetGradientColours(m_colour1, m_colour2);

    // A text of nothing but white space has lines but no vertices and keeps the size of zero set
    // above.
    if (m_vertices.empty())
        return;
    CVec2 smallest = {m_vertices[0].x, m_vertices[0].y};
    CVec2 largest;
    for (const STexturedVertex& vertex : m_vertices)
    {
        smallest = {std::min(smallest.x, vertex.x), std::min(smallest.y, vertex.y)};
        largest = {std::max(largest.x, vertex.x), std::max(largest.y, vertex.y)};
    }
    CBasePositionableObject::SetWH(largest.x - smallest.x, largest.y - smallest.y);
    UpdateAlignmentOffset(__PRETTY_FUNCTION__);
}

// Shrinks first and wraps if that is not enough. A text 400 wide at scale 1, with maxWidth 100 and
// minScale 0.5, would need 0.25; if it has a space, it gets scale 0.5 and wraps at 100 / 0.5 = 200
// unscaled units.
void CTextObject::ScaleToFitWidth(float maxWidth, float minScale)
{
    RefreshVertices();
    while (maxWidth > 0.0f && GetScaledWidth() > maxWidth)
    {
        SetScale(m_scale * (maxWidth / GetScaledWidth()));
        if (minScale <= m_scale.x || m_text.find(' ') == std::string::npos)
            return;
        SetScale(minScale, minScale);
        SetWrapWidth(maxWidth / minScale, true);
        // Makes the test above succeed in a second round: if the wrapped text is still too wide,
        // it is shrunk as far as needed and the loop ends.
        minScale = 0.0f;
        RefreshVertices();
    }
}

// Colours

void CTextObject::SetAlpha(float alpha)
{
    m_colour1.a = m_colour2.a = CRGBA::ByteFromFloat(alpha);
    // Touches nothing but the alpha, so the colours of substrings survive.
    for (STexturedVertex& vertex : m_vertices)
        vertex.colour.a = m_colour1.a;
}

void CTextObject::SetColour(const CRGBA& colour, unsigned int firstChar)
{
    SetGradientColours(colour, colour, firstChar);
}

// `firstChar` counts visible characters: in "ab cd", 2 means the c, whose vertices start at 12.
// The index needs a current layout; from 0 on none is needed, because the next layout applies both
// colours anyway.
void CTextObject::SetGradientColours(const CRGBA& colour1, const CRGBA& colour2, unsigned int firstChar)
{
    if (firstChar > 0)
        RefreshVertices();
    m_colour1 = colour1;
    m_colour2 = colour2;
    // The shader of a distance field only wants to know how far up it is, and not even that for a single colour.
    const bool shader = IsDistanceField();
    const CRGBA upper = shader ? c_White : colour1;
    const CRGBA lower = shader ? (colour1 == colour2 ? c_White : c_Black) : colour2;
    // Even vertices lie on the upper edge of a glyph and odd ones on the lower, in the order that
    // generate_draw_vertices writes them.
    for (size_t i = firstChar * c_glyphVertices; i < m_vertices.size(); ++i)
        m_vertices[i].colour = i % 2 == 0 ? upper : lower;
}

void CTextObject::SetSubstringColour(const CRGBA& colour, const std::string& part)
{
    // An empty part would be found at the same place forever, and an invalid one cannot be counted
    // by the unchecked decoder.
    if (part.empty() || !utf8::is_valid(part.begin(), part.end()))
        return;
    RefreshVertices();
    const size_t count = CountVisible(part) * c_glyphVertices;
    for (size_t at = m_text.find(part); at != std::string::npos; at = m_text.find(part, at + part.size()))
    {
        // For "cd" in "ab cd", two visible characters stand before it, so vertices 12 to 23 are
        // coloured. The search goes on behind the match, so matches do not overlap.
        const size_t first = CountVisible(std::string_view(m_text).substr(0, at)) * c_glyphVertices;
        for (size_t i = first; i < std::min(first + count, m_vertices.size()); ++i)
            m_vertices[i].colour = colour;
    }
}

void CTextObject::SetTint(const SColourFactors& tint)
{
    m_tint = tint;
    m_tintActive = !tint.IsOne();
}

// Needs no new layout: width and colour reach the shader as parameters at drawing. Bitmap fonts
// ignore them.
void CTextObject::SetOutline(const CRGBA& colour, float width)
{
    m_outline = true;
    m_outlineColour = colour;
    m_outlineWidth = width;
}

void CTextObject::SetShadow(const CVec2& offset, const CRGBA& colour)
{
    m_shadow = true;
    m_shadowOffset = offset;
    m_shadowColour = colour;
}

void CTextObject::SetGradientMargins(float top, float bottom)
{
    m_gradientMarginTop = top;
    m_gradientMarginBottom = bottom;
}

// Drawing

void CTextObject::Draw(bool drawChildren)
{
    if (m_hidden)
        return;
    UpdateTransform(false);
    if (!m_visible)
        return;
    RefreshVertices();
    // A text without vertices still draws its children, whereas a hidden one has returned before
    // them.
    if (!m_vertices.empty())
    {
        if (IsDistanceField())
            DrawDistanceField();
        else
            DrawBitmap();
    }
    if (drawChildren)
        DrawChildren();
}

void CTextObject::DrawBitmap()
{
    if (m_shadow)
    {
        const CRGBA colour = m_tint.Apply(m_shadowColour);
        // Drawn before the text so that the text covers it. The returned copies can be missing,
        // which the loop checks.
        STexturedVertex* const shadow = DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
        for (size_t i = 0; shadow && i < m_vertices.size(); ++i)
        {
            shadow[i].x += m_shadowOffset.x;
            shadow[i].y += m_shadowOffset.y;
            shadow[i].colour = colour;
        }
    }
    STexturedVertex* const copies = DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
    // The tint goes into this frame's copies; in the stored vertices it would be multiplied in
    // again with every draw.
    for (size_t i = 0; copies && m_tintActive && i < m_vertices.size(); ++i)
        copies[i].colour = m_tint.Apply(copies[i].colour);
}

// The first pass of a text with a shadow is the shadow, in its place; the text stands off by the shadow's offset.
void CTextObject::DrawDistanceField()
{
    // Chosen at each draw, because SetOutline does not cause a layout and RefreshVertices knows
    // just the plain shader.
    m_shaderId = m_outline ? c_outlineShader : c_distanceFieldShader;
    SetShaderColours(m_shadow);
    DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
    if (!m_shadow)
        return;
    // The shadow pass left its colour in the parameters, so the real ones are set before the text
    // is drawn.
    SetShaderColours(false);
    STexturedVertex* const text = DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
    for (size_t i = 0; text && i < m_vertices.size(); ++i)
    {
        text[i].x += m_shadowOffset.x;
        text[i].y += m_shadowOffset.y;
    }
}

void CTextObject::SetShaderColours(bool asShadow)
{
    const auto setColour = [&](std::string_view name, const CRGBA& colour)
    {
        // For the shadow pass, one colour replaces text and outline colours alike, which gives a
        // single-coloured silhouette.
        const SColourFactors channels = SColourFactors(asShadow ? m_shadowColour : colour) * m_tint;
        RenderSystem::SetShaderParameter(m_shaderId, name, &channels, sizeof(channels));
    };
    if (m_outline)
    {
        // The page is there, because drawing gets this far only with vertices, and those are not
        // built without one. A width of 2 at a sprite scale of 0.5 is passed as 4.
        const float width = m_outlineWidth / CTextureManager::GetSpriteScale(m_texture->quality);
        RenderSystem::SetShaderParameter(m_shaderId, "OutlineWidth", &width, sizeof(width));
        CRGBA outline = m_outlineColour;
        // The product is formed as int and does not overflow a byte: an outline alpha of 200 with
        // a text alpha of 128 gives 25600 / 255 = 100.
        outline.a = static_cast<uint8_t>(outline.a * m_colour1.a / 255); // it fades with the text
        setColour("OutlineColour", outline);
    }
    setColour("ColourTop", m_colour2);
    setColour("ColourBottom", m_colour1);
    RenderSystem::SetShaderParameter(m_shaderId, "GradMarginTop", &m_gradientMarginTop, sizeof(float));
    RenderSystem::SetShaderParameter(m_shaderId, "GradMarginBottom", &m_gradientMarginBottom, sizeof(float));
}
