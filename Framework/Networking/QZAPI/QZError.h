#pragma once

#include <cstdint>
#include <string>

// Why an online call failed. Callbacks receive a pointer: null means success.
struct QZError
{
    int32_t code = 0;
    std::string type;
    std::string reason;
    std::string fix;
    int32_t detail = -1; // the HTTP status where one is known

    QZError() = default;
    QZError(int32_t code, std::string reason, std::string type, std::string fix, int32_t detail);

    std::string ToString() const;
};

// Tells analytics of a failed exchange: its kind ("HTTP:Error", "HTTP:Request", "HTTP:Zarp", "HTTP:Security",
// "HTTP:Parse" or "HTTP:FileWrite"), what happened, and the address.
void ReportQZNetworkingError(const std::string& type, const std::string& info, const std::string& url);
