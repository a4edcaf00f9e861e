#pragma once

#include "Framework/Graphics/Management/Texture.h"

#include <string>
#include <vector>

class CBaseFileIO;
class CTextureManager;
struct SAnimationInfo;
struct SSpriteInfo;

namespace tinyxml2
{
class XMLElement;
}

// Reads texture XML into the texture manager. A document under the root "SpriteInformation" is read in two passes:
//
//   <SpriteInfoXml name="InGame"/>       first: the sheet's own XML, "InGame.xml" of the best quality folder with it
//   <FrameInformation name="InGame" type="png" texw="1024" texh="512">      then: an image with its cells
//     <Cell name="pop" x="10" y="20" w="100" h="50"/>
//     <Animation name="burst" length="0.5"> cells, or blocks of equal cells </Animation>
//   </FrameInformation>
//   <Textures> images without cells </Textures>
//   <SubXMLFile name="Assets/Textures/more.xml"/>
//
// A missing or unreadable attribute ends its document; what was read before stays.
class CSpriteXmlReader
{
public:
    CSpriteXmlReader(CTextureManager& manager, CBaseFileIO& fileIO);

    // The path only says where the text came from. False when the text could not be read to its end.
    bool ParseSpriteXmlDoc(const std::string& path, const std::string& text, std::string folder, bool lowMemory);

private:
    using XMLElement = tinyxml2::XMLElement;

    void ParseDocument(const std::string& text, std::string& folder, bool lowMemory);
    bool ParseIndexEntry(const XMLElement& entry, std::string& folder, bool lowMemory);
    void ApplyIndexEntry(const XMLElement& entry, const std::string& name, bool lowMemory);
    void ParseTextures(const XMLElement& element, const std::string& folder);
    void ParseFrameInformation(const XMLElement& element, const std::string& folder);
    void ParseAnimation(const XMLElement& element, CTexture& texture);
    void ParseCellBlock(const XMLElement& element, CTexture& texture, SAnimationInfo& animation);
    SSpriteInfo* ParseCell(const XMLElement& element, CTexture& texture);
    void ParseSubFile(const XMLElement& element, const std::string& folder);
    bool ReadAsset(const std::string& path, std::string& text);

    CTextureManager& m_manager;
    CBaseFileIO& m_fileIO;
    std::vector<std::string> m_openDocuments; // a document may name others, but not itself
    int m_defaultTextureWidth = 0;            // of the FrameInformation being read
    int m_defaultTextureHeight = 0;
    bool m_imageMissing = false; // reported already
};
