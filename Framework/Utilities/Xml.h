/*
 * Fetches XML children and attributes, and turns attribute text into numbers. Required gets its
 * text through RequiredText, Optional looks for the attribute itself, and both convert it in
 * ToNumber, so a malformed value fails in the same way for either.
 */
#pragma once

#include "Framework/Utilities/StringHelper.h"

#include <tinyxml2.h>

#include <charconv>
#include <cstring>
#include <stdexcept>
#include <string>
#include <type_traits>

// Reads of XML attributes that throw std::runtime_error, with line and name, for what is missing or of another type.
namespace Xml
{

using tinyxml2::XMLElement;

inline const XMLElement& RequiredChild(const tinyxml2::XMLNode& parent, const char* name)
{
    if (const XMLElement* const child = parent.FirstChildElement(name))
        return *child;
    throw std::runtime_error(StringHelper::Format("Line %d: no element '%s'", parent.GetLineNum(), name));
}

inline std::string RequiredText(const XMLElement& element, const char* attribute)
{
    if (const char* const text = element.Attribute(attribute))
        return text;
    throw std::runtime_error(StringHelper::Format("Line %d: element '%s' has no attribute '%s'", element.GetLineNum(),
                                                  element.Name(), attribute));
}

inline std::string OptionalText(const XMLElement& element, const char* attribute)
{
    const char* const text = element.Attribute(attribute);
    // A missing attribute and an empty one look the same to the caller.
    return text ? text : "";
}

// Of a truth value: 0 or 1.
template <typename T> T ToNumber(const XMLElement& element, const char* attribute, const char* text)
{
    // std::from_chars skips no white space and takes no plus sign, so " +12" must lose both to
    // read as 12.
    text += std::strspn(text, " \t\r\n");
    if (*text == '+')
        ++text;
    // std::from_chars has no bool overload, so a truth value is read as an int.
    std::conditional_t<std::is_same_v<T, bool>, int, T> value = {};
    // Also throws when the number does not fit T, as 300 for a uint8_t.
    if (std::from_chars(text, text + std::strlen(text), value).ec != std::errc())
        throw std::runtime_error(StringHelper::Format("Line %d: attribute '%s' of element '%s' is no number: '%s'",
                                                      element.GetLineNum(), attribute, element.Name(), text));
    return static_cast<T>(value);
}

template <typename T> T Required(const XMLElement& element, const char* attribute)
{
    return ToNumber<T>(element, attribute, RequiredText(element, attribute).c_str());
}

template <typename T> T Optional(const XMLElement& element, const char* attribute, T otherwise)
{
    const char* const text = element.Attribute(attribute);
    // The fallback stands in only for an absent attribute.
    return text ? ToNumber<T>(element, attribute, text) : otherwise;
}

} // namespace Xml
