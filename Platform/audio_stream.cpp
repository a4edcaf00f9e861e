/*
 * Turns the queued bytes of PCM or ADPCM sounds into stereo float frames at the device's rate.
 * Read pulls them through ReadDirect, or through ReadConverted when a converter is needed, and
 * both draw 16-bit samples from ReadSamples. That reads PCM in place, or has FillUnit collect one
 * unit and DecodeUnit decode it. A buffer is popped once it is read out, but the last of a stream
 * stays in front until its samples have left, which keeps the next stream's bytes out of this
 * one's unit and converter. The constructor and the decoding rely on the limits that CanRead
 * checks.
 */
#include "Platform/audio_stream.h"

#include <SDL.h>

#include <algorithm>
#include <cstring>

namespace
{
int16_t ReadInt16(const uint8_t* bytes)
{
    // Low byte first and byte by byte, so the address needs no alignment: 0x34, 0x12 gives 0x1234.
    return static_cast<int16_t>(bytes[0] | bytes[1] << 8);
}

// A PCM sample of 8 or 16 bits.
int16_t ReadSample(const uint8_t* bytes, int bits)
{
    // Samples of 8 bits are unsigned around 128: 0 becomes -32768, 128 becomes 0 and 255 becomes
    // 32512.
    return bits == 16 ? ReadInt16(bytes) : static_cast<int16_t>((bytes[0] - 128) * 256);
}

constexpr size_t c_adpcmHeader = 7; // bytes a channel
} // namespace

void AudioStream::FreeConverter::operator()(SDL_AudioStream* converter) const
{
    SDL_FreeAudioStream(converter);
}

bool AudioStream::CanRead(const WaveFormat& format)
{
    if (format.channels < 1 || format.channels > 8 || format.samplesPerSecond < 1000 ||
        format.samplesPerSecond > 384000)
        return false;
    // The block must be exactly one frame, and so not zero, because ReadSamples divides by it.
    if (format.formatTag == WaveFormat::c_pcm)
        return (format.bitsPerSample == 8 || format.bitsPerSample == 16) &&
               format.blockAlign == format.channels * format.bitsPerSample / 8;
    // DecodeAdpcm keeps state for two channels and limits the rule's index to size() - 1, so the
    // table may not be empty. A block longer than its header also keeps the constructor's
    // subtraction from wrapping.
    return format.formatTag == WaveFormat::c_adpcm && format.bitsPerSample == 4 && format.channels <= 2 &&
           format.blockAlign > c_adpcmHeader * format.channels && !format.coefficients.empty();
}

AudioStream::AudioStream(const WaveFormat& format) : m_format(format), m_unit(format.blockAlign)
{
    // Each byte after the header holds two samples, and the header brings two more a channel: a
    // stereo block of 70 bytes gives (70 - 14) * 2 / 2 + 2 = 58 frames.
    const size_t frames = format.formatTag == WaveFormat::c_adpcm
                              ? (format.blockAlign - c_adpcmHeader * format.channels) * 2 / format.channels + 2
                              : 1;
    m_decoded.resize(frames * format.channels);
    // Mono at the device's rate needs no converter, as ReadDirect puts its sample on both sides.
    if (format.samplesPerSecond != c_deviceRate || format.channels > 2)
        m_converter.reset(SDL_NewAudioStream(AUDIO_S16SYS, static_cast<Uint8>(format.channels),
                                             static_cast<int>(format.samplesPerSecond), AUDIO_F32SYS, 2, c_deviceRate));
}

bool AudioStream::Push(const uint8_t* data, size_t size, bool endOfStream)
{
    if (m_queued == static_cast<int>(m_buffers.size()))
        return false;
    // With m_first at 14 and three queued, the new buffer goes to slot (14 + 3) % 16 = 1.
    m_buffers[(m_first + m_queued) % m_buffers.size()] = {data, size, endOfStream};
    ++m_queued;
    return true;
}

void AudioStream::Clear()
{
    // m_first may stay, since an empty ring can begin at any slot. The half-read unit, the decoded
    // samples and the converter's content must go, or they would sound at the start of what is
    // pushed next.
    m_queued = 0;
    m_offset = 0;
    m_unitSize = 0;
    m_decodedFrames = m_decodedRead = 0;
    m_converterFlushed = false;
    if (m_converter)
        SDL_AudioStreamClear(m_converter.get());
}

void AudioStream::Pop(StreamEnds& ends)
{
    m_first = (m_first + 1) % static_cast<int>(m_buffers.size());
    m_offset = 0;
    --m_queued;
    ++ends.buffers;
}

