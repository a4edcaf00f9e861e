/*
 * Draws fonts from one typeface after the recipes of a text file and writes them as a shared page
 * of glyphs with an XML description for each font. PackFonts measures the kernings once, then for
 * "High" and "Ultra" draws the glyphs of each recipe, packs them into one picture and writes the
 * descriptions last, since these hold the places in the page. FreeType gives the glyph shapes
 * through CFace, and HarfBuzz the widths of letter pairs. Sizes in a recipe count for "High";
 * "Ultra" doubles them, but not the range of the distances.
 */
#include "Tools/AssetPacker/Fonts.h"

#include "Tools/AssetPacker/Packing.h"

#include <cmath>
#include <fstream>
#include <memory>
#include <sstream>
#include <stdexcept>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_MODULE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H
#include <hb.h>

namespace fs = std::filesystem;

namespace
{

constexpr int c_distanceRange = 12;         // pixels on either side of an edge, in both qualities
constexpr double c_lineHeight = 1.2;        // times the size
constexpr double c_smallestKerning = 0.015; // times the size: nobody sees less

struct SFontRecipe
{
    std::string name;
    int size = 0;
    double weight = 0.0;
    double outline = 0.0;
    SPixel outlineColour;
    bool distances = false;
};

struct SGlyph : SPackedPicture
{
    uint32_t code = 0;
    double left = 0.0; // from the pen
    double top = 0.0;  // from the top of the line
    double advance = 0.0;
};

struct SKerning
{
    char32_t first;
    char32_t second;
    double amount; // times the size
};

std::vector<SFontRecipe> ReadRecipes(const fs::path& file)
{
    std::ifstream stream(file);
    std::vector<SFontRecipe> recipes;
    for (std::string line; std::getline(stream, line);)
    {
        if (line.empty() || line[0] == '#')
            continue;
        std::istringstream words(line);
        SFontRecipe recipe;
        if (!(words >> recipe.name >> recipe.size >> recipe.weight))
            throw std::runtime_error(file.string() + ": no font: " + line);
        // An outline width and a colour may follow, as in "Title 24 0.5 2 ff8000", which gives red
        // 255, green 128 and blue 0. The word "distances" in place of the colour asks for a
        // distance field.
        std::string colour;
        if (words >> recipe.outline >> colour)
        {
            recipe.distances = colour == "distances";
            const unsigned long rgb = recipe.distances ? 0 : std::stoul(colour, nullptr, 16);
            recipe.outlineColour = {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb), 0};
        }
        recipes.push_back(recipe);
    }
    return recipes;
}

// What players and translators write: the printable characters of ASCII and Latin-1, and the punctuation beyond.
std::u32string GetCharacters()
{
    // Left out are the control characters from 0x7F on, the no-break space 0xA0 and the soft
    // hyphen 0xAD.
    std::u32string characters;
    for (char32_t code = 0x20; code <= 0xFF; ++code)
        if (code < 0x7F || (code > 0xA0 && code != 0xAD))
            characters += code;
    return characters +
           U"\u0152\u0153\u0160\u0161\u0178\u017D\u017E\u2013\u2014\u2018\u2019\u201C\u201D\u2022\u2026\u20AC";
}

// Owns the FreeType objects of one font file, hence no copies. SetSize has to come before Render,
// as the face keeps the size between calls.
class CFace
{
public:
    explicit CFace(const fs::path& file) : m_file(file)
    {
        FT_Init_FreeType(&m_library);
        if (FT_New_Face(m_library, file.c_str(), 0, &m_face) != 0)
            throw std::runtime_error("cannot read the font " + file.string());
        FT_Stroker_New(m_library, &m_stroker);
        FT_Property_Set(m_library, "sdf", "spread", &c_distanceRange);
    }
    CFace(const CFace&) = delete;
    CFace& operator=(const CFace&) = delete;
    ~CFace()
    {
        FT_Stroker_Done(m_stroker);
        FT_Done_FreeType(m_library);
    }

    // FreeType takes 64ths of a point, and at 72 dots per inch a point is a pixel. The width of 0
    // means the same as the height.
    void SetSize(int pixels) { FT_Set_Char_Size(m_face, pixels * 64, 0, 72, 72); }
    bool Has(char32_t code) const { return FT_Get_Char_Index(m_face, code) != 0; }

