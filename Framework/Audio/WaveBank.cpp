/*
 * Loads the tables of a wave bank and answers questions about its entries from memory. Open clears
 * the old bank, lets Read fill the tables through CBankFile and clears again if Read fails, so a
 * half-read bank shows no entries or names. FindEntry turns a name into a number, which GetFormat
 * and GetRegion take. The file is closed once Read returns.
 */
#include "Framework/Audio/WaveBank.h"

#include "Framework/Audio/LittleEndian.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>

namespace
{
constexpr std::array<uint16_t, 17> c_wmaBlockAlign = {929,  1487, 1280, 2230, 8917, 8192, 4459, 5945, 2304,
                                                      1536, 1485, 1008, 2731, 4096, 6827, 5462, 1280};
constexpr std::array<uint32_t, 7> c_wmaBytesPerSecond = {12000, 24000, 4000, 6000, 8000, 20000, 2500};

// A system error as a result code.
int32_t SystemError(int error)
{
    // Error 2 becomes 0x80070002, a negative number; 0 tells nothing, so it becomes the general
    // failure.
    return error != 0 ? static_cast<int32_t>(0x80070000u | static_cast<uint32_t>(error)) : CWaveBankReader::c_failed;
}

// Reads pieces of a file whose own numbers tell where they lie: nothing is read, or allocated, beyond the file's end.
class CBankFile
{
public:
    explicit CBankFile(const std::string& path) : m_file(std::fopen(path.c_str(), "rb"))
    {
        std::error_code error;
        const auto size = std::filesystem::file_size(path, error);
        if (!error)
            m_size = size;
    }

    bool IsOpen() const { return m_file != nullptr; }

