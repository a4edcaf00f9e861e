/*
 * Checks the client's cache of downloaded files against a test service. An accepted download ends
 * in a completion that gets success, folder, name and error; the bytes land on disk, and an index
 * beside them, read again by Init, tells the next run which files it has. Fetch and FetchSettings
 * wrap this and block until the completion has run. Refused, forged or unfinished answers leave
 * the earlier copy in place.
 */
#include "Framework/Networking/FileClient/QZFileClient.h"

#include "Framework/IO/WinFileIO.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/OnlineFixture.h"
#include "Tests/Support/TightDisk.h"

#include <filesystem>

namespace
{

class QZFileClientTest : public COnlineTest
{
protected:
    QZFileClientTest() { client.Init(&fileIO); }

    struct SOutcome
    {
        bool success = false;
        std::string path;
        QZError error;
    };

    // Waits for a download to end.
    template <class Start> SOutcome WaitFor(const Start& start)
    {
        SOutcome outcome;
        int calls = 0;
        // Each start must be accepted, even for an address that is then refused: the refusal comes
        // through the completion. The error can be null, and a copy is kept so that nothing
        // depends on the pointer after the call.
        EXPECT_TRUE(start(
            [&](bool success, const std::string& folder, const std::string& name, const QZError* error)
            {
                ++calls;
                outcome = {success, folder + "/" + name, error ? *error : QZError()};
            }));
        WaitUntil([&] { return calls > 0; });
        EXPECT_EQ(calls, 1);
        return outcome;
    }
    SOutcome Fetch(const std::string& url, bool encrypt = false)
    {
        return WaitFor([&](QZFileClient::Completion completion)
                       { return client.Download(url, std::move(completion), {}, encrypt); });
    }
    SOutcome FetchSettings()
    {
        return WaitFor([&](QZFileClient::Completion completion)
                       { return client.Download("qzapi", "skusettings", "a.json", std::move(completion), true); });
    }

    std::string ReadCopy(const std::string& path)
    {
        const std::unique_ptr<IFile> file = fileIO.OpenFile(path, fileIO.m_cache, eFileOpenMode::Read);
        std::string bytes;
        // The null test comes first, so a missing copy reads as "(none)" and fails a comparison
        // instead of crashing.
        return file && file->ReadBytesWithResult(bytes).code == SFileIOResult::Success ? bytes : "(none)";
    }
    void WriteCopy(const std::string& path, const std::string& bytes)
    {
        fileIO.OpenFile(path, fileIO.m_cache, eFileOpenMode::Write)
            ->WriteString(bytes, IFile::eWriteSyncBehaviour::NoFlush);
    }
    // As the next run of the program does.
    void Restart()
    {
        client.Shutdown();
        client.Init(&fileIO);
    }

    // The client works through a pointer to fileIO, so fileIO is declared first and destroyed
    // after it.
    WinFileIO fileIO;
    QZFileClient client;
};

constexpr const char* c_picture = "/images/news.png";
constexpr const char* c_settings = "/qzapi/skusettings/a.json";

} // namespace

TEST_F(QZFileClientTest, FetchesAFileOnceAndThenAsksWhetherItChanged)
{
    const std::string url = service.GetUrl() + c_picture;
    service.Answer(c_picture, 200, "first");
    EXPECT_FALSE(client.HasCachedFile(url));
    const SOutcome first = Fetch(url);
    EXPECT_TRUE(first.success);
    EXPECT_EQ(first.path, QZFileClient::GetLocalPath(url));
    EXPECT_EQ(ReadCopy(first.path), "first");

    // After a restart the entry comes from disk. The client asks with what it remembers of the
    // file, and the answer 304 lets it keep the copy.
    Restart();
    EXPECT_TRUE(client.HasCachedFile(url));
    EXPECT_TRUE(Fetch(url).success);
    EXPECT_EQ(CountAnswers(c_picture, 304), 1);

    // A copy that is no longer what was fetched is fetched anew.
    WriteCopy(first.path, "fIrst");
    // The damage keeps the length of five bytes, so the size alone would not show it.
    Restart();
    EXPECT_TRUE(Fetch(url).success);
    EXPECT_EQ(ReadCopy(first.path), "first");
    EXPECT_EQ(CountAnswers(c_picture, 200), 2);

    // One that went missing meanwhile comes with the download after the next.
    fileIO.FileDelete(first.path, fileIO.m_cache);
    // Without a restart the client still counts on the copy, so this fetch fails. It also has to
    // forget the entry, or the next fetch would fail too.
    const SOutcome missing = Fetch(url);
    EXPECT_FALSE(missing.success);
    EXPECT_EQ(missing.error.code, 4);
    EXPECT_TRUE(Fetch(url).success);
    EXPECT_EQ(ReadCopy(first.path), "first");

    // So does one that is damaged while the game runs.
    WriteCopy(first.path, "first!");
    EXPECT_FALSE(Fetch(url).success);
    EXPECT_TRUE(Fetch(url).success);
    EXPECT_EQ(ReadCopy(first.path), "first");

    service.Answer(c_picture, 200, "second");
    EXPECT_TRUE(Fetch(url).success);
    EXPECT_EQ(ReadCopy(first.path), "second");
}

