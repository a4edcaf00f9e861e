#pragma once

#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/HTTP/HttpRequestManager.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Tools/OnlineService/OnlineService.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// For tests that ask the online service: one runs in this process, serves the files of the test's folder, and the
// online client is pointed at it.
class COnlineTest : public testing::Test
{
protected:
    static constexpr const char* c_key = "0123456789abcdef";

    COnlineTest()
    {
        SetHttpRequestManager(&http);
        SetOnlineService({service.GetUrl(), c_key, "ABCDEFGHIJKL"});
        QZManager::GetInstance().Init(9, 904, c_key);
    }
    ~COnlineTest() override
    {
        QZManager::GetInstance().Init(0, 0, ""); // what this test asked, no later one waits for
        SetOnlineService({});
        SetHttpRequestManager(nullptr);
    }

    // Runs frames until the condition holds.
    template <class Condition> void WaitUntil(const Condition& condition)
    {
        for (int frame = 0; !condition(); ++frame)
        {
            ASSERT_LT(frame, 10000);
            http.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    // Requests for the path, as the service saw them.
    int CountRequests(const std::string& path) { return CountLines(' ' + path + ' '); }
    int CountAnswers(const std::string& path, int status)
    {
        return CountLines(' ' + path + ' ' + std::to_string(status));
    }

private:
    int CountLines(const std::string& text)
    {
        const std::lock_guard lock(m_lock);
        return static_cast<int>(std::count_if(m_log.begin(), m_log.end(),
                                              [&](const std::string& line) { return line.find(text) != line.npos; }));
    }

    std::mutex m_lock;
    std::vector<std::string> m_log; // one line a request: "POST /utility/time 200"

protected:
    COnlineService service{{.folder = ".",
                            .key = c_key,
                            .log = [this](const std::string& line)
                            {
                                const std::lock_guard lock(m_lock);
                                m_log.push_back(line);
                            }}};
    CCurlHttpRequestManager http;
};
