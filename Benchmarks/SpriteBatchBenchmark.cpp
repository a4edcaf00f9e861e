// How many sprites a second reach OpenGL: 10,000 turning, tinted sprites a frame, each asking for its batch and appending
// its six vertices, then the render layer's whole frame on the same thread.
//
// usage: SpriteBatchBenchmark [sprites] [frames] [atlases]
// With GALLIUM_NOOP=1 and GALLIUM_THREAD=0 nothing is rasterised, and what is left is the cost of handing the frame over.

#include "Framework/BaseApplication/BasePointers.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/OpenGL/WinRenderLayer.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/clock.h"
#include "Platform/gl_context.h"
#include "Platform/window.h"

#include <glbinding/gl/gl.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <random>
#include <vector>

namespace
{

constexpr int c_Width = 1280;
constexpr int c_Height = 720;
constexpr int c_AtlasSize = 1024; // 8 x 8 cells
constexpr float c_SpriteSize = 32.0f;
constexpr uint32_t c_DefaultShader = StringHelper::HashFNV1a("default");

struct SBenchmarkSprite : IRenderable
{
    float x, y, speedX, speedY, angle, spin;
    int cell;
    CRGBA colour;
    CTexture* texture;

    SObjectDrawState GetDrawState() const override { return {texture, c_DefaultShader, eBaseObjectType::Textured}; }
};

std::unique_ptr<CTexture> MakeAtlas()
{
    std::vector<uint8_t> pixels(c_AtlasSize * c_AtlasSize * 4, 255);
    uint32_t name = 0;
    gl::glGenTextures(1, &name);
    gl::glBindTexture(gl::GL_TEXTURE_2D, name);
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_MIN_FILTER, gl::GLint(gl::GL_LINEAR));
    gl::glTexImage2D(gl::GL_TEXTURE_2D, 0, gl::GLint(gl::GL_RGBA), c_AtlasSize, c_AtlasSize, 0, gl::GL_RGBA,
                     gl::GL_UNSIGNED_BYTE, pixels.data());
    auto texture = std::make_unique<CTexture>();
    texture->SetOwnGLName(name);
    return texture;
}

std::vector<SBenchmarkSprite> MakeSprites(int count, const std::vector<std::unique_ptr<CTexture>>& atlases)
{
    std::mt19937 random(12345);
    const auto between = [&random](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    };
    std::vector<SBenchmarkSprite> sprites(count);
    for (SBenchmarkSprite& sprite : sprites)
    {
        sprite.x = between(0, c_Width);
        sprite.y = between(0, c_Height);
        sprite.speedX = between(-250, 250);
        sprite.speedY = between(-250, 250);
        sprite.angle = between(0, 360);
        sprite.spin = between(-90, 90);
        sprite.cell = int(random() % 64);
        sprite.colour = CRGBA(uint8_t(between(50, 250)), uint8_t(between(80, 250)), uint8_t(between(100, 250)), 255);
        sprite.texture = atlases[sprite.cell % atlases.size()].get();
    }
    return sprites;
}

void MoveSprites(std::vector<SBenchmarkSprite>& sprites)
{
    constexpr float step = 1.0f / 60.0f;
    for (SBenchmarkSprite& sprite : sprites)
    {
        sprite.x += sprite.speedX * step;
        sprite.y += sprite.speedY * step;
        sprite.angle += sprite.spin * step;
        if (sprite.x < 0 || sprite.x > c_Width)
            sprite.speedX = -sprite.speedX;
        if (sprite.y < 0 || sprite.y > c_Height)
            sprite.speedY = -sprite.speedY;
    }
}

void DrawSprite(const SBenchmarkSprite& sprite)
{
    const float radians = sprite.angle * 0.0174533f;
    const float cosine = std::cos(radians) * c_SpriteSize * 0.5f;
    const float sine = std::sin(radians) * c_SpriteSize * 0.5f;
    const float left = float(sprite.cell % 8) / 8.0f;
    const float top = float(sprite.cell / 8) / 8.0f;
    const STexturedVertex topLeft{sprite.x - cosine + sine, sprite.y - sine - cosine, sprite.colour, left, top};
    const STexturedVertex topRight{sprite.x + cosine + sine, sprite.y + sine - cosine, sprite.colour, left + 0.125f, top};
    const STexturedVertex bottomRight{sprite.x + cosine - sine, sprite.y + sine + cosine, sprite.colour, left + 0.125f,
                                      top + 0.125f};
    const STexturedVertex bottomLeft{sprite.x - cosine - sine, sprite.y - sine + cosine, sprite.colour, left,
                                     top + 0.125f};

    auto* const out = CRenderManager::GetInstance().GetBatchForObject(sprite)->Append<STexturedVertex>(6);
    out[0] = topLeft;
    out[1] = topRight;
    out[2] = bottomRight;
    out[3] = bottomRight;
    out[4] = bottomLeft;
    out[5] = topLeft;
}

// A whole frame of both threads, one after the other.
void RunBenchmarkFrame(const std::vector<SBenchmarkSprite>& sprites, CRenderLayer& layer, const SFrameGeometry& geometry)
{
    for (const SBenchmarkSprite& sprite : sprites)
        DrawSprite(sprite);
    CRenderManager::GetInstance().ResetState();
    CRenderQueue& queue = CRenderQueue::GetInstance();
    queue.SwapBuffers();
    layer.BeginFrame(geometry);
    layer.Draw(queue.ReadFrame());
    layer.EndFrame();
}

} // namespace

int main(int argc, char** argv)
{
    const int count = argc > 1 ? std::atoi(argv[1]) : 10000;
    const int frames = argc > 2 ? std::atoi(argv[2]) : 600;
    const int atlasCount = argc > 3 ? std::atoi(argv[3]) : 1;

    WinRenderLayer layer;
    if (!OpenWindow("Sprites", {0, 0, c_Width, c_Height}, false) || !layer.Init(IBasePointers()))
        return 1;
    SetSwapInterval(0);
    SFrameGeometry geometry;
    geometry.clientWidth = geometry.viewWidth = geometry.width = geometry.logicalWidth = c_Width;
    geometry.clientHeight = geometry.viewHeight = geometry.height = geometry.logicalHeight = c_Height;

    std::vector<std::unique_ptr<CTexture>> atlases;
    for (int i = 0; i < atlasCount; ++i)
        atlases.push_back(MakeAtlas());
    std::vector<SBenchmarkSprite> sprites = MakeSprites(count, atlases);

    RenderSystem::SetViewport(0, 0, c_Width, c_Height);
    std::vector<double> times;
    for (int frame = 0; frame < frames; ++frame)
    {
        Event event;
        while (NextEvent(event))
            ;
        MoveSprites(sprites);
        const double start = GetHighResolutionTime();
        RunBenchmarkFrame(sprites, layer, geometry);
        times.push_back(GetHighResolutionTime() - start);
    }
    layer.Release();
    CloseWindow();

    times.erase(times.begin(), times.begin() + frames / 6);
    std::sort(times.begin(), times.end());
    const double median = times[times.size() / 2];
    const double fast = times[times.size() / 10];
    std::printf("%d sprites, %d atlases: median %.3f ms, %.1f million sprites a second (fastest tenth %.1f)\n", count,
                atlasCount, median * 1e3, count / median / 1e6, count / fast / 1e6);
}
