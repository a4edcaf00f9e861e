/*
 * Checks how a text object lays out its lines, fits them to a width and hands them to the
 * renderer. Layout is read from the vertices after RefreshVertices, six for each visible
 * character. Drawing is read from the render queue, which Draw turns into one line of text with
 * shader parameters and quads. The test fonts have glyphs 10 wide, so widths and positions can be
 * worked out by hand. One font is a bitmap, the other a distance field, and they carry their
 * colours in different ways.
 */
#include "Framework/Graphics/Font/TextObject.h"

#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/StringHelper.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TestFont.h"

#include <gtest/gtest.h>

#include <cstring>

// Render manager, render queue and the legacy switch are shared by the whole program. They are
// reset before and after each test, so that no test sees the state of another.
class TextObject : public testing::Test
{
protected:
    TextObject() { Forget(); }
    ~TextObject() override
    {
        LegacyFeatures::LegacyTextLayout = false;
        Forget();
    }
    static void Forget()
    {
        CRenderManager::GetInstance().ResetState();
        CRenderQueue::GetInstance().Clear();
    }

    // What drawing the text queues: its batches, and between them the parameters of its shader.
    static std::string Draw(CTextObject& text)
    {
        // Shader parameters or batches of an earlier call would otherwise show up in this one.
        Forget();
        text.Draw(true);
        CRenderManager::GetInstance().ResetState();
        CRenderQueue::GetInstance().SwapBuffers();
        const SRenderFrame& frame = CRenderQueue::GetInstance().ReadFrame();
        std::string log;
        for (const SRenderOperation& operation : frame.operations)
        {
            if (const auto* const parameter = std::get_if<const SSetShaderParameter*>(&operation))
            {
                const std::string_view data = (*parameter)->data;
                log += std::string((*parameter)->name) + "=";
                for (size_t i = 0; i < data.size(); i += sizeof(float))
                {
                    float value;
                    // The data is a run of bytes that need not be aligned for floats, so each
                    // value is copied out.
                    std::memcpy(&value, &data[i], sizeof(value));
                    log += StringHelper::Format("%g,", value);
                }
                // Puts a space in place of the last comma.
                log.back() = ' ';
            }
            else if (const auto* const draw = std::get_if<SDrawBatch>(&operation))
            {
                // The upper left corner of each quad, with the colours of its upper and lower edge.
                const auto* const vertices = reinterpret_cast<const STexturedVertex*>(draw->batch->Vertices());
                // Of the six vertices of a quad the first lies at its upper left and the second on
                // its lower edge. Colours are printed as alpha, blue, green and red, so ff0000ff
                // is an opaque red.
                for (uint32_t i = 0; i < draw->batch->VertexCount(); i += 6)
                    log += StringHelper::Format("(%g %g %08x %08x)", vertices[i].x, vertices[i].y,
                                                vertices[i].colour.Word(), vertices[i + 1].colour.Word());
                log += "; ";
            }
        }
        return log;
    }
    // Spaces and line breaks have no vertices and are not counted: in "A V" the V is character 1.
    // The vertices must be fresh.
    static float Left(const CTextObject& text, size_t character) { return text.GetVertices()[character * 6].x; }
    static float Top(const CTextObject& text, size_t character) { return text.GetVertices()[character * 6].y; }

    CTestFont font;
    CTestFont distanceFont{true};
};

TEST_F(TextObject, LinesWrapAtTheirWidth)
{
    struct SCase
    {
        const char* text;
        float width;
        bool breakLongWords;
        std::vector<float> legacy;   // widths of the lines
        std::vector<float> standard; // the same where empty
    };
    // "one two" takes 70 of 85, and "three" would make it 130. Spaces at a break do not count, so
    // "one" is 30 wide. A glyph wider than the line stands alone. The standard layout drops the
    // empty last line, breaks long words even when told not to, and breaks "well-known" after its
    // hyphen.
    const SCase cases[] = {
        {"One line", 0, true, {80}, {}},
        {"One\nline\n", 0, true, {30, 40, 0}, {30, 40}},
        {"one two three", 85, true, {70, 50}, {}},
        {"one   two three", 85, true, {30, 30, 50}, {}},
        {"incredible word", 45, true, {40, 40, 20, 40}, {}},
        {"incredible word", 45, false, {100, 40}, {40, 40, 20, 40}},
        {"W", 5, true, {10}, {}},
        {"AVA\tB", 0, true, {118}, {}},
        {"well-known", 60, true, {60, 40}, {50, 50}},
    };
    // The same texts go through both layouts. The switch has to be set before the text is laid
    // out.
    for (const bool legacy : {true, false})
    {
        LegacyFeatures::LegacyTextLayout = legacy;
        for (const SCase& c : cases)
        {
            CTextObject text(font, c.text);
            text.SetWrapWidth(c.width, c.breakLongWords);
            text.RefreshVertices();
            std::vector<float> widths;
            for (unsigned int line = 0; line < text.GetLineCount(); ++line)
                widths.push_back(text.GetLineWidth(line));
            EXPECT_EQ(widths, legacy || c.standard.empty() ? c.legacy : c.standard) << c.text << " " << legacy;
        }
    }
}