    double GetCapitalHeight() const // times the size
    {
        const auto* const table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(m_face, FT_SFNT_OS2));
        return double(table->sCapHeight) / m_face->units_per_EM;
    }

    // The glyph's pixels, bolder by some pixels on every side, as FreeType gives them: with the place of their corner.
    struct SFree
    {
        void operator()(FT_BitmapGlyph glyph) const { FT_Done_Glyph(&glyph->root); }
    };
    using Bitmap = std::unique_ptr<FT_BitmapGlyphRec, SFree>;
    Bitmap Render(char32_t code, double bolder, FT_Render_Mode mode, double* advance)
    {
        // Without hinting the outline is not pulled to whole pixels, and embedded bitmaps are
        // refused because the stroker needs an outline.
        if (FT_Load_Char(m_face, code, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
            throw std::runtime_error(m_file.string() + " has a damaged glyph");
        if (advance)
            *advance = m_face->glyph->linearHoriAdvance / 65536.0;
        FT_Glyph glyph = nullptr;
        FT_Get_Glyph(m_face->glyph, &glyph);
        if (bolder > 0.0)
        {
            // The radius is in 64ths of a pixel: 0.5 becomes 32. Of the two borders the outer one
            // is taken, and it replaces the glyph, whose old memory is freed.
            FT_Stroker_Set(m_stroker, std::lround(bolder * 64.0), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND,
                           0);
            FT_Glyph_StrokeBorder(&glyph, m_stroker, false, true);
        }
        // On success the bitmap replaces the glyph and the old one is freed; on failure the glyph
        // is still ours to free.
        if (FT_Glyph_To_Bitmap(&glyph, mode, nullptr, true) != 0)
        {
            FT_Done_Glyph(glyph);
            return nullptr; // a space
        }
        return Bitmap(reinterpret_cast<FT_BitmapGlyph>(glyph));
    }

    std::vector<SKerning> GetKernings(const std::u32string& characters) const;

private:
    fs::path m_file;
    FT_Library m_library = nullptr;
    FT_Face m_face = nullptr;
    FT_Stroker m_stroker = nullptr;
};

std::vector<SKerning> CFace::GetKernings(const std::u32string& characters) const
{
    const std::unique_ptr<hb_blob_t, void (*)(hb_blob_t*)> blob(hb_blob_create_from_file(m_file.c_str()),
                                                                hb_blob_destroy);
    const std::unique_ptr<hb_face_t, void (*)(hb_face_t*)> face(hb_face_create(blob.get(), 0), hb_face_destroy);
    const std::unique_ptr<hb_font_t, void (*)(hb_font_t*)> font(hb_font_create(face.get()), hb_font_destroy);
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), hb_buffer_destroy);
    const double unitsPerEm = hb_face_get_upem(face.get());
    const auto measure = [&](std::u32string_view text)
    {
        // A ligature such as "fi" has a width of its own, which would pass for kerning.
        constexpr hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START,
                                           HB_FEATURE_GLOBAL_END};
        hb_buffer_clear_contents(buffer.get());
        hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), 0,
                            int(text.size()));
        hb_buffer_guess_segment_properties(buffer.get());
        hb_shape(font.get(), buffer.get(), &noLigatures, 1);
        unsigned int count = 0;
        const hb_glyph_position_t* const positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
        int width = 0;
        for (unsigned int i = 0; i < count; ++i)
            width += positions[i].x_advance;
        return width;
    };
    std::vector<SKerning> kernings;
    for (const char32_t first : characters)
        for (const char32_t second : characters)
        {
            // Kerning is the width of the pair less that of its letters alone. With 2000 units per
            // em, letters of 1300 and 1200 and a pair of 2350 give -150, or -0.075 of the size;
            // less than 30 units either way is dropped.
            const int amount = measure(std::u32string{first, second}) - measure({&first, 1}) - measure({&second, 1});
            if (std::abs(amount / unitsPerEm) >= c_smallestKerning)
                kernings.push_back({first, second, amount / unitsPerEm});
        }
    return kernings;
}

