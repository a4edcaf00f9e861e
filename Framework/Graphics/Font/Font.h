#pragma once

#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Font/FontDefinition.h"
#include "Framework/Utilities/ReferenceCounted.h"

#include <memory>
#include <string>

struct SLocalisedFontInfo;

// Glyphs with the scale and the outline that a language wants for them. A font keeps its identity when the language
// changes; texts take the new glyphs with their next layout.
class CFont : public CReferenceCounted
{
public:
    CFont(const SLocalisedFontInfo& info, std::shared_ptr<const SFontDefinition> definition,
          uint32_t missingCharacter = 0);

    const std::shared_ptr<const SFontDefinition>& GetDefinition() const { return m_definition; }
    // The glyph; failing that and if allowed, the one for missing characters; failing that an empty one. Good until the
    // language changes.
    const SCharacter& GetCharacter(uint32_t code, bool allowSubstitute) const;
    bool HasCharacter(uint32_t code) const;
    float GetLineHeight() const; // in logical units
    float GetGlyphScale() const; // logical units a pixel of the page
    CTexture* GetPage() const;   // null when the font draws nothing

    // Another number after each change of the glyphs or their scale.
    uint32_t GetRevision() const { return m_revision; }

    const std::string& GetName() const { return m_name; }
    float GetScale() const { return m_scale; }
    bool HasOutline() const { return m_outline; }
    const CRGBA& GetOutlineColour() const { return m_outlineColour; }
    float GetOutlineThickness() const { return m_outlineThickness; }

private:
    friend class CFontManager;
    void Update(const SLocalisedFontInfo& info, std::shared_ptr<const SFontDefinition> definition);
    void SetDefinition(std::shared_ptr<const SFontDefinition> definition);

    std::shared_ptr<const SFontDefinition> m_definition;
    float m_scale;
    std::string m_name;
    bool m_outline;
    CRGBA m_outlineColour;
    float m_outlineThickness;
    uint32_t m_missingCharacter;
    uint32_t m_revision = 0;
};
