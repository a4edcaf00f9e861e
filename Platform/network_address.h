#pragma once

#include <string>

// Whether the system reads the text as an IPv4 address: also in the short, octal and hexadecimal forms.
bool IsIPv4Address(const std::string& text);
