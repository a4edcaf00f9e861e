/*
 * Writes JSON files in plain and enciphered form, reads them back and damages them on the way. An
 * enciphered file is the mark VXDATA, eight characters of checksum and then the scrambled text,
 * which is as long as the plain one. The reader tells the forms apart by this header. The fixture
 * supplies a real file system and captures the log, as most failures show only there and in a null
 * or empty result.
 */
#include "Framework/Utilities/Json/JSONWrapper.h"

#include "Framework/IO/SafeFile.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TightDisk.h"

#include <gtest/gtest.h>

class CJSONWrapperTest : public testing::Test
{
protected:
    // A file that is missing or cannot be read gives an empty string.
    std::string ReadBytes(const std::string& name)
    {
        const auto file = m_fileIO.OpenFile(name, m_fileIO.m_document, eFileOpenMode::Read);
        std::string bytes;
        return file && file->ReadString(bytes) ? bytes : "";
    }
    // Takes its own copy of the bytes, since ParseJSONData wants a pointer to bytes it may change.
    bool Parse(std::string bytes, JsonValue& out)
    {
        return m_json.ParseJSONData(reinterpret_cast<unsigned char*>(bytes.data()),
                                    static_cast<unsigned int>(bytes.size()), out);
    }

    static constexpr auto c_Flush = IFile::eWriteSyncBehaviour::Flush;
    WinFileIO m_fileIO;
    // Takes the address of m_fileIO, which therefore has to be declared first.
    CJSONWrapper m_json{&m_fileIO};
    CLogCapture m_log;
};

TEST_F(CJSONWrapperTest, WritesBothFormsAndReadsThemBack)
{
    const JsonValue profile = {{"name", "Ann"}, {"cash", 650}, {"rate", 1.0}};
    ASSERT_TRUE(m_json.Write(profile, "Profile.save", eEncryptionType::Enciphered, c_Flush));
    ASSERT_TRUE(m_json.Write(profile, "plain.json", eEncryptionType::Plain, c_Flush));

    // The keys come out sorted, and 1.0 keeps its fraction, so it is read back as a real number
    // and not as an integer.
    const std::string text = R"({"cash":650,"name":"Ann","rate":1.0})";
    EXPECT_EQ(ReadBytes("plain.json"), text);
    const std::string bytes = ReadBytes("Profile.save");
    EXPECT_EQ(bytes.substr(0, 14), "VXDATAf1c5195b");
    // The header takes 6 + 8 = 14 bytes; scrambling adds none.
    EXPECT_EQ(bytes.size(), 14 + text.size());
    EXPECT_EQ(bytes.find("Ann"), std::string::npos);

    EXPECT_EQ(m_json.ReadValue("Profile.save", true), profile);
    EXPECT_EQ(JsonValue(m_json.ReadObject("plain.json", m_fileIO.m_document)), profile);
    // From here on a file without the header is refused, even if its JSON is good.
    m_json.encipheredOnly = true;
    EXPECT_EQ(m_json.ReadValue("Profile.save", true), profile);
    EXPECT_TRUE(m_json.ReadValue("plain.json", true).is_null());
}

TEST_F(CJSONWrapperTest, NoticesDamage)
{
    ASSERT_TRUE(m_json.Write(JsonValue{{"cash", 650}}, "Profile.save", eEncryptionType::Enciphered, c_Flush));
    std::string bytes = ReadBytes("Profile.save");
    // Byte 20 lies behind the 14 bytes of the header, so the text is changed and the checksum no
    // longer fits.
    bytes[20] ^= 1;
    ASSERT_TRUE(CSafeFile::Write(m_fileIO, "Profile.save", m_fileIO.m_document, bytes));

    EXPECT_TRUE(m_json.ReadValue("Profile.save", true).is_null());
    EXPECT_TRUE(m_log.Has("Error reading JSON object:\n "));
    EXPECT_TRUE(m_log.Has("Profile.save"));
    // ReadValue gives null for a damaged file, ReadObject an empty object.
    EXPECT_TRUE(m_json.ReadObject("Profile.save", true).empty());
    EXPECT_TRUE(m_log.Has("Exception: '"));
}

TEST_F(CJSONWrapperTest, TellsTheFormsApart)
{
    JsonValue value = "kept";
    // 13 characters, one fewer than the header has.
    EXPECT_FALSE(Parse("VXDATA0000000", value));  // too short for a header, and no JSON
    EXPECT_FALSE(Parse("VXDATA00000000", value)); // a good checksum of nothing
    EXPECT_FALSE(Parse("VXDATA????????", value));
    EXPECT_FALSE(Parse("", value));
    // A failed parse leaves the caller's value as it was.
    EXPECT_EQ(value, "kept");
    // Only the first value is read; what follows it is ignored.
    EXPECT_TRUE(Parse("12 and more", value));
    EXPECT_EQ(value, 12);
}

TEST_F(CJSONWrapperTest, SurvivesMissingFilesAndFullDisks)
{
    // A missing file gives an empty object, unlike a damaged one, which gives null. Callers can
    // tell the two apart by this.
    EXPECT_EQ(m_json.ReadValue("nowhere.json", false), JsonValue::object());
    EXPECT_EQ(CJSONWrapper().ReadValue("a.json", true), JsonValue::object());
    EXPECT_TRUE(m_log.Has("Couldn't load file a.json: No file manager has been set in CJSONWrapper instance."));
    EXPECT_FALSE(CJSONWrapper().Write(JsonValue(1), "a.json", eEncryptionType::Plain, c_Flush));
    // The path leads out of the document folder and is not opened.
    EXPECT_FALSE(m_json.Write(JsonValue(1), "../a.json", eEncryptionType::Plain, c_Flush));
    EXPECT_TRUE(m_log.Has("Failed to open file (../a.json) for writing"));

    ASSERT_TRUE(m_json.Write(JsonValue("old"), "a.json", eEncryptionType::Plain, c_Flush));
    {
        const CTightDisk tight(1000);
        // The 2000 characters do not fit on the disk. The write has to fail without touching the
        // file that is there, which is why "old" can still be read afterwards.
        EXPECT_FALSE(m_json.Write(JsonValue(std::string(2000, 'x')), "a.json", eEncryptionType::Plain, c_Flush));
    }
    EXPECT_EQ(m_json.ReadValue("a.json", true), "old");
}
