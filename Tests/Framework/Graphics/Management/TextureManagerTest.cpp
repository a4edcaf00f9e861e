/*
 * Writes small sprite documents to disk, lets the manager read them and checks the sprites,
 * animations and textures that result. The index names sheets, each of which has an XML document
 * and an image, and lookups then go by texture and sprite name. Later tests follow a texture
 * through request, decoding, ProcessLoader and unloading, where the order of calls decides what is
 * allowed. The last two tests leave the manager aside and check pixel copying and conversion
 * directly.
 */
#include "Framework/Graphics/Management/TextureManager.h"

#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::ElementsAre;
using testing::HasSubstr;

// The screen settings and the render queue are shared by the whole process, so the destructor
// resets them for the next test. The members are built in order of declaration because the loader
// needs the file access and the manager needs both; they are destroyed in reverse. The
// constructor's body runs after them, so the resolution applies to later calls, not to the
// manager's construction.
class TextureManager : public testing::Test
{
protected:
    TextureManager() { CScreenSettings::GetInstance().textureResolution = 3; }
    ~TextureManager() override
    {
        CScreenSettings::GetInstance().textureResolution = 0;
        CRenderQueue::GetInstance().Clear();
    }

    // A sheet of 1024 x 512 pixels with its image in a quality folder. The image is never decoded here.
    void AddSheet(const std::string& name, const std::string& children, const std::string& quality = "High")
    {
        // The image just has to exist: a sheet whose image is absent is reported and not added.
        WriteTestFile("Assets/Textures/" + quality + "/" + name + ".png", "image");
        WriteTestFile("Assets/Textures/" + quality + "/" + name + ".xml",
                      "<SpriteInformation><FrameInformation name='" + name + "' type='png' texw='1024' texh='512'>" +
                          children + "</FrameInformation></SpriteInformation>");
    }
    // Each call overwrites the index file, but the manager keeps what it read before, so a test
    // can add sheets step by step.
    void ReadIndex(const std::string& children, bool lowMemory = false)
    {
        WriteTestFile("Assets/Textures/SpriteInfo.xml", "<SpriteInformation>" + children + "</SpriteInformation>");
        EXPECT_TRUE(m_manager.LoadTextureXMLFile("Assets/Textures/SpriteInfo.xml", lowMemory));
    }

    WinFileIO m_fileIO;
    CTextureLoader m_loader{m_fileIO};
    CTextureManager m_manager{m_loader, m_fileIO};
    CLogCapture m_log;
};

static std::string CellXml(const std::string& name, int x = 0)
{
    return "<Cell name='" + name + "' x='" + std::to_string(x) + "' y='0' w='8' h='8'/>";
}

TEST_F(TextureManager, CellOfALowerQualityIsScaledAndCentredOnItsFrame)
{
    AddSheet("InGame", "<Cell name='pop' x='10' y='20' w='100' h='50' ax='3' ay='4' aw='110' ah='60'/>");
    ReadIndex("<SpriteInfoXml name='InGame'/>");
    const SSpriteInfo* pop = m_manager.GetSpriteInfoPtr("InGame", "pop");
    ASSERT_TRUE(pop);
    EXPECT_EQ(pop->texture, m_manager.GetTexturePtr("InGame"));
    EXPECT_EQ(pop->texture->quality, eTextureSize::High);
    // High sheets are shown at half their pixel size, so the frame of 110 x 60 becomes 55 x 30.
    // Vertices are measured from the frame's centre: the left edge is (3 - 55) / 2 = -26 and the
    // right edge (3 + 100 - 55) / 2 = 24. Texture coordinates keep the sheet's pixels.
    EXPECT_EQ(pop->spriteWidth, 55.0f);
    EXPECT_EQ(pop->spriteHeight, 30.0f);
    EXPECT_EQ(pop->vertices[0], CVec2(-26.0f, -13.0f));
    EXPECT_EQ(pop->vertices[2], CVec2(24.0f, 12.0f));
    EXPECT_EQ(pop->vertexTexCoords[0], CVec2(10.0f / 1024, 20.0f / 512));
    EXPECT_EQ(pop->vertexTexCoords[2], CVec2(110.0f / 1024, 70.0f / 512));
    EXPECT_THAT(m_log.m_lines, ElementsAre());
}

