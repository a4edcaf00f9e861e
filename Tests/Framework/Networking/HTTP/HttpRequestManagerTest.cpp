/*
 * Checks the curl request manager against a server whose paths each provoke a certain behaviour.
 * AddRequest queues a request and returns its number; Update, run once a frame, calls back for
 * requests that have ended, either as complete or as failed. Without Update nothing is delivered,
 * so tests run frames themselves or through WaitFor. The recorder copies each request it hears of,
 * and the fixture's helpers go by the number of these copies.
 */
#include "Framework/Networking/HTTP/HttpRequestManager.h"

#include "Framework/IO/WinFileIO.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Tests/Support/RoughServer.h"

#include <curl/curl.h>
#include <gmock/gmock.h>

#include <chrono>
#include <deque>
#include <random>
#include <thread>

using testing::IsEmpty;
using testing::Pair;

namespace
{

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Keeps every request as it came back, in the order of arrival.
class CHttpRecorder : public IHttpCallback
{
public:
    void OnHttpRequestComplete(const SHttpRequest& request) override { Add(request, HTTP_SUCCEEDED); }
    void OnHttpRequestFailed(const SHttpRequest& request) override { Add(request, HTTP_FAILED); }

    // Tests hold references to entries while more requests arrive. Adding at the end of a deque
    // keeps such references valid, which a vector would not.
    std::deque<SHttpRequest> over;

private:
    void Add(const SHttpRequest& request, eHttpRequestState expected)
    {
        EXPECT_EQ(request.state, expected);
        over.push_back(request);
    }
};

class HttpRequestManager : public testing::Test
{
protected:
    HttpRequestManager() { unsetenv("http_proxy"); } // it would answer for hosts that are not there

    int32_t Add(const std::string& url) { return Add(SHttpRequest(), url); }
    int32_t Add(SHttpRequest request, const std::string& url)
    {
        request.url = url;
        return manager->AddRequest(request, &recorder);
    }
    // Runs frames until so many requests are over.
    void WaitFor(size_t count)
    {
        // The limit of 20 s turns a lost answer into a failed count rather than a hang. The count
        // has to match exactly, so one answer too many fails as well.
        for (const auto start = Clock::now(); recorder.over.size() < count && Clock::now() - start < 20s;)
        {
            manager->Update();
            std::this_thread::sleep_for(1ms);
        }
        ASSERT_EQ(recorder.over.size(), count);
    }
    const SHttpRequest& Fetch(const SHttpRequest& request, const std::string& url)
    {
        // The next request to end is taken for this one, so no other recorded request may be under
        // way.
        Add(request, url);
        WaitFor(recorder.over.size() + 1);
        return recorder.over.back();
    }

    // Members are destroyed in reverse order, so the manager is gone before the recorder it calls.
    // It sits in a unique_ptr for tests that end it early.
    CRoughServer server;
    CHttpRecorder recorder;
    std::unique_ptr<CCurlHttpRequestManager> manager = std::make_unique<CCurlHttpRequestManager>();
};

} // namespace

TEST_F(HttpRequestManager, SendsWhatTheRequestSays)
{
    manager->SetUserAgent("pwar-win-10000");
    SHttpRequest request;
    request.method = HTTP_POST;
    request.contentType = HTTP_CONTENT_JSON;
    // The explicit length of 7 keeps the zero byte, at which a plain C string would end, so the
    // body has to be sent by its size.
    request.body = std::string("{\"a\":\0}", 7);
    request.requestHeaders = {{"X-Two", "2"}, {"X-One", "1"}};
    const SHttpRequest& answer = Fetch(request, server.GetUrl() + "/echo");
    EXPECT_EQ(answer.responseCode, 200);
    EXPECT_EQ(answer.errorClass, HTTP_NO_ERROR);
    const std::string seen = answer.GetResponseBody();
    EXPECT_THAT(seen, testing::StartsWith("POST /echo HTTP/1.1\r\n"));
    for (const char* const line : {"User-Agent: pwar-win-10000\r\n", "Pragma:no-cache\r\n", "X-One:1\r\n",
                                   "Content-type:application/json\r\n", "Accept-Encoding: deflate\r\n"})
        EXPECT_THAT(seen, testing::HasSubstr(line));
    EXPECT_THAT(seen, testing::EndsWith("\r\n\r\n" + request.body));

    request.body.clear(); // without one it is no post
    EXPECT_THAT(Fetch(request, server.GetUrl() + "/echo").GetResponseBody(), testing::StartsWith("GET /echo"));
    request.method = HTTP_HEAD;
    const SHttpRequest& head = Fetch(request, server.GetUrl() + "/echo");
    EXPECT_EQ(head.responseCode, 200);
    EXPECT_THAT(head.responseBody, IsEmpty());
}

