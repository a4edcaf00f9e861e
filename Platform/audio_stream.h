#pragma once

#include "Platform/audio_device.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

struct _SDL_AudioStream;

constexpr int c_deviceRate = 48000;
constexpr int c_pieceFrames = 512; // the most that is read at once

struct StreamEnds
{
    int buffers = 0;
    int streams = 0;
};

// The bytes queued at a voice, read as frames of the sound device: stereo, at its rate. What the sound's own rate is,
// how it is packed and where one buffer ends and the next begins is settled here. One thread at a time.
class AudioStream
{
public:
    static bool CanRead(const WaveFormat& format);

    explicit AudioStream(const WaveFormat& format);

    bool Push(const uint8_t* data, size_t size, bool endOfStream);
    void Clear();
    int Queued() const { return m_queued; }

    // Writes up to that many frames, fewer when the queue runs dry, and counts what ended meanwhile.
    int Read(float* output, int frames, StreamEnds& ends);

private:
    struct Buffer
    {
        const uint8_t* data = nullptr;
        size_t size = 0;
        bool endOfStream = false;
    };

    struct FreeConverter
    {
        void operator()(_SDL_AudioStream* converter) const;
    };

    Buffer& Front() { return m_buffers[m_first]; }
    bool SourceEnded();
    void Pop(StreamEnds& ends);
    int ReadDirect(float* output, int frames, StreamEnds& ends);
    int ReadConverted(float* output, int frames, StreamEnds& ends);
    int ReadSamples(int16_t* output, int frames, StreamEnds& ends);
    bool FillUnit(StreamEnds& ends);
    void DecodeUnit();
    void DecodeAdpcm();

    WaveFormat m_format;

    std::array<Buffer, 16> m_buffers; // a ring
    int m_first = 0;
    int m_queued = 0;
    size_t m_offset = 0; // into the front buffer

    // The smallest piece that can be decoded alone, a frame of PCM or a block of ADPCM, collected here when it lies
    // across two buffers, and its samples.
    std::vector<uint8_t> m_unit;
    size_t m_unitSize = 0;
    std::vector<int16_t> m_decoded;
    int m_decodedFrames = 0;
    int m_decodedRead = 0;

    std::unique_ptr<_SDL_AudioStream, FreeConverter> m_converter; // none for sounds of the device's rate
    bool m_converterFlushed = false;
};