// Lays the letters over their outline, which is the larger of the two.
SPicture DrawOutlined(const SPixel& colour, const FT_BitmapGlyphRec& outline, const FT_BitmapGlyphRec& letters)
{
    SPicture picture(int(outline.bitmap.width), int(outline.bitmap.rows));
    for (int y = 0; y < picture.height; ++y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            // Both bitmaps are placed from the same pen point. Left counts to the right but top
            // counts upwards, hence the opposite signs: tops of 12 and 10 put row 2 of the outline
            // on row 0 of the letters.
            const int innerX = x + outline.left - letters.left;
            const int innerY = y - outline.top + letters.top;
            const bool inside =
                innerX >= 0 && innerY >= 0 && innerX < int(letters.bitmap.width) && innerY < int(letters.bitmap.rows);
            const int under = outline.bitmap.buffer[y * outline.bitmap.pitch + x];
            const int over = inside ? letters.bitmap.buffer[innerY * letters.bitmap.pitch + innerX] : 0;
            // The white letter covers the outline: 128 over 255 gives an alpha of 128 + 127 = 255,
            // and a black outline then mixes to a grey of 128.
            const int alpha = over + under * (255 - over) / 255;
            // Colours are stored without alpha multiplied in, so the division takes it out again.
            // Where alpha is 0 the pixel keeps the outline colour, which avoids a division by zero
            // and a foreign tint at the edge when the picture is scaled.
            const auto mix = [&](int outlineChannel)
            { return uint8_t(alpha ? (255 * over + outlineChannel * (alpha - over)) / alpha : outlineChannel); };
            picture.At(x, y) = {mix(colour.r), mix(colour.g), mix(colour.b), uint8_t(alpha)};
        }
    }
    return picture;
}

SPicture DrawPlain(const FT_BitmapGlyphRec& letters)
{
    SPicture picture(int(letters.bitmap.width), int(letters.bitmap.rows));
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            picture.At(x, y) = {255, 255, 255, letters.bitmap.buffer[y * letters.bitmap.pitch + x]};
    return picture;
}

// Cuts the distances off behind the outline, so that the glyph is as large as one of an outlined font and colours run
// over both alike. Bolder letters only have their edge further out.
SPicture DrawDistances(const FT_BitmapGlyphRec& letters, int cut, double weight)
{
    // The edge has the value 128 and 12 pixels span 128 steps, so a weight of 1.5 raises the
    // values by 16 and moves the edge 1.5 pixels outwards.
    const int bolder = int(std::lround(weight * 128.0 / c_distanceRange));
    SPicture picture(int(letters.bitmap.width) - 2 * cut, int(letters.bitmap.rows) - 2 * cut);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
        {
            const int value = letters.bitmap.buffer[(y + cut) * letters.bitmap.pitch + x + cut];
            picture.At(x, y) = {255, 255, 255, uint8_t(std::min(value + bolder, 255))};
        }
    return picture;
}

SGlyph DrawGlyph(CFace& face, const SFontRecipe& font, uint32_t code, int quality)
{
    const double weight = font.weight * quality;
    const double outline = font.outline * quality;
    SGlyph glyph;
    glyph.code = code;
    // Distances are drawn at plain weight, as DrawDistances adds the weight to the values;
    // otherwise the stroker makes the letters bolder.
    const CFace::Bitmap letters = font.distances ? face.Render(code, 0.0, FT_RENDER_MODE_SDF, &glyph.advance)
                                                 : face.Render(code, weight, FT_RENDER_MODE_NORMAL, &glyph.advance);
    // Bolder letters move apart, though not as much as they grow. Outlines may touch.
    const double room = 1.5 * weight + 0.4 * outline;
    // A weight of 1 and an outline of 2 give 1.5 + 0.8 = 2.3 pixels more, half of which goes
    // before the letter further down.
    glyph.advance += room;
    // A space has no picture but keeps its advance, so WriteFont still lists it.
    if (!letters || letters->bitmap.width == 0)
        return glyph;

    int left = letters->left;
    int top = letters->top;
    if (font.distances)
    {
        // Leaves as many pixels around the letter as weight and outline need: 0.5 + 2 rounds up to
        // 3, so 9 of the 12 are cut. From 12 on nothing is cut.
        const int cut = std::max(c_distanceRange - int(std::ceil(weight + outline)), 0);
        glyph.picture = DrawDistances(*letters, cut, weight);
        // Cutting on the left and top moves the corner right and down, and down is less in
        // FreeType's count.
        left += cut;
        top -= cut;
    }
    else if (outline > 0.0)
    {
        const CFace::Bitmap border = face.Render(code, weight + outline, FT_RENDER_MODE_NORMAL, nullptr);
        glyph.picture = DrawOutlined(font.outlineColour, *border, *letters);
        left = border->left;
        top = border->top;
    }
    else
        glyph.picture = DrawPlain(*letters);
    glyph.left = left + room / 2.0;
    // FreeType counts upwards from the baseline; the negative value counts downwards, and
    // WriteFont adds the baseline.
    glyph.top = -top;
    return glyph;
}

