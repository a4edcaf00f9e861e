#include "Platform/audio_device.h"

#include "Platform/audio_stream.h"
#include "Platform/clock.h"

#include <SDL.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

struct AudioDevice::Bus
{
    std::atomic<float> volume = 1.0f;
};

namespace
{
class MixedVoice;

// The process's sound device and the voices that have something to play. SDL's audio thread calls Fill, a pass, for
// each piece of output. A pass works on a copy of the list, so that the game never waits for more than one voice.
class Mixer
{
public:
    static Mixer& Get()
    {
        // Never destroyed: a lost display ends the program through exit(), while the audio thread still plays.
        static Mixer& mixer = *new Mixer;
        return mixer;
    }

    bool Open();
    void Close();
    bool KeepOpen();
    void Add(MixedVoice* voice);
    void Remove(MixedVoice* voice); // waits for the end of a pass under way

private:
    static constexpr int c_latency = 1024;               // frames; a busy machine's sound server stutters with less
    static constexpr double c_retryPause = 1.0;          // seconds
    static constexpr std::chrono::seconds c_patience{2}; // with a silent server

    void Ask(std::function<SDL_AudioDeviceID()> question);
    bool TakeAnswer(std::chrono::seconds patience);
    SDL_AudioDeviceID OpenOutput(const std::string& driver);
    static void Callback(void* mixer, Uint8* output, int size);
    void Fill(float* output, int frames);

    int m_users = 0;      // main thread
    std::string m_driver; // none before its first device
    std::future<SDL_AudioDeviceID> m_answer;
    SDL_AudioDeviceID m_device = 0; // 0 while it is lost, or asked for
    double m_playedUntil = 0.0;     // since then
    double m_nextRetry = 0.0;

    std::mutex m_lock;
    std::condition_variable m_passEnded;
    std::vector<MixedVoice*> m_voices;
    bool m_inPass = false;
    uint64_t m_pass = 0;

    std::vector<MixedVoice*> m_passVoices; // the pass's own
};

class MixedVoice : public AudioVoice
{
public:
    MixedVoice(const WaveFormat& format, VoiceListener* listener, std::shared_ptr<const std::atomic<float>> volume)
        : m_listener(listener), m_volume(std::move(volume)), m_stream(format)
    {
    }

    ~MixedVoice() override { Mixer::Get().Remove(this); }

    void Start() override
    {
        {
            std::lock_guard lock(m_lock);
            if (m_started)
                return; // what was submitted meanwhile is with the mixer
            m_started = true;
        }
        Mixer::Get().Add(this);
    }

    void Stop() override
    {
        std::lock_guard lock(m_lock);
        m_started = false;
    }

    bool Submit(const uint8_t* data, size_t size, bool endOfStream) override
    {
        {
            std::lock_guard lock(m_lock);
            if (!m_stream.Push(data, size, endOfStream))
                return false;
            if (!m_started)
                return true;
        }
        Mixer::Get().Add(this);
        return true;
    }

    void Flush() override
    {
        std::lock_guard lock(m_lock);
        m_stream.Clear();
        m_sounding = false;
    }

    int QueuedBuffers() const override
    {
        std::lock_guard lock(m_lock);
        return m_stream.Queued();
    }

    bool CanPlay() const
    {
        std::lock_guard lock(m_lock);
        return m_started && m_stream.Queued() > 0;
    }

    bool listed = false; // the mixer's, under its lock

    // Adds the next frames to the output. Called by the mixer thread alone.
    void MixInto(float* output, int frames)
    {
        StreamEnds ends;
        {
            std::lock_guard lock(m_lock);
            if (!m_started)
                return;
            float samples[c_pieceFrames * 2];
            const int count = m_stream.Read(samples, frames, ends);

            // The volume glides to its new value over the piece: a step would be heard as a click.
            const float target = *m_volume;
            float volume = m_sounding ? m_reachedVolume : target;
            const float step = (target - volume) / static_cast<float>(frames);
            for (int i = 0; i < count; ++i)
            {
                volume += step;
                output[2 * i] += samples[2 * i] * volume;
                output[2 * i + 1] += samples[2 * i + 1] * volume;
            }
            m_reachedVolume = target;
            m_sounding = m_stream.Queued() > 0;
        }
        if (!m_listener)
            return;
        for (; ends.buffers > 0; --ends.buffers)
            m_listener->OnBufferEnd();
        for (; ends.streams > 0; --ends.streams)
            m_listener->OnStreamEnd();
    }

private:
    VoiceListener* m_listener;
    std::shared_ptr<const std::atomic<float>> m_volume;

