// What the asset packer made of this build's sources.

#include "Framework/BaseApplication/App.h"
#include "Framework/IO/ZipArchive.h"
#include "Tests/Support/BuildPaths.h"

#include <gtest/gtest.h>
#include <tinyxml2.h>

#include <filesystem>

TEST(BuiltAssets, TheArchiveKnowsItsFolders)
{
    ASSERT_NE(CApp::OpenArchive(GetBuildFolder() + "/run/Assets/PWAR.jet"), nullptr);
    EXPECT_NE(C_ZipArchive::FindArchive("Assets/JSON/UILayout/"), nullptr);
    EXPECT_EQ(C_ZipArchive::FindArchive("Assets/JSON/NoSuchFolder/"), nullptr);
}

TEST(BuiltAssets, TheCellsOfASheetKeepApart)
{
    constexpr int c_borders = 4; // two pixels around each
    struct SCell
    {
        std::string name;
        int left, top, right, bottom;
    };
    int sheets = 0;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(GetBuildFolder() + "/content/Assets/Textures"))
    {
        tinyxml2::XMLDocument document;
        if (entry.path().extension() != ".xml" || document.LoadFile(entry.path().c_str()) != tinyxml2::XML_SUCCESS)
            continue;
        const tinyxml2::XMLElement* const sheet = document.RootElement()->FirstChildElement("FrameInformation");
        if (!sheet)
            continue;
        ++sheets;
        std::vector<SCell> cells;
        for (const auto* xml = sheet->FirstChildElement("Cell"); xml; xml = xml->NextSiblingElement("Cell"))
        {
            const int left = xml->IntAttribute("x");
            const int top = xml->IntAttribute("y");
            const SCell cell = {xml->Attribute("name"), left, top, left + xml->IntAttribute("w"),
                                top + xml->IntAttribute("h")};
            EXPECT_TRUE(cell.left >= 0 && cell.top >= 0 && cell.right <= sheet->IntAttribute("texw") &&
                        cell.bottom <= sheet->IntAttribute("texh"))
                << entry.path() << ": " << cell.name;
            for (const SCell& other : cells)
                EXPECT_TRUE(cell.left >= other.right + c_borders || other.left >= cell.right + c_borders ||
                            cell.top >= other.bottom + c_borders || other.top >= cell.bottom + c_borders)
                    << entry.path() << ": " << cell.name << " and " << other.name;
            cells.push_back(cell);
        }
    }
    EXPECT_GT(sheets, 0);
}