TEST_F(TextureManager, MissingFilesAreReportedOnceAndReadingGoesOn)
{
    AddSheet("bare", CellXml("a"));
    std::filesystem::remove("Assets/Textures/High/bare.png");
    AddSheet("broken", "<Cell name='a' x='no number' y='0' w='1' h='1'/>");
    AddSheet("whole", CellXml("a"));
    // Sheets that lack an image or have a bad number are skipped, and 'none' is silent because it
    // is not required. The absence of 'required' ends the reading: 'after' has no files either and
    // would otherwise add a message.
    ReadIndex("<SpriteInfoXml name='bare'/><SpriteInfoXml name='broken'/><SpriteInfoXml name='none' required='no'/>"
              "<SpriteInfoXml name='whole' wrap='true'/>"
              "<SpriteInfoXml name='required'/><SpriteInfoXml name='after'/><SubXMLFile name='never read'/>");
    EXPECT_THAT(m_log.m_lines, ElementsAre(HasSubstr("File does not exist 'bare', 'Assets/Textures/'."),
                                           HasSubstr("'x' of element 'Cell'"),
                                           HasSubstr("No XML file exists for texture 'required'.")));
    EXPECT_FALSE(m_manager.GetTexture("bare"));
    EXPECT_TRUE(m_manager.SpriteInfoExists("whole", "a"));
    EXPECT_TRUE(m_manager.GetTexturePtr("whole")->wrap);
}

TEST_F(TextureManager, MissingSpritesShowTheErrorSheet)
{
    AddSheet("some", CellXml("a"));
    ReadIndex("<SpriteInfoXml name='some'/>");
    // Without an error sheet the result is null. The same question below gets an answer, so the
    // miss must not be remembered.
    EXPECT_FALSE(m_manager.GetSpriteInfoPtr("some", "b"));

    AddSheet("error", CellXml("sprite_not_found") + CellXml("texture_not_found"));
    ReadIndex("<SpriteInfoXml name='error'/>");
    EXPECT_EQ(m_manager.GetSpriteInfoPtr("some", "b")->name, "sprite_not_found");
    EXPECT_EQ(m_manager.GetSpriteInfoPtr("other", "b")->name, "texture_not_found");
    // The error sheet does not replace its own missing sprites, so callers must still expect null.
    EXPECT_FALSE(m_manager.GetSpriteInfoPtr("error", "b"));
}

TEST_F(TextureManager, AnimationsKeepTheirFramesWhenCellsAreNamedTwice)
{
    AddSheet("some", CellXml("a", 16) + "<Animation name='walk' loop='1' length='2.0'>" + CellXml("a", 32) +
                         CellXml("b") +
                         "<CellBlock name='run' x='0' y='0' w='32' h='20' nFrames='5' nRows='2' padx='1'/>"
                         "</Animation>"
                         "<Animation name='bad'><CellBlock name='c' x='0' y='0' w='9' h='9' nFrames='5' nRows='0'/>"
                         "</Animation>");
    ReadIndex("<SpriteInfoXml name='some'/>");
    const SSpriteInfo* a = m_manager.GetSpriteInfoPtr("some", "a");
    // The first cell of that name would give 16 / 2 = 8. The later one wins, and the frame must
    // point to the same sprite that the lookup returns.
    EXPECT_EQ(a->cellX, 16.0f); // the second one's, 32 pixels

    const SAnimationInfo* walk = m_manager.GetAnimationInfoPtr("some", "walk");
    ASSERT_TRUE(walk);
    // The cells a and b come first and the block supplies the other three, so its nFrames of 5
    // covers the whole animation. Each frame then lasts 2.0 / 5 = 0.4.
    ASSERT_EQ(walk->frames.size(), 5u);
    EXPECT_TRUE(walk->loop);
    EXPECT_EQ(walk->frames[0].sprite, a);
    EXPECT_EQ(walk->frames[0].length, 0.4f);
    // Frames of a block have pixel size: three columns of ten with gaps of one, two rows.
    const SSpriteInfo* last = walk->frames[4].sprite;
    EXPECT_EQ(last->name, "run_frame_5");
    // The third column starts at 2 * (10 + 1) = 22, as the width of a column is (32 - 2) / 3 = 10.
    EXPECT_EQ(last->cellX, 22.0f);
    EXPECT_EQ(last->cellY, 0.0f);
    EXPECT_EQ(last->cellHeight, 10.0f);
    // A block with no rows can't be cut into frames, and its animation is not kept.
    EXPECT_FALSE(m_manager.GetAnimationInfoPtr("some", "bad"));
}