    bool Read(uint64_t offset, uint64_t size, std::vector<uint8_t>& bytes)
    {
        // Subtracting after the first test can't wrap, as adding the two could. In a file of 100
        // bytes, 20 bytes at 90 are refused, as 20 > 10.
        if (offset > m_size || size > m_size - offset)
            return false;
        bytes.resize(size);
        return std::fseek(m_file.get(), static_cast<long>(offset), SEEK_SET) == 0 &&
               std::fread(bytes.data(), 1, size, m_file.get()) == size;
    }

private:
    struct SClose
    {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, SClose> m_file;
    uint64_t m_size = 0;
};
} // namespace

int32_t CWaveBankReader::Open(const std::string& path)
{
    Close();
    const int32_t result = Read(path);
    if (result != 0)
        Close();
    return result;
}

void CWaveBankReader::Close()
{
    // The owner has to set it again after each Open.
    ready = false;
    m_entries.clear();
    m_names.clear();
}

int32_t CWaveBankReader::Read(const std::string& path)
{
    using LittleEndian::Read32;

    errno = 0;
    CBankFile file(path);
    if (!file.IsOpen())
        return SystemError(errno);

    std::vector<uint8_t> header;
    std::vector<uint8_t> bank;
    // The tests run from left to right, so the header's numbers are used only once it is full.
    // Segments have an offset and a size each from byte 12 on: segment 1 at 20 and 24, segment 3
    // at 36, segment 4 at 44.
    if (!file.Read(0, WaveBank::c_headerSize, header) || Read32(&header[0]) != WaveBank::c_signature ||
        Read32(&header[8]) > WaveBank::c_version || !file.Read(Read32(&header[12]), WaveBank::c_bankDataSize, bank))
        return c_failed;
    m_waveDataOffset = Read32(&header[44]);
    m_flags = Read32(&bank[0]);
    m_compactFormat = Read32(&bank[84]);

    const uint32_t count = Read32(&bank[4]);
    std::vector<uint8_t> bytes;
    // The two counts must agree: 240 bytes of entries are 10. The product is taken in 64 bits, so
    // a huge count can't wrap to a small one.
    if (count != Read32(&header[24]) / WaveBank::c_entrySize ||
        !file.Read(Read32(&header[20]), count * uint64_t{WaveBank::c_entrySize}, bytes))
        return c_failed;
    for (uint32_t i = 0; i < count; ++i)
    {
        const uint8_t* entry = &bytes[i * WaveBank::c_entrySize];
        m_entries.push_back({Read32(entry + 4), Read32(entry + 8), Read32(entry + 12)});
    }

    if ((m_flags & WaveBank::c_hasNames) == 0)
        return 0;
    const uint32_t nameSize = Read32(&bank[76]);
    if (nameSize == 0 || nameSize > WaveBank::c_longestName ||
        !file.Read(Read32(&header[36]), count * uint64_t{nameSize}, bytes))
        return c_failed;
    for (uint32_t i = 0; i < count; ++i)
    {
        const char* name = reinterpret_cast<const char*>(&bytes[size_t{i} * nameSize]);
        // A name that fills its field has no final zero, hence strnlen. Of two entries with one
        // name, the later wins.
        m_names[std::string(name, strnlen(name, nameSize))] = i;
    }
    return 0;
}

int32_t CWaveBankReader::GetFormat(uint32_t entry, WaveFormat& format) const
{
    if (entry >= m_entries.size())
        return c_failed;
    // 0x82158888 unpacks to PCM, 2 channels, 44100 samples a second, a block of 4 and the bit for
    // 16-bit samples.
    const uint32_t packed = (m_flags & WaveBank::c_compact) != 0 ? m_compactFormat : m_entries[entry].format;
    const uint32_t tag = packed & 3;
    const uint32_t channels = packed >> 2 & 7;
    const uint32_t rate = packed >> 5 & 0x3FFFF;
    const uint32_t block = packed >> 23 & 0xFF;
    const bool highBit = packed >> 31 != 0;
    // Tested before format is touched, so a failure leaves the caller's as it was.
    if (channels == 0 || rate == 0 || tag == WaveBank::c_formatXma)
        return c_failed;

    format = {};
    format.channels = static_cast<uint16_t>(channels);
    format.samplesPerSecond = rate;
    if (tag == WaveBank::c_formatPcm)
    {
        format.formatTag = WaveFormat::c_pcm;
        format.bitsPerSample = highBit ? 16 : 8;
        format.blockAlign = static_cast<uint16_t>(block);
        format.averageBytesPerSecond = rate * block;
    }
    else if (tag == WaveBank::c_formatAdpcm)
    {
        // A block number of 48 with 2 channels gives (48 + 22) * 2 = 140 bytes and 140 * 2 / 2 -
        // 12 = 128 samples. Block number 0 still gives 32 samples, so the last division is never
        // by zero.
        const uint32_t blockAlign = (block + WaveBank::c_adpcmBlockBase) * channels;
        format.formatTag = WaveFormat::c_adpcm;
        format.bitsPerSample = 4;
        format.blockAlign = static_cast<uint16_t>(blockAlign);
        format.samplesPerBlock = static_cast<uint16_t>(blockAlign * 2 / channels - 12);
        format.averageBytesPerSecond = blockAlign * rate / format.samplesPerBlock;
        format.coefficients.assign(WaveBank::c_adpcmCoefficients.begin(), WaveBank::c_adpcmCoefficients.end());
    }
    else
    {
        // The low five bits choose the block size, the upper three the speed: 33 is index 1 in
        // both tables. An index beyond a table gives 0, not a failure.
        const uint32_t alignIndex = block & 31;
        const uint32_t speedIndex = block >> 5;
        format.formatTag = highBit ? 0x0162 : 0x0161;
        format.bitsPerSample = 16;
        format.blockAlign = alignIndex < c_wmaBlockAlign.size() ? c_wmaBlockAlign[alignIndex] : uint16_t{0};
        format.averageBytesPerSecond = speedIndex < c_wmaBytesPerSecond.size() ? c_wmaBytesPerSecond[speedIndex] : 0;
    }
    return 0;
}

CWaveBankReader::SRegion CWaveBankReader::GetRegion(uint32_t entry) const
{
    if (entry >= m_entries.size())
        return {};
    // Entry offsets count from segment 4; the sum is made in 64 bits, as it may pass 4 GB.
    return {uint64_t{m_waveDataOffset} + m_entries[entry].playOffset, m_entries[entry].playLength};
}

uint32_t CWaveBankReader::FindEntry(const std::string& name) const
{
    const auto found = m_names.find(name);
    // 0 is also the first entry's number, so ask HasEntry to tell the two apart.
    return found != m_names.end() ? found->second : 0;
}
