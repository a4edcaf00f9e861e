/*
 * Joins a shared set of glyphs with one language's scale and outline. Update swaps all of these in
 * place and raises the revision, by which texts can notice that their layout is old. Without a
 * definition the lookups give an empty glyph and sizes of 0 instead of failing.
 */
#include "Framework/Graphics/Font/Font.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"

CFont::CFont(const SLocalisedFontInfo& info, std::shared_ptr<const SFontDefinition> definition,
             uint32_t missingCharacter)
    : m_name(info.id), m_missingCharacter(missingCharacter)
{
    Update(info, std::move(definition));
}

void CFont::Update(const SLocalisedFontInfo& info, std::shared_ptr<const SFontDefinition> definition)
{
    // Raises the revision even if the glyphs are the same, so a change of scale alone counts too.
    SetDefinition(std::move(definition));
    m_scale = info.scale;
    m_outline = info.outline;
    m_outlineColour = info.out_colour;
    m_outlineThickness = info.out_thickness;
}

void CFont::SetDefinition(std::shared_ptr<const SFontDefinition> definition)
{
    m_definition = std::move(definition);
    ++m_revision;
}

const SCharacter& CFont::GetCharacter(uint32_t code, bool allowSubstitute) const
{
    static const SCharacter s_empty;
    if (!m_definition)
        return s_empty;
    const auto& characters = m_definition->characters;
    auto found = characters.find(code);
    // A missing character of 0 means that there is no substitute.
    if (found == characters.end() && allowSubstitute && m_missingCharacter != 0)
        found = characters.find(m_missingCharacter);
    return found == characters.end() ? s_empty : found->second;
}

bool CFont::HasCharacter(uint32_t code) const
{
    return m_definition && m_definition->characters.contains(code);
}

CTexture* CFont::GetPage() const
{
    return m_definition && !m_definition->pages.empty() ? m_definition->pages.front().texture : nullptr;
}

float CFont::GetGlyphScale() const
{
    const CTexture* const page = GetPage();
    // With m_scale 1.5 and a sprite scale of 0.5 this gives 0.75, and a lineHeight of 40 pixels
    // becomes 30 units.
    return page ? m_scale * CTextureManager::GetSpriteScale(page->quality) : 0.0f;
}

float CFont::GetLineHeight() const
{
    return m_definition ? m_definition->lineHeight * GetGlyphScale() : 0.0f;
}
