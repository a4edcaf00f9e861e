/*
 * Turns the font entries of a language into shared font objects and keeps track of which page
 * textures they need. An entry's file leads to a definition, read from disk once and then kept by
 * file name, and the definition goes into a new font or into the one already known by that id.
 * Reference counts on the fonts decide when pages are loaded and unloaded. Fonts may share a page,
 * so unloading compares page names over the whole map instead of looking at a single font.
 */
#include "Framework/Graphics/Font/FontManager.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

constexpr uint32_t c_emptyBox = 0x25A1;

// The counter can hold the mark c_NeverReferenced in place of a number, so a font that nobody has
// asked for yet is ruled out separately from one whose count fell back to zero.
bool IsFontInUse(const CFont& font)
{
    return font.referenceCount > 0 && font.referenceCount != CReferenceCounted::c_NeverReferenced;
}

std::string GetPageName(const CFont& font)
{
    const CTexture* const page = font.GetPage();
    return page ? page->name : std::string();
}

} // namespace

CFontManager::CFontManager(CTextureManager* textureManager, CBaseFileIO* fileIO)
    : m_textureManager(textureManager), m_fileIO(fileIO)
{
    // Importers are asked in the order of their registration and the first result wins, so the XML
    // importer comes before those added later.
    AddImporter(std::make_shared<CXmlFontImporter>(textureManager));
    // CTextObject selects these two shaders by a hash of the same names, so a name changed here
    // must change there too.
    RenderSystem::AddShader("sdf_font");
    RenderSystem::AddShader("sdf_font_outline");
}

void CFontManager::AddImporter(std::shared_ptr<IFontImporter> importer)
{
    // Pointers are compared, not types: the same object is taken once, but two importers of one
    // class are both kept.
    if (std::ranges::find(m_importers, importer) == m_importers.end())
        m_importers.push_back(std::move(importer));
}

// Definitions

std::shared_ptr<const SFontDefinition> CFontManager::ImportFontDefinition(const std::string& file, bool gray)
{
    // The file name alone is the key, so `gray` matters for the read that fills the entry and not
    // for later calls that find it.
    const auto known = m_definitions.find(file);
    if (known != m_definitions.end())
        return known->second;
    // A failed read leaves no entry behind, so the next request for the file goes to disk again.
    std::shared_ptr<const SFontDefinition> definition = ReadDefinition(file, gray);
    if (definition)
        m_definitions[file] = definition;
    return definition;
}

std::shared_ptr<const SFontDefinition> CFontManager::ReadDefinition(const std::string& file, bool gray)
{
    std::unique_ptr<IFile> opened;
    // Begins at the device's own texture size and goes down until a file opens; the value 0 is not
    // tried. For a device size with the value 3, the folders of 3, 2 and 1 are searched in that
    // order.
    for (int quality = static_cast<int>(GetDeviceTextureSize()); quality > 0 && !opened; --quality)
    {
        const std::string folder = TextureSizeToString(static_cast<eTextureSize>(quality));
        const std::string path = "Assets/Fonts/" + folder + "/" + file + ".fnt";
        if (m_fileIO->FileExists(path, m_fileIO->m_asset))
            opened = m_fileIO->OpenFile(path, m_fileIO->m_asset, eFileOpenMode::Read);
    }
    if (!opened)
    {
        QZLog("Unable to find font file %s", file);
        return nullptr;
    }
    for (const std::shared_ptr<IFontImporter>& importer : m_importers)
    {
        // The importer is asked about the path that was opened, because `file` comes without
        // folder and extension.
        if (!importer->CanImport(opened->GetPath()))
            QZLog("Could not import file at %s.", file);
        else if (std::shared_ptr<const SFontDefinition> definition = importer->Import(opened.get(), gray))
            return definition;
    }
    QZLog("No font definition for %s", file);
    return nullptr;
}

// A definition that cannot be read again stays as it is, for the fonts of the last language.
void CFontManager::ReloadDefinition(const std::string& file, bool gray)
{
    const auto known = m_definitions.find(file);
    // A file that was not imported before needs no reload: the first import reads it fresh.
    if (known == m_definitions.end())
        return;
    const std::shared_ptr<const SFontDefinition> definition = ReadDefinition(file, gray);
    if (!definition)
        return;
    // Fonts of this file are recognised by sharing the old definition's pointer. The map entry
    // must therefore still hold the old one during the loop and is replaced afterwards.
    for (const auto& [name, font] : m_fonts)
        if (font->m_definition == known->second)
            font->SetDefinition(definition);
    known->second = definition;
}

// Fonts

std::shared_ptr<CFont> CFontManager::GetFont(const std::string& name) const
{
    const auto found = m_fonts.find(name);
    if (found != m_fonts.end())
        return found->second;
    QZLog("Couldn't find font '%s' in map", name);
    return nullptr;
}

std::shared_ptr<const SFontDefinition> CFontManager::ImportFor(const SLocalisedFontInfo& info)
{
    std::shared_ptr<const SFontDefinition> definition = ImportFontDefinition(info.file, info.gray);
    if (!definition)
        QZLog("Failed to import font definition '%s' for font '%s'", info.file, info.id);
    return definition;
}

