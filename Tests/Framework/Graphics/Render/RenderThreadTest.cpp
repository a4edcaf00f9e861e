/*
 * Runs the render thread against a layer that only counts what it is asked to do. Each test starts
 * the thread, writes frames between BeginFrame and EndFrame, and stops it before comparing totals,
 * as the counts are only final then. The last test adds a texture loader whose file access is held
 * back, so that an unload meets a load still under way.
 */
#include "Framework/Graphics/Render/RenderThread.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/BasePointers.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/ImageWriter.h"

#include <gtest/gtest.h>

#include <atomic>

namespace
{

struct STexturedThing : IRenderable
{
    explicit STexturedThing(CTexture& texture_) : texture(&texture_) {}
    SObjectDrawState GetDrawState() const override { return {texture, 1, eBaseObjectType::Textured}; }
    CTexture* texture;
};

// Opens no file before it may.
class CSlowFileIO : public WinFileIO
{
public:
    bool CheckFileName(const std::string& name, const CFilePolicy& policy) override
    {
        // Blocks the calling thread until LetOpen. The wait looks at the value first, so a LetOpen
        // that came earlier is not missed.
        mayOpen.wait(false);
        return WinFileIO::CheckFileName(name, policy);
    }
    void LetOpen()
    {
        mayOpen = true;
        mayOpen.notify_all();
    }
    std::atomic<bool> mayOpen = false;
};

} // namespace

class RenderThread : public testing::Test
{
protected:
    // Hands over a function that makes the layer, not a finished one. With works set to false,
    // Start is expected to fail.
    bool Start(CRenderThread& thread, bool works = true)
    {
        return thread.Start(m_services,
                            [this, works] { return std::make_unique<CCountingRenderLayer>(m_counts, works); });
    }

    void DrawABA()
    {
        // Changing the texture each time prevents merging, so one frame makes three batches and
        // three binds.
        for (CTexture* texture : {&m_a, &m_b, &m_a})
            *CRenderManager::GetInstance().GetBatchForObject(STexturedThing(*texture))->Append<STexturedVertex>(1) = {};
    }

    IBasePointers m_services;
    SRenderCounts m_counts;
    CTexture m_a, m_b;
};

TEST_F(RenderThread, DrawsEachFrameOnceAfterItWasWritten)
{
    CRenderThread thread;
    ASSERT_TRUE(Start(thread));
    for (int frame = 0; frame < 600; ++frame)
    {
        thread.BeginFrame();
        DrawABA();
        thread.EndFrame({});
    }
    thread.Stop();
    // The first frame finds nothing to draw, the last one written is not drawn any more.
    EXPECT_EQ(m_counts.presented, 600);
    EXPECT_EQ(m_counts.batches, 599 * 3);
    EXPECT_EQ(m_counts.binds, 599 * 3);
    EXPECT_EQ(m_counts.released, 1);
}

TEST_F(RenderThread, SuspendsAndStopsFromWithinAFrame)
{
    // Repeated because the two threads may meet at a different point in each run.
    for (int run = 1; run <= 50; ++run)
    {
        m_counts = {};
        CRenderThread thread;
        ASSERT_TRUE(Start(thread));
        for (int frame = 0; frame < 10; ++frame)
        {
            thread.BeginFrame();
            DrawABA();
            // Four frames, 3 to 6, ask for suspension.
            thread.SetSuspended(frame >= 3 && frame < 7);
            thread.EndFrame({});
        }
        // An eleventh frame is begun and never ended, so Stop has to work from the middle of it.
        // It counts in the sum of 11 below.
        thread.BeginFrame();
        DrawABA();
        thread.Stop();
        // The flag counts from the frame it is set in or from the next.
        EXPECT_NEAR(m_counts.suspended, 4, 1);
        EXPECT_EQ(m_counts.presented + m_counts.suspended, 11);
        EXPECT_EQ(m_counts.released, 1);
    }
}

TEST_F(RenderThread, SaysWhenThereIsNothingToDrawOn)
{
    CRenderThread thread;
    EXPECT_FALSE(Start(thread, false));
    thread.BeginFrame(); // goes on without it
    thread.EndFrame({});
    // A failed start must leave the thread object fit for another try.
    EXPECT_TRUE(Start(thread));
}

TEST_F(RenderThread, RepeatsTheUnloadOfATextureThatIsStillLoading)
{
    WriteTestFile("slow.png", EncodePng(MakeGradient(4, 4, 4)));
    // File access, loader and manager are declared before the thread, so they outlive it. The
    // services must also be filled in before Start receives them.
    CSlowFileIO fileIO;
    CTextureLoader loader(fileIO);
    CTextureManager manager(loader, fileIO);
    manager.CreateTexture("slow", "slow.png", eTextureType::Png, eTextureSize::High);
    m_services.textureManager = &manager;
    m_services.textureLoader = &loader;

    CRenderThread thread;
    ASSERT_TRUE(Start(thread));
    const auto runFrame = [&thread](void (*queue)(std::string_view))
    {
        thread.BeginFrame();
        if (queue)
            queue("slow");
        thread.EndFrame({});
    };
    // Load and unload go into separate frames; within one frame the queue would keep only the
    // unload, and nothing would be loading.
    runFrame(RenderSystem::LoadTexture);
    runFrame(RenderSystem::UnloadTexture);
    for (int frame = 0; frame < 10; ++frame)
        runFrame(nullptr);
    // The file is still held back, so the unload cannot have been completed in these ten frames.
    EXPECT_TRUE(manager.IsTextureRequested("slow"));

    fileIO.LetOpen();
    // Frames must keep coming, since the unload is tried again from frame to frame until the
    // loader has let go of the texture.
    while (manager.IsTextureRequested("slow")) // the test's time limit is the limit
        runFrame(nullptr);
    thread.Stop();
    EXPECT_EQ(manager.GetTexturePtr("slow")->state, eTextureState::Cancelled);
}
