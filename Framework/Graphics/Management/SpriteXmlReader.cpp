/*
 * Turns texture XML into textures, sprites and animations registered with the texture manager.
 * Documents go through ParseSpriteXmlDoc, which is entered again for the sheets that index entries
 * name and for sub files. An exception thrown while reading ends only the innermost document, so
 * the one that named it goes on. A sheet registers its texture first; then the index entry's own
 * wrap and format are laid over it. Members carry state through the nested calls: the open
 * documents, the default image size for cells, and whether a missing image was met.
 */
#include "Framework/Graphics/Management/SpriteXmlReader.h"

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Framework/Utilities/Xml.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

namespace
{

using tinyxml2::XMLElement;
using Xml::Optional;
using Xml::OptionalText;
using Xml::Required;
using Xml::RequiredText;

constexpr size_t c_maxOpenDocuments = 16;

void ApplyTargetFormat(CTexture& texture, const std::string& format)
{
    if (format == "RGB_565")
        texture.targetFormat = ePixelFormat::RGB_565;
    else if (!format.empty())
        QZLog("Unhandled target format: '%s'.", format);
}

// The order counts: the turn works on coordinates that the flips have already changed, and a flip
// followed by a quarter turn gives another picture than the turn followed by the flip.
void ApplyFlips(SSpriteInfo& info, const XMLElement& element)
{
    if (Optional(element, "flipx", 0) > 0)
        TransformCellUVsFlipX(info);
    if (Optional(element, "flipy", 0) > 0)
        TransformCellUVsFlipY(info);
    TransformCellUVsRotate(info, Optional(element, "rotate", 0));
}

} // namespace

CSpriteXmlReader::CSpriteXmlReader(CTextureManager& manager, CBaseFileIO& fileIO) : m_manager(manager), m_fileIO(fileIO)
{
}

// The folder is taken by value, so a location that an index entry sets inside this document does
// not reach the caller's folder.
bool CSpriteXmlReader::ParseSpriteXmlDoc(const std::string& path, const std::string& text, std::string folder,
                                         bool lowMemory)
{
    // Whole path strings are compared with the documents still open. If A names B and B names A,
    // the second A is refused; naming a file twice in succession is allowed, as its path is popped
    // in between.
    if (m_openDocuments.size() >= c_maxOpenDocuments ||
        std::find(m_openDocuments.begin(), m_openDocuments.end(), path) != m_openDocuments.end())
    {
        QZLog("Texture XML '%s' is named from within itself, or too deep", path);
        return false;
    }
    m_openDocuments.push_back(path);
    bool complete = true;
    try
    {
        ParseDocument(text, folder, lowMemory);
    }
    catch (const std::exception& error)
    {
        QZLog("%s: %s\n", path, error.what());
        complete = false;
    }
    m_openDocuments.pop_back();
    return complete;
}

void CSpriteXmlReader::ParseDocument(const std::string& text, std::string& folder, bool lowMemory)
{
    tinyxml2::XMLDocument document;
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS)
        throw std::runtime_error(document.ErrorStr());
    const XMLElement* root = document.FirstChildElement("SpriteInformation");
    if (!root || !root->FirstChildElement())
        throw std::runtime_error("no element 'SpriteInformation' with content");

    // The entries share one folder: a location given on one stays in force for the entries after
    // it and for the second pass.
    for (const XMLElement* entry = root->FirstChildElement("SpriteInfoXml"); entry;
         entry = entry->NextSiblingElement("SpriteInfoXml"))
    {
        if (!ParseIndexEntry(*entry, folder, lowMemory))
            return;
    }
    for (const XMLElement* element = root->FirstChildElement(); element; element = element->NextSiblingElement())
    {
        const std::string_view name = element->Name();
        if (name == "Textures")
            ParseTextures(*element, folder);
        else if (name == "FrameInformation")
            ParseFrameInformation(*element, folder);
        else if (name == "SubXMLFile")
            ParseSubFile(*element, folder);
    }
}

// False when a required sheet has no XML, which ends the document.
bool CSpriteXmlReader::ParseIndexEntry(const XMLElement& entry, std::string& folder, bool lowMemory)
{
    const std::string name = RequiredText(entry, "name");
    if (const char* location = entry.Attribute("location"))
        folder = location;

    std::string path;
    // Tries the device's quality first and then each lower one. For Tablet, which is 3, that means
    // Tablet, High and Low; None, which is 0, never gets a turn.
    for (int quality = static_cast<int>(GetDeviceTextureSize()); quality > 0; --quality)
    {
        path = folder + TextureSizeToString(static_cast<eTextureSize>(quality)) + "/" + name + ".xml";
        if (m_fileIO.FileExists(path, m_fileIO.m_asset))
            break;
        path.clear();
    }
    if (path.empty())
    {
        // A sheet counts as required unless the attribute is there and says something other than
        // true or yes, so leaving it out means required.
        const char* required = entry.Attribute("required");
        if (required && std::strcmp(required, "true") != 0 && std::strcmp(required, "yes") != 0)
            return true;
        QZLog("No XML file exists for texture '%s'.", name);
        return false;
    }

    std::string text;
    if (!ReadAsset(path, text))
        return true;
    // Cleared for each sheet, so that a missing image in an earlier one does not silence the
    // message in ApplyIndexEntry about this one.
    m_imageMissing = false;
    // Low memory is not passed down: the sheet is read with false, and ApplyIndexEntry chooses the
    // smaller format afterwards, when the texture exists.
    if (ParseSpriteXmlDoc(path, text, folder, false))
        ApplyIndexEntry(entry, name, lowMemory);
    return true;
}

