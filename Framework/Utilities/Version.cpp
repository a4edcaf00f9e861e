/*
 * Splits a packed version number into parts and prints them: 30102 gives major 3, rest 102, minor
 * 1, patch 2.
 */
#include "Framework/Utilities/Version.h"

#include "Framework/Utilities/StringHelper.h"

void SVersion::SetFromPacked(int value)
{
    packed = value;
    major = static_cast<uint8_t>(value / 10000);
    const int rest = value - major * 10000;
    minor = static_cast<uint8_t>(rest / 100);
    patch = static_cast<uint8_t>(rest % 100);
    // Comes last, since GetText reads the parts set above.
    text = GetText();
}

std::string SVersion::FormatMajorMinor() const
{
    return StringHelper::Format("%d.%d", major, minor);
}

std::string SVersion::GetText() const
{
    return patch ? FormatMajorMinor() + StringHelper::Format(".%d", patch) : FormatMajorMinor();
}
