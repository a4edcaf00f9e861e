/*
 * Builds font files on disk, lets the font manager read them and checks glyphs, error messages,
 * texture use and the change of language. Fonts are registered under an id that names a file, and
 * several ids or files may share one page. A page is asked for when a font on it gets its first
 * reference and given up when no font on it is used. The fixture sees this in the commands that
 * the fonts leave in the render queue, so no real texture is needed.
 */
#include "Framework/Graphics/Font/FontManager.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// Screen settings and render queue are single instances that outlive a test, so the destructor
// puts them back for the next one.
class FontManager : public testing::Test
{
protected:
    // With this resolution the fonts are read from the High folder.
    FontManager() { CScreenSettings::GetInstance().textureResolution = 1; }
    ~FontManager() override
    {
        CScreenSettings::GetInstance().textureResolution = 0;
        CRenderQueue::GetInstance().Clear();
    }

    // A glyph at a fixed place on the page. The advance is passed as the whole attribute, so that
    // a test can leave it out and damage the file.
    static std::string Char(int id, const std::string& advance = "xadvance='31'")
    {
        return "<char id='" + std::to_string(id) + "' x='64' y='2' width='30' height='36' xoffset='1' yoffset='9' " +
               advance + "/>";
    }
    static void WriteFont(const std::string& file, const std::string& page, const std::string& characters,
                          const std::string& quality = "High", const std::string& more = "")
    {
        // The page only has to exist. Its content is no picture and is not decoded in these tests.
        WriteTestFile("Assets/Fonts/" + quality + "/" + page + ".png", "image");
        WriteTestFile("Assets/Fonts/" + quality + "/" + file + ".fnt",
                      "<font><info face='Demo' size='48'/><common lineHeight='56' scaleW='256' scaleH='128'/>"
                      "<pages><page id='0' file='" +
                          page + ".png'/></pages><chars>" + characters + "</chars>" + more + "</font>");
    }
    static SLocalisedFontInfo Info(const std::string& id, const std::string& file, float scale = 1.0f)
    {
        SLocalisedFontInfo info;
        info.id = id;
        info.file = file;
        info.scale = scale;
        return info;
    }
    // What the fonts asked of the texture manager since the last call.
    static std::vector<std::string> TextureCommands()
    {
        CRenderQueue& queue = CRenderQueue::GetInstance();
        // The swap makes what was queued readable and opens a new frame, so each call returns just
        // the commands since the last one.
        queue.SwapBuffers();
        std::vector<std::string> commands;
        for (const STextureCommand& command : queue.ReadFrame().textureCommands)
        {
            if (const auto* const load = std::get_if<SLoadTexture>(&command))
                commands.push_back("load " + load->name);
            else if (const auto* const unload = std::get_if<SUnloadTexture>(&command))
                commands.push_back("unload " + unload->name);
        }
        return commands;
    }

    // Each member uses the ones above it, so the order of declaration matters for building and for
    // destroying them.
    WinFileIO fileIO;
    CTextureLoader loader{fileIO};
    CTextureManager textures{loader, fileIO};
    CFontManager fonts{&textures, &fileIO};
    CLogCapture log;
};

TEST_F(FontManager, ReadsGlyphsKerningAndSpaces)
{
    // The kerning of 65 with 99 names a glyph that the font lacks. It has to be passed over
    // without a message.
    WriteFont("demo", "demo_page", Char(32, "xadvance='14'") + Char(65) + Char(86) + Char(160), "High",
              "<kernings><kerning first='65' second='86' amount='-2'/><kerning first='65' second='99' amount='1'/>"
              "</kernings>");
    WriteFont("demo", "demo_page", "", "Ultra"); // not for this screen
    const std::shared_ptr<CFont> font = fonts.AddFont(Info("title", "demo", 0.5f));
    ASSERT_TRUE(font) << testing::PrintToString(log.m_lines);
    EXPECT_EQ(fonts.GetFont("title"), font);
    // 56 is halved twice, to 14. One half is the scale given to Info.
    EXPECT_EQ(font->GetLineHeight(), 56 * 0.5f * 0.5f);
    const SCharacter& v = font->GetCharacter(86, true);
    // Kerning is kept with the second glyph of a pair and asked for with the first. A pair that is
    // not listed gives 0.
    EXPECT_EQ(v.GetKerning(65), -2.0f);
    EXPECT_EQ(v.GetKerning(86), 0.0f);
    // The corners are upper left, lower left, upper right and lower right, as parts of a page of
    // 256 by 128: 64 + 30 = 94 across and 2 + 36 = 38 down.
    EXPECT_THAT(v.texCoords, ElementsAre(CVec2(0.25f, 2 / 128.0f), CVec2(0.25f, 38 / 128.0f),
                                         CVec2(94 / 256.0f, 2 / 128.0f), CVec2(94 / 256.0f, 38 / 128.0f)));
    // The no-break space takes the advance of the plain space, 14, and not the 31 from its own
    // entry. The wide space 12288 is not in the file and gets 14 too.
    EXPECT_EQ(font->GetCharacter(160, true).xadvance, 14.0f);
    EXPECT_EQ(font->GetCharacter(12288, true).xadvance, 14.0f);
    // An absent glyph can still be asked for. It has no advance, and nothing is logged.
    EXPECT_EQ(font->GetCharacter(99, true).xadvance, 0.0f);
    EXPECT_FALSE(font->HasCharacter(99));
    EXPECT_THAT(log.m_lines, IsEmpty());
}

