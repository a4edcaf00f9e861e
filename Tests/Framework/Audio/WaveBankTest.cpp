/*
 * Checks the reader of wave banks against banks made by the writer, then against the same bytes
 * altered by hand. Most tests start from one small bank of two sounds, change single bytes at
 * known places and open the result from a file. The layout they count on is a header of 52 bytes,
 * 96 bytes of bank data, 24 bytes for each entry and 64 for each name.
 */
#include "Framework/Audio/WaveBank.h"

#include "Framework/Audio/WaveBankWriter.h"
#include "Tests/Support/TestSounds.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

namespace
{
std::vector<uint8_t> Load(const std::string& path)
{
    // A file that can't be opened gives an empty vector.
    std::ifstream file(path, std::ios::binary);
    return std::vector<uint8_t>(std::istreambuf_iterator<char>(file), {});
}

// A bank of a stereo and a mono sound.
std::vector<uint8_t> SmallBank()
{
    const std::vector<uint8_t> data = TestSounds::Bytes(TestSounds::Tone(100, 2));
    TestSounds::Save("stereo.wav", TestSounds::WaveFile(TestSounds::Pcm(2, 48000), data));
    TestSounds::Save("mono.wav", TestSounds::WaveFile(TestSounds::Pcm(1, 22050, 8), data));
    CWaveFile stereo;
    CWaveFile mono;
    EXPECT_TRUE(stereo.Open("stereo.wav") && mono.Open("mono.wav"));
    CWaveBankWriter writer;
    EXPECT_TRUE(writer.Add("main", stereo) && writer.Add("level", mono) && writer.Write("bank.xwb"));
    return Load("bank.xwb");
}

int32_t OpenBank(CWaveBankReader& reader, const std::vector<uint8_t>& bytes)
{
    TestSounds::Save("changed.xwb", bytes);
    return reader.Open("changed.xwb");
}
} // namespace

TEST(WaveBank, TellsWhatWasWritten)
{
    const std::vector<uint8_t> bytes = SmallBank();
    CWaveBankReader reader;
    ASSERT_EQ(reader.Open("bank.xwb"), 0);
    const uint32_t entry = reader.FindEntry("level");
    EXPECT_EQ(entry, 1u);
    EXPECT_FALSE(reader.HasEntry("none"));

    WaveFormat format;
    ASSERT_EQ(reader.GetFormat(entry, format), 0);
    EXPECT_EQ(format.channels, 1);
    EXPECT_EQ(format.samplesPerSecond, 22050u);
    EXPECT_EQ(format.bitsPerSample, 8);
    // 22050 samples of one channel and one byte each.
    EXPECT_EQ(format.averageBytesPerSecond, 22050u);
    // The bank has the entries 0 and 1, so 2 is the first number past the end.
    EXPECT_EQ(reader.GetFormat(2, format), CWaveBankReader::c_failed);

    const CWaveBankReader::SRegion region = reader.GetRegion(entry);
    EXPECT_EQ(region.offset % 2048, 0u);
    // This entry was added last, so its samples must reach exactly to the end of the file.
    EXPECT_EQ(std::vector<uint8_t>(bytes.begin() + static_cast<long>(region.offset), bytes.end()),
              TestSounds::Bytes(TestSounds::Tone(100, 2)));
}

