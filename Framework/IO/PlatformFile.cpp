/*
 * Reads and writes one file through a C stream and reports transfers as an SFileIOResult. Open
 * fixes the mode, and CheckUsable refuses transfers that don't fit it. Seek just stores
 * m_position; SeekStream moves the stream there right before a transfer, and the position advances
 * by what was read or, for a write, after complete success. ReadString, WriteString, ReadBytes and
 * WriteBytes wrap the variants with a result and assert on its code. A write can be synced to disk
 * on its own, and Close syncs once more if asked.
 */
#include "Framework/IO/PlatformFile.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/files.h"

#include <cerrno>

using StringHelper::Format;

// The result of this Close is lost, so whoever must know that the data reached the disk calls
// Close first.
CBaseFileIO::CFile::~CFile()
{
    Close(eWriteSyncBehaviour::Flush);
}

std::string CBaseFileIO::CFile::SanitisePath(std::string path)
{
    const size_t separator = path.find_last_of("/\\");
    // Starts at the last separator: "C:/saves/a:b.txt" becomes "C:/saves/a_b.txt". Without a
    // separator the whole string is the name, so "C:a.txt" becomes "C_a.txt".
    for (size_t i = separator == std::string::npos ? 0 : separator; i < path.size(); ++i)
    {
        if (path[i] == ':')
            path[i] = '_';
    }
    return path;
}

bool CBaseFileIO::CFile::Open(const std::string& path, eFileOpenMode mode, std::string& errorText)
{
    Close(eWriteSyncBehaviour::Flush);
    m_position = 0;
    m_mode = mode;
    if (!QZAssert(mode != eFileOpenMode::Append, "Append isn't (yet) supported on this platform"))
        return false;

    std::string cleaned = SanitisePath(path);
    std::FILE* handle = OpenRegularFile(cleaned, mode == eFileOpenMode::Write ? "w+b" : "rb");
    if (!handle)
    {
        errorText = Format("CFile::Open unable to open file ('%s') : %s", cleaned, GetErrorString(errno));
        return false;
    }

    // Without a buffer each write tells at once whether the disk took it. With one, a full disk shows up in a later
    // call, or in none at all.
    if (mode == eFileOpenMode::Write)
        std::setvbuf(handle, nullptr, _IONBF, 0);

    // Set after opening has succeeded, so a failed Open leaves m_handle null and later transfers
    // are refused.
    m_handle = handle;
    m_path = std::move(cleaned);
    // Called for its effect: m_size would otherwise still be that of a file opened before.
    GetSize();
    return true;
}

bool CBaseFileIO::CFile::Close(eWriteSyncBehaviour sync)
{
    // Nothing open counts as success, so Close may be called twice.
    if (!m_handle)
        return true;

    bool complete = true;
    if (m_mode == eFileOpenMode::Write)
    {
        // The error flag is asked before fclose, which destroys the stream. A write error from
        // earlier makes Close return false even when fclose succeeds.
        complete = !std::ferror(m_handle);
        if (complete && sync == eWriteSyncBehaviour::Flush)
            complete = SyncToDisk();
    }
    const bool closed = std::fclose(m_handle) == 0;
    // Kept at once, before other calls can change errno.
    const int error = errno;
    // The stream is gone even if fclose failed, and using it again would be undefined.
    m_handle = nullptr;
    QZAssert(closed, "Error running fclose: " + GetErrorString(error));
    return complete && closed;
}

uint64_t CBaseFileIO::CFile::GetSize()
{
    // Measures by going to the end and back to m_position. When the file is closed, or the end
    // can't be reached, the last known size is returned.
    if (m_handle && fseeko(m_handle, 0, SEEK_END) == 0)
    {
        const off_t end = ftello(m_handle);
        if (end >= 0)
            m_size = static_cast<uint64_t>(end);
        SeekStream();
    }
    return m_size;
}

bool CBaseFileIO::CFile::CheckUsable(eFileOpenMode mode, std::string& errorText) const
{
    // The null test comes first because ferror needs a stream. No method here clears the error
    // flag, so after an I/O error the file refuses reads and writes until it is opened again.
    const char* fault = nullptr;
    if (!m_handle)
        fault = "handle is not valid";
    else if (std::ferror(m_handle))
        fault = "error indicator is set";
    else if (mode != m_mode)
        fault = "file open mode is invalid";
    else
        return true;

    errorText = Format("Sanity check failed for file '%s' - %s", m_path, fault);
    return false;
}

bool CBaseFileIO::CFile::SeekStream()
{
    const off_t position = static_cast<off_t>(m_position);
    return ftello(m_handle) == position || fseeko(m_handle, position, SEEK_SET) == 0;
}

bool CBaseFileIO::CFile::SyncToDisk()
{
    std::string errorText;
    if (!CheckUsable(eFileOpenMode::Write, errorText))
    {
        QZLog("When syncing to disk: %s", errorText);
        return false;
    }
    // The leading :: reaches the platform's function; otherwise the name would mean this method,
    // which takes no handle.
    if (!::SyncToDisk(m_handle))
    {
        QZLog("Can't sync file '%s' to disk - %s", m_path, GetErrorString(errno));
        return false;
    }
    return true;
}

bool CBaseFileIO::CFile::ReadString(std::string& content)
{
    const SFileIOResult result = ReadBytesWithResult(content);
    return QZAssert(result.code == SFileIOResult::Success, result.message);
}

