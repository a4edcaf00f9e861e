/*
 * Serves an unpacked entry from memory, with a position that Seek sets and ReadBytes moves on;
 * after Close the block is null and nothing can be read.
 */
#include "Framework/IO/UnzippedFile.h"

#include <algorithm>
#include <cstring>

CUnzippedFile::CUnzippedFile(std::unique_ptr<uint8_t[]> data, int32_t size, std::string name)
    : m_data(std::move(data)), m_size(size), m_name(std::move(name))
{
}

bool CUnzippedFile::Close(eWriteSyncBehaviour)
{
    m_data.reset();
    return true;
}

void CUnzippedFile::Seek(uint64_t position)
{
    // The position never passes the end, so the subtraction in ReadBytes can't wrap.
    if (m_data)
        m_position = std::min(position, GetSize());
}

bool CUnzippedFile::ReadString(std::string& content)
{
    if (!m_data)
        return false;
    // Takes the whole entry, wherever the position stands, and doesn't move it.
    content.assign(reinterpret_cast<const char*>(m_data.get()), GetSize());
    return true;
}

SFileIOResult CUnzippedFile::ReadBytesWithResult(std::string& content)
{
    if (!ReadString(content))
        return {};
    return {SFileIOResult::Success, content.size(), content.size(), ""};
}

uint64_t CUnzippedFile::ReadBytes(uint8_t* buffer, uint64_t count)
{
    if (!m_data || !buffer)
        return 0;
    // At 90 of 100 bytes, a request for 30 copies 10, which ReadBytesWithResult reports as Failed.
    count = std::min(count, GetSize() - m_position);
    std::memcpy(buffer, m_data.get() + m_position, count);
    m_position += count;
    return count;
}

SFileIOResult CUnzippedFile::ReadBytesWithResult(uint8_t* buffer, uint64_t count)
{
    const uint64_t copied = ReadBytes(buffer, count);
    return {copied == count ? SFileIOResult::Success : SFileIOResult::Failed, copied, count, ""};
}