// The stream's last buffer is read, and all its samples have been handed on.
bool AudioStream::SourceEnded()
{
    return m_queued > 0 && Front().endOfStream && m_offset == Front().size && m_unitSize == 0 &&
           m_decodedRead == m_decodedFrames;
}

int AudioStream::Read(float* output, int frames, StreamEnds& ends)
{
    int done = 0;
    // Runs on past the end of a stream, so that the next one begins within the same output,
    // without a gap.
    while (m_queued > 0)
    {
        const int count = m_converter ? ReadConverted(output + 2 * done, frames - done, ends)
                                      : ReadDirect(output + 2 * done, frames - done, ends);
        done += count;
        // With a converter the source ends before the sound does: the stream counts as ended only
        // when the converter has been flushed and emptied.
        if (SourceEnded() && (!m_converter || (m_converterFlushed && SDL_AudioStreamAvailable(m_converter.get()) == 0)))
        {
            m_converterFlushed = false;
            ++ends.streams;
            Pop(ends);
        }
        else if (count == 0)
            break;
    }
    return done;
}

int AudioStream::ReadDirect(float* output, int frames, StreamEnds& ends)
{
    // Room for c_pieceFrames stereo frames, so the caller may not ask for more.
    int16_t samples[c_pieceFrames * 2];
    const int count = ReadSamples(samples, frames, ends);
    const int right = m_format.channels == 2 ? 1 : 0;
    for (int i = 0; i < count; ++i)
    {
        const int16_t* frame = samples + i * m_format.channels;
        output[2 * i] = static_cast<float>(frame[0]) / 32768.0f;
        output[2 * i + 1] = static_cast<float>(frame[right]) / 32768.0f;
    }
    return count;
}

int AudioStream::ReadConverted(float* output, int frames, StreamEnds& ends)
{
    constexpr int c_frameSize = 2 * sizeof(float);
    for (;;)
    {
        const int size = SDL_AudioStreamGet(m_converter.get(), output, frames * c_frameSize);
        // SDL gives bytes, or -1 on failure, which counts as no frames. At 0 the converter needs
        // more input, perhaps several rounds of it before anything comes out.
        if (size != 0 || frames == 0)
            return std::max(size, 0) / c_frameSize;

        int16_t samples[c_pieceFrames];
        const int count = ReadSamples(samples, c_pieceFrames / m_format.channels, ends);
        if (count > 0)
            SDL_AudioStreamPut(m_converter.get(), samples,
                               count * m_format.channels * static_cast<int>(sizeof(int16_t)));
        else if (SourceEnded() && !m_converterFlushed)
        {
            // Brings out the samples held back for resampling. The flag keeps this to once a
            // stream; Read resets it for the next.
            SDL_AudioStreamFlush(m_converter.get());
            m_converterFlushed = true;
        }
        else
            return 0;
    }
}

int AudioStream::ReadSamples(int16_t* output, int frames, StreamEnds& ends)
{
    const int channels = m_format.channels;
    int done = 0;
    while (done < frames)
    {
        // Samples left over from the last decoded unit come first, as a unit may hold more than
        // was asked for.
        int count = std::min(frames - done, m_decodedFrames - m_decodedRead);
        if (count > 0)
        {
            std::copy_n(m_decoded.data() + m_decodedRead * channels, count * channels, output + done * channels);
            m_decodedRead += count;
            done += count;
            continue;
        }

        // PCM comes straight from memory, as far as its frames are whole.
        if (m_format.formatTag == WaveFormat::c_pcm && m_unitSize == 0 && m_queued > 0)
        {
            // With 10 bytes left and frames of 4, two frames are read here and the last 2 bytes go
            // to FillUnit.
            const size_t whole = (Front().size - m_offset) / m_format.blockAlign;
            count = static_cast<int>(std::min<size_t>(frames - done, whole));
            const uint8_t* bytes = Front().data + m_offset;
            const int sampleSize = m_format.bitsPerSample / 8;
            for (int i = 0; i < count * channels; ++i)
                output[done * channels + i] = ReadSample(bytes + i * sampleSize, m_format.bitsPerSample);
            m_offset += static_cast<size_t>(count) * m_format.blockAlign;
            done += count;
            if (count > 0)
                continue;
        }
        if (!FillUnit(ends))
            break;
        DecodeUnit();
    }
    // A buffer read to its end is free for its owner at once.
    while (m_queued > 0 && m_offset == Front().size && !Front().endOfStream)
        Pop(ends);
    return done;
}

