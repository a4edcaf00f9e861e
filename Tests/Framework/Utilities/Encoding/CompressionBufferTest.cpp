/*
 * Packs and unpacks data through buffers that grow with their content, and checks that damaged or
 * oversized input ends in an error code; 0 means success.
 */
#include "Framework/Utilities/Encoding/CompressionBuffer.h"

#include <gtest/gtest.h>

#include <string>

namespace
{

const unsigned char* Bytes(const std::string& text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

} // namespace

TEST(CompressionBuffer, GrowsToWhatTheInputNeeds)
{
    std::string text; // 70 kB that hardly compress
    // The top byte of a simple number generator. Unsigned overflow wraps by definition, so each
    // run gets the same text.
    for (uint32_t i = 0, state = 1; i < 70000; ++i, state = state * 1664525u + 1013904223u)
        text += static_cast<char>(state >> 24);

    CompressionBuffer packed;
    ASSERT_EQ(packed.Compress(Bytes(text), static_cast<uint32_t>(text.size())), 0);
    EXPECT_GT(packed.length, 8192);

    CompressionBuffer unpacked;
    ASSERT_EQ(unpacked.Uncompress(packed.data.get(), static_cast<uint32_t>(packed.length)), 0);
    EXPECT_EQ(std::string(unpacked.data.get(), unpacked.data.get() + unpacked.length), text);

    // Input cut off after 100 bytes must be an error, not a shorter result.
    EXPECT_NE(unpacked.Uncompress(packed.data.get(), 100), 0);
}

// 100 MB of zeros pack into 100 kB.
TEST(CompressionBuffer, RefusesBombs)
{
    CompressionBuffer packed;
    const std::string zeros(100 * 1024 * 1024, '\0');
    ASSERT_EQ(packed.Compress(Bytes(zeros), static_cast<uint32_t>(zeros.size())), 0);
    CompressionBuffer unpacked;
    // The 100 MB would exceed the limit of 64 MB, so unpacking stops with an error and the buffer
    // stays within the limit.
    EXPECT_EQ(unpacked.Uncompress(packed.data.get(), static_cast<uint32_t>(packed.length)), -5);
    EXPECT_LE(unpacked.capacity, 64 * 1024 * 1024);
}
