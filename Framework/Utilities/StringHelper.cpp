/*
 * Text helpers around a printf-style formatter that goes by the type each argument really has, so
 * a wrong letter in the format cannot misread it. AppendFormat and VFormat run a CFormatter, which
 * copies plain text, parses one conversion and prints one argument in turn; a star for width or
 * precision takes an argument too. The other functions group digits, change case, search, split,
 * cut UTF-8 and hash.
 */
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <limits>

namespace StringHelper
{

// Walks a printf format and prints each argument by its real type.
class CFormatter
{
public:
    CFormatter(std::string& out, size_t limit, std::initializer_list<CFormatArgument> arguments)
        : m_out(out), m_limit(limit), m_next(arguments.begin()), m_end(arguments.end())
    {
    }

    bool Run(std::string_view format)
    {
        while (!format.empty())
        {
            const size_t percent = std::min(format.find('%'), format.size());
            Append(format.substr(0, percent));
            format.remove_prefix(percent);
            if (format.empty())
                break;
            SConversion conversion;
            const size_t length = Parse(format, conversion);
            // Parse stops numbers at 4097, which stands for anything larger. Refusing it keeps a
            // star argument from asking for huge padding.
            if (conversion.width > c_MaxWidth || conversion.precision > c_MaxWidth)
                return false;
            // Only a real conversion takes an argument here. An unknown one is copied without its
            // letter, which follows as plain text, and a %d with no argument left prints as %d.
            if (conversion.letter == '%')
                Append("%");
            else if (conversion.letter == 0 || m_next == m_end)
                Append(format.substr(0, length));
            else
                Print(conversion, *m_next++);
            format.remove_prefix(length);
        }
        return true;
    }

private:
    static constexpr int c_MaxWidth = 4096;

    struct SConversion
    {
        char flags[8] = {};
        int width = 0;
        int precision = -1;
        uint8_t integerSize = 8; // what the length modifier leaves of an integer, in bytes
        char letter = 0;         // 0: not a conversion
    };

    // Rests on the order of eKind: what stands after Unsigned counts as 0, also as the argument of
    // a star.
    static int64_t AsInteger(const CFormatArgument& argument)
    {
        const bool isInteger = argument.m_kind <= CFormatArgument::eKind::Unsigned;
        return isInteger ? static_cast<int64_t>(argument.m_integer) : 0;
    }
    static double AsReal(const CFormatArgument& argument)
    {
        return argument.m_kind == CFormatArgument::eKind::Signed ? static_cast<double>(AsInteger(argument))
                                                                 : static_cast<double>(argument.m_integer);
    }

    // Gives the length of the conversion at the start of the format.
    size_t Parse(std::string_view format, SConversion& conversion)
    {
        size_t at = 1;
        // Gives zero past the end. The loops test for it first because strchr also finds the
        // terminating zero and would run on.
        const auto peek = [&] { return at < format.size() ? format[at] : '\0'; };
        size_t flagCount = 0;
        for (; peek() && std::strchr("-+ #0", peek()); ++at)
            if (!std::strchr(conversion.flags, peek()) && flagCount + 1 < sizeof conversion.flags)
                conversion.flags[flagCount++] = peek();
        // Reads a star's argument or digits, and gives 0 for neither. The cap in each step keeps
        // long numbers from overflowing: 99999 goes 9, 99, 999, 4097, 4097.
        const auto number = [&]
        {
            int value = 0;
            if (peek() == '*')
            {
                ++at;
                if (m_next != m_end)
                    value =
                        static_cast<int>(std::clamp<int64_t>(AsInteger(*m_next++), -c_MaxWidth - 1, c_MaxWidth + 1));
            }
            for (; peek() >= '0' && peek() <= '9'; ++at)
                value = std::min(value * 10 + (peek() - '0'), c_MaxWidth + 1);
            return value;
        };
        conversion.width = number();
        // A star argument of -8 means 8 wide and left-aligned, as in printf.
        if (conversion.width < 0)
        {
            conversion.width = -conversion.width;
            if (!std::strchr(conversion.flags, '-') && flagCount + 1 < sizeof conversion.flags)
                conversion.flags[flagCount++] = '-';
        }
        if (peek() == '.')
        {
            ++at;
            conversion.precision = number();
        }
        // Only h and hh narrow the value. The other size marks below are skipped, since the
        // argument carries its own size.
        if (format.substr(at, 2) == "hh")
            conversion.integerSize = 1;
        else if (peek() == 'h')
            conversion.integerSize = 2;
        if (format.substr(at, 3) == "I64" || format.substr(at, 3) == "I32")
            at += 3;
        while (peek() && std::strchr("hlLqjzt", peek()))
            ++at;
        if (peek() && std::strchr("diuxXocsfFeEgGaAp%", peek()))
            conversion.letter = format[at++];
        return at;
    }