TEST_F(HttpRequestManager, TellsHowARequestEnded)
{
    const SHttpRequest& tagged = Fetch({}, server.GetUrl() + "/tagged");
    EXPECT_THAT(tagged.responseHeaders, testing::IsSupersetOf({Pair("etag", "\"ab\""), Pair("x-spaced", "oneTWO")}));

    struct SCase
    {
        std::string url;
        int32_t status;
        eHttpErrorClass errorClass;
        eHttpRequestState state;
    };
    const std::string url = server.GetUrl();
    // A status can fail a request without an error class: 399 succeeds, 404 fails, and both have
    // HTTP_NO_ERROR. Where an exchange breaks off, the last status received remains: 302 when a
    // redirect is not followed to an end, 200 when the trouble came after the status line, 0 when
    // no status came at all.
    const SCase cases[] = {
        {url + "/status/399", 399, HTTP_NO_ERROR, HTTP_SUCCEEDED},
        {url + "/status/404", 404, HTTP_NO_ERROR, HTTP_FAILED},
        {url + "/redirect?to=/status/204", 204, HTTP_NO_ERROR, HTTP_SUCCEEDED},
        {url + "/redirect?to=file:///etc/hostname", 302, HTTP_OTHER_ERROR, HTTP_FAILED},
        {url + "/circle", 302, HTTP_OTHER_ERROR, HTTP_FAILED},
        {url + "/half", 200, HTTP_OTHER_ERROR, HTTP_FAILED},
        {url + "/reset", 0, HTTP_OTHER_ERROR, HTTP_FAILED},
        {url + "/endless", 200, HTTP_OTHER_ERROR, HTTP_FAILED},
        {url + "/detour", 302, HTTP_OTHER_ERROR, HTTP_FAILED},
        {"http://127.0.0.1:1/", 0, HTTP_NOT_CONNECTED, HTTP_FAILED},
        {"http://no-such-host.invalid/", 0, HTTP_HOST_NOT_RESOLVED, HTTP_FAILED},
        // Only the web is asked.
        {"file:///etc/hostname", 0, HTTP_NOT_CONNECTED, HTTP_FAILED},
        {"/utility/time", 0, HTTP_NOT_CONNECTED, HTTP_FAILED},
        {"", 0, HTTP_NOT_CONNECTED, HTTP_FAILED},
    };
    for (const SCase& expected : cases)
    {
        const SHttpRequest& answer = Fetch({}, expected.url);
        EXPECT_EQ(answer.responseCode, expected.status) << expected.url;
        EXPECT_EQ(answer.errorClass, expected.errorClass) << expected.url << ": " << answer.GetErrorString();
        EXPECT_EQ(answer.state, expected.state) << expected.url;
    }
}

TEST_F(HttpRequestManager, WritesTheBodyToAFileThatIsClosedBeforeAnybodyHears)
{
    WinFileIO files;
    SHttpRequest request;
    request.destination = HTTP_FILE;
    request.outputFile = files.OpenFile("body", files.m_document, eFileOpenMode::Write);
    const std::weak_ptr<IFile> file = request.outputFile;
    // Moving the request gives up the test's own hold on the file. The recorder copies the request
    // inside the callback, so an expired pointer afterwards shows that the manager had let go of
    // the file before calling.
    Add(std::move(request), server.GetUrl() + "/slow/1");
    WaitFor(1);
    EXPECT_TRUE(file.expired());
    EXPECT_THAT(recorder.over[0].responseBody, IsEmpty());
    std::string body;
    ASSERT_TRUE(files.OpenFile("body", files.m_document, eFileOpenMode::Read)->ReadString(body));
    EXPECT_EQ(body, "late");
}

TEST_F(HttpRequestManager, RefusesAServerThatCannotProveItsName)
{
    const CSelfMadeSecureServer secure;
    const SHttpRequest& answer = Fetch({}, secure.GetUrl() + "/echo");
    EXPECT_EQ(answer.errorClass, HTTP_OTHER_ERROR);
    // The error class is shared with other failures; curl's own text pins the cause to the
    // certificate.
    EXPECT_EQ(answer.GetErrorString(), curl_easy_strerror(CURLE_PEER_FAILED_VERIFICATION));
    EXPECT_THAT(answer.responseBody, IsEmpty());
    EXPECT_FALSE(secure.WasTrusted());
}