TEST_F(TextObject, TheBlockLiesAroundItsPositionAsAligned)
{
    struct SCase
    {
        SPRITE_ALIGNMENT horizontal, vertical;
        float firstLeft, secondLeft, firstTop; // of the lines
        float left;                            // the edge of the object
    };
    // The lines are 30 and 10 wide. Centred they begin at -15 and -5, and the left edge of the
    // object is 100 - 15 = 85. Aligned to the right they begin at -30 and -10, with the edge at
    // 70.
    const SCase cases[] = {{SA_CENTRE, SA_CENTRE, -15, -5, -16, 85},
                           {SA_LEFT, SA_TOP, 0, 0, 4, 100},
                           {SA_RIGHT, SA_BOTTOM, -30, -10, -36, 70}};
    CTextObject text(CVec2(100, 50), font, "A V\nB");
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c.horizontal);
        text.SetAlignment(c.horizontal, c.vertical);
        text.RefreshVertices();
        EXPECT_EQ(Left(text, 0), c.firstLeft);
        EXPECT_EQ(Left(text, 1), c.firstLeft + 20);
        EXPECT_EQ(Left(text, 2), c.secondLeft);
        // Vertices are relative to the object's position, so the 50 does not appear here. Lines
        // are 20 apart.
        EXPECT_EQ(Top(text, 0), c.firstTop);
        EXPECT_EQ(Top(text, 2), c.firstTop + 20);
        EXPECT_EQ(text.GetLeft(), c.left);
        EXPECT_EQ(text.GetWidth(), 30);
        EXPECT_EQ(text.GetHeight(), c.vertical == SA_BOTTOM ? 36 : 32);
    }
    // White space alone has no width.
    text.SetText(" \t");
    text.RefreshVertices();
    EXPECT_EQ(text.GetWidth(), 0);
    text.SetText("AV");
    text.SetAlignment(SA_LEFT, SA_TOP);
    text.RefreshVertices();
    // 10 for the A, less 2 of kerning between A and V.
    EXPECT_EQ(Left(text, 1), 8); // kerning
}

TEST_F(TextObject, ABitmapFontCarriesItsColoursInTheVertices)
{
    const CRGBA red(255, 0, 0, 255), blue(0, 0, 255, 255), green(0, 255, 0, 255);
    CTextObject text(CVec2(100, 50), font, "ab é b");
    text.SetAlignment(SA_LEFT, SA_TOP);
    text.SetGradientColours(red, blue);
    // Red on the upper edge and blue on the lower one. The spaces leave gaps but no quads.
    EXPECT_EQ(Draw(text), "(100 54 ff0000ff ffff0000)(110 54 ff0000ff ffff0000)(130 50 ff0000ff ffff0000)"
                          "(140 54 ff0000ff ffff0000); ");
    text.SetText("ab b");
    // Colours both places where "b" occurs, in place of the gradient. The empty and the invalid
    // piece after it must change nothing.
    text.SetSubstringColour(green, "b");
    text.SetSubstringColour(green, "");
    text.SetSubstringColour(green, "\xff");
    EXPECT_EQ(Draw(text), "(100 54 ff0000ff ffff0000)(110 54 ff00ff00 ff00ff00)(130 54 ff00ff00 ff00ff00); ");

    text.SetText("a");
    text.SetColour(c_White);
    text.SetAlpha(0.5f);
    text.SetTint({1, 0.5f, 0, 1});
    text.SetShadow({2, 3}, {0, 0, 0, 128}); // under the text
    // The shadow's quad comes first, moved by (2, 3), and so lies under the text in the same
    // batch. It keeps its own alpha of 128, hex 80. The text has half alpha and half green, each
    // cut to 7f, and no blue.
    EXPECT_EQ(Draw(text), "(102 57 80000000 80000000)(100 54 7f007fff 7f007fff); ");
    text.SetHidden(true);
    EXPECT_EQ(Draw(text), "");
}

