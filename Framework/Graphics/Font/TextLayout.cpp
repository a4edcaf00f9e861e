/*
 * Breaks a text into lines and turns lines into textured quads. Both steps move the same kind of
 * pen, so measured widths and drawn positions agree on kerning, tabs and spacing. A splitter walks
 * the characters, decides where a line ends and hands the range to a list that stacks the lines
 * downwards; the vertex step then walks a finished line with a fresh pen. The lines are views into
 * the caller's text, which must outlive them unchanged.
 */
#include "Framework/Graphics/Font/TextLayout.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Utilities/Logger.h"

#include <utf8.h>

namespace
{

constexpr uint32_t c_tab = '\t';
constexpr uint32_t c_lineFeed = '\n';
constexpr uint32_t c_space = ' ';

// Moves along a line and knows the character before, for the kerning.
class CTextPen
{
public:
    explicit CTextPen(const STextStyle& style) : m_style(style), m_scale(style.font.GetGlyphScale()) {}

    // Forgets the character before, so that the first one on a line is not kerned against the end
    // of the previous line.
    void StartLine() { m_previous = 0; }
    uint32_t GetPrevious() const { return m_previous; }

    struct SStep
    {
        const SCharacter& glyph;
        float kerning; // before the glyph
        float advance; // with the kerning
    };
    // Measures without moving the pen. The splitters need the width of a character before they
    // know which line it goes to; Step then takes it for good.
    SStep Look(uint32_t code) const
    {
        const bool isTab = code == c_tab;
        const SCharacter& glyph = m_style.font.GetCharacter(isTab ? c_space : code, m_style.substituteMissing);
        const float kerning = glyph.GetKerning(m_previous) * m_scale;
        const float times = isTab ? static_cast<float>(m_style.tabWidth) : 1.0f;
        // Letter spacing is added once, even for a tab. With a space of 5, a tab width of 4, a
        // letter spacing of 1, scale 1 and no kerning, a tab advances by 4 * 5 + 1 = 21.
        return {glyph, kerning, kerning + times * glyph.xadvance * m_scale + m_style.spacing.x};
    }
    SStep Step(uint32_t code)
    {
        const SStep step = Look(code);
        // A tab is drawn from the glyph of the space, so the next character is kerned as if after
        // a space.
        m_previous = code == c_tab ? c_space : code;
        return step;
    }

private:
    const STextStyle& m_style;
    float m_scale;
    uint32_t m_previous = 0;
};

class CLineList
{
public:
    explicit CLineList(const STextStyle& style) : m_lineHeight(style.font.GetLineHeight() + style.spacing.y) {}

    void Add(const char* begin, const char* end, float width)
    {
        // The line number gives the height: with a line height of 20 and a spacing of 4, the third
        // line starts at 48. The width below loses its fraction, so 57.8 becomes 57.
        const float y = static_cast<float>(m_lines.size()) * m_lineHeight;
        m_lines.push_back({0.0f, y, static_cast<int>(width), {begin, static_cast<size_t>(end - begin)}});
    }
    std::vector<STextLine> Take() { return std::move(m_lines); }

private:
    float m_lineHeight;
    std::vector<STextLine> m_lines;
};

// Narrower than IsWhiteSpace. These three codes are single bytes that do not occur inside a longer
// UTF-8 sequence, so SplitText may test bytes with it, even backwards.
bool IsBreakSpace(uint32_t code)
{
    return code == c_space || code == c_tab || code == c_lineFeed;
}

float MeasureText(const STextStyle& style, const char* begin, const char* end)
{
    CTextPen pen(style);
    float width = 0.0f;
    while (begin != end)
        width += pen.Step(utf8::unchecked::next(begin)).advance;
    return width;
}

} // namespace

// The line so far is `committed` plus `current`, split at the last run of spaces. With characters
// 10 wide and a wrap width of 45, "aa bb" reaches 20 + 20 before the last b, which would make 50:
// "aa" becomes a line of 20, and `current` drops from 20 to the 10 of the first b.
std::vector<STextLine> SplitTextLegacy(const STextStyle& style, std::string_view text, uint32_t wrapWidth,
                                       bool breakLongWords)
{
    CLineList lines(style);
    CTextPen pen(style);
    const char* at = text.data();
    const char* const end = at + text.size();
    const char* lineStart = at;
    const char* spaces = at; // the last run of them on the line ...
    const char* behindSpaces = at;
    float spacesWidth = 0.0f;
    float committed = 0.0f; // the width before that run ...
    float current = 0.0f;   // ... and from there on
    // Leaves `current` to the caller, since a break at spaces carries the word begun behind them
    // over to the new line.
    const auto startLine = [&](const char* start)
    {
        lineStart = start;
        committed = 0.0f;
    };

    while (at != end)
    {
        const char* const here = at;
        const uint32_t code = utf8::unchecked::next(at);
        if (code == c_space)
        {
            committed += current;
            spaces = here;
            current = pen.Step(code).advance;
            // Takes a whole run of spaces at once. Spaces are not tested against the wrap width,
            // so they may stick out until a following character forces the break.
            for (; at != end && *at == ' '; ++at)
                current += pen.Step(code).advance;
            behindSpaces = at;
            spacesWidth = current;
            continue;
        }
        if (code == c_lineFeed)
        {
            lines.Add(lineStart, here, committed + current);
            startLine(at);
            current = 0.0f;
            pen.StartLine();
            continue;
        }
        if (wrapWidth != 0 && committed + current + pen.Look(code).advance > static_cast<float>(wrapWidth))
        {
            // Zero means that nothing wide stands before the last spaces; breaking there would
            // give an empty line.
            if (committed != 0.0f)
            {
                lines.Add(lineStart, spaces, committed);
                startLine(behindSpaces);
                current -= spacesWidth;
            }
            else if (breakLongWords && here != lineStart)
            {
                lines.Add(lineStart, here, current);
                startLine(here);
                current = 0.0f;
            }
            if (here == lineStart)
                pen.StartLine();
        }
        current += pen.Step(code).advance;
    }
    // Added without a condition, so an empty text gives one empty line and "a\n" gives two.
    // SplitText gives none and one.
    lines.Add(lineStart, end, committed + current);
    return lines.Take();
}

