/*
 * Formats each log line under one mutex and hands it to the outputs; the message of an ordinary
 * line then goes to the reporter after the lock is released. Timestamped lines reach the outputs
 * alone, assertions and shader errors the reporter alone. A flag for each thread stops the
 * reporter from being entered again by what it logs itself.
 */
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace
{

constexpr size_t c_LogBufferSize = 20480;

// Set while this thread is inside the reporter: what it logs and asserts itself is not reported again.
thread_local bool s_isReporting = false;

template <class Call> void CallReporter(ILogReporter* reporter, const Call& call)
{
    // The flag belongs to the thread, so a report from another thread still goes through while
    // this one is inside.
    if (!reporter || s_isReporting)
        return;
    s_isReporting = true;
    call(*reporter);
    s_isReporting = false;
}

const char* FileNameOf(const char* path)
{
    const char* slash = std::strrchr(path, '/');
    return slash ? slash + 1 : path;
}

} // namespace

// It is never destroyed: static objects log while the process ends.
CLogger& CLogger::GetInstance()
{
    static CLogger& s_logger = *new CLogger;
    return s_logger;
}

CLogger::CLogger()
{
    m_message.reserve(c_LogBufferSize);
    m_line.reserve(c_LogBufferSize);
}

void CLogger::AddComponent(ILoggingComponent* component)
{
    // Runs before the lock is taken and before the component can receive a line.
    component->OnAdded();
    std::lock_guard lock(m_mutex);
    m_components.push_back(component);
}

void CLogger::RemoveComponent(ILoggingComponent* component)
{
    // Lines are written under the same lock, so no other thread is still inside this component's
    // Write once this returns.
    std::lock_guard lock(m_mutex);
    std::erase(m_components, component);
}

void CLogger::SetReporter(ILogReporter* reporter)
{
    std::lock_guard lock(m_mutex);
    m_reporter = reporter;
}

ILogReporter* CLogger::GetReporter()
{
    std::lock_guard lock(m_mutex);
    return m_reporter;
}

void CLogger::ReportAssertion(const char* message, const char* file, const char* function, int line)
{
    CallReporter(GetReporter(), [&](ILogReporter& to) { to.ReportAssertion(message, file, function, line); });
}

void CLogger::ReportShaderError(const char* stage, const char* shader, const char* reason)
{
    CallReporter(GetReporter(), [&](ILogReporter& to) { to.ReportShaderError(stage, shader, reason); });
}

void CLogger::VPrint(const char* file, const char* function, int line, const char* format,
                     std::initializer_list<StringHelper::CFormatArgument> arguments)
{
    const char* fileName = FileNameOf(file);
    ILogReporter* reporter = nullptr;
    std::string reported;
    {
        std::lock_guard lock(m_mutex);
        m_message.clear();
        // Both limits stay below the reserved room, so longer text is cut and the strings need not
        // grow.
        StringHelper::AppendFormat(m_message, c_LogBufferSize - 2, format, arguments);
        m_line.clear();
        StringHelper::AppendFormat(m_line, c_LogBufferSize - 1, ">> %s:%d %s %s",
                                   {fileName, line, function, m_message});
        WriteLine();
        if (m_reporter && !s_isReporting)
        {
            reporter = m_reporter;
            // A copy, since another thread may refill m_message once the lock is released.
            reported = m_message;
        }
    }
    // The lock is free here because a reporter may log, which would lock the same mutex again.
    CallReporter(reporter, [&](ILogReporter& to) { to.ReportError(fileName, line, function, reported.c_str()); });
}

void CLogger::VPrintTimestamped(const char* format, std::initializer_list<StringHelper::CFormatArgument> arguments)
{
    std::lock_guard lock(m_mutex);
    const std::time_t now = std::time(nullptr);
    // The prefix is rebuilt only when the second has changed; the starting -1 forces the first
    // build.
    if (now != m_prefixSecond)
    {
        std::tm local = {};
        localtime_r(&now, &local);
        char prefix[33];
        m_prefix.assign(prefix, std::strftime(prefix, sizeof prefix, "%d/%m/%y %H:%M:%S > ", &local));
        m_prefixSecond = now;
    }
    m_line = m_prefix;
    StringHelper::AppendFormat(m_line, c_LogBufferSize - 1, format, arguments);
    WriteLine();
}

void CLogger::WriteLine()
{
    for (ILoggingComponent* component : m_components)
        component->Write(m_line.c_str());
}

void CLoggingTTY::Write(const char* line)
{
    std::puts(line);
    std::fflush(stdout); // the last lines before a crash matter most
}

void CWinLoggingTTY::Write(const char* line)
{
    // Read once, at the first line; later changes to the environment go unnoticed.
    static const bool s_wanted = std::getenv("PWAR_DEBUG_OUTPUT") != nullptr;
    if (s_wanted)
        std::fprintf(stderr, "%s\n", line);
}