TEST_F(TextureManager, FlipsMirrorTheVerticesAndTurnsTheCorners)
{
    AddSheet("some", "<Cell name='x' x='0' y='0' w='64' h='32' flipx='1'/>"
                     "<Cell name='y' x='0' y='0' w='64' h='32' flipy='1'/>"
                     "<Cell name='turned' x='0' y='0' w='64' h='32' rotate='1'/>");
    ReadIndex("<SpriteInfoXml name='some'/>");
    // These are the sheet's top right and bottom left corners for a cell of 64 x 32 at the origin.
    const CVec2 right(64.0f / 1024, 0.0f);
    const CVec2 bottom(0.0f, 32.0f / 512);
    const SSpriteInfo* x = m_manager.GetSpriteInfoPtr("some", "x");
    EXPECT_EQ(x->corners[SSpriteInfo::TopLeft], bottom);
    // Unflipped, the first vertex would be (-16, -8), half of the 32 x 16 sprite. So flipx changes
    // the sign of y and flipy that of x.
    EXPECT_EQ(x->vertices[0], CVec2(-16.0f, 8.0f));
    const SSpriteInfo* y = m_manager.GetSpriteInfoPtr("some", "y");
    EXPECT_EQ(y->corners[SSpriteInfo::TopLeft], right);
    EXPECT_EQ(y->vertices[0], CVec2(16.0f, -8.0f));
    const SSpriteInfo* turned = m_manager.GetSpriteInfoPtr("some", "turned");
    EXPECT_EQ(turned->corners[SSpriteInfo::TopLeft], right);
    EXPECT_EQ(turned->triangles[0], right);
    // A turned sprite reports its sides exchanged, 16 being half the cell's height, but its
    // vertices stay as they were. The turn lies in the texture corners.
    EXPECT_EQ(turned->spriteWidth, 16.0f);
    EXPECT_EQ(turned->vertices[0], CVec2(-16.0f, -8.0f));
}

TEST_F(TextureManager, DocumentsThatNameThemselvesEnd)
{
    AddSheet("loop", "");
    // Replaces the sheet's document with one that names itself twice and also the index that led
    // to it. Reading must end, and with few messages.
    WriteTestFile("Assets/Textures/High/loop.xml",
                  "<SpriteInformation><SpriteInfoXml name='loop'/><SpriteInfoXml name='loop'/>"
                  "<SubXMLFile name='Assets/Textures/SpriteInfo.xml'/>"
                  "</SpriteInformation>");
    ReadIndex("<SpriteInfoXml name='loop'/>");
    EXPECT_LE(m_log.m_lines.size(), 5u);
}

TEST_F(TextureManager, FormatsFollowTheIndexAndTheMemory)
{
    AddSheet("plain", "");
    AddSheet("small", "");
    WriteTestFile("Assets/Textures/photo.jpg", "image");
    WriteTestFile("Assets/Textures/more.xml",
                  "<SpriteInformation><Textures premultiply_alpha='y'><Texture name='photo' type='jpg'/></Textures>"
                  "</SpriteInformation>");
    ReadIndex("<SpriteInfoXml name='plain'/><SpriteInfoXml name='small' target_format='RGB_565'/>"
              "<SubXMLFile name='Assets/Textures/more.xml'/>",
              true);
    // With low memory a sheet falls back to 16 bits, unless the index names a format, as it does
    // for 'small'. The photo lies outside the quality folders and takes its premultiplication from
    // the enclosing group.
    EXPECT_EQ(m_manager.GetTexturePtr("plain")->targetFormat, ePixelFormat::RGBA_4444);
    EXPECT_EQ(m_manager.GetTexturePtr("small")->targetFormat, ePixelFormat::RGB_565);
    const CTexture* photo = m_manager.GetTexturePtr("photo");
    EXPECT_EQ(photo->sourceFormat, ePixelFormat::RGB_888);
    EXPECT_EQ(photo->quality, eTextureSize::None);
    EXPECT_TRUE(photo->premultiplied);
}