TEST_F(FontManager, SaysWhyAFontIsMissing)
{
    WriteFont("narrow", "page", Char(65, ""));
    // Written by hand, since WriteFont would also create the page that has to be missing here.
    WriteTestFile("Assets/Fonts/High/unseen.fnt",
                  "<font><info face='' size='1'/><common lineHeight='1' scaleW='1' scaleH='1'/>"
                  "<pages><page id='0' file='unseen.png'/></pages><chars/></font>");
    EXPECT_FALSE(fonts.AddFont(Info("a", "narrow")));
    EXPECT_FALSE(fonts.AddFont(Info("b", "unseen")));
    EXPECT_FALSE(fonts.AddFont(Info("c", "absent")));
    EXPECT_FALSE(fonts.GetFont("a"));
    // Four lines belong to the glyph without an advance, five to the missing page, two to the
    // missing file, and the last to the failed GetFont above.
    EXPECT_THAT(log.m_lines,
                ElementsAre(HasSubstr("Failed to parse font XML:"),
                            HasSubstr("element 'char' has no attribute 'xadvance'"),
                            HasSubstr("No font definition for narrow"),
                            HasSubstr("Failed to import font definition 'narrow' for font 'a'"),
                            HasSubstr("File does not exist 'unseen'"), HasSubstr("Failed to parse font XML:"),
                            HasSubstr("the page 'unseen.png' is missing"), HasSubstr("No font definition for unseen"),
                            HasSubstr("font 'b'"), HasSubstr("Unable to find font file absent"), HasSubstr("font 'c'"),
                            HasSubstr("Couldn't find font 'a' in map")));
}

TEST_F(FontManager, APageIsLoadedWhileAnyOfItsFontsIsUsed)
{
    WriteFont("small", "shared", Char(65));
    WriteFont("large", "shared", Char(65));
    WriteFont("other", "alone", Char(65));
    fonts.ApplyFontDefinitions({Info("small", "small"), Info("large", "large"), Info("other", "other")});
    // Releasing a font that nobody has used gives a value of its own, and an unknown id gives -1.
    // Neither asks anything of the textures.
    EXPECT_EQ(fonts.ReleaseFontReference("small"), CReferenceCounted::c_NeverReferenced);
    EXPECT_EQ(fonts.AddFontReference("unknown"), -1);
    EXPECT_THAT(TextureCommands(), IsEmpty());

    EXPECT_EQ(fonts.AddFontReference("small"), 1);
    EXPECT_EQ(fonts.AddFontReference("small"), 2);
    EXPECT_EQ(fonts.AddFontReference("large"), 1);
    // Three references to two fonts on the same page load it once.
    EXPECT_THAT(TextureCommands(), ElementsAre("load shared"));
    EXPECT_EQ(fonts.ReleaseFontReference("large"), 0);
    // The shared page stays because the small font still uses it. A font that reaches 0 makes the
    // manager unload the pages of unused fonts, and so the page that was never loaded is named as
    // well.
    EXPECT_THAT(TextureCommands(), ElementsAre("unload alone"));
    EXPECT_EQ(fonts.ReleaseFontReference("small"), 1);
    EXPECT_EQ(fonts.ReleaseFontReference("small"), 0);
    // The first release leaves one reference and the second none, after which both pages are
    // unused. Their order is not fixed.
    EXPECT_THAT(TextureCommands(), UnorderedElementsAre("unload shared", "unload alone"));
}

TEST_F(FontManager, AnotherLanguageChangesTheFontsInPlace)
{
    WriteFont("latin", "latin_page", Char(65));
    WriteFont("title", "title_page", Char(65));
    WriteFont("greek", "greek_page", Char(913));
    fonts.ApplyFontDefinitions({Info("text", "latin"), Info("old", "latin"), Info("title", "title")});
    const std::shared_ptr<CFont> text = fonts.GetFont("text");
    fonts.AddFontReference("text");
    EXPECT_THAT(TextureCommands(), ElementsAre("load latin_page"));
    // Holds the font itself and not its id, so it follows a change of language only if the font
    // object stays the same.
    CTextObject shown(text, "A");
    shown.RefreshVertices();
    EXPECT_EQ(shown.GetTexture()->name, "latin_page");

    fonts.ApplyFontDefinitions({Info("text", "greek", 2.0f), Info("new", "greek"), Info("title", "title")});
    // The same object now has the glyphs of the other file. Its reference is carried over too: the
    // new page is loaded and the old one unloaded without anyone asking for the font again.
    EXPECT_EQ(fonts.GetFont("text"), text);
    EXPECT_TRUE(text->HasCharacter(913));
    shown.RefreshVertices();
    EXPECT_EQ(shown.GetTexture()->name, "greek_page");
    EXPECT_EQ(text->GetScale(), 2.0f);
    EXPECT_TRUE(fonts.GetFont("new")->HasCharacter(913));
    // An id that the new list leaves out remains usable with its former glyphs.
    EXPECT_TRUE(fonts.GetFont("old")->HasCharacter(65));
    EXPECT_THAT(TextureCommands(), UnorderedElementsAre("load greek_page", "unload latin_page"));

    // The same language again reads its files anew. One that has gone bad leaves the glyphs of before.
    WriteFont("greek", "greek_page", Char(914));
    // This glyph has no advance, so the file can no longer be read.
    WriteFont("title", "title_page", Char(66, ""));
    fonts.ApplyFontDefinitions({Info("text", "greek"), Info("title", "title")});
    EXPECT_TRUE(text->HasCharacter(914));
    // "new" is not in this list, but it uses the same file as "text" and is renewed along with it.
    EXPECT_TRUE(fonts.GetFont("new")->HasCharacter(914));
    EXPECT_TRUE(fonts.GetFont("title")->HasCharacter(65));
}
