#pragma once

#include <string_view>

// Gives back the condition. A broken promise is logged and reported, and the program goes on: the caller backs out.
bool _QZAssert(bool condition, std::string_view message, const char* file, const char* function, int line);

// The message is only built when the condition fails.
#define QZAssert(condition, message) ((condition) || _QZAssert(false, message, __FILE__, __PRETTY_FUNCTION__, __LINE__))