    void Print(const SConversion& conversion, const CFormatArgument& argument)
    {
        using enum CFormatArgument::eKind;
        // The argument's kind decides and the letter only refines: 2.5 under %d prints as 2.5 by
        // way of %g, and a text under %d as that text.
        const bool wantsReal = std::strchr("fFeEgGaA", conversion.letter);
        switch (argument.m_kind)
        {
        case Text:
            return PrintText(conversion, argument.m_text);
        case Pointer:
            return PrintNumber(conversion, "", 'p', argument.m_pointer);
        case Real:
            return PrintNumber(conversion, "", wantsReal ? conversion.letter : 'g', argument.m_real);
        case Signed:
        case Unsigned:
            break;
        }
        if (wantsReal)
            return PrintNumber(conversion, "", conversion.letter, AsReal(argument));
        if (conversion.letter == 'c')
        {
            const char character = static_cast<char>(argument.m_integer);
            return PrintText(conversion, std::string_view(&character, 1));
        }
        // The narrower of the argument and the h mark counts: a 4-byte -1 under %x gives ffffffff.
        // A shift by 64 is undefined, hence the separate case.
        const int bits = 8 * std::min(argument.m_size, conversion.integerSize);
        const uint64_t kept = bits == 64 ? argument.m_integer : argument.m_integer & ((uint64_t(1) << bits) - 1);
        if (std::strchr("xXop", conversion.letter))
            return PrintNumber(conversion, "ll", conversion.letter == 'p' ? 'x' : conversion.letter, kept);
        if (argument.m_kind == Unsigned)
            return PrintNumber(conversion, "ll", 'u', kept);
        // Shifting up and back down spreads the sign bit: an int of 200 under %hhd keeps 8 bits,
        // shifts by 56 and prints -56.
        PrintNumber(conversion, "ll", 'd', static_cast<int64_t>(kept << (64 - bits)) >> (64 - bits));
    }

    // Builds a new format from the flags and passes width and precision as star arguments: %-8.2f
    // becomes %-*.*f.
    template <class T> void PrintNumber(const SConversion& conversion, const char* modifier, char letter, T value)
    {
        char format[32];
        char text[128];
        int length;
        if (conversion.precision < 0)
        {
            std::snprintf(format, sizeof format, "%%%s*%s%c", conversion.flags, modifier, letter);
            length = std::snprintf(text, sizeof text, format, conversion.width, value);
        }
        else
        {
            std::snprintf(format, sizeof format, "%%%s*.*%s%c", conversion.flags, modifier, letter);
            length = std::snprintf(text, sizeof text, format, conversion.width, conversion.precision, value);
        }
        if (length < static_cast<int>(sizeof text))
            return Append(std::string_view(text, static_cast<size_t>(std::max(length, 0))));
        // snprintf gives the full length even when it cut the text, so a long number, such as
        // 1e300 under %f, is printed again with enough room.
        std::string longText(static_cast<size_t>(length) + 1, '\0');
        if (conversion.precision < 0)
            std::snprintf(longText.data(), longText.size(), format, conversion.width, value);
        else
            std::snprintf(longText.data(), longText.size(), format, conversion.width, conversion.precision, value);
        longText.pop_back();
        Append(longText);
    }

    void PrintText(const SConversion& conversion, std::string_view text)
    {
        if (conversion.precision >= 0)
            text = text.substr(0, static_cast<size_t>(conversion.precision));
        const size_t width = static_cast<size_t>(conversion.width);
        const std::string padding(width > text.size() ? width - text.size() : 0, ' ');
        const bool left = std::strchr(conversion.flags, '-');
        Append(left ? text : padding);
        Append(left ? padding : text);
    }

    // The limit is for the whole output: with 10 allowed and 8 there, 2 bytes more fit. The inner
    // minimum keeps the difference from wrapping.
    void Append(std::string_view text) { m_out.append(text.substr(0, m_limit - std::min(m_limit, m_out.size()))); }

