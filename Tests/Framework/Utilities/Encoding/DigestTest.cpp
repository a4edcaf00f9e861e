/*
 * Pins digests, checksums and text encodings to fixed results, because saved files and caches
 * depend on them staying the same.
 */
#include "Framework/Utilities/Encoding/Digest.h"

#include <gtest/gtest.h>

TEST(Digest, MatchesThePublishedVectors)
{
    EXPECT_EQ(MD5Hex(""), "d41d8cd98f00b204e9800998ecf8427e");
    // The length keeps the zero byte in the input; the digest must cover all three bytes.
    EXPECT_EQ(MD5Hex(std::string("a\0b", 3)), "70350f6027bce3713f6b76473084309b");

    // Longer than the 64-byte block of SHA-1, so HMAC has to hash the key first.
    const std::string longKey(80, '\xaa');
    EXPECT_EQ(HMACSHA1Hex(std::string(20, '\x0b'), "Hi There"), "b617318655057264e28bc0b6fb378c8ef146be00");
    EXPECT_EQ(HMACSHA1Hex("Jefe", "what do ya want for nothing?"), "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79");
    EXPECT_EQ(HMACSHA1Hex(longKey, "Test Using Larger Than Block-Size Key - Hash Key First"),
              "aa4ae5e15272d00e95705637ce8a3b55ed402112");
    EXPECT_EQ(HMACSHA1Hex("", ""), "fbdb1d1b18aa6c08324b7d64b71fb76370690e1d");
}

TEST(Digest, ChecksumIsTheOneOfSavedFiles)
{
    EXPECT_EQ(CalculateCRC32("abc", 3), 0x14ada6d0u);
    // The common CRC-32 gives 0xcbf43926 for this text. A library function cannot simply take the
    // place of this one, or saved files would no longer match.
    EXPECT_EQ(CalculateCRC32("123456789", 9), 0xee37352du);
    EXPECT_EQ(CalculateCRC32(nullptr, 5), 0u);
}

// The index of the download cache holds these digests: a changed word would throw every player's cache away.
TEST(Digest, SaltedDigestStaysTheSame)
{
    EXPECT_EQ(SaltedMD5Hex("news.png"), MD5Hex("PLIMB_CACHE_OF_" + MD5Hex("news.png") + "_LEFT_AS_FOUND"));
}

TEST(Digest, EncodesBytesAsText)
{
    EXPECT_EQ(Base64Encode(""), "");
    EXPECT_EQ(Base64Encode("f"), "Zg==");
    EXPECT_EQ(Base64Encode("fo"), "Zm8=");
    EXPECT_EQ(Base64Encode("foo"), "Zm9v");
    // The 24 bits split into 62, 62, 63, 63, which reach the last two characters of the alphabet.
    EXPECT_EQ(Base64Encode("\xFB\xEF\xFF"), "++//");
    // Either case is read, and a single digit at the end becomes a byte of its own, 0x0A.
    EXPECT_EQ(HexToBytes("00fFa"), std::string("\0\xFF\x0A", 3));
}

TEST(Digest, StripsTheWeakMarkOfEntityTags)
{
    EXPECT_EQ(StripWeakETagPrefix("W/\"1\""), "\"1\"");
    EXPECT_EQ(StripWeakETagPrefix("w/\"1\""), "w/\"1\"");
    EXPECT_EQ(StripWeakETagPrefix("W"), "W");
}
