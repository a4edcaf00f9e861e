#include "Platform/crash_report.h"

#include "Platform/system_info.h"

#include <array>
#include <atomic>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>
#include <iterator>
#include <string_view>
#include <sys/prctl.h>
#include <unistd.h>

namespace
{

// A failing process may not allocate or lock: all of this is filled in before, and written with system calls only.
char s_crashFolder[1024];
char s_crashMessage[512];
char s_crashVersion[64];
char s_messageOption[64];

constexpr const char* c_playerHelp = "help@plimbwars.example";
constexpr int c_crashSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

struct sigaction s_handlersBefore[std::size(c_crashSignals)];

// Text in a fixed room; what does not fit is cut.
class CSafeText
{
public:
    CSafeText& Add(const char* text)
    {
        while (*text != '\0' && m_length + 1 < sizeof(m_text))
            m_text[m_length++] = *text++;
        m_text[m_length] = '\0';
        return *this;
    }
    CSafeText& Add(uint64_t number, int minimumDigits = 1, unsigned base = 10)
    {
        char digits[24];
        int at = sizeof(digits) - 1;
        digits[at] = '\0';
        do
        {
            digits[--at] = "0123456789abcdef"[number % base];
            number /= base;
            --minimumDigits;
        } while (number != 0 || minimumDigits > 0);
        return Add(digits + at);
    }
    const char* Get() const { return m_text; }
    void WriteTo(int file) const { [[maybe_unused]] const ssize_t ignored = write(file, m_text, m_length); }

private:
    char m_text[2048] = "";
    size_t m_length = 0;
};

// Year, month and day in the calendar, and the time, of a moment in UTC; gmtime may lock.
void AddTimeStamp(CSafeText& text, std::time_t now)
{
    const uint64_t seconds = static_cast<uint64_t>(now);
    const uint64_t days = seconds / 86400 + 719468; // since 1 March of the year 0
    const uint64_t era = days / 146097;
    const uint64_t dayOfEra = days % 146097;
    const uint64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const uint64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const uint64_t monthFromMarch = (5 * dayOfYear + 2) / 153;
    const uint64_t month = monthFromMarch < 10 ? monthFromMarch + 3 : monthFromMarch - 9;
    text.Add(yearOfEra + era * 400 + (month <= 2 ? 1 : 0), 4).Add(month, 2);
    text.Add(dayOfYear - (153 * monthFromMarch + 2) / 5 + 1, 2).Add("_");
    text.Add(seconds / 3600 % 24, 2).Add(seconds / 60 % 60, 2).Add(seconds % 60, 2);
}

// The program and its libraries, with the addresses their code lies at.
void WriteModules(int file)
{
    const int maps = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    if (maps < 0)
        return;
    char line[512];
    size_t length = 0;
    char character;
    while (read(maps, &character, 1) == 1)
    {
        if (length + 1 < sizeof(line))
            line[length++] = character;
        if (character == '\n')
        {
            line[length] = '\0';
            if (std::strstr(line, " r-xp ") && std::strchr(line, '/'))
                CSafeText().Add(line).WriteTo(file);
            length = 0;
        }
    }
    close(maps);
}

void WriteReport(const char* reason)
{
    CSafeText path;
    path.Add(s_crashFolder).Add("/CrashDump__");
    AddTimeStamp(path, std::time(nullptr));
    path.Add(".dmp");
    const int file = open(path.Get(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    char thread[17] = "";
    prctl(PR_GET_NAME, thread);
    CSafeText()
        .Add(s_crashVersion)
        .Add("\nReason: ")
        .Add(reason)
        .Add("\nThread: ")
        .Add(thread)
        .Add("\n\nCalls:\n")
        .WriteTo(file);
    void* calls[64];
    backtrace_symbols_fd(calls, backtrace(calls, 64), file);
    CSafeText().Add("\nModules:\n").WriteTo(file);
    WriteModules(file);
    close(file);
    CSafeText().Add("Report: ").Add(path.Get()).Add("\n").WriteTo(STDERR_FILENO);
}

// Nothing in a failing process can be trusted with a box, so the program starts anew to show it.
void StartMessageBox()
{
    char program[] = "/proc/self/exe";
    char* const arguments[] = {program, s_messageOption, s_crashMessage, nullptr};
    if (s_messageOption[0] == '\0' || _Fork() != 0) // fork would take the heap's lock, which may be held
        return;
    setsid(); // a terminal that closes with the game would end the box
    // With the game's files the box would keep the player's lock, and who reads the game's output would wait for it.
    closefrom(0);
    open("/dev/null", O_RDWR);
    dup2(STDIN_FILENO, STDOUT_FILENO);
    dup2(STDIN_FILENO, STDERR_FILENO);
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    execv(program, arguments);
    _exit(1);
}

void TellOfCrash(const char* reason)
{
    static std::atomic_flag s_telling;
    if (s_telling.test_and_set())
    {
        sleep(1); // another thread has failed too, and ends the process when it has told
        return;
    }
    CSafeText().Add(s_crashMessage).Add("\n").WriteTo(STDERR_FILENO);
    StartMessageBox();
    WriteReport(reason); // last: on a broken stack the search for the calls fails too
}

const char* SignalName(int signal)
{
    switch (signal)
    {
    case SIGSEGV:
        return "SIGSEGV, a wrong memory address";
    case SIGBUS:
        return "SIGBUS, memory that is not there";
    case SIGFPE:
        return "SIGFPE, impossible arithmetic";
    case SIGILL:
        return "SIGILL, an unknown instruction";
    default:
        return "SIGABRT, the program gave up";
    }
}

void OnCrashSignal(int signal, siginfo_t* info, void*)
{
    CSafeText reason;
    reason.Add(SignalName(signal));
    if (signal == SIGSEGV || signal == SIGBUS)
        reason.Add(" (0x").Add(reinterpret_cast<uintptr_t>(info->si_addr), 1, 16).Add(")");
    TellOfCrash(reason.Get());
    // What was to happen without us happens as soon as this handler returns.
    for (size_t i = 0; i < std::size(c_crashSignals); ++i)
        sigaction(c_crashSignals[i], &s_handlersBefore[i], nullptr);
    raise(signal);
}

const char* DescribeException()
{
    try
    {
        if (const std::exception_ptr thrown = std::current_exception())
            std::rethrow_exception(thrown);
        return "The program was told to terminate";
    }
    catch (const std::exception& exception)
    {
        return exception.what(); // it lives on: the runtime still holds it
    }
    catch (...)
    {
        return "An exception of unknown type";
    }
}

// Nothing has been unwound yet when nobody catches an exception, so the report shows where it was thrown.
[[noreturn]] void OnUncaughtException()
{
    constexpr int c_exitCode = 255;
    TellOfCrash(DescribeException());
    std::fflush(nullptr);
    _exit(c_exitCode);
}

} // namespace

void InstallCrashHandler(const std::string& title, const std::string& folder, const std::string& messageOption)
{
    folder.copy(s_crashFolder, sizeof(s_crashFolder) - 1);
    messageOption.copy(s_messageOption, sizeof(s_messageOption) - 1);
    const std::string message = title + " has encountered an error please contact " + c_playerHelp;
    message.copy(s_crashMessage, sizeof(s_crashMessage) - 1);
    int major = 0;
    int minor = 0;
    int build = 0;
    int revision = 0;
    GetProductVersion(major, minor, build, revision);
    CSafeText version;
    version.Add(title.c_str()).Add(" ").Add(static_cast<uint64_t>(major)).Add(".").Add(static_cast<uint64_t>(minor));
    version.Add(".").Add(static_cast<uint64_t>(build));
    std::string_view(version.Get()).copy(s_crashVersion, sizeof(s_crashVersion) - 1);

    void* warmUp[1];
    backtrace(warmUp, 1); // loads its library now, not while failing

    static std::array<char, 65536> s_stack; // a stack that overflowed cannot run the handler
    stack_t stack = {};
    stack.ss_sp = s_stack.data();
    stack.ss_size = s_stack.size();
    sigaltstack(&stack, nullptr);

    struct sigaction action = {};
    action.sa_sigaction = OnCrashSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (size_t i = 0; i < std::size(c_crashSignals); ++i)
        sigaction(c_crashSignals[i], &action, &s_handlersBefore[i]);
    if (!IsDebuggerAttached()) // which wants to see the exception itself
        std::set_terminate(OnUncaughtException);
}