std::shared_ptr<CFont> CFontManager::CreateFont(const SLocalisedFontInfo& info,
                                                std::shared_ptr<const SFontDefinition> definition)
{
    const uint32_t missing = m_substituteMissingCharacters ? c_emptyBox : 0;
    // Replaces an older font of the same id in the map. Whoever holds the older one keeps a
    // working object, but its references no longer count when pages in use are collected.
    return m_fonts[info.id] = std::make_shared<CFont>(info, std::move(definition), missing);
}

std::shared_ptr<CFont> CFontManager::AddFont(const SLocalisedFontInfo& info)
{
    std::shared_ptr<const SFontDefinition> definition = ImportFor(info);
    // A failed import leaves the map untouched, including a font already stored under this id.
    return definition ? CreateFont(info, std::move(definition)) : nullptr;
}

// An existing font is changed in place, so holders of the pointer need not fetch it again. When
// the import fails, the font is returned as it was, or null if there is none.
std::shared_ptr<CFont> CFontManager::UpdateFont(const SLocalisedFontInfo& info)
{
    std::shared_ptr<CFont> font = GetFont(info.id);
    std::shared_ptr<const SFontDefinition> definition = ImportFor(info);
    if (!definition)
        return font;
    if (!font)
        return CreateFont(info, std::move(definition));
    font->Update(info, std::move(definition));
    return font;
}

void CFontManager::ApplyFontDefinitions(const std::vector<SLocalisedFontInfo>& fonts)
{
    // Taken before the reload, because new definitions can give the fonts other pages and the old
    // names would then be lost.
    const std::set<std::string> pagesBefore = GetPagesInUse();
    std::set<std::string> reloaded;
    // Several fonts can use one file; the set lets it be read once, with the `gray` of its first
    // entry. This pass has to end before the next loop, which takes its definitions from the
    // refreshed cache.
    for (const SLocalisedFontInfo& info : fonts)
        if (reloaded.insert(info.file).second)
            ReloadDefinition(info.file, info.gray);
    for (const SLocalisedFontInfo& info : fonts)
    {
        // Looking first spares new names the log message that GetFont writes for an unknown one.
        if (m_fonts.contains(info.id))
            UpdateFont(info);
        else
            AddFont(info);
    }

    // A language may have pages of its own.
    for (const auto& [name, font] : m_fonts)
        if (IsFontInUse(*font))
            RequestFontTextureLoad(name);
    // What was in use before and is not now belonged to the previous settings and is unloaded. A
    // page that some used font still shows is in both sets and stays.
    const std::set<std::string> pages = GetPagesInUse();
    for (const std::string& page : pagesBefore)
        if (!pages.contains(page))
            RenderSystem::UnloadTexture(page);
}

// Pages

std::string CFontManager::GetFontTextureName(const std::string& name) const
{
    const auto found = m_fonts.find(name);
    return found == m_fonts.end() ? std::string() : GetPageName(*found->second);
}

int CFontManager::AddFontReference(const std::string& name)
{
    const auto found = m_fonts.find(name);
    if (found == m_fonts.end())
        return -1;
    std::atomic<int32_t>& count = found->second->referenceCount;
    // The mark for an unused counter is no number to add to, so the first reference sets 1. A font
    // that was released to 0 also comes back to 1 and loads its page again.
    count = count == CReferenceCounted::c_NeverReferenced ? 1 : count + 1;
    if (count == 1)
        RenderSystem::LoadTexture(GetPageName(*found->second));
    return count;
}

int CFontManager::ReleaseFontReference(const std::string& name)
{
    const auto found = m_fonts.find(name);
    if (found == m_fonts.end())
        return -1;
    std::atomic<int32_t>& count = found->second->referenceCount;
    // Without a first reference there is nothing to give back: the mark is returned unchanged and
    // no page is purged.
    if (count == CReferenceCounted::c_NeverReferenced)
        return count;
    // The count stops at 0, so a surplus release cannot make it negative. From 2 it goes to 1 and
    // the page stays; from 1 it goes to 0 and the purge runs.
    if (count > 0)
        --count;
    if (count == 0)
        PurgeUnusedFontTextures();
    return count;
}

bool CFontManager::RequestFontTextureLoad(const std::string& name)
{
    return m_textureManager->RequestTextureLoad(GetFontTextureName(name));
}

std::set<std::string> CFontManager::GetPagesInUse() const
{
    std::set<std::string> pages;
    for (const auto& [name, font] : m_fonts)
        if (IsFontInUse(*font))
            pages.insert(GetPageName(*font));
    return pages;
}

// Works over pages, not fonts: if two fonts share a page and one has the count 0 while the other
// has 2, the page stays. Fonts that were never referenced count as unused, so a page requested for
// them alone goes as well.
void CFontManager::PurgeUnusedFontTextures()
{
    const std::set<std::string> inUse = GetPagesInUse();
    std::set<std::string> unused;
    for (const auto& [name, font] : m_fonts)
        if (const std::string page = GetPageName(*font); !inUse.contains(page))
            unused.insert(page);
    for (const std::string& page : unused)
        RenderSystem::UnloadTexture(page);
}
