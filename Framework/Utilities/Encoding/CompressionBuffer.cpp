/*
 * Runs zlib into a block that only grows until it is released. Compress reserves the worst case
 * and needs one pass, while Uncompress can't know the size and tries again with more room.
 */
#include "Framework/Utilities/Encoding/CompressionBuffer.h"

#include <zlib.h>

#include <algorithm>

namespace
{

constexpr uint64_t c_UsualRoom = 8192;
constexpr uint64_t c_MaxUncompressed = 64 * 1024 * 1024;

} // namespace

int CompressionBuffer::Compress(const unsigned char* input, uint32_t inputLength)
{
    uLongf made = compressBound(inputLength);
    // Length and capacity are signed 32-bit numbers, so a larger bound is refused before anything
    // changes.
    if (made > INT32_MAX)
        return Z_BUF_ERROR;
    Reserve(made);
    const int result = compress(data.get(), &made, input, inputLength);
    length = static_cast<int32_t>(made);
    return result;
}

int CompressionBuffer::Uncompress(const unsigned char* input, uint32_t inputLength)
{
    // Room goes 8192, 32768, 131072 and so on; the minimum makes it land exactly on the limit,
    // which the end test relies on.
    for (uint64_t room = c_UsualRoom;; room = std::min(room * 4, c_MaxUncompressed))
    {
        Reserve(room);
        uLongf made = static_cast<uLongf>(capacity);
        const int result = uncompress(data.get(), &made, input, inputLength);
        length = static_cast<int32_t>(made);
        if (result != Z_BUF_ERROR || room == c_MaxUncompressed)
            return result;
    }
}

void CompressionBuffer::Release()
{
    data.reset();
    length = 0;
    capacity = 0;
}

void CompressionBuffer::Reserve(uint64_t room)
{
    if (static_cast<uint64_t>(capacity) >= room)
        return;
    data = std::make_unique_for_overwrite<unsigned char[]>(room);
    capacity = static_cast<int32_t>(room);
}
