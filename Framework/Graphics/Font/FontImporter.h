#pragma once

#include "Framework/Graphics/Font/FontDefinition.h"

#include <memory>
#include <string>

class CTextureManager;
class IFile;

// Reads one kind of font file.
class IFontImporter
{
public:
    virtual ~IFontImporter() = default;
    virtual bool CanImport(const std::string& fileName) const = 0;
    // Empty on failure. `gray` stores the page in two channels instead of four.
    virtual std::shared_ptr<const SFontDefinition> Import(IFile* file, bool gray) = 0;
};

// Reads ".fnt" files in XML, as bitmap font tools write them, and registers their page images as textures.
class CXmlFontImporter : public IFontImporter
{
public:
    explicit CXmlFontImporter(CTextureManager* textureManager) : m_textureManager(textureManager) {}
    bool CanImport(const std::string& fileName) const override;
    std::shared_ptr<const SFontDefinition> Import(IFile* file, bool gray) override;

private:
    // These throw for what is missing or no number.
    std::shared_ptr<const SFontDefinition> Parse(const std::string& xml, bool gray);
    CTexture* AddPageTexture(const std::string& file, bool gray);

    CTextureManager* m_textureManager;
};
