#pragma once

#include <cstdint>
#include <string>

// The version of the program. Packed it is one number, major * 10000 + minor * 100 + patch.
struct SVersion
{
    uint8_t major = 0;
    uint8_t minor = 0;
    uint8_t patch = 0;
    int32_t packed = 0; // as last given to SetFromPacked
    std::string text;

    void SetFromPacked(int value);
    int GetPacked() const { return major * 10000 + minor * 100 + patch; }
    std::string FormatMajorMinor() const;
    // 30102 reads "3.1.2", 30100 "3.1".
    std::string GetText() const;
};