    std::string& m_out;
    size_t m_limit;
    const CFormatArgument* m_next;
    const CFormatArgument* m_end;
};

// False means a refused width or precision, with the text before it left in the output. Text cut
// at the limit still counts as success.
bool AppendFormat(std::string& out, size_t limit, std::string_view format,
                  std::initializer_list<CFormatArgument> arguments)
{
    return CFormatter(out, limit, arguments).Run(format);
}

std::string VFormat(std::string_view format, std::initializer_list<CFormatArgument> arguments)
{
    if (format.empty())
        return "Empty format string passed to StringHelper::Format()";
    std::string text;
    if (!AppendFormat(text, std::numeric_limits<size_t>::max(), format, arguments))
        return "Encoding error when calling StringHelper::Format()";
    return text;
}

std::string FormatThousands(unsigned int number, std::string_view separator)
{
    return InsertThousandsSeparators(std::to_string(number), separator);
}

std::string InsertThousandsSeparators(const std::string& digits, std::string_view separator)
{
    const size_t first = digits.starts_with('-') ? 1 : 0;
    std::string grouped = digits.substr(0, first);
    for (size_t i = first; i < digits.size(); ++i)
    {
        // Counts from the right: -1234567 gets a separator where 6 and 3 digits are left, so
        // -1,234,567 with a comma. The first test keeps one from leading 123.
        if (i > first && (digits.size() - i) % 3 == 0)
            grouped += separator;
        grouped += digits[i];
    }
    return grouped;
}

std::string ToUpper(std::string text)
{
    for (char& character : text)
        if (character >= 'a' && character <= 'z')
            character = static_cast<char>(character - 'a' + 'A');
    return text;
}

std::string ToLower(std::string text)
{
    for (char& character : text)
        if (character >= 'A' && character <= 'Z')
            character = static_cast<char>(character - 'A' + 'a');
    return text;
}

// Empty text is blank too; a carriage return is not.
bool IsBlank(std::string_view text)
{
    return text.find_first_not_of("\t\n ") == std::string_view::npos;
}

int CountOccurrences(std::string_view text, std::string_view search)
{
    int count = 0;
    // An empty search would be found forever without advancing. Matches do not overlap: aa is in
    // aaa once.
    if (!search.empty())
        for (size_t at = text.find(search); at != std::string_view::npos; at = text.find(search, at + search.size()))
            ++count;
    return count;
}

// Goes on behind each match in the source, so a replacement that contains the search text is not
// replaced again. An empty search gives the text unchanged.
std::string ReplaceAll(std::string_view text, std::string_view search, std::string_view replacement)
{
    std::string replaced;
    size_t done = 0;
    if (!search.empty())
        for (size_t at = text.find(search); at != std::string_view::npos; at = text.find(search, done))
        {
            replaced.append(text.substr(done, at - done)).append(replacement);
            done = at + search.size();
        }
    return replaced.append(text.substr(done));
}

// Each character of delimiters separates by itself, and runs give no empty piece: ,a,,b split at
// commas adds a and b to what pieces holds.
void Split(std::string_view text, std::string_view delimiters, std::vector<std::string>& pieces)
{
    for (size_t start = text.find_first_not_of(delimiters); start != std::string_view::npos;)
    {
        const size_t end = std::min(text.find_first_of(delimiters, start), text.size());
        pieces.emplace_back(text.substr(start, end - start));
        start = text.find_first_not_of(delimiters, end);
    }
}

// Where the code point after the one at `at` starts. Names of other players may be no valid UTF-8: a byte that fits
// nowhere counts as a code point.
static size_t NextCodePoint(std::string_view text, size_t at)
{
    const auto lead = static_cast<unsigned char>(text[at]);
    const size_t length = lead >= 0xF0 && lead < 0xF8 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
    // Lead bytes from 0xF8 up got length 3 above and are caught here, as is a sequence that the
    // end of the text cuts off.
    if (length == 1 || lead >= 0xF8 || at + length > text.size())
        return at + 1;
    for (size_t i = 1; i < length; ++i)
        if ((static_cast<unsigned char>(text[at + i]) & 0xC0) != 0x80)
            return at + 1;
    return at + length;
}

int UTF8Length(std::string_view text)
{
    int length = 0;
    for (size_t at = 0; at < text.size(); at = NextCodePoint(text, at))
        ++length;
    return length;
}

// Counts in code points. A negative first means 0, a negative count the rest of the text, and a
// start past the end gives an empty string.
std::string UTF8Substring(const std::string& text, int first, int count)
{
    size_t start = 0;
    for (; first > 0 && start < text.size(); --first)
        start = NextCodePoint(text, start);
    size_t end = count < 0 ? text.size() : start;
    for (; count > 0 && end < text.size(); --count)
        end = NextCodePoint(text, end);
    return text.substr(start, end - start);
}

// The maximum includes the three dots: Shattered, 9 long, with a maximum of 8 gives Shatt...
std::string TruncateWithEllipsis(const std::string& text, int maximum)
{
    return UTF8Length(text) > maximum ? UTF8Substring(text, 0, std::max(maximum - 3, 0)) + "..." : text;
}

// Keeps colons before the first separator, such as a drive's: C:/a:b becomes C:/a_b. Without a
// separator each colon is replaced.
std::string ReplaceColonsInPath(std::string path)
{
    const size_t separator = path.find_first_of("/\\");
    std::replace(path.begin() + static_cast<std::ptrdiff_t>(separator == std::string::npos ? 0 : separator), path.end(),
                 ':', '_');
    return path;
}

// Multiplies before the xor: ab gives 97 * 33 ^ 98 = 3299. The signed cast makes bytes above 127
// hash alike whether or not plain char is signed.
uint32_t Hash33(const char* text)
{
    uint32_t hash = 0;
    for (; *text; ++text)
        hash = hash * 33u ^ static_cast<uint32_t>(static_cast<signed char>(*text));
    return hash;
}

// Like Hash33, but adds and starts from 5381: a gives 5381 * 33 + 97 = 177670.
uint32_t HashDJB2(std::string_view text)
{
    uint32_t hash = 5381;
    for (const char character : text)
        hash = hash * 33u + static_cast<uint32_t>(static_cast<signed char>(character));
    return hash;
}

} // namespace StringHelper