TEST_F(TextureManager, FirstReferenceLoadsAndLastUnloads)
{
    AddSheet("some", "");
    ReadIndex("<SpriteInfoXml name='some'/>");
    CRenderQueue& queue = CRenderQueue::GetInstance();
    // Swapping makes the commands written since the last call readable, so each call counts just
    // the steps before it and their order matters.
    const auto commandsOfFrame = [&queue]
    {
        queue.SwapBuffers();
        return queue.ReadFrame().textureCommands.size();
    };
    EXPECT_EQ(m_manager.AddTextureReference("none"), -1);
    // Releasing a texture without references must neither count below zero nor send an unload.
    EXPECT_EQ(m_manager.ReleaseTextureReference("some"), CReferenceCounted::c_NeverReferenced);
    EXPECT_EQ(commandsOfFrame(), 0u);
    EXPECT_EQ(m_manager.AddTextureReference("some"), 1);
    EXPECT_EQ(commandsOfFrame(), 1u);
    EXPECT_EQ(m_manager.AddTextureReference("some"), 2);
    EXPECT_EQ(m_manager.ReleaseTextureReference("some"), 1);
    // One reference came and one went, but the texture stayed in use, so nothing is sent.
    EXPECT_EQ(commandsOfFrame(), 0u);
    EXPECT_EQ(m_manager.ReleaseTextureReference("some"), 0);
    EXPECT_EQ(commandsOfFrame(), 1u);
    EXPECT_FALSE(m_manager.RequestTextureLoad("some"));
}

TEST_F(TextureManager, ATextureBeingLoadedIsUnloadedOnceItIsReady)
{
    WriteTestFile("Assets/Textures/a.png", EncodePng(MakeGradient(4, 4, 4)));
    CTexture* texture = m_manager.AddTexture("Assets/Textures/", "a", "a");
    m_manager.LoadTexture("a", eTextureLoadMethod::Immediate);
    EXPECT_EQ(texture->state, eTextureState::Decoded);
    EXPECT_TRUE(m_manager.IsTextureRequested("a"));
    // Decoded but not yet delivered, the texture is still in the loader's hands and can't be
    // unloaded. ProcessLoader delivers it, and then unloading works.
    EXPECT_FALSE(m_manager.UnloadTexture("a"));
    m_manager.ProcessLoader();
    EXPECT_TRUE(m_manager.UnloadTexture("a"));
    EXPECT_FALSE(m_manager.IsTextureRequested("a"));

    m_manager.LoadTexture("a", eTextureLoadMethod::Background);
    // Would not end if the earlier unload had left the texture in a state that blocks a new load.
    while (texture->state != eTextureState::Ready)
        m_manager.ProcessLoader();
}

TEST_F(TextureManager, ATextureThatIsStillInLineIsGivenUpAtOnce)
{
    CTexture* last = nullptr;
    for (const std::string name : {"a", "b", "c"})
    {
        WriteTestFile("Assets/Textures/" + name + ".png", EncodePng(MakeGradient(4, 4, 4)));
        last = m_manager.AddTexture("Assets/Textures/", name, name);
        m_manager.LoadTexture(name, eTextureLoadMethod::Background);
    }
    // Nothing has called ProcessLoader, so the thread can't get past the texture after the first,
    // and the third is still untouched. It can be dropped at once and must still load when
    // requested again.
    EXPECT_TRUE(m_manager.UnloadTexture("c"));
    EXPECT_FALSE(m_manager.IsTextureRequested("c"));
    m_manager.LoadTexture("c", eTextureLoadMethod::Background);
    while (last->state != eTextureState::Ready)
        m_manager.ProcessLoader();
}

