#pragma once

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/FontImporter.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

class CBaseFileIO;
class CTextureManager;
struct SLocalisedFontInfo;

// Owns the fonts, known by the names that the language files give them: GetFont("oetztype_20"). Screens count their
// use, so that the pages nobody needs are unloaded.
class CFontManager
{
public:
    CFontManager(CTextureManager* textureManager, CBaseFileIO* fileIO);
    CFontManager(const CFontManager&) = delete;
    CFontManager& operator=(const CFontManager&) = delete;

    // Empty for an unknown name, which is logged.
    std::shared_ptr<CFont> GetFont(const std::string& name) const;

    // Brings all fonts to a language's settings. Font files are read again.
    void ApplyFontDefinitions(const std::vector<SLocalisedFontInfo>& fonts);
    std::shared_ptr<CFont> AddFont(const SLocalisedFontInfo& info);
    std::shared_ptr<CFont> UpdateFont(const SLocalisedFontInfo& info);

    void AddImporter(std::shared_ptr<IFontImporter> importer);
    std::shared_ptr<const SFontDefinition> ImportFontDefinition(const std::string& file, bool gray);

    std::string GetFontTextureName(const std::string& name) const;
    // Both return the new count, -1 for an unknown name. The first reference loads the page.
    int AddFontReference(const std::string& name);
    int ReleaseFontReference(const std::string& name);
    // Loads the page again when it should be there and is not.
    bool RequestFontTextureLoad(const std::string& name);
    void PurgeUnusedFontTextures();

    // Fonts that are made afterwards show an empty box (U+25A1) for characters that they lack.
    void SetSubstituteMissingCharacters(bool substitute) { m_substituteMissingCharacters = substitute; }

private:
    std::shared_ptr<CFont> CreateFont(const SLocalisedFontInfo& info,
                                      std::shared_ptr<const SFontDefinition> definition);
    std::shared_ptr<const SFontDefinition> ReadDefinition(const std::string& file, bool gray);
    std::shared_ptr<const SFontDefinition> ImportFor(const SLocalisedFontInfo& info);
    void ReloadDefinition(const std::string& file, bool gray);
    std::set<std::string> GetPagesInUse() const;

    std::vector<std::shared_ptr<IFontImporter>> m_importers;
    std::map<std::string, std::shared_ptr<const SFontDefinition>> m_definitions; // by file
    std::map<std::string, std::shared_ptr<CFont>> m_fonts;                       // by name
    CTextureManager* m_textureManager;
    CBaseFileIO* m_fileIO;
    bool m_substituteMissingCharacters = false;
};
