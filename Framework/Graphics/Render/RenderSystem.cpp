/*
 * Hands single jobs from the main thread to the render thread and carries none of them out itself.
 * State changes, scissors, shaders and buffer deletions go through the render manager as render
 * operations. Texture work goes into the queue's list of texture commands instead, which
 * CRenderThread::SwapQueue works through once the queue's sides are swapped, before that frame is
 * drawn. Because the work happens later, names, sources and values are put into the queue or
 * copied into the command first.
 */
#include "Framework/Graphics/Render/RenderSystem.h"

#include "Framework/Console/Console.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Utilities/Logger.h"

namespace
{

void QueueRenderOperation(const SRenderOperation& operation)
{
    CRenderManager::GetInstance().QueueOperation(operation);
}

} // namespace

namespace RenderSystem
{

void Init()
{
    QueueRenderOperation(SSetRenderState{eRenderToggle::DepthFunction, int32_t(eComparison::LessOrEqual)});
}

void SetViewport(int x, int y, int width, int height)
{
    // The operation takes edges, not a size: x 10 with width 100 becomes 10 and 110.
    QueueRenderOperation(SSetViewport{float(x), float(x + width), float(y), float(y + height)});
}

void SetSwapInterval(int interval)
{
    QueueRenderOperation(SSetSwapInterval{uint8_t(interval)});
}

void PushScissor(float x, float y, float width, float height)
{
    QueueRenderOperation(SPushScissor{x, y, width, height});
}

void PopScissor()
{
    QueueRenderOperation(SPopScissor{});
}

void AddShader(std::string_view name, std::string_view vertexSource, std::string_view fragmentSource)
{
    CRenderQueue& queue = CRenderQueue::GetInstance();
    QueueRenderOperation(
        queue.Keep(SAddShader{queue.Store(name), queue.Store(vertexSource), queue.Store(fragmentSource)}));
}

void SetShaderParameter(uint32_t shaderId, std::string_view name, const void* data, uint32_t size)
{
    CRenderQueue& queue = CRenderQueue::GetInstance();
    // The view has an explicit length, so zero bytes within the value do not cut it short.
    const std::string_view value(static_cast<const char*>(data), size);
    QueueRenderOperation(queue.Keep(SSetShaderParameter{shaderId, queue.Store(name), 0, queue.Store(value), 0}));
}

// The caller's handle becomes 0 at once, while the deletion itself still waits in the queue. The
// pointer must not be null.
void DeleteVertexBuffer(uint32_t* buffer)
{
    // The owner may be gone when the render thread gets to it.
    uint32_t* const kept = const_cast<uint32_t*>(CRenderQueue::GetInstance().Keep(*buffer));
    *buffer = 0;
    QueueRenderOperation(SDeleteVertexBuffer{kept, false});
}

bool BindTexture(CTexture*)
{
    return true;
}

void LoadTexture(std::string_view name)
{
    CRenderQueue::GetInstance().AddTextureCommand(SLoadTexture{std::string(name)});
}

void UnloadTexture(std::string_view name)
{
    CRenderQueue::GetInstance().AddTextureCommand(SUnloadTexture{std::string(name)});
}

std::unique_ptr<CTexture> CreateTexture(PixelBuffer pixels, int width, int height)
{
    auto texture = std::make_unique<CTexture>();
    // The size must be set before UpdateTexture, which works out the number of bytes from it.
    texture->width = width;
    texture->height = height;
    texture->type = eTextureType::Png;
    UpdateTexture(texture.get(), std::move(pixels));
    return texture;
}

void UpdateTexture(CTexture* texture, PixelBuffer pixels)
{
    if (!texture)
        return;
    // Four bytes a pixel: 64 by 32 gives 8192. Each factor is widened first, so that the product
    // is not computed as an int.
    texture->SetPixels(std::move(pixels), size_t(texture->width) * size_t(texture->height) * 4);
    CRenderQueue::GetInstance().AddTextureCommand(SUploadTexture{texture});
}

void ReuploadTexture(CTexture* texture)
{
    CRenderQueue::GetInstance().AddTextureCommand(SReuploadTexture{texture});
}

} // namespace RenderSystem

namespace render_system_commands
{

void load_texture_f(const CommandArgs& args)
{
    // The command's own name is counted too, so a single argument gives a count of 2 and stands at
    // index 1.
    if (args.count == 2)
        RenderSystem::LoadTexture(args.arguments[1]);
    else
        QZLog("load_texture takes 1 argument");
}

void unload_texture_f(const CommandArgs& args)
{
    if (args.count == 2)
        RenderSystem::UnloadTexture(args.arguments[1]);
    else
        QZLog("unload_texture takes 1 argument");
}

ConsoleCommand s_loadTexture("load_texture", "Loads a texture into memory.", load_texture_f);
ConsoleCommand s_unloadTexture("unload_texture", "Unloads a texture into memory.", unload_texture_f);

} // namespace render_system_commands