TEST(WaveBank, DerivesPackedFormats)
{
    std::vector<uint8_t> bytes = SmallBank();
    const auto formatOf = [&](uint32_t packed, WaveFormat& format)
    {
        // Overwrites the format of the first entry, lowest byte first: it stands 4 bytes into the
        // entry, behind header and bank data. The buffer is shared, so each call replaces the
        // format of the call before.
        for (int i = 0; i < 4; ++i)
            bytes[52 + 96 + 4 + i] = static_cast<uint8_t>(packed >> 8 * i);
        CWaveBankReader reader;
        EXPECT_EQ(OpenBank(reader, bytes), 0);
        return reader.GetFormat(0, format);
    };
    WaveFormat format;
    // From the lowest bit: the kind 2, two channels, the rate, and 48 for the block. A block takes
    // (48 + 22) * 2 = 140 bytes and holds 128 samples per channel, so a second takes 44100 * 140 /
    // 128 = 48234 bytes, rounded down.
    ASSERT_EQ(formatOf(2 | 2 << 2 | 44100 << 5 | 48 << 23, format), 0);
    EXPECT_EQ(format.formatTag, WaveFormat::c_adpcm);
    EXPECT_EQ(format.blockAlign, 140);
    EXPECT_EQ(format.samplesPerBlock, 128);
    EXPECT_EQ(format.averageBytesPerSecond, 48234u);
    // Here the bits from 23 on hold two indexes, not a size: 3 in the lower five picks the block
    // of 2230 bytes, and 1 above them picks 24000 bytes a second.
    ASSERT_EQ(formatOf(3 | 2 << 2 | 44100 << 5 | 3 << 23 | 1 << 28, format), 0);
    EXPECT_EQ(format.formatTag, 0x0161);
    EXPECT_EQ(format.blockAlign, 2230);
    EXPECT_EQ(format.averageBytesPerSecond, 24000u);
    EXPECT_NE(formatOf(1 | 2 << 2 | 44100 << 5, format), 0) << "XMA";
    EXPECT_NE(formatOf(2 | 44100 << 5, format), 0) << "no channels";
}

TEST(WaveBank, RefusesWhatItsNumbersDontFit)
{
    const std::vector<uint8_t> whole = SmallBank();
    // Offsets 15, 23 and 39 are the highest bytes of 32-bit positions, so 0x7F moves the segment
    // some two billion bytes on. At 24 stands the length of the entries: 72 bytes would be three,
    // where the bank data counts two.
    const struct
    {
        size_t offset;
        uint8_t value;
        const char* what;
    } cases[] = {{0, 'X', "signature"},
                 {8, 45, "version"},
                 {15, 0x7F, "bank data beyond the end"},
                 {24, 72, "number of entries"},
                 {23, 0x7F, "entries beyond the end"},
                 {52 + 76, 65, "long names"},
                 {52 + 76, 0, "no names"},
                 {39, 0x7F, "names beyond the end"}};
    for (const auto& test : cases)
    {
        std::vector<uint8_t> bytes = whole;
        bytes[test.offset] = test.value;
        CWaveBankReader reader;
        EXPECT_EQ(OpenBank(reader, bytes), CWaveBankReader::c_failed) << test.what;
        WaveFormat format;
        // A reader that failed to open must refuse questions too, not answer from half-read
        // tables.
        EXPECT_NE(reader.GetFormat(0, format), 0) << test.what;
    }

    // A segment whose length is no multiple of an entry's holds the whole ones.
    std::vector<uint8_t> bytes = whole;
    // 49 bytes are two entries of 24 and one byte over, which still matches the count of two.
    bytes[24] = 49;
    CWaveBankReader reader;
    EXPECT_EQ(OpenBank(reader, bytes), 0);
}

TEST(WaveBank, SurvivesFilesCutOrAlteredAnywhere)
{
    const std::vector<uint8_t> bank = SmallBank();
    const std::vector<uint8_t> wave = Load("mono.wav");
    const size_t tables = 52 + 96 + 2 * 24 + 2 * 64;
    const auto openAll = [](const std::vector<uint8_t>& bytes)
    {
        CWaveBankReader reader;
        // Must come first, as it writes the file that the wave reader opens below. Both readers
        // thus see the same bytes.
        const bool bankOpens = OpenBank(reader, bytes) == 0;
        WaveFormat format;
        reader.GetFormat(0, format);
        CWaveFile file;
        return file.Open("changed.xwb") || bankOpens;
    };
    for (const auto& [whole, headerSize] : {std::pair(bank, tables), std::pair(wave, size_t{44})})
        for (size_t i = 0; i < headerSize; ++i)
        {
            // A file that ends inside its header or tables must be refused by both readers.
            EXPECT_FALSE(openAll({whole.begin(), whole.begin() + static_cast<long>(i)})) << "cut at " << i;
            for (const int value : {0x00, 0x01, 0x7F, 0x80, 0xFF})
            {
                std::vector<uint8_t> bytes = whole;
                bytes[i] = static_cast<uint8_t>(value);
                // The result is ignored, because some changes leave a file that can still be
                // opened. What counts is that neither reader crashes or hangs.
                openAll(bytes);
            }
        }
}
