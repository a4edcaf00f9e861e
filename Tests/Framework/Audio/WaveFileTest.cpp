/*
 * Checks that the wave reader finds format and samples behind a chunk it doesn't know, and that a
 * failed open leaves no old data.
 */
#include "Framework/Audio/WaveFile.h"

#include "Tests/Support/TestSounds.h"

#include <gtest/gtest.h>

TEST(WaveFile, ReadsTheSamplesWhereverTheyStand)
{
    const std::vector<uint8_t> data = {1, 2, 3, 4};
    std::vector<uint8_t> bytes = TestSounds::WaveFile(TestSounds::Pcm(1, 22050), data);
    // Three bytes of content and one to fill up to an even length, which the stated size of 3
    // leaves out.
    const uint8_t comment[] = {'L', 'I', 'S', 'T', 3, 0, 0, 0, 'a', 'b', 'c', 0};
    bytes.insert(bytes.begin() + 12, std::begin(comment), std::end(comment));
    // The size in the file's header doesn't count its own first 8 bytes. The file is short enough
    // for the lowest byte to hold it.
    bytes[4] = static_cast<uint8_t>(bytes.size() - 8);
    TestSounds::Save("a.wav", bytes);

    CWaveFile file;
    ASSERT_TRUE(file.Open("a.wav"));
    EXPECT_EQ(file.GetFormat().samplesPerSecond, 22050u);
    EXPECT_EQ(std::vector<uint8_t>(file.GetData(), file.GetData() + file.GetSize()), data);

    EXPECT_FALSE(file.Open("none.wav"));
    EXPECT_FALSE(file.Open("."));
    EXPECT_EQ(file.GetSize(), 0u);
}
