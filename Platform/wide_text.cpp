/*
 * Converts text between UTF-8 and 16-bit units, one unit per character; the library's exceptions
 * end a conversion, and the part already converted is dropped for the failure text.
 */
#include "Platform/wide_text.h"

#include <utf8.h>

#include <iterator>

std::u16string WidenString(std::string_view text)
{
    constexpr uint32_t c_lastCharacter = 0xFFFF;
    std::u16string wide;
    try
    {
        for (auto at = text.begin(); at != text.end();)
        {
            const uint32_t character = utf8::next(at, text.end());
            // U+1F600, for example, would need two units, so it fails the whole text.
            if (character > c_lastCharacter)
                throw utf8::invalid_code_point(character);
            wide += static_cast<char16_t>(character);
        }
    }
    catch (const utf8::exception&)
    {
        return u"Failed to widen string.";
    }
    return wide;
}

std::string NarrowString(std::u16string_view text)
{
    std::string narrow;
    try
    {
        // A surrogate is no character by itself: append throws, even for a valid pair.
        for (const char16_t character : text)
            utf8::append(character, std::back_inserter(narrow));
    }
    catch (const utf8::exception& failure)
    {
        return std::string("Failed to narrow string. Error: ") + failure.what();
    }
    return narrow;
}
