/*
 * Lays out a wave bank that CWaveBankReader can read back. Add checks a sound and packs its format
 * into 32 bits; Write has BuildTables work out where everything lies, then writes the tables and
 * the samples in the order of Add. Sizes are asked of the sounds several times, so a sound must
 * not change while Write runs. The offsets in the tables and the padding in Write rest on the same
 * rounding and must change together.
 */
#include "Framework/Audio/WaveBankWriter.h"

#include "Framework/Audio/LittleEndian.h"
#include "Framework/Audio/WaveBank.h"

#include <algorithm>
#include <fstream>

namespace
{
constexpr uint32_t c_alignment = 2048;

// 0 stays 0, 1 and 2048 give 2048, and 2049 gives 4096.
uint32_t AlignUp(uint32_t offset)
{
    return (offset + c_alignment - 1) / c_alignment * c_alignment;
}

void AppendName(std::vector<uint8_t>& bytes, const std::string& name)
{
    bytes.insert(bytes.end(), name.begin(), name.end());
    // Zeros fill the field up to 64 bytes. Add lets at most 63 bytes of a name through, so at
    // least one zero ends it.
    bytes.resize(bytes.size() + WaveBank::c_longestName - name.size());
}
} // namespace

bool CWaveBankWriter::Add(const std::string& name, const IWaveFile& sound)
{
    const WaveFormat& format = sound.GetFormat();
    // The limits are those of the packed fields, 3 bits for the channels and 18 for the rate; more
    // would spill into the next field.
    if (name.size() >= WaveBank::c_longestName || format.channels < 1 || format.channels > 7 ||
        format.samplesPerSecond > 0x3FFFF)
        return false;
    uint32_t packed = format.channels << 2 | format.samplesPerSecond << 5;
    if (format.formatTag == WaveFormat::c_pcm)
        packed |= WaveBank::c_formatPcm | static_cast<uint32_t>(format.blockAlign) << 23 |
                  (format.bitsPerSample == 16 ? 1u << 31 : 0);
    else if (format.formatTag == WaveFormat::c_adpcm)
    {
        const uint32_t block = format.blockAlign / format.channels;
        // The bank doesn't store coefficients and the reader assumes the fixed ones, so others are
        // refused. A block of 140 bytes with 2 channels is 70 a channel, stored as 48.
        if (block < WaveBank::c_adpcmBlockBase || block > WaveBank::c_adpcmBlockBase + 255 ||
            !std::ranges::equal(format.coefficients, WaveBank::c_adpcmCoefficients))
            return false;
        packed |= WaveBank::c_formatAdpcm | (block - WaveBank::c_adpcmBlockBase) << 23;
    }
    else
        return false;
    m_entries.push_back({name, &sound, packed});
    return true;
}

// All that stands before the first sound.
std::vector<uint8_t> CWaveBankWriter::BuildTables() const
{
    using LittleEndian::Write32;

    const auto count = static_cast<uint32_t>(m_entries.size());
    const uint32_t entries = WaveBank::c_headerSize + WaveBank::c_bankDataSize;
    const uint32_t names = entries + count * WaveBank::c_entrySize;
    // With two entries the names begin at 52 + 96 + 2 * 24 = 196 and end at 324, so the samples
    // begin at 2048.
    const uint32_t data = AlignUp(names + count * WaveBank::c_longestName);
    uint32_t dataSize = 0;
    // Rounded before each sound and not after the last: sizes of 3000 and 100 make 4096 + 100 =
    // 4196.
    for (const SEntry& entry : m_entries)
        dataSize = AlignUp(dataSize) + entry.sound->GetSize();

    std::vector<uint8_t> tables;
    const auto writeSegment = [&](uint32_t offset, uint32_t size)
    {
        Write32(tables, offset);
        Write32(tables, size);
    };
    Write32(tables, WaveBank::c_signature);
    Write32(tables, WaveBank::c_version);
    Write32(tables, WaveBank::c_version);
    writeSegment(WaveBank::c_headerSize, WaveBank::c_bankDataSize);
    writeSegment(entries, count * WaveBank::c_entrySize);
    writeSegment(names, 0);
    writeSegment(names, count * WaveBank::c_longestName);
    writeSegment(data, dataSize);

    Write32(tables, WaveBank::c_hasNames);
    Write32(tables, count);
    AppendName(tables, "music");
    Write32(tables, WaveBank::c_entrySize);
    Write32(tables, WaveBank::c_longestName);
    Write32(tables, c_alignment);
    // 136 bytes stand so far; zeros fill the 12 up to segment 1.
    tables.resize(entries); // no common format, no date

    uint32_t offset = 0;
    for (const SEntry& entry : m_entries)
    {
        Write32(tables, 0);
        Write32(tables, entry.format);
        Write32(tables, offset);
        Write32(tables, entry.sound->GetSize());
        Write32(tables, 0);
        Write32(tables, 0);
        offset = AlignUp(offset + entry.sound->GetSize());
    }
    for (const SEntry& entry : m_entries)
        AppendName(tables, entry.name);
    tables.resize(data);
    return tables;
}

bool CWaveBankWriter::Write(const std::string& path) const
{
    const std::vector<uint8_t> tables = BuildTables();
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(tables.data()), static_cast<std::streamsize>(tables.size()));
    for (const SEntry& entry : m_entries)
    {
        const uint32_t size = entry.sound->GetSize();
        const std::vector<char> padding(AlignUp(size) - size);
        file.write(reinterpret_cast<const char*>(entry.sound->GetData()), size);
        // The last sound gets no padding, which agrees with dataSize.
        if (&entry != &m_entries.back())
            file.write(padding.data(), static_cast<std::streamsize>(padding.size()));
    }
    // Closing flushes, so an error in the last bytes still shows in fail; so does a file that
    // never opened.
    file.close();
    return !file.fail();
}