TEST_F(QZFileClientTest, KeepsTheFileOfAGenuineEnvelope)
{
    service.Answer(c_settings, 200, R"({"data":"{}","error":null,"sig":"1ed9af9e5e8ff2f804bcff95a337649c0095d057"})");
    const SOutcome genuine = FetchSettings();
    EXPECT_TRUE(genuine.success);
    EXPECT_EQ(genuine.path, "com.tovanik.zarp/qzapi/skusettings/a.json");
    const std::string copy = ReadCopy(genuine.path);
    EXPECT_TRUE(copy.starts_with("VXDATA"));
    EXPECT_EQ(WriteJson(CJSONWrapper(&fileIO).ReadValue(genuine.path, fileIO.m_cache)), "{}");

    struct SCase
    {
        int status;
        const char* body;
        int code;
        const char* type;
    };
    const char* const c_refusal = R"({"error":{"type":"T","details":{"reason":"R","fix":"F"}}})";
    // The first answer puts the signature of "{}" on the data "[]" and fails with 5. Code 4 covers
    // answers with status 200 but no usable envelope. The type named in a refusal is handed on,
    // with status 503 as well.
    const SCase cases[] = {
        {200, R"({"data":"[]","error":null,"sig":"1ed9af9e5e8ff2f804bcff95a337649c0095d057"})", 5, ""},
        {200, "no JSON", 4, ""},
        {200, c_refusal, 4, "T"},
        {404, "", 2, ""},
        {503, c_refusal, 3, "T"},
    };
    for (const SCase& test : cases)
    {
        service.Answer(c_settings, test.status, test.body);
        const SOutcome outcome = FetchSettings();
        EXPECT_FALSE(outcome.success);
        EXPECT_EQ(outcome.error.code, test.code) << test.body;
        EXPECT_EQ(outcome.error.type, test.type);
        EXPECT_EQ(ReadCopy(genuine.path), copy);
    }

    // This status says that there is no such file any more.
    service.Answer(c_settings, 403);
    // Unlike the failures above, a 403 does away with the cached content: the path now reads as
    // null, and the code is 0.
    const SOutcome gone = FetchSettings();
    EXPECT_FALSE(gone.success);
    EXPECT_EQ(gone.error.code, 0);
    EXPECT_EQ(WriteJson(CJSONWrapper(&fileIO).ReadValue(gone.path, fileIO.m_cache)), "null");
}

TEST_F(QZFileClientTest, NoAddressLeadsOutOfTheCache)
{
    service.Answer(c_picture, 200, "x");
    // Steps to a parent folder, a drive, a control character, an empty name and one of 201
    // characters are each refused with code 1.
    for (const std::string& name : {std::string("a\\..\\..\\..\\Docs\\Profile.save"), std::string(".."),
                                    std::string("c:x"), std::string("a\n"), std::string(), std::string(201, 'x')})
    {
        const SOutcome outcome = Fetch(service.GetUrl() + "/images/" + name);
        EXPECT_FALSE(outcome.success);
        EXPECT_EQ(outcome.error.code, 1);
    }
    EXPECT_FALSE(Fetch("file:///etc/hostname").success);
    // Not even an index may have been written; empty folders are allowed. This needs a working
    // directory without files when the test starts.
    for (const auto& entry : std::filesystem::recursive_directory_iterator("."))
        EXPECT_TRUE(entry.is_directory()) << entry.path();
}

TEST_F(QZFileClientTest, OneDownloadOfAFileAtATime)
{
    const std::string url = service.GetUrl() + c_picture;
    service.Answer(c_picture, 200, "x");
    int calls = 0;
    const auto count = [&](bool, const std::string&, const std::string&, const QZError*) { ++calls; };
    // The second call is turned down by its return value and its completion never runs, which the
    // final count of 1 confirms. Once the first is over, the same address is accepted again.
    EXPECT_TRUE(client.Download(url, count, {}, false));
    EXPECT_FALSE(client.Download(url, count, {}, false));
    WaitUntil([&] { return calls > 0; });
    EXPECT_TRUE(client.Download(url, count, {}, false));
    client.Shutdown(); // what is on its way ends unheard
    for (int frame = 0; frame < 50; ++frame)
    {
        http.Update();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(calls, 1);
}

TEST_F(QZFileClientTest, AFullDiskCostsNoCopy)
{
    const std::string url = service.GetUrl() + c_picture;
    service.Answer(c_picture, 200, "good");
    const std::string path = Fetch(url).path;
    service.Answer(c_picture, 200, std::string(20000, 'x'));
    {
        // The new body of 20000 bytes exceeds the 10000 given here. The block ends the shortage
        // before the old copy and the index are checked.
        const CTightDisk tight(10000);
        const SOutcome outcome = Fetch(url);
        EXPECT_FALSE(outcome.success);
        EXPECT_EQ(outcome.error.code, 10);
    }
    EXPECT_EQ(ReadCopy(path), "good");
    Restart();
    EXPECT_TRUE(client.HasCachedFile(url));
}

TEST_F(QZFileClientTest, AnIndexThatMakesNoSenseIsEmpty)
{
    const std::string url = service.GetUrl() + c_picture;
    service.Answer(c_picture, 200, "x");
    Fetch(url);
    const std::string index = ReadCopy("com.tovanik.zarp/cache.files");
    // This replaces the closing brace of the index, which leaves valid JSON with a second entry
    // that lacks Data. One such entry empties the whole index, the good entry included.
    const std::string noData = R"(,"b":{"Etag":"t"}})";
    for (const auto& [text, message] :
         {std::pair(index.substr(0, index.size() - 1) + noData, "Couldn't find element 'Data'"),
          std::pair(std::string("[1]"), "Failed to read meta data file"), std::pair(std::string("no JSON"), "")})
    {
        WriteCopy("com.tovanik.zarp/cache.files", text);
        CLogCapture log;
        // Init reads the index, so Shutdown must not write over the text just placed there.
        Restart();
        EXPECT_FALSE(client.HasCachedFile(url));
        EXPECT_TRUE(log.Has(message)) << text;
    }
    // With the index back the file is known again, so the bad ones did not cost the copy.
    WriteCopy("com.tovanik.zarp/cache.files", index);
    Restart();
    EXPECT_TRUE(client.HasCachedFile(url));
}
