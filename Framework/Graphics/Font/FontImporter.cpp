/*
 * Turns the XML text of a font file into a font definition and registers its page images with the
 * texture manager. Import reads the file and is the border for errors: whatever Parse or its
 * helpers throw is logged there and becomes a null result. Parse depends on its order, since
 * glyphs need the page size, kernings need the glyphs, and the copies of the space need its
 * kernings.
 */
#include "Framework/Graphics/Font/FontImporter.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/File.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Xml.h"

namespace
{

using tinyxml2::XMLElement;

SCharacter ParseCharacter(const XMLElement& element, const SFontPage& page)
{
    SCharacter character;
    character.id = Xml::Required<uint32_t>(element, "id");
    character.x = Xml::Required<float>(element, "x");
    character.y = Xml::Required<float>(element, "y");
    character.width = Xml::Required<float>(element, "width");
    character.height = Xml::Required<float>(element, "height");
    character.xoffset = Xml::Required<float>(element, "xoffset");
    character.yoffset = Xml::Required<float>(element, "yoffset");
    character.xadvance = Xml::Required<float>(element, "xadvance");
    // Texture coordinates are fractions of the page: x 64 and width 32 on a page 256 wide give
    // 0.25 and 0.375.
    const float left = character.x / page.scaleW;
    const float top = character.y / page.scaleH;
    const float right = (character.x + character.width) / page.scaleW;
    const float bottom = (character.y + character.height) / page.scaleH;
    character.texCoords = {CVec2(left, top), CVec2(left, bottom), CVec2(right, top), CVec2(right, bottom)};
    return character;
}

void ParseKernings(const XMLElement& kernings, SFontDefinition& definition)
{
    for (const XMLElement* element = kernings.FirstChildElement("kerning"); element;
         element = element->NextSiblingElement("kerning"))
    {
        const auto first = Xml::Required<uint32_t>(*element, "first");
        const auto amount = Xml::Required<float>(*element, "amount");
        // A pair is kept with its second glyph under the code of the first. First 65, second 86
        // and amount -2 make GetKerning(65) of glyph 86 return -2. Pairs whose second glyph the
        // font lacks are skipped, and a repeated pair overwrites the earlier one.
        const auto second = definition.characters.find(Xml::Required<uint32_t>(*element, "second"));
        if (second != definition.characters.end())
            second->second.kerning[first] = amount;
    }
}

} // namespace

bool CXmlFontImporter::CanImport(const std::string& fileName) const
{
    // The match is case-sensitive and may lie anywhere in the name, so "title.fnt.xml" passes as
    // well.
    return fileName.find(".fnt") != std::string::npos;
}

std::shared_ptr<const SFontDefinition> CXmlFontImporter::Import(IFile* file, bool gray)
{
    if (!file)
    {
        QZLog("Can't import font file, handle is NULL");
        return nullptr;
    }
    std::string xml;
    if (!file->ReadString(xml))
    {
        QZLog("Couldn't read contents of file '%s'", file->GetPath());
        return nullptr;
    }
    try
    {
        return Parse(xml, gray);
    }
    catch (const std::exception& error)
    {
        QZLog("Failed to parse font XML:");
        QZLog("%s", error.what());
        return nullptr;
    }
}

std::shared_ptr<const SFontDefinition> CXmlFontImporter::Parse(const std::string& xml, bool gray)
{
    tinyxml2::XMLDocument document;
    // Thrown rather than returned, so that Import logs bad XML in the same way as a missing
    // element.
    if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS)
        throw std::runtime_error(document.ErrorStr());
    const XMLElement& root = Xml::RequiredChild(document, "font");

    const auto definition = std::make_shared<SFontDefinition>();
    const XMLElement& info = Xml::RequiredChild(root, "info");
    // Only its presence matters; the value is dropped.
    Xml::RequiredText(info, "face");
    definition->size = Xml::Required<uint32_t>(info, "size");
    // Files without this entry count as ordinary coloured or gray pages.
    definition->sdf = Xml::Optional(info, "sdf", false);

    const XMLElement& common = Xml::RequiredChild(root, "common");
    definition->lineHeight = Xml::Required<float>(common, "lineHeight");
    const auto width = Xml::Required<float>(common, "scaleW");
    const auto height = Xml::Required<float>(common, "scaleH");

    const XMLElement& pages = Xml::RequiredChild(root, "pages");
    for (const XMLElement* page = pages.FirstChildElement("page"); page; page = page->NextSiblingElement("page"))
    {
        // The id is read but not used for sorting: pages keep the order of the file, and the first
        // one is the page that text is drawn from.
        Xml::Required<int>(*page, "id");
        definition->pages.push_back({AddPageTexture(Xml::RequiredText(*page, "file"), gray), width, height});
    }
    // The glyphs below use pages.front(), which needs at least one page.
    if (definition->pages.empty())
        throw std::runtime_error("no element 'page'");

    const XMLElement& characters = Xml::RequiredChild(root, "chars");
    for (const XMLElement* element = characters.FirstChildElement("char"); element;
         element = element->NextSiblingElement("char"))
    {
        const SCharacter character = ParseCharacter(*element, definition->pages.front());
        // If an id occurs twice, the later glyph wins.
        definition->characters[character.id] = character;
    }
    if (const XMLElement* const kernings = root.FirstChildElement("kernings"))
        ParseKernings(*kernings, *definition);

    constexpr uint32_t c_space = 32, c_noBreakSpace = 160, c_ideographicSpace = 12288;
    // A font without a space gets an empty one here, with an advance of 0. The other two spaces
    // become full copies, kernings and id 32 included, and replace any glyphs that the file has
    // for them.
    const SCharacter space = definition->characters[c_space];
    definition->characters[c_noBreakSpace] = space;
    definition->characters[c_ideographicSpace] = space;
    return definition;
}

CTexture* CXmlFontImporter::AddPageTexture(const std::string& file, bool gray)
{
    // The last dot counts: "menu.title.png" gives the name "menu.title" and the type "png".
    const size_t dot = file.rfind('.');
    if (dot == std::string::npos)
        throw std::runtime_error("the page '" + file + "' has no extension");
    const std::string name = file.substr(0, dot);
    CTexture* const texture =
        m_textureManager->AddTexture("Assets/Fonts/", name, name, TextureFileTypeFromString(file.substr(dot + 1)));
    // Thanks to this check each page in a finished definition has a texture.
    if (!texture)
        throw std::runtime_error("the page '" + file + "' is missing");
    if (gray)
        texture->targetFormat = ePixelFormat::GA_88_PreMult;
    return texture;
}