// True when the unit can be decoded: it is whole, or the stream ends within it.
bool AudioStream::FillUnit(StreamEnds& ends)
{
    while (m_queued > 0 && m_unitSize < m_unit.size())
    {
        const size_t count = std::min(m_unit.size() - m_unitSize, Front().size - m_offset);
        std::copy_n(Front().data + m_offset, count, m_unit.data() + m_unitSize);
        m_unitSize += count;
        m_offset += count;
        if (m_offset < Front().size)
            break;
        // What is left at the end of a stream is passed on even if short. The buffer isn't popped,
        // so the unit can't take bytes of the next stream.
        if (Front().endOfStream)
            return m_unitSize > 0;
        Pop(ends);
    }
    // A unit still short when the queue runs dry is kept, and the next buffer pushed continues it.
    return m_unitSize == m_unit.size();
}

void AudioStream::DecodeUnit()
{
    m_decodedRead = 0;
    m_decodedFrames = 0;
    if (m_format.formatTag == WaveFormat::c_adpcm)
        DecodeAdpcm();
    else if (m_unitSize == m_unit.size())
    {
        // A PCM frame cut off by the end of the stream doesn't get here and is dropped.
        for (int channel = 0; channel < m_format.channels; ++channel)
            m_decoded[channel] = ReadSample(&m_unit[channel * m_format.bitsPerSample / 8], m_format.bitsPerSample);
        m_decodedFrames = 1;
    }
    m_unitSize = 0;
}

// Each sample is guessed from the two before it, and four bits say how far off the guess was, in steps that grow with
// the error. A block starts afresh: a guessing rule, a step and two samples a channel.
void AudioStream::DecodeAdpcm()
{
    struct Channel
    {
        std::array<int16_t, 2> rule;
        int step;
        int last;
        int before;
    };
    // In 256ths, by code: small errors shrink the step to about 0.9, and code 8, which means -8,
    // triples it.
    static constexpr int c_stepGrowth[16] = {230, 230, 230, 230, 307, 409, 512, 614,
                                             768, 614, 512, 409, 307, 230, 230, 230};

    const int channels = m_format.channels;
    // A last block too short for its header gives no samples.
    if (m_unitSize < c_adpcmHeader * channels)
        return;
    Channel state[2];
    const uint8_t* bytes = m_unit.data();
    for (int i = 0; i < channels; ++i)
    {
        const size_t rule = std::min<size_t>(bytes[i], m_format.coefficients.size() - 1);
        state[i].rule = m_format.coefficients[rule];
        state[i].step = ReadInt16(bytes + channels + 2 * i);
        state[i].last = ReadInt16(bytes + 3 * channels + 2 * i);
        state[i].before = ReadInt16(bytes + 5 * channels + 2 * i);
        // The older sample is played first, although the header stores it last.
        m_decoded[i] = static_cast<int16_t>(state[i].before);
        m_decoded[channels + i] = static_cast<int16_t>(state[i].last);
    }

    int16_t* output = m_decoded.data() + 2 * channels;
    int channel = 0;
    const auto decode = [&](int code)
    {
        Channel& c = state[channel];
        // In 64 bits, since two products of 16-bit values can add up to 2^31. With rule {256, 0},
        // last 1000 and step 100, code 12 means -4: 1000 - 400 = 600, and the step becomes 100 *
        // 307 / 256 = 119.
        const int64_t guess = (int64_t{c.last} * c.rule[0] + int64_t{c.before} * c.rule[1]) / 256;
        const int64_t error = int64_t{code < 8 ? code : code - 16} * c.step;
        c.before = c.last;
        c.last = static_cast<int>(std::clamp<int64_t>(guess + error, -32768, 32767));
        // The lower limit keeps the step from shrinking to 0, where it would stay; the upper one
        // keeps the product within an int.
        c.step = std::clamp(c.step * c_stepGrowth[code] / 256, 16, 1 << 20);
        *output++ = static_cast<int16_t>(c.last);
        channel = (channel + 1) % channels;
    };
    for (size_t i = c_adpcmHeader * channels; i < m_unitSize; ++i)
    {
        // The high four bits come first. In stereo they are the left sample and the low four the
        // right one.
        decode(bytes[i] >> 4);
        decode(bytes[i] & 15);
    }
    m_decodedFrames = static_cast<int>(output - m_decoded.data()) / channels;
}