struct SFont
{
    SFontRecipe recipe;
    std::vector<SGlyph> glyphs;
};

void WriteFont(const fs::path& file, const std::string& page, const SPicture& picture, const SFont& font, int quality,
               double capitalHeight, const std::vector<SKerning>& kernings)
{
    // Capitals and digits stand in the middle of the line, so that a centred text looks centred.
    const int size = font.recipe.size * quality;
    // Rounded up to an even number before the quality is applied, so "Ultra" has exactly twice the
    // line: size 24 gives 28.8, then 30, and 60.
    const double lineHeight = std::ceil(font.recipe.size * c_lineHeight / 2.0) * 2.0 * quality;
    // With capitals of 0.7 times the size, (30 + 16.8) / 2 = 23.4 rounds to 23 at quality 1 and
    // becomes 46 at quality 2, so both qualities lay out alike.
    const double baseline = std::round((lineHeight + capitalHeight * size) / 2.0 / quality) * quality;
    std::ofstream xml(file);
    xml << "<font>\n<info face=\"" << font.recipe.name << "\" size=\"" << size << "\" sdf=\"" << font.recipe.distances
        << "\"/>\n<common lineHeight=\"" << lineHeight << "\" scaleW=\"" << picture.width << "\" scaleH=\""
        << picture.height << "\"/>\n<pages><page id=\"0\" file=\"" << page << ".png\"/></pages>\n<chars>\n";
    for (const SGlyph& glyph : font.glyphs)
        xml << "<char id=\"" << glyph.code << "\" x=\"" << glyph.x << "\" y=\"" << glyph.y << "\" width=\""
            << glyph.picture.width << "\" height=\"" << glyph.picture.height << "\" xoffset=\"" << glyph.left
            << "\" yoffset=\"" << baseline + glyph.top << "\" xadvance=\"" << glyph.advance << "\"/>\n";
    xml << "</chars>\n<kernings>\n";
    for (const SKerning& kerning : kernings)
        xml << "<kerning first=\"" << uint32_t(kerning.first) << "\" second=\"" << uint32_t(kerning.second)
            << "\" amount=\"" << kerning.amount * size << "\"/>\n";
    xml << "</kernings>\n</font>\n";
    if (!xml.flush())
        throw std::runtime_error("cannot write " + file.string());
}

} // namespace

void PackFonts(const fs::path& recipes, const fs::path& faceFile, const fs::path& fonts)
{
    const std::string page = recipes.stem().string();
    const std::u32string characters = GetCharacters();
    CFace face(faceFile);
    // Measured in shares of the size, so one pass serves each font and both qualities.
    const std::vector<SKerning> kernings = face.GetKernings(characters);
    for (const auto& [folder, quality] : {std::pair("High", 1), std::pair("Ultra", 2)})
    {
        std::vector<SFont> drawn;
        std::vector<SPackedPicture*> pictures;
        for (const SFontRecipe& recipe : ReadRecipes(recipes))
        {
            SFont& font = drawn.emplace_back(SFont{recipe, {}});
            face.SetSize(recipe.size * quality);
            for (const char32_t code : characters)
                if (face.Has(code))
                    font.glyphs.push_back(DrawGlyph(face, recipe, code, quality));
        }
        // Pointers are taken only when the last font is drawn, since growing vectors would move
        // the glyphs.
        for (SFont& font : drawn)
            for (SGlyph& glyph : font.glyphs)
                if (glyph.picture.width > 0)
                    pictures.push_back(&glyph);
        const SPicture picture = PackPictures(pictures, "the fonts of " + page);
        fs::create_directories(fonts / folder);
        WritePicture(fonts / folder / (page + ".png"), picture, "png");
        for (const SFont& font : drawn)
            WriteFont(fonts / folder / (font.recipe.name + ".fnt"), page, picture, font, quality,
                      face.GetCapitalHeight(), kernings);
    }
}
