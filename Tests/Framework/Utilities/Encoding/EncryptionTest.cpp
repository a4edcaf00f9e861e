/*
 * Scrambles equal bytes to make the pattern visible, then restores them.
 */
#include "Framework/Utilities/Encoding/Encryption.h"

#include <gtest/gtest.h>

TEST(Encryption, ScramblesByPositionAndBack)
{
    unsigned char bytes[7] = {250, 250, 250, 250, 250, 250, 250};
    CTarvashEncryption scrambler;
    scrambler.Encrypt(bytes, 7);
    // The offset grows by one per position and starts again at the seventh byte. The cast is
    // needed because a sum may pass 255 and wrap.
    for (int i = 1; i < 6; ++i)
        EXPECT_EQ(bytes[i], static_cast<unsigned char>(bytes[0] + i));
    EXPECT_EQ(bytes[6], bytes[0]);
    EXPECT_NE(bytes[0], 250);

    scrambler.Decrypt(bytes, 7);
    for (const unsigned char byte : bytes)
        EXPECT_EQ(byte, 250);
}
