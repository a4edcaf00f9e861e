#include "Platform/crash_report.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace
{

struct SLeavesATrace
{
    ~SLeavesATrace() { std::ofstream("unwound"); }
};

void ThrowUncaught()
{
    const SLeavesATrace trace;
    throw std::runtime_error("out of peaches");
}

} // namespace

TEST(CrashReport, AnUncaughtExceptionIsReportedBeforeTheStackIsUnwound)
{
    std::filesystem::create_directory("reports");
    EXPECT_EXIT(
        {
            InstallCrashHandler("Plimb Wars", "reports");
            std::thread(ThrowUncaught).join();
        },
        testing::ExitedWithCode(255), "Plimb Wars has encountered an error");
    std::ostringstream report;
    for (const auto& file : std::filesystem::directory_iterator("reports"))
        report << std::ifstream(file.path()).rdbuf();
    EXPECT_NE(report.str().find("Reason: out of peaches"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("unwound"));
}

TEST(CrashReport, AJumpToAWrongAddressIsToldThoughItsReportFails)
{
    EXPECT_EXIT(
        {
            InstallCrashHandler("Plimb Wars", ".");
            const auto nowhere = reinterpret_cast<int (*)(const void*, const void*)>(0x4558);
            int pair[2] = {};
            // qsort makes the jump: before a call from here, clang's sanitizer would read at the address, and crash.
            std::qsort(pair, 2, sizeof(int), nowhere);
        },
        testing::KilledBySignal(SIGSEGV), "Plimb Wars has encountered an error");
}
