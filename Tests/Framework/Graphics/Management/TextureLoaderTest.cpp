/*
 * Drives the texture loader both with its own thread and by calling LoadTexture directly on the
 * test's thread. A texture is queued, decoded, and then reported to listeners when Process runs,
 * which the tests call in place of the render thread. The recorder notes these events so that
 * their order can be compared. The textures belong to the tests and the loader gets plain
 * pointers, so they must outlive their time in the queue.
 */
#include "Framework/Graphics/Management/TextureLoader.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

using testing::ElementsAre;
using namespace std::chrono_literals;

namespace
{

// Keeps a copy of the name, not the texture, so events can be compared later. The name is empty
// for an event without a texture.
struct SHeard
{
    eTextureLoaderEvent event;
    std::string texture;
    bool operator==(const SHeard&) const = default;
};

// Listens from construction to destruction, so it must be declared after its loader and die before
// it. It frees the pixels inside the event, so they can't be examined afterwards.
class CEventRecorder : public ITextureLoaderListener
{
public:
    explicit CEventRecorder(CTextureLoader& loader) : m_loader(loader) { loader.AddListener(this); }
    ~CEventRecorder() override { m_loader.RemoveListener(this); }
    void TextureEvent(eTextureLoaderEvent event, CTexture* texture) override
    {
        m_heard.push_back({event, texture ? texture->name : ""});
        if (texture)
            texture->FreePixels();
    }

    std::vector<SHeard> m_heard; // read once the loader's thread is idle

private:
    CTextureLoader& m_loader;
};

// Reports that the loader has reached the file ending in "next.png". The flag is atomic because
// the loader's thread sets it while the test polls it.
class CWatchedFileIO : public WinFileIO
{
public:
    bool CheckFileName(const std::string& name, const CFilePolicy& policy) override
    {
        if (name.ends_with("next.png"))
            m_readsNext = true;
        return WinFileIO::CheckFileName(name, policy);
    }

    std::atomic<bool> m_readsNext = false;
};

// Nothing is queued yet and the type keeps its default; the caller owns the result.
std::unique_ptr<CTexture> MakeQueuedTexture(const std::string& name, const std::string& file)
{
    auto texture = std::make_unique<CTexture>();
    texture->name = name;
    texture->file = file;
    return texture;
}

// What the render thread does, until nothing is left.
void ProcessAll(CTextureLoader& loader)
{
    while (loader.HasQueued())
    {
        loader.Process();
        std::this_thread::yield();
    }
}

// Linux lists each thread of the process as a directory here, with its name in "comm". If a thread
// ends before its file is opened, the name stays empty and is not counted.
int CountLoaderThreads()
{
    int count = 0;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task"))
    {
        std::string name;
        std::getline(std::ifstream(thread.path() / "comm"), name);
        count += name == "Tex Loader";
    }
    return count;
}

// The clock adds up the processor time of all threads, so a loader thread that spins shows here
// even while the test sleeps.
double ProcessorSeconds()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

} // namespace

TEST(TextureLoader, LoadsInOrderOnOneThreadThatSleepsAndEnds)
{
    CWatchedFileIO fileIO;
    CTextureLoader loader(fileIO);
    CEventRecorder recorder(loader);
    for (const char* const file : {"a.png", "next.png"})
        WriteTestFile(file, EncodePng(MakeGradient(16, 16, 4)));

    std::vector<std::unique_ptr<CTexture>> textures;
    std::vector<SHeard> expected;
    for (int i = 0; i < 100; ++i)
    {
        // Just the second texture uses the watched file, so the flag proves that the thread has
        // gone past the first one.
        textures.push_back(MakeQueuedTexture(std::to_string(i), i == 1 ? "next.png" : "a.png"));
        expected.push_back({eTextureLoaderEvent::Ready, std::to_string(i)});
        loader.EnqueueAndStart(textures.back().get());
    }
    expected.push_back({eTextureLoaderEvent::QueueEmpty, ""});

    // Nobody takes the first texture away: the thread decodes the next one's file, then waits without the processor.
    while (textures[0]->state != eTextureState::Decoded || !fileIO.m_readsNext)
        std::this_thread::sleep_for(1ms);
    const double before = ProcessorSeconds();
    std::this_thread::sleep_for(200ms);
    // A thread spinning through the pause would use about 0.2 seconds.
    EXPECT_LT(ProcessorSeconds() - before, 0.05);
    EXPECT_EQ(textures[1]->state, eTextureState::Queued);
    EXPECT_EQ(CountLoaderThreads(), 1);

    loader.EnqueueAndStart(textures[0].get()); // again, and it still comes first
    ProcessAll(loader);
    while (CountLoaderThreads() > 0)
        std::this_thread::sleep_for(1ms);
    EXPECT_FALSE(loader.HasQueued()); // takes the lock that the thread held to the last
    EXPECT_EQ(recorder.m_heard, expected);

    // Work after a pause starts a new thread.
    loader.EnqueueAndStart(textures[0].get());
    ProcessAll(loader);
    EXPECT_EQ(textures[0]->state, eTextureState::Ready);
}