    mutable std::mutex m_lock; // guards what follows
    AudioStream m_stream;
    bool m_started = false;
    bool m_sounding = false;
    float m_reachedVolume = 1.0f;
};

// A sound server may be there and not answer, for ever. So whoever asks it is a thread of its own, which waits for the
// one before and may still be waiting when the process ends. Nobody else calls SDL's devices until its answer is taken.
void Mixer::Ask(std::function<SDL_AudioDeviceID()> question)
{
    if (m_device != 0)
        SDL_PauseAudioDevice(std::exchange(m_device, 0), 1); // each question closes it
    std::packaged_task<SDL_AudioDeviceID()> task(
        [question = std::move(question), before = std::move(m_answer)]
        {
            if (before.valid())
                before.wait();
            const SDL_AudioDeviceID device = question();
            SDL_TLSCleanup();
            return device;
        });
    m_answer = task.get_future();
    std::thread(std::move(task)).detach();
}

// The device that was found, if any, begins to play. False: there is no answer yet.
bool Mixer::TakeAnswer(std::chrono::seconds patience)
{
    if (!m_answer.valid())
        return true;
    if (m_answer.wait_for(patience) != std::future_status::ready)
        return false;
    m_device = m_answer.get();
    if (m_device != 0)
    {
        m_driver = SDL_GetCurrentAudioDriver();
        SDL_PauseAudioDevice(m_device, 0);
    }
    return true;
}

// Starts the driver afresh: it may hold on to a server that is gone.
SDL_AudioDeviceID Mixer::OpenOutput(const std::string& driver)
{
    SDL_AudioSpec wanted = {};
    wanted.freq = c_deviceRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = c_latency;
    wanted.callback = Callback;
    wanted.userdata = this;
    SDL_AudioDeviceID device = 0;
    if (SDL_AudioInit(driver.empty() ? nullptr : driver.c_str()) == 0 &&
        (driver.empty() || SDL_GetNumAudioDevices(0) != 0))
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device == 0)
        SDL_AudioQuit();
    return device;
}

bool Mixer::Open()
{
    if (m_users == 0)
    {
        m_voices.reserve(1024);
        m_passVoices.reserve(1024);
        m_driver.clear();
        Ask([this] { return OpenOutput(""); });
        if (TakeAnswer(c_patience) && m_device == 0)
            return false;
    }
    ++m_users;
    return true;
}

void Mixer::Close()
{
    if (--m_users > 0)
        return;
    Ask(
        []
        {
            SDL_AudioQuit(); // waits for the device's thread
            return SDL_AudioDeviceID(0);
        });
    TakeAnswer(c_patience);
}

bool Mixer::KeepOpen()
{
    const bool answered = TakeAnswer(std::chrono::seconds(0));
    if (m_device != 0 && SDL_GetAudioDeviceStatus(m_device) != SDL_AUDIO_STOPPED)
        return true;
    const double now = GetHighResolutionTime();
    if (m_device != 0) // until now
        m_playedUntil = m_nextRetry = now;
    if (answered && now >= m_nextRetry)
    {
        m_nextRetry = now + c_retryPause;
        // The same driver: another one could take the sound card away from the server that is about to come back.
        Ask([this, driver = m_driver] { return OpenOutput(driver); });
    }
    // Sounds end and the music goes on unheard. Else all of them would wait for the device, and sound at once.
    m_playedUntil = std::max(m_playedUntil, now - 1.0); // the process may have been halted
    for (; m_playedUntil < now; m_playedUntil += static_cast<double>(c_pieceFrames) / c_deviceRate)
    {
        float unheard[2 * c_pieceFrames] = {};
        Fill(unheard, c_pieceFrames);
    }
    return false;
}

void Mixer::Add(MixedVoice* voice)
{
    std::lock_guard lock(m_lock);
    if (!voice->listed)
        m_voices.push_back(voice);
    voice->listed = true;
}

void Mixer::Remove(MixedVoice* voice)
{
    std::unique_lock lock(m_lock);
    std::erase(m_voices, voice);
    const uint64_t pass = m_pass;
    m_passEnded.wait(lock, [&] { return !m_inPass || m_pass != pass; });
}

void Mixer::Callback(void* mixer, Uint8* output, int size)
{
    auto* samples = reinterpret_cast<float*>(output);
    const int frames = size / static_cast<int>(2 * sizeof(float));
    std::fill_n(samples, 2 * frames, 0.0f);
    for (int done = 0; done < frames; done += c_pieceFrames)
        static_cast<Mixer*>(mixer)->Fill(samples + 2 * done, std::min(frames - done, c_pieceFrames));
}

void Mixer::Fill(float* output, int frames)
{
    {
        std::lock_guard lock(m_lock);
        m_passVoices = m_voices;
        m_inPass = true;
        ++m_pass;
    }
    for (MixedVoice* voice : m_passVoices)
        voice->MixInto(output, frames);
    for (int i = 0; i < 2 * frames; ++i)
        output[i] = std::clamp(output[i], -1.0f, 1.0f);
    // The game waits for the lock: under it, only those that seem to have ended are asked again.
    std::erase_if(m_passVoices, [](const MixedVoice* voice) { return voice->CanPlay(); });
    {
        std::lock_guard lock(m_lock);
        for (MixedVoice* voice : m_passVoices)
            voice->listed = voice->CanPlay();
        if (!m_passVoices.empty())
            std::erase_if(m_voices, [](const MixedVoice* voice) { return !voice->listed; });
        m_inPass = false;
    }
    m_passEnded.notify_all();
}
} // namespace

AudioDevice::AudioDevice() = default;

AudioDevice::~AudioDevice()
{
    Close();
}

bool AudioDevice::Open()
{
    if (!m_bus && Mixer::Get().Open())
        m_bus = std::make_shared<Bus>();
    return m_bus != nullptr;
}

void AudioDevice::Close()
{
    if (m_bus)
        Mixer::Get().Close();
    m_bus.reset();
}

bool AudioDevice::KeepOpen()
{
    return !m_bus || Mixer::Get().KeepOpen();
}

void AudioDevice::SetVolume(float volume)
{
    if (m_bus)
        m_bus->volume = volume;
}

std::unique_ptr<AudioVoice> AudioDevice::CreateVoice(const WaveFormat& format, VoiceListener* listener)
{
    if (!m_bus || !AudioStream::CanRead(format))
        return nullptr;
    return std::make_unique<MixedVoice>(format, listener,
                                        std::shared_ptr<const std::atomic<float>>(m_bus, &m_bus->volume));
}
