#include "Platform/terminal.h"

#include <poll.h>
#include <unistd.h>

std::string ReadTypedLines()
{
    constexpr size_t c_LongestLine = 4096;
    static std::string s_typed; // a pipe may deliver a line in pieces

    // A program in the background would be stopped for reading from its terminal.
    const pid_t foreground = tcgetpgrp(STDIN_FILENO);
    pollfd input = {STDIN_FILENO, POLLIN, 0};
    if ((foreground == -1 || foreground == getpgrp()) && poll(&input, 1, 0) > 0)
    {
        char buffer[c_LongestLine];
        const ssize_t count = read(STDIN_FILENO, buffer, sizeof buffer);
        s_typed.append(buffer, count > 0 ? static_cast<size_t>(count) : 0);
    }

    const size_t end = s_typed.size() > c_LongestLine ? s_typed.size() : s_typed.rfind('\n') + 1;
    std::string lines = s_typed.substr(0, end);
    s_typed.erase(0, end);
    return lines;
}
