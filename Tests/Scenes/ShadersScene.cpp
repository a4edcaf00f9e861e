/*
 * Draws the same two pictures through different shaders, side by side. PreloadAssets registers the
 * shaders and makes a texture of a ring from computed distances; Draw then sends one quad per
 * picture to the batch for its texture and shader. Shader parameters are set just before the quad
 * that needs them, so the order of calls in Draw matters.
 */
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/StringHelper.h"
#include "Tests/Scenes/Scene.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int c_glyphSize = 64;
constexpr uint32_t c_plainGlyph = StringHelper::HashFNV1a("sdf_font");
constexpr uint32_t c_outlinedGlyph = StringHelper::HashFNV1a("sdf_font_outline");
constexpr uint32_t c_saturation = StringHelper::HashFNV1a("saturation_default_alpha");

// White, with the distance to the edge of a ring as alpha.
PixelBuffer MakeDistanceField()
{
    PixelBuffer pixels = AllocatePixels(c_glyphSize * c_glyphSize * 4);
    std::fill_n(pixels.get(), c_glyphSize * c_glyphSize * 4, uint8_t(255));
    for (int y = 0; y < c_glyphSize; ++y)
        for (int x = 0; x < c_glyphSize; ++x)
        {
            // Measured from the middle of the pixel, hence the added half, to the middle of the
            // picture at 32.
            const float toCentre = std::hypot(x + 0.5f - c_glyphSize * 0.5f, y + 0.5f - c_glyphSize * 0.5f);
            // Positive inside a ring of radius 18 that reaches 6 to either side, so from 12 to 24,
            // and negative outside it.
            const float inside = 6.0f - std::abs(toCentre - 18.0f);
            // The edge lies at one half: radius 24 gives 0.5 and a byte of 127, radius 18 gives
            // 0.875 and 223, and radius 32 or more gives 0. The clamp keeps the value within a
            // byte.
            pixels[(y * c_glyphSize + x) * 4 + 3] = uint8_t(std::clamp(0.5f + inside / 16.0f, 0.0f, 1.0f) * 255.0f);
        }
    return pixels;
}

// Carries only the texture and shader by which the render manager picks a batch; the vertices are
// written separately in DrawQuad.
struct SShadedQuad : IRenderable
{
    SShadedQuad(CTexture* texture_, uint32_t shader_) : state{texture_, shader_, eBaseObjectType::Textured} {}
    SObjectDrawState GetDrawState() const override { return state; }
    SObjectDrawState state;
};

// What each shader file of the game does to the same pictures. Upper row: a Plimb as it is, cut out, half grey and
// grey. Lower row: a ring as a distance field, in one colour, red over blue, and outlined.
class CShadersScene : public CBaseScreen
{
public:
    CShadersScene() : CBaseScreen("Shaders") {}

    void PreloadAssets() override
    {
        for (const char* shader : {"default_cutout", "saturation_default_alpha", "sdf_font", "sdf_font_outline"})
            RenderSystem::AddShader(shader);
        std::unique_ptr<CTexture> glyph = RenderSystem::CreateTexture(MakeDistanceField(), c_glyphSize, c_glyphSize);
        glyph->name = "distance field";
        // The manager takes the texture over, and the scene keeps a plain pointer for drawing.
        m_glyph = textureManager->AddTexture(std::move(glyph));
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
    }

    void Draw() override
    {
        const SSpriteInfo* const plimb = textureManager->GetSpriteInfoPtr("InGame", "plimb_red");
        const auto drawPlimb = [plimb](float x, const char* shader)
        {
            // The texture coordinates are those of the sprite's cell, as the sheet holds other
            // pictures too.
            DrawQuad(SShadedQuad(plimb->texture, StringHelper::HashFNV1a(shader)), x, 100, 140,
                     plimb->corners[SSpriteInfo::TopLeft], plimb->corners[SSpriteInfo::BottomRight], c_White);
        };
        drawPlimb(64, "default");
        drawPlimb(192, "default_cutout");
        // Both grey Plimbs use the same shader, so its value is set anew before each: 0.5 for half
        // grey, 0 for grey.
        SetSaturation(0.5f);
        drawPlimb(320, "saturation_default_alpha");
        SetSaturation(0.0f);
        drawPlimb(448, "saturation_default_alpha");

        constexpr float red[] = {1, 0, 0, 1};
        constexpr float blue[] = {0, 0, 1, 1};
        DrawGlyph(100, c_plainGlyph, red, red);
        DrawGlyph(256, c_plainGlyph, red, blue);
        DrawGlyph(412, c_outlinedGlyph, red, blue);
    }

private:
    static void SetSaturation(float value)
    {
        RenderSystem::SetShaderParameter(c_saturation, "saturation", &value, sizeof(value));
    }

    // The colours are references to arrays of four, so sizeof gives all 16 bytes; as pointers they
    // would give the size of a pointer.
    void DrawGlyph(float x, uint32_t shader, const float (&upper)[4], const float (&lower)[4])
    {
        constexpr float noMargin = 0.0f;
        constexpr float outlineWidth = 0.2f;
        constexpr float white[] = {1, 1, 1, 1};
        // The upper colour goes to ColourBottom and the lower one to ColourTop. Exchanged, the
        // second ring would be blue over red.
        RenderSystem::SetShaderParameter(shader, "ColourBottom", upper, sizeof(upper));
        RenderSystem::SetShaderParameter(shader, "ColourTop", lower, sizeof(lower));
        RenderSystem::SetShaderParameter(shader, "GradMarginTop", &noMargin, sizeof(noMargin));
        RenderSystem::SetShaderParameter(shader, "GradMarginBottom", &noMargin, sizeof(noMargin));
        // Only the outlined shader is given these two parameters.
        if (shader == c_outlinedGlyph)
        {
            RenderSystem::SetShaderParameter(shader, "OutlineColour", white, sizeof(white));
            RenderSystem::SetShaderParameter(shader, "OutlineWidth", &outlineWidth, sizeof(outlineWidth));
        }
        // Black for the lower corners makes the vertex colour run from white at the top to black
        // at the bottom, whereas the Plimbs are white throughout.
        DrawQuad(SShadedQuad(m_glyph, shader), x, 290, 160, {0, 0}, {1, 1}, c_Black);
    }

    static void DrawQuad(const SShadedQuad& quad, float x, float y, float size, CVec2 uv0, CVec2 uv1, CRGBA lowerColour)
    {
        const float half = size * 0.5f;
        const STexturedVertex corners[] = {{x - half, y - half, c_White, uv0.x, uv0.y},
                                           {x + half, y - half, c_White, uv1.x, uv0.y},
                                           {x - half, y + half, lowerColour, uv0.x, uv1.y},
                                           {x + half, y + half, lowerColour, uv1.x, uv1.y}};
        // Room for two triangles. With the corners stored as top left, top right, bottom left and
        // bottom right, they are 0, 1, 2 and 2, 1, 3, which share the diagonal from 1 to 2.
        auto* out = CRenderManager::GetInstance().GetBatchForObject(quad)->Append<STexturedVertex>(6);
        for (const int corner : {0, 1, 2, 2, 1, 3})
            *out++ = corners[corner];
    }

    CTexture* m_glyph = nullptr;
};

const CSceneEntry s_shaders("Shaders", "What each shader file of the game does",
                            [] { return std::make_unique<CShadersScene>(); });

} // namespace
