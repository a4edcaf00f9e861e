/*
 * Reads a RIFF WAVE file into memory and notes where its samples lie, without copying them out.
 * Open resets the object, loads the file and calls Parse, which walks the chunks until it has the
 * data and a format, read by ReadFormat. What the getters return counts only after Open has
 * returned true.
 */
#include "Framework/Audio/WaveFile.h"

#include "Framework/Audio/LittleEndian.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace
{
constexpr size_t c_riffHeader = 12; // "RIFF", size, "WAVE"
constexpr size_t c_chunkHeader = 8;

bool HasTag(const uint8_t* bytes, const char* tag)
{
    return std::equal(tag, tag + 4, bytes);
}
} // namespace

bool CWaveFile::Open(const std::string& path)
{
    m_file.clear();
    // ReadFormat appends coefficients, so those of an earlier file must go first.
    m_format = {};
    m_dataOffset = 0;
    m_size = 0;

    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    std::ifstream file(path, std::ios::binary);
    if (error || !file)
        return false;
    m_file.resize(size);
    if (file.read(reinterpret_cast<char*>(m_file.data()), static_cast<std::streamsize>(size)) && Parse())
        return true;
    m_file.clear();
    return false;
}

bool CWaveFile::Parse()
{
    if (m_file.size() < c_riffHeader || !HasTag(m_file.data(), "RIFF") || !HasTag(m_file.data() + 8, "WAVE"))
        return false;
    // The size in the header leaves out the first 8 bytes. Whatever lies past it is ignored, and a
    // size beyond the file is cut to the file.
    const size_t end = std::min(m_file.size(), c_chunkHeader + LittleEndian::Read32(m_file.data() + 4));

    bool hasFormat = false;
    bool hasData = false;
    for (size_t offset = c_riffHeader; offset + c_chunkHeader <= end && !(hasFormat && hasData);)
    {
        const uint8_t* chunk = m_file.data() + offset;
        const size_t size = LittleEndian::Read32(chunk + 4);
        offset += c_chunkHeader;
        // The loop's condition keeps offset within end here, so the subtraction can't wrap.
        if (size > end - offset)
            return false;
        if (!hasFormat && HasTag(chunk, "fmt "))
        {
            if (!ReadFormat(offset, size))
                return false;
            hasFormat = true;
        }
        else if (!hasData && HasTag(chunk, "data"))
        {
            m_dataOffset = offset;
            m_size = static_cast<uint32_t>(size);
            hasData = true;
        }
        // A chunk of 5 bytes moves the offset on by 6.
        offset += size + size % 2; // chunks begin at even offsets
    }
    return hasFormat && hasData;
}

bool CWaveFile::ReadFormat(size_t offset, size_t size)
{
    using namespace LittleEndian;
    if (size < 16)
        return false;
    const uint8_t* bytes = m_file.data() + offset;
    m_format.formatTag = Read16(bytes);
    m_format.channels = Read16(bytes + 2);
    m_format.samplesPerSecond = Read32(bytes + 4);
    m_format.averageBytesPerSecond = Read32(bytes + 8);
    m_format.blockAlign = Read16(bytes + 12);
    m_format.bitsPerSample = Read16(bytes + 14);
    if (m_format.formatTag != WaveFormat::c_adpcm)
        return true;

    if (size < 22)
        return false;
    m_format.samplesPerBlock = Read16(bytes + 18);
    const size_t count = Read16(bytes + 20);
    // Seven pairs of coefficients need 22 + 4 * 7 = 50 bytes.
    if (size < 22 + 4 * count)
        return false;
    for (size_t i = 0; i < count; ++i)
        m_format.coefficients.push_back(
            {static_cast<int16_t>(Read16(bytes + 22 + 4 * i)), static_cast<int16_t>(Read16(bytes + 24 + 4 * i))});
    return true;
}
