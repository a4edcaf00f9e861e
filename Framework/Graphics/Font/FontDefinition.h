#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <cstdint>
#include <map>
#include <vector>

class CTexture;

// A glyph, in pixels of the page image.
struct SCharacter
{
    uint32_t id = 0; // the code point
    float x = 0.0f;
    float y = 0.0f;
    float width = 0.0f;
    float height = 0.0f;
    float xoffset = 0.0f; // from the pen to the left edge
    float yoffset = 0.0f; // from the top of the line to the upper edge
    float xadvance = 0.0f;
    std::array<CVec2, 4> texCoords;    // top left, bottom left, top right, bottom right
    std::map<uint32_t, float> kerning; // added to the advance after the glyph of the key

    float GetKerning(uint32_t previous) const
    {
        const auto found = kerning.find(previous);
        return found == kerning.end() ? 0.0f : found->second;
    }
};

struct SFontPage
{
    CTexture* texture = nullptr; // the texture manager's
    float scaleW = 1.0f;         // pixels
    float scaleH = 1.0f;
};

// The glyphs of a font file. Never changed after it was read; text is drawn from the first page.
struct SFontDefinition
{
    std::vector<SFontPage> pages;
    std::map<uint32_t, SCharacter> characters;
    uint32_t size = 0;
    float lineHeight = 0.0f;
    bool sdf = false; // the page holds distances to the outline instead of colours
};