TEST(TextureLoader, TellsOfFailuresAndNotOfCancelledTextures)
{
    WinFileIO fileIO;
    CTextureLoader loader(fileIO);
    WriteTestFile("a.png", EncodePng(MakeGradient(4, 4, 4)));
    WriteTestFile("a.pvr", "PVR");
    auto missing = MakeQueuedTexture("missing", "none.png");
    auto unsupported = MakeQueuedTexture("unsupported", "a.pvr");
    unsupported->type = eTextureType::Pvr;
    auto cancelled = MakeQueuedTexture("cancelled", "a.png");
    auto good = MakeQueuedTexture("good", "a.png");

    CEventRecorder recorder(loader);
    CLogCapture log;
    for (CTexture* texture : {missing.get(), unsupported.get(), cancelled.get(), good.get()})
        loader.Enqueue(texture);
    // Enqueue starts no thread, so the test decodes in a fixed order itself. Cancelling after
    // queueing must suppress the event, the message and the pixels, and a single Process delivers
    // the rest in queue order.
    loader.LoadTexture(*missing);
    loader.LoadTexture(*unsupported);
    cancelled->state = eTextureState::Cancelled;
    loader.LoadTexture(*cancelled);
    loader.LoadTexture(*good);
    loader.Process();
    EXPECT_THAT(recorder.m_heard, ElementsAre(SHeard{eTextureLoaderEvent::Failed, "missing"},
                                              SHeard{eTextureLoaderEvent::Failed, "unsupported"},
                                              SHeard{eTextureLoaderEvent::Ready, "good"}));
    EXPECT_EQ(log.m_lines.size(), 2u);
    EXPECT_FALSE(loader.HasQueued());
    EXPECT_FALSE(cancelled->GetPixels());
}

TEST(TextureLoader, MultipliesColoursByAlphaOnRequest)
{
    WinFileIO fileIO;
    CTextureLoader loader(fileIO);
    WriteTestFile("a.png", EncodePng({1, 1, 4, {200, 100, 255, 128}}));
    auto texture = MakeQueuedTexture("a", "a.png");
    texture->premultiplied = true;
    ASSERT_TRUE(loader.LoadTexture(*texture));
    const uint8_t* pixel = texture->GetPixels();
    // Each colour becomes colour * alpha / 255: 200 * 128 / 255 is 100 and 100 * 128 / 255 is 50,
    // rounded down. Alpha itself stays 128.
    EXPECT_THAT(std::vector<int>(pixel, pixel + 4), ElementsAre(100, 50, 128, 128));
}

TEST(TextureLoader, StopsInTheMiddleOfItsWork)
{
    WinFileIO fileIO;
    WriteTestFile("a.png", EncodePng(MakeGradient(256, 256, 4)));
    for (int i = 0; i < 20; ++i)
    {
        // Declared before the loader, so the textures are destroyed after it and its thread can't
        // be left with dead pointers.
        std::vector<std::unique_ptr<CTexture>> textures;
        CTextureLoader loader(fileIO);
        for (int t = 0; t < 3; ++t)
        {
            textures.push_back(MakeQueuedTexture("a", "a.png"));
            loader.EnqueueAndStart(textures.back().get());
        }
        // There is nothing to compare: Stop must return and the objects must be destroyed without
        // a hang or crash. Repeating it lets Stop meet the thread at different moments.
        loader.Stop();
    }
}
