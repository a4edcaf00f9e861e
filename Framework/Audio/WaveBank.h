#pragma once

#include "Platform/audio_device.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// A wave bank is one file with many sounds:
//
//     header      "WBND", versions, and where the five segments lie
//     segment 0   the bank: flags, number of entries, their common format if they have one
//     segment 1   24 bytes an entry: format, and where its samples lie in segment 4
//     segment 2   seek tables, not used here
//     segment 3   names, one of the same size for each entry
//     segment 4   the samples, each entry at a multiple of 2048 bytes
//
// A format is packed into 32 bits: from the lowest, 2 bits for the kind, 3 for the channels, 18 for the rate, 8 for the
// size of a block and 1 that tells 16-bit samples from 8-bit ones.
namespace WaveBank
{
constexpr uint32_t c_signature = 0x444E4257; // "WBND"
constexpr uint32_t c_version = 44;           // the newest that is read
constexpr size_t c_headerSize = 52;
constexpr size_t c_bankDataSize = 96;
constexpr size_t c_entrySize = 24;
constexpr size_t c_longestName = 64;
constexpr uint32_t c_hasNames = 0x00010000;
constexpr uint32_t c_compact = 0x00020000; // all entries have the bank's format

enum eFormatTag
{
    c_formatPcm,
    c_formatXma,
    c_formatAdpcm,
    c_formatWma
};

constexpr uint32_t c_adpcmBlockBase = 22; // what a block's size per channel exceeds the number in the format by

constexpr std::array<std::array<int16_t, 2>, 7> c_adpcmCoefficients = {
    {{256, 0}, {512, -256}, {0, 0}, {192, 64}, {240, 0}, {460, -208}, {392, -232}}};
} // namespace WaveBank

// The tables of a wave bank. Samples are read by whoever plays them.
class CWaveBankReader
{
public:
    // Results are 0, or a negative code.
    static constexpr int32_t c_failed = static_cast<int32_t>(0x80004005);

    // Where an entry's samples lie in the file.
    struct SRegion
    {
        uint64_t offset = 0;
        uint32_t length = 0;
    };

    int32_t Open(const std::string& path);
    void Close();

    int32_t GetFormat(uint32_t entry, WaveFormat& format) const;
    SRegion GetRegion(uint32_t entry) const;           // empty for an entry that isn't there
    uint32_t FindEntry(const std::string& name) const; // 0 when the name is absent
    bool HasEntry(const std::string& name) const { return m_names.contains(name); }

    bool ready = false; // set by the owner once it can play from the bank

private:
    struct SEntry
    {
        uint32_t format;
        uint32_t playOffset;
        uint32_t playLength;
    };

    int32_t Read(const std::string& path);

    uint32_t m_flags = 0;
    uint32_t m_compactFormat = 0;
    uint32_t m_waveDataOffset = 0;
    std::vector<SEntry> m_entries;
    std::map<std::string, uint32_t> m_names;
};
