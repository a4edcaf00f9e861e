#pragma once

#include "Framework/Utilities/StringHelper.h"

#include <ctime>
#include <mutex>
#include <string>
#include <vector>

// A place where log lines go. It is called with the logger's lock held and must not log itself.
class ILoggingComponent
{
public:
    virtual ~ILoggingComponent() = default;
    virtual void OnAdded() {}
    virtual void Write(const char* line) = 0;
};

// Hears of every log line and failed assertion beside the outputs; the analytics manager installs itself here. It may
// be called on any thread, without a lock. What it logs and asserts itself reaches the outputs only.
class ILogReporter
{
public:
    virtual ~ILogReporter() = default;
    virtual void ReportError(const char* file, int line, const char* function, const char* message) = 0;
    virtual void ReportAssertion(const char* message, const char* file, const char* function, int line) = 0;
    // The driver refused to "compile" or to "link" a shader, and why.
    virtual void ReportShaderError(const char* stage, const char* shader, const char* reason) = 0;
};

// The one logger of the process. Any thread may log; lines never interleave.
class CLogger
{
public:
    static CLogger& GetInstance();

    // The logger calls the output until the process ends or RemoveComponent, and does not own it.
    void AddComponent(ILoggingComponent* component);
    void RemoveComponent(ILoggingComponent* component);

    void SetReporter(ILogReporter* reporter);
    void ReportAssertion(const char* message, const char* file, const char* function, int line);
    void ReportShaderError(const char* stage, const char* shader, const char* reason);

    // Writes ">> file:line function message". QZLog fills in the first three.
    template <class... Arguments>
    void Print(const char* file, const char* function, int line, const char* format, const Arguments&... arguments)
    {
        if (format)
            VPrint(file, function, line, format, {StringHelper::CFormatArgument(arguments)...});
    }
    void VPrint(const char* file, const char* function, int line, const char* format,
                std::initializer_list<StringHelper::CFormatArgument> arguments);

    // Writes "day/month/year hour:minute:second > message", the form of the realtime networking log.
    template <class... Arguments> void PrintTimestamped(const char* format, const Arguments&... arguments)
    {
        if (format && *format)
            VPrintTimestamped(format, {StringHelper::CFormatArgument(arguments)...});
    }
    void VPrintTimestamped(const char* format, std::initializer_list<StringHelper::CFormatArgument> arguments);

private:
    CLogger();
    ILogReporter* GetReporter();
    void WriteLine();

    std::mutex m_mutex;
    std::vector<ILoggingComponent*> m_components;
    ILogReporter* m_reporter = nullptr;
    std::string m_message; // both keep their room from line to line
    std::string m_line;
    std::time_t m_prefixSecond = -1;
    std::string m_prefix;
};

// Writes each line to the standard output.
class CLoggingTTY : public ILoggingComponent
{
public:
    void Write(const char* line) override;
};

// Writes each line to the standard error output, where a debugger looks, when the environment variable
// PWAR_DEBUG_OUTPUT is set: a terminal shows both outputs.
class CWinLoggingTTY : public ILoggingComponent
{
public:
    void Write(const char* line) override;
};

#define QZLog(format, ...)                                                                                             \
    CLogger::GetInstance().Print(__FILE__, __PRETTY_FUNCTION__, __LINE__, format __VA_OPT__(, ) __VA_ARGS__)
