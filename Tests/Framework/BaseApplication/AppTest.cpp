/*
 * Runs an application without a real window or graphics and checks what its frames do with events,
 * updates, drawing and time. The application starts a render thread whose layer merely counts
 * finished frames, while Frame() drives the main side by hand. A counting screen placed under the
 * screen manager records which passes reach it.
 */
#include "Framework/BaseApplication/App.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/BaseApplication/WindowInfo.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Utilities/GameTime.h"

#include <gmock/gmock.h>

#include <array>
#include <atomic>
#include <thread>

namespace
{

// Carries the index of the thread that sent it, so that arrivals can be counted per sender.
struct SThreadEvent : IEvent
{
    explicit SThreadEvent(int thread) : thread(thread) {}
    int thread;
};

// Stands in for OpenGL and counts what it would have shown.
class CCountingLayer : public CRenderLayer
{
public:
    explicit CCountingLayer(std::atomic<int>& shown) : m_shown(shown) {}
    bool Init(const IBasePointers&) override { return true; }
    void Release() override {}
    void SetAttributeMask(uint32_t) override {}
    void ApplyMatrices(SShader*) override {}
    void BeginFrame(const SFrameGeometry&) override {}
    void EndFrame() override { ++m_shown; }
    void Draw(SRenderFrame&) override {}
    void DrawSuspended(SRenderFrame&) override {}

private:
    // Belongs to the application. It is atomic because the render thread counts while the test
    // reads.
    std::atomic<int>& m_shown;
};

class CHeadlessApp : public CApp
{
public:
    CHeadlessApp()
    {
        // Set before InitCore() and the render thread start; the destructor clears it again, so no
        // pointer to a dead application stays behind for the next test.
        sm_pApp = this;
        InitCore();
        StartRenderThread(m_window, [this] { return std::make_unique<CCountingLayer>(shown); });
        Start();
    }
    ~CHeadlessApp() override { sm_pApp = nullptr; }
    std::string GetAppName() const override { return "test"; }

    void Frame()
    {
        PreFrame();
        Update();
        PostFrame();
    }

    std::atomic<int> shown = 0;

private:
    SWindowInfo m_window;
};

class CPassCounter : public CBaseScreen
{
public:
    CPassCounter() : CBaseScreen("PassCounter") {}
    void Process(const SGameTime& time) override
    {
        ++updates;
        lastFrameTime = time.frameTime;
    }
    void Draw() override { ++draws; }
    void Suspend() override { ++suspensions; }

    int updates = 0;
    int draws = 0;
    int suspensions = 0;
    float lastFrameTime = 0.0f;
};

} // namespace

TEST(App, ThreadsQueueEventsThroughTenThousandFrames)
{
    struct CArrivals : CObserver<SThreadEvent>
    {
        void HandleEvent(const SThreadEvent& event) override { ++byThread[static_cast<size_t>(event.thread)]; }
        std::array<int, 3> byThread = {};
    } arrivals;

    CHeadlessApp app;
    arrivals.Subscribe(app.eventManager);
    std::atomic<bool> stop = false;
    std::array<int, 3> sent = {};
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 3; ++thread)
        threads.emplace_back(
            [&, thread]
            {
                while (!stop)
                {
                    app.eventManager->QueueEvent(std::make_unique<SThreadEvent>(thread));
                    ++sent[static_cast<size_t>(thread)];
                    std::this_thread::sleep_for(std::chrono::microseconds(20));
                }
            });
    for (int frame = 0; frame < 10000; ++frame)
        app.Frame();
    stop = true;
    for (std::thread& thread : threads)
        thread.join();
    // Events queued after the loop's last frame are still waiting. This frame delivers them and
    // brings the counter to 10001.
    app.Frame();
    EXPECT_EQ(arrivals.byThread, sent);
    EXPECT_EQ(app.GetFrameCounter(), 10001u);
}

TEST(App, BackgroundAndAdvertisementsStopTheDrawingOnly)
{
    CHeadlessApp app;
    CPassCounter* const screen = app.screenManager->AddChild(std::make_unique<CPassCounter>());
    app.Frame(); // loads
    screen->draws = 0;

    app.screenManager->OnAdStarted();
    app.Frame();
    // The loading frame gave no update, so this is the first one.
    EXPECT_EQ(screen->updates, 1);
    EXPECT_EQ(screen->draws, 0);
    app.screenManager->ClearAdShowing();

    // Suspending twice must tell the screen only once.
    app.Suspend();
    app.Suspend();
    EXPECT_EQ(screen->suspensions, 1);
    app.Frame();
    // Taken after one suspended frame, because the render thread may have been busy with an
    // earlier frame until then. Updates go on meanwhile: one under the advertisement and two here
    // make 3.
    const int before = app.shown;
    app.Frame();
    EXPECT_EQ(screen->updates, 3);
    EXPECT_EQ(app.shown, before);

    app.Resume();
    app.Frame();
    app.Frame();
    EXPECT_GT(app.shown, before);
}

TEST(App, FrameTimesAreMeasuredClampedOrFixed)
{
    CHeadlessApp app;
    CPassCounter* const screen = app.screenManager->AddChild(std::make_unique<CPassCounter>());
    app.Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    app.Frame();
    EXPECT_GE(screen->lastFrameTime, 0.005f);

    // The pause below would measure as 0.005 or more, but is cut to this maximum.
    app.SetMaximumFrameTime(0.001);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    app.Frame();
    EXPECT_EQ(screen->lastFrameTime, 0.001f);

    // The maximum of 0.001 does not cut a fixed time: the total grows by the full 0.25, however
    // little time has really passed.
    app.SetFixedFrameTime(0.25);
    const double before = g_GameTime.totalTime;
    app.Frame();
    EXPECT_EQ(g_GameTime.totalTime - before, 0.25);
}
