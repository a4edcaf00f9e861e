#include "Framework/Utilities/Assert.h"

#include "Framework/Utilities/Logger.h"

bool _QZAssert(bool condition, std::string_view message, const char* file, const char* function, int line)
{
    if (condition)
        return true;
    const std::string text(message);
    QZLog("%s in %s %s, line %d", text, file, function, line);
    if (ILogReporter* reporter = CLogger::GetInstance().GetReporter())
        reporter->ReportAssertion(text.c_str(), file, function, line);
    return false;
}
