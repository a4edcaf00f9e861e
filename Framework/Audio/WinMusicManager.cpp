/*
 * Streams music from a wave bank, with a context and a voice for each track that has been played,
 * and a thread while it plays. Play looks the track up, makes its context if there is none and
 * starts the thread, which reads the file in pieces and submits them to the voice. The main thread
 * steers it through flags under the context's lock, and the voice's callback wakes it when a
 * buffer ends. Contexts stay for the next Play until LoadBank or Unload destroys them. Load comes
 * first, then LoadBank, then Play.
 */
#include "Framework/Audio/WinMusicManager.h"

#include "Framework/Audio/WaveBank.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <thread>

namespace
{
constexpr size_t c_pieceSize = 65536;

// "main.mp3" is the track "main".
std::string TrackOf(const std::string& name)
{
    // Without a dot, rfind gives npos and the whole name is kept; "a.b.mp3" gives "a.b".
    return name.substr(0, name.rfind('.'));
}
} // namespace

// One track that was played, and the thread that streams it.
struct WinMusicManager::StreamingVoiceContext : VoiceListener
{
    explicit StreamingVoiceContext(std::atomic<int>& streams) : streams(streams) {}

    ~StreamingVoiceContext() override
    {
        // The thread uses the members, and a joinable std::thread must not be destroyed, so it is
        // stopped and joined first.
        RequestStop();
        if (thread.joinable())
            thread.join();
    }

    void OnBufferEnd() override { Notify(); }

    void Notify()
    {
        { // whoever waits has either seen the change or sleeps already
            std::lock_guard guard(lock);
        }
        changed.notify_one();
    }

    void RequestStop()
    {
        {
            std::lock_guard guard(lock);
            stopRequested = true;
        }
        changed.notify_one();
    }

    // Waits until fewer buffers than the limit are queued, or none for 0. True when a stop was requested.
    bool WaitForQueuedBuffers(int limit)
    {
        std::unique_lock guard(lock);
        for (;;)
        {
            // Tested before the count, so a stop wins even with nothing queued. It is used up
            // here, so one request ends one stream.
            if (stopRequested)
            {
                stopRequested = false;
                return true;
            }
            if (pauseRequested)
            {
                pauseRequested = false;
                QZLog("Pause requested");
            }
            const int queued = voice->QueuedBuffers();
            // A count is never below 0, so a limit of 0 rests on the first test; a limit of 2 lets
            // go at 1.
            if (queued == 0 || queued < limit)
                return false;
            changed.wait(guard);
        }
    }

    void Start(const std::string& bankPath, bool loop)
    {
        {
            std::lock_guard guard(lock);
            // A second call leaves the running track and its loop setting alone.
            if (running)
                return;
            running = true;
        }
        if (thread.joinable())
            thread.join(); // it has ended
        // Counted up before the thread exists, so the thread can't count down first.
        ++streams;
        // std::thread copies the path, so the thread doesn't depend on the manager's string.
        thread = std::thread(&StreamingVoiceContext::PlayMusicThread, this, bankPath, loop);
    }

    void PlayMusicThread(const std::string& bankPath, bool loop)
    {
        // While the voice plays two, the third is filled.
        auto ring = std::make_unique<std::array<std::array<uint8_t, c_pieceSize>, 3>>();
        std::FILE* file = std::fopen(bankPath.c_str(), "rb");
        voice->Start();
        if (file)
        {
            bool again = true;
            while (again)
                again = StreamOnce(file, *ring) && loop;
            std::fclose(file);
        }
        else
            QZLog("Failed to open wavebank for async (%#X)", errno);
        // The queued buffers point into ring, which goes when this function returns, so the voice
        // has to let go of them before.
        voice->Stop();
        voice->Flush();
        {
            std::lock_guard guard(lock);
            running = false;
        }
        --streams;
    }

    // Plays the track to its last sample. False when it was stopped or can't be read.
    bool StreamOnce(std::FILE* file, std::array<std::array<uint8_t, c_pieceSize>, 3>& ring)
    {
        if (std::fseek(file, static_cast<long>(offset), SEEK_SET) != 0)
            return false;
        size_t slot = 0;
        for (uint32_t position = 0; position < length;)
        {
            // A track of 150000 bytes goes out as 65536, 65536 and 18928, the last marked as the
            // end.
            const size_t size = std::min<size_t>(length - position, c_pieceSize);
            if (std::fread(ring[slot].data(), 1, size, file) != size)
            {
                WaitForQueuedBuffers(0);
                return false;
            }
            position += static_cast<uint32_t>(size);
            // At most one buffer is queued after the wait, so with this one two slots are in use
            // and the next is free to fill.
            if (WaitForQueuedBuffers(2) || !voice->Submit(ring[slot].data(), size, position == length))
                return false;
            slot = (slot + 1) % ring.size();
        }
        // The voice must be empty before another pass, which fills slot 0 again. An empty track
        // gives false, or a loop would spin without end.
        return !WaitForQueuedBuffers(0) && length > 0;
    }