TEST_F(TextObject, ADistanceFieldIsColouredByItsShader)
{
    CTextObject text(distanceFont, "a");
    text.SetAlignment(SA_LEFT, SA_TOP);
    text.SetGradientColours({255, 0, 0, 255}, {0, 0, 255, 255});
    text.SetGradientMargins(0.25f, 0.5f);
    text.SetTint({1, 1, 1, 0.5f});
    // The text colours travel as shader parameters, already multiplied by the tint. With a
    // gradient the vertices hold just white above and black below.
    EXPECT_EQ(Draw(text), "ColourTop=0,0,1,0.5 ColourBottom=1,0,0,0.5 GradMarginTop=0.25 GradMarginBottom=0.5 "
                          "(0 4 ffffffff ff000000); ");
    // The default tint leaves colours as they are. SetColour ends the gradient, so the vertices
    // turn white, but the margins stay.
    text.SetTint({});
    text.SetColour({0, 255, 0, 255});
    text.SetOutline(c_Black, 0.1f);
    text.SetShadow({1, 2}, {0, 0, 0, 51});
    const std::string margins = "GradMarginTop=0.25 GradMarginBottom=0.5 ";
    // Shadow and text need different parameters and become two batches, where the bitmap font
    // manages with one. The outline width arrives doubled, and the shadow's alpha is 51 / 255 =
    // 0.2.
    EXPECT_EQ(Draw(text), "OutlineWidth=0.2 OutlineColour=0,0,0,0.2 ColourTop=0,0,0,0.2 ColourBottom=0,0,0,0.2 " +
                              margins + "(0 4 ffffffff ffffffff); " +
                              "OutlineWidth=0.2 OutlineColour=0,0,0,1 ColourTop=0,1,0,1 ColourBottom=0,1,0,1 " +
                              margins + "(1 6 ffffffff ffffffff); ");
    text.SetShadow(false);
    text.SetAlpha(0.2f); // of the outline too
    // The alpha goes into the parameters and into the vertices: 0.2 * 255 = 51, hex 33.
    EXPECT_EQ(Draw(text), "OutlineWidth=0.2 OutlineColour=0,0,0,0.2 ColourTop=0,1,0,0.2 ColourBottom=0,1,0,0.2 " +
                              margins + "(0 4 33ffffff 33ffffff); ");
}

TEST_F(TextObject, ATextIsShrunkToFitOrWrapped)
{
    struct SCase
    {
        const char* text;
        float minScale;
        float scale;
        unsigned int lines;
    };
    // The third text is 360 wide and would need a scale of 0.28. It stops at 0.5, where a line
    // holds 200, and takes two lines. The last is a single word that cannot be wrapped, so it
    // shrinks below its limit of 0.8 to fit.
    const SCase cases[] = {{"short", 0.5f, 1, 1},
                           {"a bit longer", 0.5f, 100 / 120.0f, 1},
                           {"so much text that it must be wrapped", 0.5f, 0.5f, 2},
                           {"somuchtextinaword", 0.8f, 100 / 170.0f, 1}};
    for (const SCase& c : cases)
    {
        CTextObject text(font, c.text);
        text.ScaleToFitWidth(100, c.minScale);
        EXPECT_FLOAT_EQ(text.GetScale().x, c.scale) << c.text;
        EXPECT_EQ(text.GetLineCount(), c.lines) << c.text;
        // The small excess allows for rounding of the scale.
        EXPECT_LE(text.GetScaledWidth(), 100.001f) << c.text;
    }
}

TEST_F(TextObject, InvalidTextIsReportedAndShownAsADash)
{
    const CLogCapture log;
    // The first byte announces a character of two bytes, but the bracket cannot be its second. The
    // capture is set up before, as the constructor already reports this.
    CTextObject text(font, "\xC3(");
    EXPECT_EQ(text.GetText(), "-");
    EXPECT_TRUE(log.Has("Invalid string error"));
    // A null font is ignored and the old one stays.
    text.SetFont(nullptr);
    EXPECT_TRUE(text.GetFont());
    CTextObject bare;
    bare.SetText("nothing to draw it with");
    // Without a font nothing is queued.
    EXPECT_EQ(Draw(bare), "");
}