void CSpriteXmlReader::ApplyIndexEntry(const XMLElement& entry, const std::string& name, bool lowMemory)
{
    CTexture* texture = m_manager.GetTexturePtr(name);
    if (!texture)
    {
        if (!m_imageMissing)
            QZLog("The XML file of texture '%s' registers no texture of that name", name);
        return;
    }
    texture->wrap = OptionalText(entry, "wrap") == "true";
    const std::string format = OptionalText(entry, "target_format");
    // A format named by the entry wins over low memory, even when the word is unknown. Otherwise
    // the types that can carry alpha drop to RGBA_4444 and plain JPEG, which has none, to RGB_565.
    if (!format.empty())
        ApplyTargetFormat(*texture, format);
    else if (lowMemory && (texture->type == eTextureType::Png || texture->type == eTextureType::Jpng))
        texture->targetFormat = ePixelFormat::RGBA_4444;
    else if (lowMemory && texture->type == eTextureType::Jpg)
        texture->targetFormat = ePixelFormat::RGB_565;
}

void CSpriteXmlReader::ParseTextures(const XMLElement& element, const std::string& folder)
{
    const bool premultiplied = OptionalText(element, "premultiply_alpha") == "y";
    for (const XMLElement* child = element.FirstChildElement("Texture"); child;
         child = child->NextSiblingElement("Texture"))
    {
        const std::string name = RequiredText(*child, "name");
        const eTextureType type = TextureFileTypeFromString(RequiredText(*child, "type"));
        CTexture* texture = m_manager.AddTexture(folder, name, name, type, premultiplied);
        if (!texture)
        {
            m_imageMissing = true;
            continue;
        }
        ApplyTargetFormat(*texture, OptionalText(*child, "target_format"));
        if (OptionalText(*child, "wrap") == "true")
            texture->wrap = true;
    }
}