    std::atomic<int>& streams;
    uint64_t offset = 0;
    uint32_t length = 0;
    std::thread thread;

    std::mutex lock; // guards the four below
    std::condition_variable changed;
    bool running = false;
    bool stopRequested = false; // also of a track that isn't playing: its next stream ends at once
    bool pauseRequested = false;

    std::unique_ptr<AudioVoice> voice; // last, and so destroyed first: it may still be notifying
};

WinMusicManager::WinMusicManager(CBaseFileIO* fileIO)
    : CMusicManager(fileIO), m_bank(std::make_unique<CWaveBankReader>())
{
}

WinMusicManager::~WinMusicManager()
{
    Unload();
}

void WinMusicManager::Load()
{
    if (m_loaded)
        return;
    m_loaded = m_device.Open();
    if (!m_loaded)
        QZLog("Failed to init XAudio2 engine: %#X", 0x80004005u);
}

void WinMusicManager::Unload()
{
    // The contexts' destructors join the threads, and their voices come from the device, so they
    // go before it is closed.
    m_contexts.clear();
    m_bank->Close();
    m_device.Close();
    m_loaded = false;
}

void WinMusicManager::LoadBank(const std::string& fileName)
{
    if (!m_loaded)
        return;
    m_contexts.clear(); // they play from the bank before
    m_bankPath = m_fileIO->GetFullPath(FolderAssets, fileName);
    const int32_t result = m_bank->Open(m_bankPath);
    if (result != 0)
        QZLog("Failed to wavebank data (%#X)\n", result);
    m_bank->ready = result == 0;
}

void WinMusicManager::LoadFile(const std::string&, const std::string&)
{
    if (m_loaded && !m_bank->ready)
        QZLog("Wavebank is not ready to be used!");
}

void WinMusicManager::UnloadFile(const std::string& name)
{
    Stop(name);
}

void WinMusicManager::Play(const std::string& name, bool loop)
{
    const std::string track = TrackOf(name);
    // FindEntry gives 0 for an unknown name too, which would play the first entry.
    if (!m_bank->ready || !m_bank->HasEntry(track))
        return;
    StreamingVoiceContext* context = FindContext(name);
    if (!context)
        context = CreateContext(m_bank->FindEntry(track), track);
    if (context)
        context->Start(m_bankPath, loop);
}

WinMusicManager::StreamingVoiceContext* WinMusicManager::CreateContext(uint32_t entry, const std::string& track)
{
    WaveFormat format;
    const int32_t result = m_bank->GetFormat(entry, format);
    if (result != 0)
    {
        QZLog("Couldn't get wave format for entry %s: error 0x%x", track, result);
        return nullptr;
    }
    auto context = std::make_unique<StreamingVoiceContext>(m_streams);
    // The voice gets the context's address, which stays the same when the pointer moves into the
    // map.
    context->voice = m_device.CreateVoice(format, context.get());
    if (!context->voice)
    {
        QZLog("Error %#X creating source voice", CWaveBankReader::c_failed);
        return nullptr;
    }
    const CWaveBankReader::SRegion region = m_bank->GetRegion(entry);
    context->offset = region.offset;
    context->length = region.length;
    // Entered in the map only when complete, so after a failure the next Play tries again.
    return (m_contexts[entry] = std::move(context)).get();
}

WinMusicManager::StreamingVoiceContext* WinMusicManager::FindContext(const std::string& name)
{
    const std::string track = TrackOf(name);
    if (!m_bank->HasEntry(track))
        return nullptr;
    // The key is the entry's number, so "main" and "main.mp3" share a context.
    const auto context = m_contexts.find(m_bank->FindEntry(track));
    return context != m_contexts.end() ? context->second.get() : nullptr;
}

void WinMusicManager::Pause(const std::string& name)
{
    if (StreamingVoiceContext* context = FindContext(name))
    {
        {
            std::lock_guard guard(context->lock);
            context->pauseRequested = true;
        }
        context->changed.notify_one();
    }
}

void WinMusicManager::Stop(const std::string& name)
{
    // Returns without waiting for the thread, which sees the request when it waits for buffers.
    if (StreamingVoiceContext* context = FindContext(name))
        context->RequestStop();
}

void WinMusicManager::SetVolume(float volume)
{
    if (!m_loaded)
        return;
    // Kept while muted too, so that Unmute brings back the latest volume.
    m_volume = volume;
    if (!m_muted)
        m_device.SetVolume(volume);
}

void WinMusicManager::Mute()
{
    if (!m_loaded)
        return;
    m_muted = true;
    m_device.SetVolume(0.0f);
}

void WinMusicManager::Unmute()
{
    if (!m_loaded)
        return;
    m_muted = false;
    m_device.SetVolume(m_volume);
}
