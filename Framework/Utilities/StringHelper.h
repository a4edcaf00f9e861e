#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// The string tools of the whole program. Texts are UTF-8 and handled as bytes, except where code points are named.
namespace StringHelper
{

// One argument of a format, kept with its real type: a format that came from a translation or a file can ask for the
// wrong one without harm. It borrows texts and lives no longer than the call.
class CFormatArgument
{
public:
    template <class T> CFormatArgument(const T& value)
    {
        if constexpr (std::is_convertible_v<const T&, const char*>)
        {
            const char* text = value;
            SetText(text ? std::string_view(text) : std::string_view("(null)"));
        }
        else if constexpr (std::is_convertible_v<const T&, std::string_view>)
            SetText(value);
        else if constexpr (std::is_floating_point_v<T>)
        {
            m_kind = eKind::Real;
            m_real = static_cast<double>(value);
        }
        else if constexpr (std::is_enum_v<T>)
            SetInteger(static_cast<std::underlying_type_t<T>>(value));
        else if constexpr (std::is_integral_v<T>)
            SetInteger(value);
        else
        {
            static_assert(std::is_convertible_v<const T&, const void*>,
                          "only numbers, texts and pointers have a format");
            m_kind = eKind::Pointer;
            m_pointer = value;
        }
    }

private:
    friend class CFormatter;
    enum class eKind : uint8_t
    {
        Signed,
        Unsigned,
        Real,
        Text,
        Pointer
    };

    void SetText(std::string_view text)
    {
        m_kind = eKind::Text;
        m_text = text;
    }
    template <class T> void SetInteger(T value)
    {
        m_kind = std::is_signed_v<T> ? eKind::Signed : eKind::Unsigned;
        m_size = sizeof(T);
        m_integer = static_cast<uint64_t>(value);
    }

    eKind m_kind;
    uint8_t m_size = 0; // of an integer, in bytes
    union
    {
        uint64_t m_integer; // sign-extended
        double m_real;
        const void* m_pointer;
        std::string_view m_text;
    };
};

// Appends the formatted text to `out`, which grows to at most `limit` bytes. False when the format asks for a width or
// a precision that no text of this program has.
bool AppendFormat(std::string& out, size_t limit, std::string_view format,
                  std::initializer_list<CFormatArgument> arguments);
std::string VFormat(std::string_view format, std::initializer_list<CFormatArgument> arguments);

// Formats as printf does. Each argument prints as what it is, so length modifiers are optional; a conversion without an
// argument prints as it stands.
template <class... Arguments> std::string Format(std::string_view format, const Arguments&... arguments)
{
    return VFormat(format, {CFormatArgument(arguments)...});
}

// 1234567 becomes 1,234,567.
std::string FormatThousands(unsigned int number, std::string_view separator);
// The same for a text of digits, which may start with "-".
std::string InsertThousandsSeparators(const std::string& digits, std::string_view separator);

std::string ToUpper(std::string text);
std::string ToLower(std::string text);

// True for a text of nothing but tabs, line feeds and spaces.
bool IsBlank(std::string_view text);
int CountOccurrences(std::string_view text, std::string_view search);
std::string ReplaceAll(std::string_view text, std::string_view search, std::string_view replacement);

// Appends the pieces between any of the delimiter characters, leaving out empty ones.
void Split(std::string_view text, std::string_view delimiters, std::vector<std::string>& pieces);

int UTF8Length(std::string_view text); // in code points
// `first` and `count` are in code points; a count of -1 goes up to the end.
std::string UTF8Substring(const std::string& text, int first, int count);
// A text of more than `maximum` code points is cut to make room for "...".
std::string TruncateWithEllipsis(const std::string& text, int maximum);

// Replaces every ":" after the first path separator by "_", and so keeps the colon of a drive.
std::string ReplaceColonsInPath(std::string path);

// FNV-1a, with bytes above 127 sign-extended. Shaders and their parameters are known by it.
constexpr uint32_t HashFNV1a(std::string_view text)
{
    uint32_t hash = 2166136261u;
    for (const char letter : text)
        hash = (hash ^ static_cast<uint32_t>(static_cast<signed char>(letter))) * 16777619u;
    return hash;
}
uint32_t Hash33(const char* text);
uint32_t HashDJB2(std::string_view text);

} // namespace StringHelper
