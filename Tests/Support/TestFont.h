#pragma once

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Loc/Loc.h"

#include <memory>

// A font to reckon with, without files: every printable ASCII character is 10 units wide and 12 high, 4 below the top
// of its line; a line is 20 units high.
class CTestFont
{
public:
    explicit CTestFont(bool distanceField = false, const SLocalisedFontInfo& info = {})
    {
        m_page.quality = eTextureSize::High;
        m_page.name = "test_font";
        auto definition = std::make_shared<SFontDefinition>();
        definition->pages.push_back({&m_page, 256.0f, 256.0f});
        definition->lineHeight = 40.0f;
        definition->sdf = distanceField;
        for (uint32_t code = ' '; code < 127; ++code)
        {
            SCharacter& character = definition->characters[code];
            character.id = code;
            character.width = character.xadvance = 20.0f;
            character.height = 24.0f;
            character.yoffset = 8.0f;
        }
        definition->characters['V'].kerning['A'] = -4.0f; // 2 units closer
        m_font = std::make_shared<CFont>(info, std::move(definition));
    }

    operator const std::shared_ptr<CFont>&() const { return m_font; }
    CFont* operator->() const { return m_font.get(); }

private:
    CTexture m_page;
    std::shared_ptr<CFont> m_font;
};
