#pragma once

#include <string>
#include <string_view>

// Between UTF-8 and the 16-bit texts of some systems, in which each unit is a character: there are none above U+FFFF. A
// text that can't be converted gives one that says so.
std::u16string WidenString(std::string_view text);
std::string NarrowString(std::u16string_view text);
