#pragma once

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

// For tests that play stage files. Their sprites come from the sheet "shapes": "box" measures 20 x 10 units, "dot" 2
// x 2.
class CStageTest : public testing::Test
{
protected:
    CStageTest()
    {
        auto sheet = std::make_unique<CTexture>();
        sheet->name = "shapes";
        textures.AddTexture(std::move(sheet));
        AddShape("box", 20, 10);
        AddShape("dot", 2, 2);
    }

    // Writes the file into the folder "Stages/" and reads it; null when it can't be read.
    SCompoundSprite* Load(const std::string& text, const std::string& name = "stage.json")
    {
        WriteTestFile("Stages/" + name, text);
        return textures.LoadCompound("Stages/", name, false);
    }

    // The text of a file with these actors, timelines and further members.
    static std::string Stage(const std::string& actors, const std::string& timelines = "", const std::string& rest = "")
    {
        return R"({"stageOptions": {"Version": 1, "StageLength": 2, "SpriteInfo": [
                   {"SpriteInfo": "box", "Texture": "shapes"}, {"SpriteInfo": "dot", "Texture": "shapes"}]},
                   "actors": [)" +
               actors + R"(], "timelines": [)" + timelines + "]" + rest + "}";
    }

    WinFileIO fileIO;
    CTextureLoader loader{fileIO};
    CTextureManager textures{loader, fileIO};
    CLogCapture log;

private:
    void AddShape(const std::string& name, float width, float height)
    {
        auto shape = std::make_unique<SSpriteInfo>();
        SSpriteCell cell;
        cell.textureWidth = 64;
        cell.width = width;
        cell.height = height;
        SetupSpriteInfo(*shape, cell);
        shape->texture = textures.GetTexturePtr("shapes");
        textures.AddSpriteInfoStruct("shapes", name, std::move(shape));
    }
};
