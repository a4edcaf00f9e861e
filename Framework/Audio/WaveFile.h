/*
 * Offers a sound's format, samples and size through an interface that leaves their source open,
 * and one class that takes them from a file.
 */
#pragma once

#include "Platform/audio_device.h"

#include <cstdint>
#include <string>
#include <vector>

class IWaveFile
{
public:
    virtual ~IWaveFile() = default;
    virtual bool Open(const std::string& path) = 0;
    virtual uint32_t GetSize() const = 0; // bytes of samples
    virtual const WaveFormat& GetFormat() const = 0;
    virtual const uint8_t* GetData() const = 0;
};

// A RIFF WAVE file, held in memory whole.
class CWaveFile : public IWaveFile
{
public:
    bool Open(const std::string& path) override;
    uint32_t GetSize() const override { return m_size; }
    const WaveFormat& GetFormat() const override { return m_format; }
    // Points into m_file, so it is valid until the next Open or the end of the object.
    const uint8_t* GetData() const override { return m_file.data() + m_dataOffset; }

private:
    bool Parse();
    bool ReadFormat(size_t offset, size_t size);

    std::vector<uint8_t> m_file;
    WaveFormat m_format;
    size_t m_dataOffset = 0;
    uint32_t m_size = 0;
};