TEST_F(HttpRequestManager, RunsAFramesRequestsSideBySide)
{
    // All ten are added before the first Update, so they share a frame.
    for (int i = 0; i < 10; ++i)
        Add(server.GetUrl() + "/meet/10");
    WaitFor(10);
}

TEST_F(HttpRequestManager, DeliversInOrderAndWaitsForNobody)
{
    EXPECT_EQ(Add(server.GetUrl() + "/slow/400"), 1);
    // An address without a scheme fails without any network, so requests 2 and 3 are over at the
    // first Update while request 1 still waits for its answer.
    EXPECT_EQ(Add("nowhere"), 2);
    EXPECT_EQ(Add("nowhere"), 3);
    EXPECT_THAT(recorder.over, IsEmpty()); // never within AddRequest
    manager->Update();
    ASSERT_EQ(recorder.over.size(), 2u);
    EXPECT_EQ(recorder.over[0].requestId, 2);
    EXPECT_EQ(recorder.over[1].requestId, 3);
    WaitFor(3);
}

TEST_F(HttpRequestManager, CallbacksAddRequestsForTheNextFrame)
{
    class CAgain : public IHttpCallback
    {
    public:
        explicit CAgain(IHttpRequestManager& manager) : m_manager(manager) {}
        void OnHttpRequestComplete(const SHttpRequest&) override {}
        void OnHttpRequestFailed(const SHttpRequest& request) override
        {
            // The empty address fails at once. If Update also handled what callbacks add, it would
            // never return here; one call a frame shows that the new request waits.
            ++calls;
            m_manager.AddRequest(request, this);
        }
        int calls = 0;

    private:
        IHttpRequestManager& m_manager;
    } again(*manager);
    manager->AddRequest({}, &again);
    for (int frame = 1; frame <= 3; ++frame)
    {
        manager->Update();
        EXPECT_EQ(again.calls, frame);
    }
}

TEST_F(HttpRequestManager, AFunctorLivesAsLongAsItsRequest)
{
    const auto token = std::make_shared<int>();
    const auto add = [&](const std::string& path)
    {
        const auto functor = std::make_shared<HttpCallbackFunctor>();
        functor->function = [token](const SHttpRequest&) {};
        // The manager gets a bare pointer, so the functor keeps itself alive through this cycle.
        // The cycle has to be broken after the callback or when the manager goes, and the use
        // count of token shows whether it was.
        functor->self = functor;
        SHttpRequest request;
        request.url = server.GetUrl() + path;
        manager->AddRequest(request, functor.get());
    };
    add("/echo");
    // The functor's request does not reach the recorder, so a slower recorded one gives it time to
    // end.
    Fetch({}, server.GetUrl() + "/slow/50");
    EXPECT_EQ(token.use_count(), 1);
    add("/silent");
    EXPECT_EQ(token.use_count(), 2);
    manager.reset();
    EXPECT_EQ(token.use_count(), 1);
}

TEST_F(HttpRequestManager, DeliversEachOfManyRequestsOnce)
{
    const char* const paths[] = {"/echo", "/status/500", "/reset", "/half", "/slow/20", "/silent", "/tagged"};
    std::minstd_rand random(1);
    size_t added = 0;
    std::map<int32_t, int> expected;
    while (added < 2000)
    {
        for (size_t burst = random() % 40; burst > 0 && added < 2000; --burst, ++added)
        {
            SHttpRequest request;
            request.timeout = 1; // of the silent ones
            ++expected[Add(request, server.GetUrl() + paths[random() % std::size(paths)])];
        }
        manager->Update();
        // The recorder never holds more requests than were added, so this unsigned difference
        // cannot wrap. With over 200 still open the loop slows down to let answers catch up.
        if (added - recorder.over.size() > 200)
            std::this_thread::sleep_for(10ms);
    }
    WaitFor(added);
    std::map<int32_t, int> delivered;
    for (const SHttpRequest& request : recorder.over)
        ++delivered[request.requestId];
    // Comparing the counts for each number finds lost answers as well as repeated ones.
    EXPECT_EQ(delivered, expected);

    for (int i = 0; i < 5; ++i)
        Add(server.GetUrl() + "/silent");
    std::this_thread::sleep_for(20ms);
    const auto start = Clock::now();
    // Destroying the manager has to break off silent requests instead of waiting for them.
    manager.reset();
    EXPECT_LT(Clock::now() - start, 20s); // the requests themselves give up after thirty
}
