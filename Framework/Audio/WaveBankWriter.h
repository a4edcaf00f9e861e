#pragma once

#include "Framework/Audio/WaveFile.h"

#include <string>
#include <vector>

// Writes wave banks, for the build and for tests.
class CWaveBankWriter
{
public:
    // The sound stays the caller's until the bank is written. False when a bank can't hold it: PCM and ADPCM only, and
    // names of up to 63 bytes.
    bool Add(const std::string& name, const IWaveFile& sound);
    bool Write(const std::string& path) const;

private:
    struct SEntry
    {
        std::string name;
        const IWaveFile* sound;
        uint32_t format;
    };
    std::vector<uint8_t> BuildTables() const;

    std::vector<SEntry> m_entries;
};
