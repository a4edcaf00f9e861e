/*
 * Runs zlib over a block that is kept between calls. On entry, length is the room to try first,
 * cut to what the block holds; on return it is the number of bytes zlib made. When the room is too
 * small, zlib starts again from the beginning of the input.
 */
#include "Framework/Utilities/CompressionBuffer.h"

#include <zlib.h>

#include <algorithm>

namespace
{

constexpr int32_t c_UsualRoom = 8192;
constexpr uint64_t c_MaxUncompressed = 64 * 1024 * 1024;

} // namespace

int CompressionBuffer::Compress(const unsigned char* input, uint32_t inputLength)
{
    if (length <= 0)
        Offer(c_UsualRoom);
    uLongf made = static_cast<uLongf>(std::min(length, capacity));
    int result = compress(data.get(), &made, input, inputLength);
    if (result == Z_BUF_ERROR)
    {
        // The bound is enough for any input of this size, so the second try cannot run out of
        // room.
        made = compressBound(inputLength);
        if (made > INT32_MAX)
            return result;
        Offer(made);
        result = compress(data.get(), &made, input, inputLength);
    }
    length = static_cast<int32_t>(made);
    return result;
}

int CompressionBuffer::Uncompress(const unsigned char* input, uint32_t inputLength)
{
    if (length <= 0)
        Offer(c_UsualRoom);
    // Starting from 100, the room goes to 8192, then 32768, and on by fours until the limit ends
    // the loop.
    for (uint64_t room = static_cast<uint64_t>(std::min(length, capacity));;
         room = std::max<uint64_t>(room * 4, c_UsualRoom))
    {
        if (room > static_cast<uint64_t>(capacity))
            Offer(std::min(room, c_MaxUncompressed));
        uLongf made = static_cast<uLongf>(std::min<uint64_t>(room, static_cast<uint64_t>(capacity)));
        const int result = uncompress(data.get(), &made, input, inputLength);
        if (result != Z_BUF_ERROR || room >= c_MaxUncompressed)
        {
            length = static_cast<int32_t>(made);
            return result;
        }
    }
}

void CompressionBuffer::Release()
{
    data.reset();
    length = 0;
    capacity = 0;
}

void CompressionBuffer::Offer(uint64_t room)
{
    length = static_cast<int32_t>(room);
    if (capacity >= length)
        return;
    // The old bytes are dropped, not copied.
    data = std::make_unique_for_overwrite<unsigned char[]>(room);
    capacity = length;
}
