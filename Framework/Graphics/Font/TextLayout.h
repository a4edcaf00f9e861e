#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <cstdint>
#include <string_view>
#include <vector>

class CFont;

// How a text runs: everything that decides how far each character moves the pen.
struct STextStyle
{
    const CFont& font;
    CVec2 spacing; // added to every advance and to every line
    int tabWidth;  // a tab is as wide as this many spaces
    bool substituteMissing;
};

struct STextLine
{
    float x = 0.0f;
    float y = 0.0f; // from the top of the block
    int width = 0;  // whole units, so that centred lines begin on a pixel of the sharpest window
    std::string_view text;
};

// Where a visible character begins among the vertices of its text.
struct SCharRenderInfo
{
    uint32_t firstVertex = 0;
    uint32_t code = 0;
};

// Characters that are never drawn.
constexpr bool IsWhiteSpace(uint32_t code)
{
    return code == 9 || code == 10 || code == 32 || code == 160 || code == 12288;
}

// Both take valid UTF-8 and wrap at the width, unless that is 0. The first is the game's: lines are wrapped at spaces,
// and a word that is too long is cut or left to stick out. The second also wraps behind hyphens and always cuts.
std::vector<STextLine> SplitTextLegacy(const STextStyle& style, std::string_view text, uint32_t wrapWidth,
                                       bool breakLongWords);
std::vector<STextLine> SplitText(const STextStyle& style, std::string_view text, uint32_t wrapWidth);

// Appends six vertices for each visible character of a line: upper left, lower left, upper right; lower right, upper
// right, lower left. Every second one lies on the lower edge.
void generate_draw_vertices(const STextStyle& style, CVec2 position, SPRITE_ALIGNMENT alignment, const STextLine& line,
                            std::vector<STexturedVertex>& vertices, std::vector<SCharRenderInfo>& glyphs);
