/*
 * Joins the numbered parts of a split archive into one seekable stream and offers it to libzip as
 * a custom source. fill_zip_filefunc chooses between a plain file and the parts; for the parts,
 * ServeSplitArchive turns libzip's commands into calls of the split_z functions. They share one
 * SSplitArchiveState, where the position is the sizes of the parts before the current one plus the
 * file position of the current handle. A read runs on from part to part, a seek picks the part
 * anew, and libzip's free command closes them all.
 */
#include "Framework/IO/SplitArchive.h"

#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/files.h"

#include <algorithm>
#include <zip.h>

namespace
{

// Negative, so that the "> 0" test after a read doesn't take the end of the last part for a read
// error.
constexpr int c_invalidStream = -101010;

SSplitArchivePart* CurrentPart(SSplitArchiveState* stream)
{
    return stream && stream->current < stream->parts.size() ? &stream->parts[stream->current] : nullptr;
}

// Serves the stream to the zip library.
zip_int64_t ServeSplitArchive(void* context, void* data, zip_uint64_t length, zip_source_cmd_t command)
{
    auto* stream = static_cast<SSplitArchiveState*>(context);
    switch (command)
    {
    case ZIP_SOURCE_OPEN:
        return split_zseek_file(stream, 0, SEEK_SET);
    case ZIP_SOURCE_READ:
    {
        const uint64_t read = split_zread_file(stream, data, length);
        // No bytes means the end of the archive, unless the current part's handle has its error
        // flag set.
        return read == 0 && split_zerror_file(stream) > 0 ? -1 : static_cast<zip_int64_t>(read);
    }
    case ZIP_SOURCE_WRITE:
        return split_zwrite_file(stream, data, length);
    case ZIP_SOURCE_CLOSE:
        return 0;
    case ZIP_SOURCE_STAT:
    {
        auto* stat = static_cast<zip_stat_t*>(data);
        zip_stat_init(stat);
        stat->valid = ZIP_STAT_SIZE;
        for (const SSplitArchivePart& part : stream->parts)
            stat->size += static_cast<zip_uint64_t>(part.size);
        return sizeof(*stat);
    }
    case ZIP_SOURCE_ERROR:
    {
        int* codes = static_cast<int*>(data);
        // libzip expects two ints here, its own error code and a system one, and the number of
        // bytes filled in as the result.
        codes[0] = ZIP_ER_READ;
        codes[1] = 0;
        return 2 * sizeof(int);
    }
    case ZIP_SOURCE_FREE:
        return split_zclose_file(stream);
    case ZIP_SOURCE_SEEK:
    {
        const auto* seek = static_cast<const zip_source_args_seek_t*>(data);
        // split_zseek_file takes the distance back from the end as a positive number, while libzip
        // passes it negative: -22 becomes 22. A negative offset from the current position wraps
        // here and wraps back when the position is added.
        const uint64_t offset = static_cast<uint64_t>(seek->whence == SEEK_END ? -seek->offset : seek->offset);
        return split_zseek_file(stream, offset, seek->whence);
    }
    case ZIP_SOURCE_TELL:
        return split_ztell_file(stream);
    case ZIP_SOURCE_SUPPORTS:
        return ZIP_SOURCE_SUPPORTS_SEEKABLE;
    default:
        return -1;
    }
}

} // namespace

zip_source* fill_zip_filefunc(const C_ZipArchive* archive)
{
    if (!archive)
        return nullptr;
    // Length -1 makes libzip use the file up to its end.
    if (archive->GetPartCount() <= 0)
        return zip_source_file_create(archive->GetName().c_str(), 0, -1, nullptr);

    SSplitArchiveState* stream = split_zopen_file(archive, archive->GetName().c_str());
    // From here the source owns the stream and gives it back through ZIP_SOURCE_FREE.
    return stream ? zip_source_function_create(ServeSplitArchive, stream, nullptr) : nullptr;
}

SSplitArchiveState* split_zopen_file(const C_ZipArchive* archive, const char* fileName)
{
    if (!archive || !fileName)
        return nullptr;

    auto stream = std::make_unique<SSplitArchiveState>();
    for (int number = 1; number <= archive->GetPartCount(); ++number)
    {
        std::FILE* handle = OpenRegularFile(StringHelper::Format("%s.%04d", fileName, number), "rb");
        if (!handle)
        {
            // Closes the parts opened so far. Deleting the state alone would leave their handles
            // open, since a part has no destructor.
            split_zclose_file(stream.release());
            return nullptr;
        }
        fseeko(handle, 0, SEEK_END);
        stream->parts.push_back({handle, ftello(handle)});
        std::rewind(handle);
    }
    return stream.release();
}

uint64_t split_zread_file(SSplitArchiveState* stream, void* buffer, uint64_t size)
{
    uint64_t total = 0;
    while (SSplitArchivePart* part = CurrentPart(stream))
    {
        // With parts of 100 and 50 bytes, a read of 30 at position 90 takes 10 here, moves on and
        // takes 20 from the second part.
        const size_t read = std::fread(static_cast<char*>(buffer) + total, 1, size - total, part->handle);
        if (std::ferror(part->handle))
            break;
        total += read;
        if (total == size)
            break;
        // A short read without an error is the end of the part. The next one is rewound, because
        // an earlier seek or read may have left its handle elsewhere.
        if (++stream->current < stream->parts.size())
            std::rewind(stream->parts[stream->current].handle);
    }
    return total;
}

int split_zwrite_file(SSplitArchiveState*, const void*, uint64_t)
{
    return 0;
}

int64_t split_ztell_file(const SSplitArchiveState* stream)
{
    if (!stream)
        return -1;
    int64_t position = 0;
    for (size_t i = 0; i < std::min(stream->current, stream->parts.size()); ++i)
        position += stream->parts[i].size;
    return stream->current < stream->parts.size() ? position + ftello(stream->parts[stream->current].handle) : position;
}

int split_zseek_file(SSplitArchiveState* stream, uint64_t offset, int origin)
{
    if (!stream || stream->parts.empty())
        return -1;

    if (origin == SEEK_END)
    {
        // The end itself lies in the last part, so that a read there gives nothing.
        for (stream->current = stream->parts.size(); stream->current-- > 0;)
        {
            const SSplitArchivePart& part = stream->parts[stream->current];
            if (offset <= static_cast<uint64_t>(part.size))
                return fseeko(part.handle, part.size - static_cast<off_t>(offset), SEEK_SET);
            offset -= static_cast<uint64_t>(part.size);
        }
        // The loop's last decrement has wrapped the index, so it is put back to a valid one.
        stream->current = 0;
        return -1;
    }

    if (origin == SEEK_CUR)
        offset += static_cast<uint64_t>(split_ztell_file(stream));
    for (stream->current = 0; stream->current < stream->parts.size(); ++stream->current)
    {
        const SSplitArchivePart& part = stream->parts[stream->current];
        // An offset equal to the part's size belongs to the start of the next part.
        if (offset < static_cast<uint64_t>(part.size))
            return fseeko(part.handle, static_cast<off_t>(offset), SEEK_SET);
        offset -= static_cast<uint64_t>(part.size);
    }
    return -1;
}

int split_zclose_file(SSplitArchiveState* stream)
{
    if (stream)
    {
        for (const SSplitArchivePart& part : stream->parts)
            std::fclose(part.handle);
        delete stream;
    }
    return 0;
}

int split_zerror_file(const SSplitArchiveState* stream)
{
    if (!stream || stream->current >= stream->parts.size())
        return c_invalidStream;
    return std::ferror(stream->parts[stream->current].handle);
}