TEST_F(TextureManager, DownloadedPicturesAreReadFromWhereTheyLie)
{
    WriteTestFile("downloads/news.png", EncodePng(MakeGradient(4, 4, 4)));
    const std::string path = std::filesystem::absolute("downloads/news.png");
    // External storage takes the absolute path with its extension as it is, outside the asset
    // folder.
    const CTexture* texture =
        m_manager.CreateTexture("news", path, eTextureType::Png, eTextureSize::None, false, eTextureStorage::External);
    m_manager.LoadTexture("news", eTextureLoadMethod::Immediate);
    EXPECT_EQ(texture->state, eTextureState::Decoded);
}

TEST_F(TextureManager, ARefusedTextureLivesUntilItsFrameIsDrawn)
{
    auto first = std::make_unique<CTexture>();
    first->name = "avatar";
    CTexture* kept = m_manager.AddTexture(std::move(first));
    auto second = std::make_unique<CTexture>();
    second->name = "avatar";
    CTexture* refused = second.get();
    // The manager takes the second texture over but answers with the first, so callers must go on
    // with the returned pointer.
    EXPECT_EQ(m_manager.AddTexture(std::move(second)), kept);
    m_manager.ProcessLoader();
    // Writing here needs the object to be alive after one ProcessLoader. If it were freed too
    // early, a memory checker would show it more reliably than the test's own result.
    refused->width = 1; // its upload and the frame that shows it come about now
    m_manager.ProcessLoader();
    EXPECT_EQ(m_manager.GetTexturePtr("avatar"), kept);
}

TEST(Texture, PixelRectanglesStopAtTheEdges)
{
    CTexture texture;
    texture.width = 100;
    texture.height = 12;
    // The zeros from calloc ensure that each 7 counted below comes from the copied rectangle.
    texture.SetPixels(PixelBuffer(static_cast<uint8_t*>(std::calloc(100 * 12, 4))), 100 * 12 * 4);
    const std::vector<uint8_t> source(10 * 10 * 4, 7);
    texture.WritePixelRectangle({source.data(), 10, 10, 0, 0}, 95, 5, 10, 10);
    const uint8_t* pixels = texture.GetPixels();
    // From (95, 5) there is room for 5 columns and 7 rows of the 10 x 10 source, four bytes each.
    EXPECT_EQ(std::count(pixels, pixels + 100 * 12 * 4, 7), 5 * 7 * 4);
    EXPECT_EQ(pixels[(5 * 100 + 95) * 4], 7);
}

TEST(PixelConversion, PacksColoursAndAlignsRows)
{
    const uint8_t pixels[] = {0x12, 0x34, 0x56, 0x78, 0xff, 0xff, 0xff, 0xff, 0, 0, 0, 0xff};
    const struct
    {
        // The expected values come from the first pixel. For RGB_565 the lowest bits are dropped:
        // 0x12 >> 3 = 2, 0x34 >> 2 = 13, 0x56 >> 3 = 10. The grey formats take the green value
        // 0x34 and put alpha in the high byte; premultiplied, the grey is 120 * 52 / 255 = 24.
        ePixelFormat format;
        int first;
    } cases[] = {{ePixelFormat::RGBA_4444, 0x1357},
                 {ePixelFormat::RGB_565, 2 << 11 | 13 << 5 | 10},
                 {ePixelFormat::GA_88, 0x34 | 0x78 << 8},
                 {ePixelFormat::GA_88_PreMult, 0x78 * 0x34 / 255 | 0x78 << 8}};
    for (const auto& expected : cases)
    {
        // Three pixels in one column, each row with one 16-bit value to spare.
        const PixelBuffer result =
            PIXEL_CONVERSION::ConvertPixels(pixels, ePixelFormat::RGBA_8888, expected.format, 1, 3);
        ASSERT_TRUE(result);
        EXPECT_EQ(result[0] | result[1] << 8, expected.first);
        // Rows are aligned to 4 bytes, so the white second pixel starts at byte 4. Without the
        // spare value, the black third pixel would be there.
        EXPECT_EQ(result[4] | result[5] << 8, 0xffff);
    }
    CLogCapture log;
    // A target without a conversion gives null and a message, so callers must check the result.
    EXPECT_FALSE(PIXEL_CONVERSION::ConvertPixels(pixels, ePixelFormat::RGBA_8888, ePixelFormat::RGBA_5551, 1, 3));
    EXPECT_TRUE(log.Has("Unhandled source pixel format: 1."));
}
