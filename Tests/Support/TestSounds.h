/*
 * Builds sound formats, samples and whole RIFF wave files in memory, so that a test needs no
 * recorded sound. Tone gives interleaved 16-bit samples, Bytes turns them into the byte order of a
 * wave file, WaveFile sets the headers for a format before them, and Save puts the result on disk.
 * The functions share no state.
 */
#pragma once

#include "Platform/audio_device.h"

#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

// Sounds made for tests, and the files that hold them.
namespace TestSounds
{
inline WaveFormat Pcm(int channels, int rate, int bits = 16)
{
    WaveFormat format;
    format.formatTag = WaveFormat::c_pcm;
    format.channels = static_cast<uint16_t>(channels);
    format.samplesPerSecond = static_cast<uint32_t>(rate);
    format.bitsPerSample = static_cast<uint16_t>(bits);
    // A block is one sample of each channel: stereo at 16 bits takes 2 * 16 / 8 = 4 bytes, which
    // makes 192000 bytes a second at 48000 Hz.
    format.blockAlign = static_cast<uint16_t>(channels * bits / 8);
    format.averageBytesPerSecond = format.blockAlign * format.samplesPerSecond;
    return format;
}

// A rich tone that is never silent, not for one sample; the channels differ.
inline std::vector<int16_t> Tone(size_t frames, int channels)
{
    std::vector<int16_t> samples;
    for (size_t i = 0; i < frames; ++i)
        for (int channel = 0; channel < channels; ++channel)
        {
            const double t = static_cast<double>(i) / 48000.0 * (channel + 1);
            // The waves take away at most 2400 + 1200, so the values stay between 400 and 7600,
            // above zero and well inside 16 bits.
            samples.push_back(static_cast<int16_t>(4000 + 2400 * std::cos(t * 2765) + 1200 * std::sin(t * 9001)));
        }
    return samples;
}

inline std::vector<uint8_t> Bytes(const std::vector<int16_t>& samples)
{
    std::vector<uint8_t> bytes;
    for (const int16_t sample : samples)
    {
        bytes.push_back(static_cast<uint8_t>(sample));
        bytes.push_back(static_cast<uint8_t>(sample >> 8));
    }
    return bytes;
}

inline std::vector<uint8_t> WaveFile(const WaveFormat& format, const std::vector<uint8_t>& data)
{
    std::vector<uint8_t> bytes;
    const auto tag = [&](const char* text) { bytes.insert(bytes.end(), text, text + 4); };
    // Lowest byte first, as RIFF wants it: 0x1234 in two bytes becomes 34 12.
    const auto number = [&](uint64_t value, int size)
    {
        for (int i = 0; i < size; ++i)
            bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
    };
    // ADPCM adds three numbers of two bytes and four bytes for each pair of coefficients: 34 bytes
    // for seven pairs.
    const size_t extra = format.formatTag == WaveFormat::c_adpcm ? 6 + 4 * format.coefficients.size() : 0;
    tag("RIFF");
    // The size leaves out the first 8 bytes of the file: 4 for "WAVE", 8 + 16 for the format and 8
    // for the head of the data make 36.
    number(36 + extra + data.size(), 4);
    tag("WAVE");
    tag("fmt ");
    number(16 + extra, 4);
    number(format.formatTag, 2);
    number(format.channels, 2);
    number(format.samplesPerSecond, 4);
    number(format.averageBytesPerSecond, 4);
    number(format.blockAlign, 2);
    number(format.bitsPerSample, 2);
    if (extra != 0)
    {
        // This size does not count its own two bytes.
        number(extra - 2, 2);
        number(format.samplesPerBlock, 2);
        number(format.coefficients.size(), 2);
        for (const auto& pair : format.coefficients)
        {
            number(static_cast<uint16_t>(pair[0]), 2);
            number(static_cast<uint16_t>(pair[1]), 2);
        }
    }
    tag("data");
    number(data.size(), 4);
    bytes.insert(bytes.end(), data.begin(), data.end());
    return bytes;
}

inline void Save(const std::string& path, const std::vector<uint8_t>& bytes)
{
    std::filesystem::remove(path); // writing over a file is slow on some disks
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
}
} // namespace TestSounds
