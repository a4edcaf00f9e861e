/*
 * Runs a fixed scene of moving sprites in a window and prints how long its frames take.
 * RunSpriteBenchmark opens the window, creates the atlases and sprites, and lets the caller's
 * prepare build whatever it draws with. For each frame it moves the sprites outside the measured
 * span, then times the caller's draw together with the render layer's work. The replaced
 * allocation operators feed a shared counter, from which the allocations of the last frame are
 * reported.
 */
#pragma once

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/OpenGL/WinRenderLayer.h"
#include "Framework/Utilities/BasePointers.h"
#include "Platform/clock.h"
#include "Platform/gl_context.h"
#include "Platform/window.h"

#include <glbinding/gl/gl.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <new>
#include <random>
#include <vector>

// The scene that the sprite benchmarks draw, each in its own way: turning, tinted sprites that bounce about the window,
// each with one of the 8 x 8 cells of an atlas.
//
// usage of each: [sprites] [frames] [atlases]
// With GALLIUM_NOOP=1 and GALLIUM_THREAD=0 nothing is rasterised, and what is left is the cost of handing the frame
// over.

// A steady frame should allocate nothing, so every allocation of the program is counted.
inline long g_Allocations = 0;

// Replaces the allocation function of the whole program. Such a replacement may not be inline, so
// only one source file of each program can include this header.
void* operator new(size_t size)
{
    ++g_Allocations;
    if (void* const memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept
{
    std::free(memory);
}

// The compiler may call this form when it knows the size. It has to be replaced too, because the
// memory comes from malloc and must go back through free.
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

constexpr int c_BenchmarkWidth = 1280;
constexpr int c_BenchmarkHeight = 720;
constexpr int c_AtlasSize = 1024;
constexpr float c_SpriteSize = 32.0f;

// Positions are in pixels and angles in degrees; the speeds and the spin are per second. The
// texture is only borrowed from the list of atlases, which must outlive the sprites.
struct SMovingSprite
{
    float x, y, speedX, speedY, angle, spin;
    int cell;
    CRGBA colour;
    CTexture* texture;
};

// Needs a current GL context, so the window has to be open first.
inline std::unique_ptr<CTexture> MakeAtlas()
{
    // Four bytes for each pixel, all 255, give opaque white, so a tint shows unchanged.
    std::vector<uint8_t> pixels(c_AtlasSize * c_AtlasSize * 4, 255);
    uint32_t name = 0;
    gl::glGenTextures(1, &name);
    gl::glBindTexture(gl::GL_TEXTURE_2D, name);
    // The default filter expects mipmaps, and with only level 0 uploaded the texture would be
    // incomplete.
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_MIN_FILTER, gl::GLint(gl::GL_LINEAR));
    gl::glTexImage2D(gl::GL_TEXTURE_2D, 0, gl::GLint(gl::GL_RGBA), c_AtlasSize, c_AtlasSize, 0, gl::GL_RGBA,
                     gl::GL_UNSIGNED_BYTE, pixels.data());
    auto texture = std::make_unique<CTexture>();
    texture->SetOwnGLName(name);
    return texture;
}

inline std::vector<SMovingSprite> MakeSprites(int count, const std::vector<std::unique_ptr<CTexture>>& atlases)
{
    // The fixed seed gives the same scene in each run, so that times can be compared.
    std::mt19937 random(12345);
    const auto between = [&random](float low, float high)
    { return std::uniform_real_distribution<float>(low, high)(random); };
    std::vector<SMovingSprite> sprites(count);
    for (SMovingSprite& sprite : sprites)
    {
        sprite.x = between(0, c_BenchmarkWidth);
        sprite.y = between(0, c_BenchmarkHeight);
        sprite.speedX = between(-250, 250);
        sprite.speedY = between(-250, 250);
        sprite.angle = between(0, 360);
        sprite.spin = between(-90, 90);
        sprite.cell = int(random() % 64);
        sprite.colour = CRGBA(uint8_t(between(50, 250)), uint8_t(between(80, 250)), uint8_t(between(100, 250)), 255);
        // Spreads the sprites over the atlases by cell: with 3 atlases, cell 10 takes atlas 1. The
        // list must not be empty, as its size is the divisor.
        sprite.texture = atlases[sprite.cell % atlases.size()].get();
    }
    return sprites;
}

inline void MoveSprites(std::vector<SMovingSprite>& sprites)
{
    // A fixed step instead of measured time keeps the movement the same however fast the frames
    // are.
    constexpr float step = 1.0f / 60.0f;
    for (SMovingSprite& sprite : sprites)
    {
        sprite.x += sprite.speedX * step;
        sprite.y += sprite.speedY * step;
        sprite.angle += sprite.spin * step;
        // The speed is turned round only after the edge has been crossed, so a sprite can be up to
        // 250 / 60, about 4.2 pixels, outside.
        if (sprite.x < 0 || sprite.x > c_BenchmarkWidth)
            sprite.speedX = -sprite.speedX;
        if (sprite.y < 0 || sprite.y > c_BenchmarkHeight)
            sprite.speedY = -sprite.speedY;
    }
}

// Opens the window, gives the sprites to `prepare`, and then moves and draws them for each frame. What counts is `draw`
// and the render layer's whole frame, on the same thread.
template <class Prepare, class Draw>
int RunSpriteBenchmark(int argc, char** argv, Prepare prepare, Draw draw, int usualCount = 10000)
{
    const int count = argc > 1 ? std::atoi(argv[1]) : usualCount;
    const int frames = argc > 2 ? std::atoi(argv[2]) : 600;
    const int atlasCount = argc > 3 ? std::atoi(argv[3]) : 1;

    WinRenderLayer layer;
    // The order matters: the layer is initialised only once the window has been opened.
    if (!OpenWindow("Sprites", {0, 0, c_BenchmarkWidth, c_BenchmarkHeight}, false) || !layer.Init(IBasePointers()))
        return 1;
    // Otherwise the end of a frame could wait for the display, and that wait would be measured.
    SetSwapInterval(0);
    SFrameGeometry geometry;
    // All sizes are equal, so the picture is neither scaled nor given borders.
    geometry.clientWidth = geometry.viewWidth = geometry.width = geometry.logicalWidth = c_BenchmarkWidth;
    geometry.clientHeight = geometry.viewHeight = geometry.height = geometry.logicalHeight = c_BenchmarkHeight;

    std::vector<std::unique_ptr<CTexture>> atlases;
    for (int i = 0; i < atlasCount; ++i)
        atlases.push_back(MakeAtlas());
    std::vector<SMovingSprite> sprites = MakeSprites(count, atlases);
    prepare(sprites);

    RenderSystem::SetViewport(0, 0, c_BenchmarkWidth, c_BenchmarkHeight);
    CRenderQueue& queue = CRenderQueue::GetInstance();
    std::vector<double> times;
    // Room for all frames is reserved now, so that storing a time does not allocate inside the
    // counted span.
    times.reserve(frames);
    long allocations = 0;
    for (int frame = 0; frame < frames; ++frame)
    {
        Event event;
        while (NextEvent(event))
            ;
        MoveSprites(sprites);
        // Holds the counter's value at the start of the frame and, below, the difference. After
        // the loop it is therefore the figure for the last frame alone.
        allocations = g_Allocations;
        const double start = GetHighResolutionTime();
        draw(sprites);
        CRenderManager::GetInstance().ResetState();
        // The swap stands between filling the queue in draw and reading the frame back for the
        // layer.
        queue.SwapBuffers();
        layer.BeginFrame(geometry);
        layer.Draw(queue.ReadFrame());
        layer.EndFrame();
        times.push_back(GetHighResolutionTime() - start);
        allocations = g_Allocations - allocations;
    }
    layer.Release();
    CloseWindow();

    // Drops the first sixth as warm-up, before sorting destroys the order in time. Of 600 frames
    // 100 go, and the median is then entry 250 of the remaining 500 and the fast value entry 50.
    times.erase(times.begin(), times.begin() + frames / 6);
    std::sort(times.begin(), times.end());
    const double median = times[times.size() / 2];
    const double fast = times[times.size() / 10];
    // Times are in seconds: 10,000 sprites at a median of 0.002 s are printed as 2.000 ms and 5.0
    // million a second.
    std::printf("%d sprites, %d atlases: median %.3f ms, %.1f million sprites a second (fastest tenth %.1f), "
                "%ld allocations in the last frame\n",
                count, atlasCount, median * 1e3, count / median / 1e6, count / fast / 1e6, allocations);
    return 0;
}
