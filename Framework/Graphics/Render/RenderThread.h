#pragma once

#include "Framework/Graphics/Render/FrameGeometry.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

class CRenderLayer;
struct IBasePointers;

// Two threads that wait for each other.
class CMeetingPoint
{
public:
    void Meet();

private:
    std::mutex m_mutex;
    std::condition_variable m_wake;
    bool m_waiting = false;
    unsigned m_meetings = 0;
};

// The thread that owns OpenGL. In each frame it meets the main thread twice:
//
//     main thread                          render thread
//     BeginFrame  -------- meeting 1 ----- draws the frame before, presents it
//     writes the next frame
//     EndFrame    -------- meeting 2 ----- swaps the queue's sides, carries out texture commands
//
// From EndFrame to the next BeginFrame the main thread queues nothing but loads and unloads of textures, which the
// texture manager asks for under its lock; the queue is swapped under the same lock. No lock is held across a meeting.
class CRenderThread
{
public:
    using LayerFactory = std::function<std::unique_ptr<CRenderLayer>()>;

    CRenderThread();
    CRenderThread(const CRenderThread&) = delete;
    CRenderThread& operator=(const CRenderThread&) = delete;
    ~CRenderThread(); // stops it

    // Returns once the thread has its context and the built-in shaders; false when it could not get them. The services
    // must outlive the thread. Without a factory the window is drawn on.
    bool Start(const IBasePointers& services, LayerFactory createLayer = {});

    // The main thread's side of a frame. Both do nothing while no thread runs. EndFrame closes the open batch and gives
    // the frame the window's geometry.
    void BeginFrame();
    void EndFrame(const SFrameGeometry& geometry);

    // While suspended, frames and meetings go on, but nothing is drawn or presented.
    void SetSuspended(bool suspended) { m_suspended = suspended; }

    // Ends the thread, from wherever in its frame the main thread is, and waits for it: the context is gone afterwards.
    void Stop();

private:
    void Run(const IBasePointers& services, const LayerFactory& createLayer);
    void SwapQueue(const IBasePointers& services, CRenderLayer& layer);

    std::thread m_thread;
    CMeetingPoint m_meeting;
    std::atomic<bool> m_suspended = false;
    bool m_started = false; // written by the render thread before the meeting that Start waits for
    bool m_stop = false;    // written by the main thread before a meeting, read after it
    bool m_inFrame = false;
};