SFileIOResult CBaseFileIO::CFile::ReadBytesWithResult(std::string& content)
{
    SFileIOResult result;
    std::string errorText;
    if (!CheckUsable(eFileOpenMode::Read, errorText))
    {
        result.code = SFileIOResult::NotUsable;
        result.message = Format("ReadBytesWithResult(): %s", errorText);
        return result;
    }

    content.resize(GetSize());
    if (content.empty())
    {
        result.code = SFileIOResult::Success;
        result.message = "File is empty (zero length)";
        return result;
    }

    // Reads the file from its start, whatever Seek said before, and leaves the position behind the
    // last byte read.
    m_position = 0;
    result = ReadBytes_Internal(reinterpret_cast<uint8_t*>(content.data()), content.size());
    // Cuts the string if the file gave fewer bytes than its size, and empties it after an error.
    content.resize(result.code == SFileIOResult::Success ? result.bytesTransferred : 0);
    return result;
}

uint64_t CBaseFileIO::CFile::ReadBytes(uint8_t* buffer, uint64_t count)
{
    const SFileIOResult result = ReadBytesWithResult(buffer, count);
    QZAssert(result.code == SFileIOResult::Success, result.message);
    return result.bytesTransferred;
}

SFileIOResult CBaseFileIO::CFile::ReadBytesWithResult(uint8_t* buffer, uint64_t count)
{
    SFileIOResult result;
    std::string errorText;
    if (!CheckUsable(eFileOpenMode::Read, errorText))
    {
        result.code = SFileIOResult::NotUsable;
        result.message = Format("ReadBytesWithResult(): %s", errorText);
    }
    else if (!buffer)
    {
        result.code = SFileIOResult::ReadIntoNull;
        result.message = "ReadBytesWithResult() Null Buffer. ('" + m_path + "')";
    }
    else if (count == 0)
    {
        // Not a Success, so ReadBytes with a count of 0 asserts.
        result.code = SFileIOResult::ReadOfNothing;
        result.message = "ReadBytesWithResult() Zero-length Buffer. ('" + m_path + "')";
    }
    else
    {
        result = ReadBytes_Internal(buffer, count);
    }
    return result;
}

SFileIOResult CBaseFileIO::CFile::ReadBytes_Internal(uint8_t* buffer, uint64_t count)
{
    SFileIOResult result;
    result.bytesRequested = count;
    if (!SeekStream())
    {
        result.code = SFileIOResult::NothingTransferred;
        result.message = "Error: " + GetErrorString(errno);
        return result;
    }

    result.bytesTransferred = std::fread(buffer, 1, count, m_handle);
    const int error = errno;
    m_position += result.bytesTransferred;
    if (result.bytesTransferred == count)
    {
        result.code = SFileIOResult::Success;
        result.message = "All bytes were read successfully";
    }
    else if (std::feof(m_handle))
    {
        // The end of the file is no error: with 10 bytes and position 8, a read of 5 gives 2 bytes
        // and Success, so callers must compare bytesTransferred with what they asked for.
        result.code = SFileIOResult::Success;
        result.message = "Warning: Attempted to read past end of file";
    }
    else
    {
        result.code =
            result.bytesTransferred == 0 ? SFileIOResult::NothingTransferred : SFileIOResult::PartlyTransferred;
        result.message = "Error: " + GetErrorString(error);
    }
    return result;
}

bool CBaseFileIO::CFile::WriteString(const std::string& content, eWriteSyncBehaviour sync)
{
    // An empty string ends as WriteOfNothing, so this asserts and returns false.
    const SFileIOResult result = WriteBytesWithResult(content, sync);
    return QZAssert(result.code == SFileIOResult::Success, result.message);
}

SFileIOResult CBaseFileIO::CFile::WriteBytesWithResult(const std::string& content, eWriteSyncBehaviour sync)
{
    return WriteBytesWithResult(reinterpret_cast<const uint8_t*>(content.data()), content.size(), sync);
}

uint64_t CBaseFileIO::CFile::WriteBytes(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync)
{
    const SFileIOResult result = WriteBytesWithResult(buffer, count, sync);
    QZAssert(result.code == SFileIOResult::Success, result.message);
    return result.bytesTransferred;
}

SFileIOResult CBaseFileIO::CFile::WriteBytesWithResult(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync)
{
    SFileIOResult result;
    std::string errorText;
    if (!CheckUsable(eFileOpenMode::Write, errorText))
    {
        result.code = SFileIOResult::NotUsable;
        result.message = Format("WriteBytesWithResult(): %s", errorText);
        return result;
    }
    if (!buffer)
    {
        result.code = SFileIOResult::WriteFromNull;
        result.message = "Error: Source buffer is null";
        return result;
    }
    if (count == 0)
    {
        result.code = SFileIOResult::WriteOfNothing;
        result.message = "Error: Attempted to write no bytes";
        return result;
    }

    result.bytesRequested = count;
    if (SeekStream())
        result.bytesTransferred = std::fwrite(buffer, 1, count, m_handle);

    const bool written = result.bytesTransferred == count && !std::ferror(m_handle);
    // With a flush, success also needs the sync. If that fails, the result is PartlyTransferred
    // although bytesTransferred equals count.
    if (written && (sync == eWriteSyncBehaviour::NoFlush || SyncToDisk()))
    {
        // Moves after full success alone: at position 100, with 20 of 50 bytes written, the file
        // has changed up to byte 120 but m_position stays 100.
        m_position += count;
        GetSize();
        result.code = SFileIOResult::Success;
    }
    else if (result.bytesTransferred == 0)
    {
        result.code = SFileIOResult::NothingTransferred;
        result.message = "WriteBytesWithResult() Did not write any data - write was a no-op. ('" + m_path + "')";
    }
    else
    {
        result.code = SFileIOResult::PartlyTransferred;
        result.message =
            Format("WriteBytesWithResult() Did not write all data - the file will contain some data, but the "
                   "pointer has been reset. If writing a stream, verify filelength. ('%s'), bytesAttempted: "
                   "%d, bytesTransferred: %d",
                   m_path, count, result.bytesTransferred);
    }
    return result;
}
