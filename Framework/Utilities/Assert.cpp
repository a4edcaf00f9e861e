/*
 * Logs a failed condition, then reports it to the logger singleton, where the message is copied to
 * a string for its terminating zero.
 */
#include "Framework/Utilities/Assert.h"

#include "Framework/Utilities/Logger.h"

bool _QZAssert(bool condition, std::string_view message, const char* file, const char* function, int line)
{
    if (condition)
        return true;
    QZLog("%s in %s %s, line %d", message, file, function, line);
    CLogger::GetInstance().ReportAssertion(std::string(message).c_str(), file, function, line);
    return false;
}
