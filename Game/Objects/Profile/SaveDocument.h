#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

// One object of a save file while it is read or written. A format is described once, by a function that names each key
// and its member, and that function serves both ways:
//
//     void Describe(CSaveDocument& file, SChest& chest)
//     {
//         file.Required("DaysInRow", chest.DaysInRow);
//         file.Optional("ChestRewardIndex", chest.ChestRewardIndex);
//     }
//
// Keys are written in that order. Reading throws JSON_PropertyException for a missing required key and for any value of
// the wrong kind; a missing optional key leaves its member alone.
class CSaveDocument
{
public:
    enum ePresence
    {
        OPTIONAL,
        REQUIRED
    };

    explicit CSaveDocument(const JsonObject& source) : m_source(&source) {}
    explicit CSaveDocument(OrderedJson* target) : m_target(target) { *target = OrderedJson::object(); }

    bool IsReading() const { return m_source != nullptr; }

    template <class T> void Required(std::string_view key, T& member) { Value(key, member, REQUIRED); }
    template <class T> void Optional(std::string_view key, T& member) { Value(key, member, OPTIONAL); }

    // The key is there exactly when the member has a value.
    template <class T> void Optional(std::string_view key, std::optional<T>& member)
    {
        if (IsReading() && Find(key, OPTIONAL))
            member.emplace();
        if (member)
            Required(key, *member);
    }

    // For a member that the file holds as another type of number.
    template <class Stored, class T> void OptionalAs(std::string_view key, T& member)
    {
        auto stored = static_cast<Stored>(member);
        Optional(key, stored);
        member = static_cast<T>(stored);
    }

    template <class T> void WriteOnly(std::string_view key, T member)
    {
        if (!IsReading())
            Required(key, member);
    }

    template <class T> void ReadOnly(std::string_view key, T& member)
    {
        if (IsReading())
            Optional(key, member);
    }

    // `describe` is given the inner object.
    template <class Describe> void Object(std::string_view key, ePresence presence, const Describe& describe)
    {
        if (!IsReading())
        {
            CSaveDocument inner(&Add(key));
            describe(inner);
        }
        else if (const JsonValue* const found = Find(key, presence))
        {
            CSaveDocument inner(As<JsonObject>(*found, key));
            describe(inner);
        }
    }

    // An array of objects; `describe` is given each with its record. Reading appends.
    template <class List, class Describe>
    void Records(std::string_view key, ePresence presence, List& records, const Describe& describe)
    {
        if (!IsReading())
        {
            OrderedJson& array = Add(key) = OrderedJson::array();
            for (auto& record : records)
            {
                CSaveDocument inner(&array.emplace_back());
                describe(inner, record);
            }
        }
        else if (const JsonValue* const found = Find(key, presence))
        {
            for (const JsonValue& element : As<JsonArray>(*found, key))
            {
                CSaveDocument inner(As<JsonObject>(element, key));
                describe(inner, records.emplace_back());
            }
        }
    }

    // Of an object that is being read.
    const JsonObject& GetSource() const { return *m_source; }

private:
    template <class T> void Value(std::string_view key, T& member, ePresence presence)
    {
        if (!IsReading())
            Add(key) = ToJson(member);
        else if (const JsonValue* const found = Find(key, presence))
            Read(*found, key, member);
    }

    OrderedJson& Add(std::string_view key) { return (*m_target)[std::string(key)]; }

    const JsonValue* Find(std::string_view key, ePresence presence) const
    {
        if (const auto found = m_source->find(key); found != m_source->end())
            return &found->second;
        if (presence == REQUIRED)
            throw JSON_PropertyException(std::string(key), "No property could be found by this name");
        return nullptr;
    }

    template <class T> static const T& As(const JsonValue& value, std::string_view key)
    {
        const T* const stored = value.get_ptr<const T*>();
        if (!stored)
            throw JSON_IncompatibleTypeException(std::string(key));
        return *stored;
    }

    // JSON has no infinity: one that was written would make the whole file unreadable.
    template <class Real> static Real Finite(double number)
    {
        constexpr double c_largest = std::numeric_limits<Real>::max();
        return std::isnan(number) ? Real() : static_cast<Real>(std::clamp(number, -c_largest, c_largest));
    }

    template <class T> static OrderedJson ToJson(const T& member)
    {
        if constexpr (std::is_floating_point_v<T>)
            return Finite<T>(member);
        else if constexpr (std::is_same_v<T, CVec2>)
            return OrderedJson::array({ToJson(member.x), ToJson(member.y)});
        else if constexpr (requires { member.first; })
            return OrderedJson::array({ToJson(member.first), ToJson(member.second)});
        else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>)
            return member;
        else
        {
            OrderedJson array = OrderedJson::array();
            for (const typename T::value_type& element : member)
                array.push_back(ToJson(element));
            return array;
        }
    }

    template <class T> static void Read(const JsonValue& value, std::string_view key, T& member)
    {
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>)
            member = As<T>(value, key);
        else if constexpr (std::is_arithmetic_v<T>)
            ReadNumber(value, key, member);
        else if constexpr (std::is_same_v<T, CVec2>)
            ReadTwo(value, key, member.x, member.y);
        else if constexpr (requires { member.first; })
            ReadTwo(value, key, member.first, member.second);
        else
        {
            member.clear();
            for (const JsonValue& stored : As<JsonArray>(value, key))
            {
                typename T::value_type element{};
                Read(stored, key, element);
                member.push_back(std::move(element));
            }
        }
    }

    // An integer that is too large for its member keeps its low bits.
    template <class T> static void ReadNumber(const JsonValue& value, std::string_view key, T& member)
    {
        if (!(std::is_integral_v<T> ? value.is_number_integer() : value.is_number()))
            throw JSON_IncompatibleTypeException(std::string(key));
        if constexpr (std::is_integral_v<T>)
            member = static_cast<T>(value.get<uint64_t>());
        else
            member = Finite<T>(value.get<double>());
    }

    template <class A, class B> static void ReadTwo(const JsonValue& value, std::string_view key, A& first, B& second)
    {
        const JsonArray& array = As<JsonArray>(value, key);
        if (array.size() < 2)
            throw JSON_IncompatibleTypeException(std::string(key));
        Read(array[0], key, first);
        Read(array[1], key, second);
    }

    const JsonObject* m_source = nullptr;
    OrderedJson* m_target = nullptr;
};
