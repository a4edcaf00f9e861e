/*
 * Captures the log and acts as its reporter, to follow a line or a failed assertion through both.
 * A failed assertion is first logged, which reaches ReportError, and then handed to
 * ReportAssertion. Both log or assert again on purpose, which must not lead back into the
 * reporter. The logger is a single shared object, so each test registers itself and signs off at
 * the end.
 */
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Assert.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;

class CLogTest : public testing::Test, public ILogReporter
{
protected:
    CLogTest() { CLogger::GetInstance().SetReporter(this); }
    // The logger outlives the test and must not keep a pointer to it.
    ~CLogTest() override { CLogger::GetInstance().SetReporter(nullptr); }

    void ReportError(const char* file, int, const char*, const char* message) override
    {
        m_reports.push_back(std::string(file) + ": " + message);
        // This line must be written but not reported, or the two would call each other without
        // end.
        QZLog("the reporter logs too");
    }
    void ReportAssertion(const char* message, const char*, const char* function, int) override
    {
        m_reports.push_back(std::string(function) + " asserts " + message);
        QZAssert(false, "the reporter asserts too");
    }
    void ReportShaderError(const char*, const char*, const char*) override {}

    CLogCapture m_log;
    // Refers into m_log, which therefore has to be declared first.
    std::vector<std::string>& m_lines = m_log.m_lines;
    std::vector<std::string> m_reports;
};

TEST_F(CLogTest, LinesNameTheirSource)
{
    // The reporter would add lines of its own and spoil the count below.
    CLogger::GetInstance().SetReporter(nullptr);
    CLogger::GetInstance().Print("Framework/IO/File.cpp", "Open", 7, "%s is %d%%", "disk", 99);
    // Only a forward slash ends the folder part, so this path stays whole.
    CLogger::GetInstance().Print("..\\Shared\\Assert", "f", 1, "no slash");
    // Without a format no line is written: four calls, three lines.
    CLogger::GetInstance().Print("a", "f", 1, nullptr);
    CLogger::GetInstance().Print("a", "f", 1, "%s", std::string(30000, 'x'));
    ASSERT_EQ(m_lines.size(), 3u);
    EXPECT_EQ(m_lines[0], ">> File.cpp:7 Open disk is 99%");
    EXPECT_EQ(m_lines[1], ">> ..\\Shared\\Assert:1 f no slash");
    // A line that is too long is cut; the limit includes the source in front of the text.
    EXPECT_EQ(m_lines[2].size(), 20479u);
}

TEST_F(CLogTest, AFailedAssertionIsLoggedReportedAndAnswered)
{
    EXPECT_TRUE(QZAssert(1 + 1 == 2, "not even looked at"));
    EXPECT_TRUE(m_lines.empty());

    // The percent signs in message and file name must come out unchanged and not be taken as a
    // format.
    EXPECT_FALSE(_QZAssert(false, "100%s wrong", "a%d.cpp", "Check", 12));
    // The assertion's own line, then one from within each of the two reporter methods.
    ASSERT_EQ(m_lines.size(), 3u);
    EXPECT_THAT(m_lines[0], HasSubstr("100%s wrong in a%d.cpp Check, line 12"));
    EXPECT_THAT(m_lines[1], HasSubstr("the reporter logs too"));
    EXPECT_THAT(m_lines[2], HasSubstr("the reporter asserts too"));
    // Two reports for three lines: what the reporter logged and asserted itself was not reported
    // again.
    EXPECT_THAT(m_reports,
                ElementsAre("Assert.cpp: 100%s wrong in a%d.cpp Check, line 12", "Check asserts 100%s wrong"));
}

TEST_F(CLogTest, TimestampedLinesStartWithTheLocalTime)
{
    CLogger::GetInstance().PrintTimestamped("%s joined", "Ann");
    CLogger::GetInstance().PrintTimestamped("");
    // The empty text has left no line.
    ASSERT_EQ(m_lines.size(), 1u);
    EXPECT_THAT(m_lines[0], testing::MatchesRegex("../../.. ..:..:.. > Ann joined"));
    EXPECT_TRUE(m_reports.empty());
}

TEST_F(CLogTest, LinesOfSeveralThreadsStayWhole)
{
    // Reports from two threads would change m_reports at the same time, and their extra lines
    // would break the count.
    CLogger::GetInstance().SetReporter(nullptr);
    const auto log = [](char letter)
    {
        for (int i = 0; i < 200; ++i)
            CLogger::GetInstance().Print("f", "", 1, "%s", std::string(50, letter));
    };
    std::thread other(log, 'a');
    log('b');
    other.join();
    ASSERT_EQ(m_lines.size(), 400u);
    // The last letter tells which thread wrote the line; the 50 letters before the end must all be
    // the same, or two lines were mixed.
    for (const std::string& line : m_lines)
        EXPECT_TRUE(line.ends_with(std::string(50, line.back()))) << line;
}
