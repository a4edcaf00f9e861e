/*
 * Checks how CLoc reads the language list and the files it names, and how it finds texts, fonts
 * and languages. A text's number is set by the English file; other languages are matched to it by
 * key. CLoc reads the list while it is constructed, so a test writes its files first. Localisation
 * works with small made-up files, ShippedLanguages with copies of the real ones.
 */
#include "Framework/Loc/Loc.h"

#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::ElementsAre;
using testing::HasSubstr;

class Localisation : public testing::Test
{
protected:
    // The settings are a singleton that outlives the test, so a changed resolution would leak into
    // the next one.
    ~Localisation() override { CScreenSettings::GetInstance().textureResolution = 0; }

    static void WriteLanguage(const std::string& file, const std::string& texts,
                              const std::string& fonts = "<FontDefinitions/>")
    {
        WriteTestFile("Assets/Loc/" + file + ".xml",
                      "<LocData><Language>" + texts + "</Language>" + fonts + "</LocData>");
    }
    // English, a translation that lacks and reorders texts, and one that nobody can read.
    static void WriteLanguages()
    {
        // Only four of these six languages remain: the file of "it" doesn't exist, and "en-gb"
        // names a file that "en" already has.
        WriteTestFile(
            "Assets/Loc/Languages.xml",
            "<Languages><L lang='en' file='english'>English</L><L lang='pt-br' file='portuguese'>Português</L>"
            "<L lang='zh-hant' file='chinese'/><L lang='fr' file='broken'>Français</L>"
            "<L lang='it' file='missing'/><L lang='en-gb' file='english'/></Languages>");
        // Numbers run on across the IDS groups: LOC_FIRST is 0, LOC_SECOND 1, LOC_THIRD 2 and the
        // two tiny ones 3 and 4. The backslash and n in LOC_SECOND are two characters in the file
        // and become a line feed on loading.
        WriteLanguage("english",
                      "<IDS><T id='LOC_FIRST' l='7'>First</T><T id='LOC_SECOND'>Two\\nlines</T></IDS>"
                      "<IDS><T id='LOC_THIRD'>  Third &amp; last\n</T><T id='tiny'>1</T><T id='tiny'>2</T></IDS>");
        WriteLanguage("portuguese", "<T id='LOC_NEW'>Novo</T><T id='LOC_SECOND'>Segundo</T><T id='LOC_FIRST'/>");
        WriteLanguage("chinese", "");
        // Well-formed xml, but without the FontDefinitions that the other files have, and that is
        // enough to make loading fail.
        WriteTestFile("Assets/Loc/broken.xml", "<LocData><Language><T id='LOC_FIRST'>Premier</T></Language></LocData>");
    }

    WinFileIO fileIO;
    CLogCapture log;
};

TEST_F(Localisation, ANumberMeansTheSameTextInEveryLanguage)
{
    WriteLanguages();
    CLoc loc(&fileIO);
    EXPECT_THAT(log.m_lines,
                ElementsAre(HasSubstr("Could not find language 'missing' at path 'Assets/Loc/missing.xml'."),
                            HasSubstr("Adding language with duplicate filename 'english'.")));
    EXPECT_EQ(loc.GetText(1), "Two\nlines");
    EXPECT_EQ(loc.GetText("LOC_THIRD"), "  Third & last\n");
    EXPECT_EQ(loc.GetText("tiny"), ""); // too short for a key, yet each has its number
    EXPECT_EQ(loc.GetText(4), "2");

    // As the language screen does it, there and back.
    for (int round = 0; round < 2; ++round)
    {
        EXPECT_TRUE(loc.UnloadLanguage("en"));
        // With the current language unloaded, a lookup gives an empty text.
        EXPECT_EQ(loc.GetText(0), "");
        // A language has to be loaded before it can be set.
        EXPECT_FALSE(loc.SetLanguage("pt-br"));
        EXPECT_TRUE(loc.LoadLanguage("pt-br"));
        EXPECT_TRUE(loc.SetLanguage("pt-br"));
        // The translation of LOC_FIRST is empty, so the English text and its l of 7 stand in, even
        // though English was unloaded above.
        EXPECT_EQ(loc.GetText(0), "First");
        EXPECT_EQ(loc.GetText(1), "Segundo");
        // English lacks this key. Its own five texts hold 0 to 4, and the additional one goes to
        // 65536 + 5, far away from them.
        EXPECT_EQ(loc.GetText(65536 + 5), "Novo");
        EXPECT_EQ(loc.FindText("LOC_FIRST")->l, 7);

        EXPECT_TRUE(loc.UnloadLanguage("pt-br"));
        EXPECT_TRUE(loc.LoadLanguage("en"));
        EXPECT_TRUE(loc.SetLanguage("en"));
        EXPECT_EQ(loc.GetText(1), "Two\nlines");
        EXPECT_FALSE(loc.HasText("LOC_NEW"));
    }

    // A failed load leaves the current language alone, so English still answers at the end.
    EXPECT_FALSE(loc.LoadLanguage("fr"));
    EXPECT_FALSE(loc.SetLanguage("fr"));
    EXPECT_THAT(log.m_lines[log.m_lines.size() - 2],
                HasSubstr("Exception while parsing xml in file 'Assets/Loc/broken.xml': Line 1: no element"));
    EXPECT_EQ(loc.GetText(0), "First");
}