std::vector<STextLine> SplitText(const STextStyle& style, std::string_view text, uint32_t wrapWidth)
{
    CLineList lines(style);
    CTextPen pen(style);
    const char* at = text.data();
    const char* const end = at + text.size();
    const char* lineStart = at;
    const char* wordStart = at;
    float width = 0.0f;     // of the line
    float wordWidth = 0.0f; // of what follows the last place to break it
    const auto addTrimmed = [&](const char* lineEnd)
    {
        while (lineEnd != lineStart && IsBreakSpace(static_cast<unsigned char>(lineEnd[-1])))
            --lineEnd;
        // The running width may include the trimmed spaces and a word that moves to the next line,
        // so the rest is measured anew.
        lines.Add(lineStart, lineEnd, MeasureText(style, lineStart, lineEnd));
    };

    while (at != end)
    {
        const char* const here = at;
        const uint32_t code = utf8::unchecked::next(at);
        if (code == c_lineFeed)
        {
            lines.Add(lineStart, here, width);
            lineStart = wordStart = at;
            width = wordWidth = 0.0f;
            pen.StartLine();
            continue;
        }
        // A line can be broken before and behind white space and behind a hyphen; `wordWidth`
        // starts again at such a place.
        if (IsWhiteSpace(code) || IsWhiteSpace(pen.GetPrevious()) || pen.GetPrevious() == '-')
        {
            wordStart = here;
            wordWidth = 0.0f;
        }
        // A line takes at least one character. Without the test for its start, a character wider
        // than the wrap width would be put back again and again, and the loop would not end.
        if (wrapWidth != 0 && here != lineStart && width + pen.Look(code).advance > static_cast<float>(wrapWidth))
        {
            // No place to break since the start of the line: the word is cut before this
            // character.
            const bool wholeLine = wordStart == lineStart;
            addTrimmed(wholeLine ? here : wordStart);
            lineStart = wholeLine ? here : wordStart;
            width = wholeLine ? 0.0f : wordWidth;
            // The break lies right before the character just decoded, so it is put back and read
            // again as the start of the next line. Otherwise part of the word is already measured
            // in `wordWidth` and the pen goes on.
            if (lineStart == here)
            {
                // Spaces at the break belong to neither line.
                at = here;
                while (at != end && IsBreakSpace(static_cast<unsigned char>(*at)))
                    ++at;
                pen.StartLine();
                lineStart = wordStart = at;
                width = wordWidth = 0.0f;
                continue;
            }
        }
        const float advance = pen.Step(code).advance;
        width += advance;
        wordWidth += advance;
    }
    if (lineStart != end)
        lines.Add(lineStart, end, width);
    return lines.Take();
}

void generate_draw_vertices(const STextStyle& style, CVec2 position, SPRITE_ALIGNMENT alignment, const STextLine& line,
                            std::vector<STexturedVertex>& vertices, std::vector<SCharRenderInfo>& glyphs)
{
    const float width = static_cast<float>(line.width);
    float x = position.x + line.x;
    if (alignment == SA_CENTRE)
        x -= width * 0.5f;
    else if (alignment == SA_RIGHT)
        x -= width;
    else if (alignment != SA_LEFT)
    {
        QZLog("Unhandled horizontal alignment '%d'", alignment);
        x += width * 0.5f;
    }

    const float scale = style.font.GetGlyphScale();
    CTextPen pen(style);
    const char* at = line.text.data();
    const char* const end = at + line.text.size();
    while (at != end)
    {
        const uint32_t code = utf8::unchecked::next(at);
        const CTextPen::SStep step = pen.Step(code);
        const SCharacter& glyph = step.glyph;
        // White space moves the pen but adds neither vertices nor a glyph entry. CTextObject
        // relies on this when it finds a character's vertices by counting visible characters.
        if (!IsWhiteSpace(code))
        {
            // Kerning shifts the glyph itself here and is already part of the advance, so it must
            // not be added to x again. With x = 10, kerning -1 and xoffset 2 at scale 1, the left
            // edge is 11.
            const float left = x + step.kerning + glyph.xoffset * scale;
            const float right = left + glyph.width * scale;
            const float top = position.y + line.y + glyph.yoffset * scale;
            const float bottom = top + glyph.height * scale;
            const auto corner = [&](float cornerX, float cornerY, int index) -> STexturedVertex {
                return {cornerX, cornerY, c_White, glyph.texCoords[index].x, glyph.texCoords[index].y};
            };
            const STexturedVertex lowerLeft = corner(left, bottom, 1);
            const STexturedVertex upperRight = corner(right, top, 2);
            // Has to come before the insertion, while the size is still the index of this glyph's
            // first vertex.
            glyphs.push_back({static_cast<uint32_t>(vertices.size()), code});
            vertices.insert(vertices.end(), {corner(left, top, 0), lowerLeft, upperRight, corner(right, bottom, 3),
                                             upperRight, lowerLeft});
        }
        x += step.advance;
    }
}
