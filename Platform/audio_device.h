#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

// Sound output. The process has one device; each AudioDevice is a bus of its own on it, with its own volume.
//
//   AudioDevice effects;
//   effects.Open();
//   auto voice = effects.CreateVoice(format, nullptr);
//   voice->Submit(bytes, size, true);
//   voice->Start();
//
// A mixer thread takes the bytes out of the submitted buffers when their turn comes: nothing is copied, so a buffer
// must stay as it is until it is no longer queued.

// How the bytes of a sound are to be read, as a WAV file's "fmt " chunk tells it.
struct WaveFormat
{
    static constexpr uint16_t c_pcm = 1;
    static constexpr uint16_t c_adpcm = 2;

    uint16_t formatTag = 0;
    uint16_t channels = 0;
    uint32_t samplesPerSecond = 0;
    uint32_t averageBytesPerSecond = 0;
    uint16_t blockAlign = 0;
    uint16_t bitsPerSample = 0;

    // ADPCM only.
    uint16_t samplesPerBlock = 0;
    std::vector<std::array<int16_t, 2>> coefficients;
};

// Told by the mixer thread, which holds no lock meanwhile. It may use the voice, but not destroy it.
struct VoiceListener
{
    virtual ~VoiceListener() = default;
    virtual void OnBufferEnd() {}
    virtual void OnStreamEnd() {}
};

// Plays the buffers submitted to it one after the other, as one stream of bytes: a sample may begin in one buffer and
// end in the next. Destroying a voice silences it and waits for a notification under way.
class AudioVoice
{
public:
    virtual ~AudioVoice() = default;

    virtual void Start() = 0;
    virtual void Stop() = 0; // keeps what is queued
    // False when too much is queued already. The end of a stream also starts the next one on a fresh sample.
    virtual bool Submit(const uint8_t* data, size_t size, bool endOfStream) = 0;
    virtual void Flush() = 0; // forgets all that is queued, without notifications
    virtual int QueuedBuffers() const = 0;
};

class AudioDevice
{
public:
    AudioDevice();
    ~AudioDevice(); // after its voices
    AudioDevice(const AudioDevice&) = delete;
    AudioDevice& operator=(const AudioDevice&) = delete;

    // Open and Close wait two seconds at most for a sound server that doesn't answer: the sound comes when it does.
    bool Open(); // false: this machine has no sound output
    void Close();
    // Each frame, from one of the devices: looks for another output when the process's has gone, as when the sound
    // server restarts. False while there is none; what plays goes on unheard.
    bool KeepOpen();
    void SetVolume(float volume); // linear, 1 at first

    // Plays PCM of 8 and 16 bits and ADPCM; null for anything else, or while closed.
    std::unique_ptr<AudioVoice> CreateVoice(const WaveFormat& format, VoiceListener* listener);

private:
    struct Bus;
    std::shared_ptr<Bus> m_bus;
};