TEST_F(Localisation, ANumberedTextStandsAtItsNumber)
{
    WriteTestFile("Assets/Loc/Languages.xml", "<Languages><L lang='en' file='english'/></Languages>");
    // LOC_0002 comes first in the file and still gets number 2. The digits of LOC_999999999 are
    // too large for a number and LOC_12th has letters after its digits, so both count as names and
    // take the next places, 5 and 6.
    WriteLanguage("english", "<IDS><T id='LOC_0002'>Two</T><T id='LOC_0001'>One</T></IDS>"
                             "<IDS><T id='LOC_0004'>Four</T><T id='LOC_999999999'>A name</T><T id='LOC_12th'/></IDS>");
    CLoc loc(&fileIO);
    EXPECT_EQ(loc.GetText(1), "One");
    EXPECT_EQ(loc.GetText(2), "Two");
    EXPECT_EQ(loc.GetText(4), "Four");
    EXPECT_EQ(loc.GetText(5), "A name");
    // Five texts, but seven entries: the gaps at 0 and 3 are filled as well.
    EXPECT_EQ(loc.FindLanguage(false, "en")->textsById.size(), 7u);
}

TEST_F(Localisation, LanguagesAreFoundByTheCodesOfMachines)
{
    WriteLanguages();
    const CLoc loc(&fileIO);
    struct SCase
    {
        const char* code;
        const char* exact;
        const char* withBase;
    };
    // The exact search ignores case and lets zh-Hant-TW find zh-hant. With the base allowed, the
    // language part alone is enough, so pt_PT finds pt-br. "fr" is found although its file can't
    // be loaded.
    const SCase cases[] = {
        {"en", "en", "en"},  {"FR", "fr", "fr"},     {"fr_FR", "", "fr"}, {"zh-Hant-TW", "zh-hant", "zh-hant"},
        {"pt", "", "pt-br"}, {"pt_PT", "", "pt-br"}, {"de", "", ""}};
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c.code);
        const auto find = [&](bool allowBase)
        {
            const SLanguage* const language = loc.FindLanguage(allowBase, c.code);
            return language ? language->code : "";
        };
        EXPECT_EQ(find(false), c.exact);
        EXPECT_EQ(find(true), c.withBase);
    }
}

TEST_F(Localisation, FontsComeFromTheSetOfTheScreenOrTheNextLowerOne)
{
    WriteTestFile("Assets/Loc/Languages.xml", "<Languages><L lang='en' file='english'/></Languages>");
    WriteLanguage("english", "",
                  "<FontDefinitions><Low><font id='title'>low</font></Low>"
                  "<High reverseLineSplit='1'><font id='title' scale='0.5' gray='1' outline='1' "
                  "out_colour='1 2\t3 255' out_thickness='0.25'>high</font>"
                  "<font id='plain' out_colour='broken'>high</font></High></FontDefinitions>");
    for (const auto& [resolution, file] : {std::pair(0, "low"), std::pair(3, "high")})
    {
        // Set before CLoc is constructed; a change of resolution afterwards is not covered here.
        CScreenSettings::GetInstance().textureResolution = resolution;
        CLoc loc(&fileIO);
        ASSERT_TRUE(loc.GetCurrentFontDefinitions()) << resolution;
        EXPECT_EQ(loc.GetCurrentFontDefinitions()->front().file, file);
        // The attribute stands on the High element, yet each font carries it.
        EXPECT_EQ(loc.GetCurrentFontDefinitions()->front().reverseLineSplit, resolution == 3);
        if (resolution == 0)
            continue;
        const SLocalisedFontInfo& title = loc.GetCurrentFontDefinitions()->front();
        EXPECT_EQ(title.scale, 0.5f);
        EXPECT_TRUE(title.gray && title.outline);
        // Spaces and tabs both separate the four numbers. A colour that can't be read becomes
        // black, as the last check shows.
        EXPECT_EQ(title.out_colour, CRGBA(1, 2, 3, 255));
        EXPECT_EQ(title.out_thickness, 0.25f);
        EXPECT_EQ(loc.GetCurrentFontDefinitions()->back().out_colour, c_Black);
    }
}

