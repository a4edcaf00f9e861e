#pragma once

#include <cstdint>
#include <memory>

// A block of bytes that grows to what zlib makes of an input.
struct CompressionBuffer
{
    std::unique_ptr<unsigned char[]> data;
    int32_t length = 0;   // the number of bytes made
    int32_t capacity = 0; // of the block

    // Both give zlib's result code: 0 when all went well. Uncompress refuses to grow beyond 64 MiB.
    int Compress(const unsigned char* input, uint32_t inputLength);
    int Uncompress(const unsigned char* input, uint32_t inputLength);
    void Release();

private:
    void Reserve(uint64_t room);
};