void CSpriteXmlReader::ParseFrameInformation(const XMLElement& element, const std::string& folder)
{
    const std::string name = OptionalText(element, "name");
    if (name.empty())
        return;
    const eTextureType type = TextureFileTypeFromString(RequiredText(element, "type"));
    const bool premultiplied = OptionalText(element, "premultiply_alpha") == "y";
    // Must be set before the children are read, because cells and blocks without tw or th fall
    // back on them. A missing value throws here, before this image's texture is registered.
    m_defaultTextureWidth = Required<int>(element, "texw");
    m_defaultTextureHeight = Required<int>(element, "texh");

    CTexture* texture = m_manager.AddTexture(folder, name, name, type, premultiplied);
    if (!texture)
    {
        m_imageMissing = true;
        return;
    }
    ApplyTargetFormat(*texture, OptionalText(element, "target_format"));
    for (const XMLElement* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
    {
        if (std::strcmp(child->Name(), "Cell") == 0)
            ParseCell(*child, *texture);
        else if (std::strcmp(child->Name(), "Animation") == 0)
            ParseAnimation(*child, *texture);
    }
}

// Collects frames in document order. Apart from CellBlock and the skipped PolyCell, a child is
// read as a cell whatever its name. An exception drops the unfinished animation, while cells
// already given to the manager stay there.
void CSpriteXmlReader::ParseAnimation(const XMLElement& element, CTexture& texture)
{
    auto animation = std::make_unique<SAnimationInfo>();
    animation->name = RequiredText(element, "name");
    animation->loop = Optional(element, "loop", 0) != 0;
    for (const XMLElement* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
    {
        if (std::strcmp(child->Name(), "CellBlock") == 0)
            ParseCellBlock(*child, texture, *animation);
        else if (std::strcmp(child->Name(), "PolyCell") != 0)
        {
            const float length = Optional(*child, "length", 1.0f);
            animation->frames.push_back({length, ParseCell(*child, texture)});
        }
    }
    // A length for the whole animation replaces those of the frames: 0.5 seconds over five frames
    // gives 0.1 each. Without frames the loop does not run, so nothing is divided by zero.
    const float length = Optional(element, "length", 0.0f);
    if (length > 0.0f)
    {
        for (SAnimationFrame& frame : animation->frames)
            frame.length = length / static_cast<float>(animation->frames.size());
    }
    const std::string name = animation->name;
    m_manager.AddAnimationStruct(texture.name, name, std::move(animation));
}

// Frames of a block are drawn at pixel size: the quality's scale is for single cells.
void CSpriteXmlReader::ParseCellBlock(const XMLElement& element, CTexture& texture, SAnimationInfo& animation)
{
    const std::string name = RequiredText(element, "name");
    const float x = Required<float>(element, "x");
    const float y = Required<float>(element, "y");
    const float width = Required<float>(element, "w");
    const float height = Required<float>(element, "h");
    const int frames = Required<int>(element, "nFrames");
    const int rows = Required<int>(element, "nRows");
    if (rows < 1)
        throw std::runtime_error(
            StringHelper::Format("Line %d: cell block '%s' has no rows", element.GetLineNum(), name));
    int columns = Optional(element, "nColumns", 0);
    // Rounded up, so that the last row may be partly filled: 10 frames in 4 rows give 2, and the
    // remainder of 2 makes it 3 columns.
    if (columns == 0)
        columns = frames / rows + (frames % rows > 0 ? 1 : 0);
    const float length = Optional(element, "length", 0.0f);
    const float padX = Optional(element, "padx", 0.0f);
    const float padY = Optional(element, "pady", 0.0f);

    SSpriteCell cell;
    cell.textureWidth = Optional(element, "tw", m_defaultTextureWidth);
    cell.textureHeight = Optional(element, "th", m_defaultTextureHeight);
    // Padding lies only between cells, so there is one less of it than there are columns. A block
    // 320 wide with 3 columns and padx 10 has cells of (320 - 20) / 3 = 100, starting 0, 110 and
    // 220 from its left edge.
    cell.width = (width - static_cast<float>(columns - 1) * padX) / static_cast<float>(columns);
    cell.height = (height - static_cast<float>(rows - 1) * padY) / static_cast<float>(rows);
    for (int row = 0; row < rows; ++row)
    {
        for (int column = 0; column < columns; ++column)
        {
            // Counts the frames of the whole animation, not of this block. After two earlier
            // frames the first one here gets the ending _frame_3, and those two also count towards
            // nFrames.
            const int count = static_cast<int>(animation.frames.size());
            if (count >= frames)
                return;
            cell.x = x + static_cast<float>(column) * (cell.width + padX);
            cell.y = y + static_cast<float>(row) * (cell.height + padY);
            auto info = std::make_unique<SSpriteInfo>();
            SetupSpriteInfo(*info, cell);
            ApplyFlips(*info, element);
            info->texture = &texture;
            const std::string frameName = name + "_frame_" + std::to_string(count + 1);
            animation.frames.push_back(
                {length, m_manager.AddSpriteInfoStruct(texture.name, frameName, std::move(info))});
        }
    }
}

SSpriteInfo* CSpriteXmlReader::ParseCell(const XMLElement& element, CTexture& texture)
{
    const std::string name = RequiredText(element, "name");
    SSpriteCell cell;
    cell.x = Required<float>(element, "x");
    cell.y = Required<float>(element, "y");
    cell.width = Required<float>(element, "w");
    cell.height = Required<float>(element, "h");
    cell.textureWidth = Optional(element, "tw", m_defaultTextureWidth);
    cell.textureHeight = Optional(element, "th", m_defaultTextureHeight);
    cell.trim.x = static_cast<float>(Optional(element, "ax", 0));
    cell.trim.y = static_cast<float>(Optional(element, "ay", 0));
    // The untrimmed frame defaults to the cell. With w 100, ax 10 and aw 120, the cell starts 10
    // pixels into the frame and leaves 10 empty on its right.
    cell.frameSize.x = element.Attribute("aw") ? static_cast<float>(Required<int>(element, "aw")) : cell.width;
    cell.frameSize.y = element.Attribute("ah") ? static_cast<float>(Required<int>(element, "ah")) : cell.height;
    const float scale = CTextureManager::GetSpriteScale(texture.quality);
    cell.scale = {scale, scale};

    auto info = std::make_unique<SSpriteInfo>();
    SetupSpriteInfo(*info, cell);
    ApplyFlips(*info, element);
    info->texture = &texture;
    return m_manager.AddSpriteInfoStruct(texture.name, name, std::move(info));
}

// The path is used as it stands, without folder or quality; the folder is handed on for the images
// that the file names. A failure inside is logged there and does not end this document.
void CSpriteXmlReader::ParseSubFile(const XMLElement& element, const std::string& folder)
{
    const std::string path = RequiredText(element, "name");
    std::string text;
    if (ReadAsset(path, text))
        ParseSpriteXmlDoc(path, text, folder, false);
}

// Returns false without a message of its own when the file does not open. An empty text counts as
// unreadable, so callers never parse one.
bool CSpriteXmlReader::ReadAsset(const std::string& path, std::string& text)
{
    const std::unique_ptr<IFile> file = m_fileIO.OpenFile(path, m_fileIO.m_asset, eFileOpenMode::Read);
    if (!file)
        return false;
    if (file->ReadString(text) && !text.empty())
        return true;
    QZLog("XML exists, but is unreadable (%s)", path);
    return false;
}