// With the files that the game comes with.
class ShippedLanguages : public Localisation
{
protected:
    ShippedLanguages()
    {
        // copy creates the last folder of its target but not the parents, so Assets has to exist.
        std::filesystem::create_directories("Assets");
        std::filesystem::copy(GetSourceFolder() + "/Assets/Loc", "Assets/Loc");
    }
};

TEST_F(ShippedLanguages, TimesReadWell)
{
    CLoc loc(&fileIO);
    struct SCase
    {
        int seconds;
        const char* span;
        const char* duration;
        const char* display;
    };
    // The span shows the two largest units and keeps a zero in the second, the duration lists all
    // units that aren't zero, and the display names the largest alone. Units are cut off, not
    // rounded: 7199 seconds are one second short of two hours and still show as 1 hour. 90061 is
    // 86400 + 3600 + 60 + 1, one of each unit. Nothing is larger than a day.
    const SCase cases[] = {{0, "0s", "0 seconds", "0 seconds"},
                           {59, "59s", "59 seconds", "59 seconds"},
                           {61, "1m 1s", "1 minute 1 second", "1 minute"},
                           {7199, "1h 59m", "1 hour 59 minutes 59 seconds", "1 hour"},
                           {3600, "1h 0m", "1 hour", "1 hour"},
                           {90061, "1d 1h", "1 day 1 hour 1 minute 1 second", "1 day"},
                           {31 * 86400, "31d 0h", "31 days", "31 days"}};
    for (const SCase& c : cases)
    {
        EXPECT_EQ(loc.FormatTimeSpan(c.seconds), c.span);
        EXPECT_EQ(loc.FormatDuration(c.seconds), c.duration);
        EXPECT_EQ(loc.GetDurationDisplay(c.seconds), c.display);
    }
    EXPECT_EQ(loc.FormatTimeSpan(-5), "0s");
}

// What the program fills into a text, in order: "s" and "d" of "%s popped %d".
static std::string GetConversions(const std::string& text)
{
    std::string letters;
    for (size_t at = text.find('%'); at != std::string::npos; at = text.find('%', at + 1))
    {
        // Skips sign, width and precision, so "%02d" gives "d". A doubled percent sign gives "%"
        // and isn't taken as the start of another conversion. A lone one at the end of the text
        // finds nothing and ends the loop.
        at = text.find_first_not_of("0123456789.-+", at + 1);
        if (at == std::string::npos)
            break;
        letters += text[at];
    }
    return letters;
}

// The game asks for texts by number: a line too many in the English file would shift the texts up to the next gap.
TEST_F(ShippedLanguages, EveryNumberedTextStandsAtItsNumber)
{
    // Covers LOC_0000 to LOC_3134 and has to grow along with the English file.
    constexpr int c_numberedTexts = 3135;
    CLoc loc(&fileIO);
    EXPECT_THAT(log.m_lines, ElementsAre());
    for (int id = 0; id < c_numberedTexts; ++id)
        ASSERT_EQ(loc.FindTextById(id)->key, StringHelper::Format("LOC_%04d", id));
    EXPECT_EQ(loc.GetText(2), ",");
    // The loop unloads nothing, so English stays in place to compare with.
    const SLanguage& english = *loc.FindLanguage(false, "en");
    for (const auto& [code, name] : loc.GetLanguageNames())
    {
        SCOPED_TRACE(name);
        EXPECT_TRUE(loc.LoadLanguage(code));
        const SLanguage& language = *loc.FindLanguage(false, code);
        // Only English may add texts: a key that it lacks is misspelt.
        ASSERT_EQ(language.textsById.size(), english.textsById.size());
        // Arguments are filled in by position, so a translation may not even swap "%s" and "%d".
        for (const auto& [id, text] : language.textsById)
            EXPECT_EQ(GetConversions(text->text), GetConversions(english.textsById.at(id)->text)) << text->key;
    }
}
