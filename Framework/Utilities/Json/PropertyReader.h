#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

class CFlagStringConvertor;

// Reads game data by name and type. A reader looks at a base and, when there is one, at an adjustment that describes a
// difference from it. Reading combines the two:
//
//     base        {"Speed": 2.5, "Name": "Ice",   "Tags": ["A"]}
//     adjustment  {"Speed": 1,   "Name": "Shard", "Tags": ["B"]}
//     read        Speed 3.5, Name "IceShard", Tags ["A", "B"]
//
// Truth values are OR-ed and objects merged member by member. When only the adjustment has a property, it changes the
// value that the caller passed in.
//
// The types are std::string, bool, int, unsigned int, int64_t, uint64_t, double, float, JsonArray, JsonObject, and
// vectors of std::string, int, uint64_t, double, bool and JsonObject. A number written with a fraction or an exponent
// is no integer.

class JSON_PropertyException : public std::runtime_error
{
public:
    JSON_PropertyException(const std::string& name, const std::string& message);
    const std::string& GetPropertyName() const { return m_name; }

private:
    std::string m_name;
};

class JSON_IncompatibleTypeException : public JSON_PropertyException
{
public:
    explicit JSON_IncompatibleTypeException(const std::string& name);
};

// One property of one object, one element of one array. False when it isn't there; a value of another type throws
// JSON_IncompatibleTypeException.
template <class T> bool GetValueFromObject(const JsonObject* object, T& out, std::string_view name);
template <class T> bool GetValueFromArray(const JsonArray* array, T& out, int index);

struct JSON_PropertyReader
{
    // Borrowed; each may be null.
    const JsonObject* baseObject = nullptr;
    const JsonObject* adjustmentObject = nullptr;
    const JsonArray* baseArray = nullptr;
    const JsonArray* adjustmentArray = nullptr;
    bool missingAllowed = false;  // a missing property leaves the output as it was instead of throwing
    float adjustmentScale = 1.0f; // both scale real numbers only
    float baseScale = 1.0f;

    // Each clears the other pointers.
    void SetObjects(const JsonObject* base);
    void SetArrays(const JsonArray* base);
    void Clear();

    // Throw JSON_PropertyException when there is no such property, JSON_IncompatibleTypeException when it has another
    // type. A vector is emptied first.
    template <class T> void GetValue(T& out, std::string_view name) const;
    // False instead of throwing, and for a missing property in any case.
    template <class T> bool TryGetValue(T& out, std::string_view name) const;

    // The same for elements of the arrays. Vectors are appended to.
    template <class T> void GetValueAtIndex(T& out, int index) const;
    template <class T> bool TryGetValueAtIndex(T& out, int index) const;

    // The flags of one name or of an array of names. With an adjustment object they are added to those passed in.
    void GetFlags(uint64_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                  std::string_view name) const;
    void GetFlags(uint32_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                  std::string_view name) const;
    bool TryGetFlags(uint64_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                     std::string_view name) const;
    bool TryGetFlags(uint32_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                     std::string_view name) const;
};
