/*
 * Runs the thread that draws, in step with the main thread. Start launches Run, which builds the
 * layer and reports through a first meeting whether that worked. From then on each frame has two
 * meetings: after the first, Run draws what was swapped in last, while the main thread fills the
 * other side; after the second, SwapQueue exchanges the sides and works through the texture
 * commands. BeginFrame and EndFrame must therefore alternate, and the plain flags are only handed
 * over across a meeting.
 */
#include "Framework/Graphics/Render/RenderThread.h"

#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/OpenGL/WinRenderLayer.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Core.h"
#include "Platform/system_info.h"

// The first to arrive sleeps until the second raises the count. It waits for the count and not for
// m_waiting, because the other thread may already be back for the next meeting and have set that
// flag again. The mutex also makes what each side wrote before the meeting visible to the other.
void CMeetingPoint::Meet()
{
    std::unique_lock lock(m_mutex);
    if (m_waiting)
    {
        m_waiting = false;
        ++m_meetings;
        m_wake.notify_one();
        return;
    }
    m_waiting = true;
    m_wake.wait(lock, [this, meeting = m_meetings] { return m_meetings != meeting; });
}

CRenderThread::CRenderThread() = default;

CRenderThread::~CRenderThread()
{
    Stop();
}

bool CRenderThread::Start(const IBasePointers& services, LayerFactory createLayer)
{
    if (m_thread.joinable())
        return true;
    m_stop = false;
    m_thread = std::thread([this, &services, createLayer = std::move(createLayer)] { Run(services, createLayer); });
    m_meeting.Meet();
    // Run has ended by itself. Joining makes the thread unjoinable, so the frame functions do
    // nothing and Start can be tried again.
    if (!m_started)
        m_thread.join();
    return m_started;
}

void CRenderThread::BeginFrame()
{
    if (!m_thread.joinable())
        return;
    m_meeting.Meet();
    m_inFrame = true;
}

void CRenderThread::EndFrame(const SFrameGeometry& geometry)
{
    if (!m_inFrame)
        return;
    // Both calls must come before the meeting, after which the render thread swaps the sides.
    CRenderManager::GetInstance().ResetState();
    CRenderQueue::GetInstance().SetGeometry(geometry);
    m_meeting.Meet();
    m_inFrame = false;
}

void CRenderThread::Stop()
{
    if (!m_thread.joinable())
        return;
    EndFrame({});
    // Set only after the open frame is closed. Any earlier, Run could see it right after the first
    // meeting and leave, and EndFrame would wait forever for the second.
    m_stop = true;
    m_meeting.Meet();
    m_thread.join();
    // What is left was never drawn, and names textures that are about to go.
    CRenderQueue::GetInstance().Clear();
}

void CRenderThread::Run(const IBasePointers& services, const LayerFactory& createLayer)
{
    SetThreadName("Render Thread");
    CCore::SetThreadID(THREAD_RENDER);
    const std::unique_ptr<CRenderLayer> layer = createLayer ? createLayer() : std::make_unique<WinRenderLayer>();
    layer->Create();
    const bool ready = layer->Init(services);
    m_started = ready;
    // Met on failure too, or Start would never return.
    m_meeting.Meet();

    CRenderQueue& queue = CRenderQueue::GetInstance();
    while (ready)
    {
        m_meeting.Meet();
        if (m_stop)
            break;
        SRenderFrame& frame = queue.ReadFrame();
        if (m_suspended)
            layer->DrawSuspended(frame);
        else
        {
            layer->BeginFrame(frame.geometry);
            layer->Draw(frame);
            layer->EndFrame();
        }
        m_meeting.Meet();
        SwapQueue(services, *layer);
    }
    CCore::ClearThreadID();
    layer->Release();
}

void CRenderThread::SwapQueue(const IBasePointers& services, CRenderLayer& layer)
{
    CRenderQueue& queue = CRenderQueue::GetInstance();
    CTextureManager* const manager = services.textureManager;
    if (!manager)
    {
        queue.SwapBuffers();
        return;
    }
    // Taken before the swap, since the main thread may still queue loads and unloads under this
    // lock.
    const std::lock_guard lock(manager->GetTextureLock());
    queue.SwapBuffers();
    for (STextureCommand& command : queue.ReadFrame().textureCommands)
    {
        if (const auto* load = std::get_if<SLoadTexture>(&command))
            manager->LoadTexture(load->name, eTextureLoadMethod::Background);
        else if (auto* unload = std::get_if<SUnloadTexture>(&command))
        {
            // Still being loaded: ask again after the next frame.
            if (!manager->UnloadTexture(unload->name))
                queue.AddTextureCommand(std::move(*unload));
        }
        else if (const auto* upload = std::get_if<SUploadTexture>(&command))
        {
            services.textureLoader->MarkReadyAndNotify(upload->texture);
            // The name may by now belong to another texture, so the entry is marked only if it
            // holds this very one.
            STextureEntry* const entry = manager->GetTexture(upload->texture->name);
            if (entry && entry->texture.get() == upload->texture)
                entry->requested = true;
        }
        else if (const auto* reupload = std::get_if<SReuploadTexture>(&command))
            services.textureLoader->NotifyPixelsChanged(reupload->texture);
        else
            layer.RunTextureCommand(command);
    }
    manager->ProcessLoader();
}
