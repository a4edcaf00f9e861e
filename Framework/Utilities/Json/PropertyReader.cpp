/*
 * Reads typed values from JSON objects and arrays, where a second source, the adjustment, can add
 * to the base. Lookups find the value in each source, ReadCombined converts and scales them, and
 * AdjustValue adds the second to the first. The reader's Get methods throw a
 * JSON_PropertyException for a wrong type, and for a missing value unless missingAllowed is set;
 * the Try methods turn that exception into false. The member templates are instantiated at the
 * end, so a further type needs an entry there.
 */
#include "Framework/Utilities/Json/PropertyReader.h"

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/ReadWatcher.h"
#include "Framework/Utilities/Logger.h"

#include <concepts>

namespace
{

// Marks the lists that are converted element by element. JsonArray is a std::vector too, but it is
// read whole as one JSON value.
template <class T> constexpr bool c_IsPropertyList = false;
template <class T> constexpr bool c_IsPropertyList<std::vector<T>> = !std::same_as<std::vector<T>, JsonArray>;

// To C++ bool is an integral type; here it must stay apart, because JSON has its own booleans and
// they are not added up.
template <class T> constexpr bool c_IsInteger = std::integral<T> && !std::same_as<T, bool>;

// False when the value has another type.
template <class T> bool ConvertJson(const JsonValue& value, T& out)
{
    if constexpr (c_IsInteger<T>)
    {
        // True for signed and unsigned numbers, but not for one written with a fraction such as
        // 2.0.
        if (!value.is_number_integer())
            return false;
        // There is no range check, and a narrower type keeps the low bits: 4294967295 read into an
        // int gives -1.
        out = static_cast<T>(value.is_number_unsigned() ? *value.get_ptr<const uint64_t*>()
                                                        : static_cast<uint64_t>(*value.get_ptr<const int64_t*>()));
    }
    else if constexpr (std::floating_point<T>)
    {
        // Integers are welcome here as well, so 3 can be read into a double.
        if (!value.is_number())
            return false;
        out = value.get<T>();
    }
    else
    {
        // get_ptr gives null unless the stored type is exactly T, so nothing is converted between
        // strings, booleans, objects and arrays.
        const T* stored = value.get_ptr<const T*>();
        if (!stored)
            return false;
        out = *stored;
    }
    return true;
}

// Takes a null object as one without members, so callers need not test whether there is an
// adjustment. Each hit is reported to the watcher, including those of mere existence checks, so
// one read can report a key several times.
const JsonValue* FindMember(const JsonObject* object, std::string_view name)
{
    if (!object)
        return nullptr;
    const auto found = object->find(name);
    if (found == object->end())
        return nullptr;
    if (IReadWatcher::s_installed)
        IReadWatcher::s_installed->KeyWasRead(*object, name);
    return &found->second;
}

// Call this only when the name is in at least one of the two objects: if the base lacks it, the
// adjustment is dereferenced without a test. When both have the name, the base is the one
// reported.
void NoteWrongType(const JSON_PropertyReader& reader, std::string_view name)
{
    if (IReadWatcher::s_installed)
        IReadWatcher::s_installed->KeyHadWrongType(
            FindMember(reader.baseObject, name) ? *reader.baseObject : *reader.adjustmentObject, name);
}

// A null array, a negative index and one past the end all give null.
const JsonValue* FindElement(const JsonArray* array, int index)
{
    return array && index >= 0 && static_cast<size_t>(index) < array->size() ? &(*array)[static_cast<size_t>(index)]
                                                                             : nullptr;
}

// The result refers into `member` and is no copy.
template <class T> const T& RequireMemberType(const JsonValue& member, std::string_view name)
{
    const T* stored = member.get_ptr<const T*>();
    if (!stored)
        throw JSON_IncompatibleTypeException(std::string(name));
    return *stored;
}

// Declared ahead because the two merge functions call each other for nested objects.
void MergeJsonObjects(JsonObject& base, const JsonObject& adjustment);

// The type of the base value decides what happens. Objects merge member by member, arrays and
// strings are appended to, numbers are added. {"hp":10,"tags":["a"]} adjusted by
// {"hp":5,"tags":["b"]} gives {"hp":15,"tags":["a","b"]}.
void MergeJsonMember(JsonValue& base, const JsonValue& adjustment, std::string_view name)
{
    switch (base.type())
    {
    case JsonValue::value_t::object:
        return MergeJsonObjects(base.get_ref<JsonObject&>(), RequireMemberType<JsonObject>(adjustment, name));
    case JsonValue::value_t::array:
    {
        const JsonArray& added = RequireMemberType<JsonArray>(adjustment, name);
        JsonArray& elements = base.get_ref<JsonArray&>();
        elements.insert(elements.end(), added.begin(), added.end());
        return;
    }
    case JsonValue::value_t::string:
        base.get_ref<std::string&>() += RequireMemberType<std::string>(adjustment, name);
        return;
    case JsonValue::value_t::boolean:
        // Inside a merged object the adjustment replaces the boolean, while one read directly is
        // combined by "or" in AdjustValue.
        base = adjustment;
        return;
    case JsonValue::value_t::number_integer:
    case JsonValue::value_t::number_unsigned:
    {
        int32_t number = 0;
        int32_t change = 0;
        // Can't fail, since the case label has already established an integer.
        ConvertJson(base, number);
        if (!ConvertJson(adjustment, change))
            throw JSON_IncompatibleTypeException(std::string(name));
        // Both sides are 32-bit and the sum is 64-bit, so it can't overflow: 2000000000 twice
        // gives 4000000000.
        base = int64_t(number) + change;
        return;
    }
    case JsonValue::value_t::number_float:
    {
        double change = 0;
        // A whole number may adjust a fractional one: 1.5 and 2 give 3.5.
        if (!ConvertJson(adjustment, change))
            throw JSON_IncompatibleTypeException(std::string(name));
        base = base.get<double>() + change;
        return;
    }
    default:
        // A null base stays null, whatever the adjustment holds.
        return;
    }
}

void MergeJsonObjects(JsonObject& base, const JsonObject& adjustment)
{
    for (const auto& [name, value] : adjustment)
    {
        // Copies the value only for a new name. Otherwise nothing is inserted and `member` is the
        // existing one, which is then merged.
        const auto [member, isNew] = base.try_emplace(name, value);
        if (!isNew)
            MergeJsonMember(member->second, value, name);
    }
}

// Adds the adjustment's value to the one that is there.
template <class T> void AdjustValue(T& out, T&& adjustment)
{
    // An adjustment can switch a boolean on but not off. Integers are added as unsigned because
    // signed overflow is undefined; a negative change still works, so 5 and -2 give 3. Arrays may
    // be moved from, since the caller passes its own converted copy.
    if constexpr (std::same_as<T, bool>)
        out = out || adjustment;
    else if constexpr (c_IsInteger<T>)
        out = static_cast<T>(static_cast<uint64_t>(out) + static_cast<uint64_t>(adjustment));
    else if constexpr (std::same_as<T, JsonObject>)
        MergeJsonObjects(out, adjustment);
    else if constexpr (std::same_as<T, JsonArray>)
        out.insert(out.end(), std::make_move_iterator(adjustment.begin()), std::make_move_iterator(adjustment.end()));
    else
        out += adjustment;
}

// Combines what was found, either of which may be null. `name` is for the exception.
template <class T>
void ReadCombined(const JSON_PropertyReader& reader, const JsonValue* base, const JsonValue* adjustment, T& out,
                  std::string_view name)
{
    // Appends the base's elements and then the adjustment's to whatever `out` holds, which is why
    // ReadProperty clears it first. The scales are not applied to list elements.
    if constexpr (c_IsPropertyList<T>)
    {
        for (const JsonValue* source : {base, adjustment})
        {
            if (!source)
                continue;
            const JsonArray& elements = RequireMemberType<JsonArray>(*source, name);
            out.reserve(out.size() + elements.size());
            for (const JsonValue& element : elements)
            {
                typename T::value_type converted{};
                if (!ConvertJson(element, converted))
                    throw JSON_IncompatibleTypeException(std::string(name));
                out.push_back(std::move(converted));
            }
        }
    }
    else if constexpr (std::same_as<T, float>)
    {
        // Going through double gives floats the same scaling, and rounds once at the end instead
        // of after each step.
        double precise = out;
        ReadCombined(reader, base, adjustment, precise, name);
        out = static_cast<float>(precise);
    }
    else
    {
        // Without a base `out` keeps the caller's value, and an adjustment is added to that: a
        // default of 10 adjusted by 5 gives 15.
        if (base && !ConvertJson(*base, out))
            throw JSON_IncompatibleTypeException(std::string(name));
        // Scales just what came from the JSON, not a default of the caller.
        if constexpr (std::same_as<T, double>)
            if (base)
                out *= reader.baseScale;
        if (!adjustment)
            return;
        T change{};
        if (!ConvertJson(*adjustment, change))
            throw JSON_IncompatibleTypeException(std::string(name));
        // Each side has its own scale: base 10 at scale 2 and adjustment 3 at scale 0.5 give 20 +
        // 1.5 = 21.5.
        if constexpr (std::same_as<T, double>)
            change *= reader.adjustmentScale;
        AdjustValue(out, std::move(change));
    }
}

template <class T>
void ReadProperty(const JSON_PropertyReader& reader, bool missingAllowed, T& out, std::string_view name)
{
    const JsonValue* base = FindMember(reader.baseObject, name);
    const JsonValue* adjustment = FindMember(reader.adjustmentObject, name);
    if (!base && !adjustment && !missingAllowed)
        throw JSON_PropertyException(std::string(name), "No property or adjustment could be found by this name");
    // A list that is missing but allowed to be therefore comes out empty, whereas a single value
    // keeps what it had.
    if constexpr (c_IsPropertyList<T>)
        out.clear();
    ReadCombined(reader, base, adjustment, out, name);
}

// Accepts one name as a string or several as an array. The base decides which form is expected,
// and the adjustment does so only if the base lacks the member. A missing member throws here even
// when missingAllowed is set, so GetFlags deals with that case before.
void ReadFlagNames(const JSON_PropertyReader& reader, std::vector<std::string>& names, std::string_view name)
{
    const JsonValue* member = FindMember(reader.baseObject, name);
    if (!member)
        member = FindMember(reader.adjustmentObject, name);
    if (member && member->is_string())
        ReadProperty(reader, false, names.emplace_back(), name);
    else
        ReadProperty(reader, false, names, name);
}

} // namespace

JSON_PropertyException::JSON_PropertyException(const std::string& name, const std::string& message)
    : std::runtime_error("Error reading property \"" + name + "\" " + message), m_name(name)
{
}

JSON_IncompatibleTypeException::JSON_IncompatibleTypeException(const std::string& name)
    : JSON_PropertyException(name, "Type mismatch: attempted to read property using incompatible type - ")
{
}

// A null object or a missing member gives false and leaves `out` alone, but a member of the wrong
// type throws.
template <class T> bool GetValueFromObject(const JsonObject* object, T& out, std::string_view name)
{
    const JsonValue* member = FindMember(object, name);
    if (member && !ConvertJson(*member, out))
        throw JSON_IncompatibleTypeException(std::string(name));
    return member;
}

template <class T> bool GetValueFromArray(const JsonArray* array, T& out, int index)
{
    const JsonValue* element = FindElement(array, index);
    if (element && !ConvertJson(*element, out))
    {
        // The exception below carries no name, so the log is where the index and the type can be
        // found.
        QZLog("element %d has the type %s", index, element->type_name());
        throw JSON_IncompatibleTypeException("");
    }
    return element;
}

// Clearing first drops adjustments and arrays of an earlier use, which would otherwise mix into
// the next reads. The reader keeps the bare pointer, so the object must outlive its use.
void JSON_PropertyReader::SetObjects(const JsonObject* base)
{
    Clear();
    baseObject = base;
}

void JSON_PropertyReader::SetArrays(const JsonArray* base)
{
    Clear();
    baseArray = base;
}

// Resets the four sources only; missingAllowed and the scales stay as they were set.
void JSON_PropertyReader::Clear()
{
    baseObject = adjustmentObject = nullptr;
    baseArray = adjustmentArray = nullptr;
}

template <class T> void JSON_PropertyReader::GetValue(T& out, std::string_view name) const
{
    ReadProperty(*this, missingAllowed, out, name);
}

template <class T> bool JSON_PropertyReader::TryGetValue(T& out, std::string_view name) const
{
    // Plain absence returns here, so the watcher hears of a wrong type only for a name that
    // exists.
    if (!FindMember(baseObject, name) && !FindMember(adjustmentObject, name))
        return false;
    try
    {
        // Works on a copy because ReadProperty may change its target before it throws. The copy
        // starts from `out`, since an adjustment without a base adds to the present value.
        T value = out;
        ReadProperty(*this, false, value, name);
        out = std::move(value);
        return true;
    }
    catch (const JSON_PropertyException&)
    {
        NoteWrongType(*this, name);
        return false;
    }
}

template <class T> void JSON_PropertyReader::GetValueAtIndex(T& out, int index) const
{
    const JsonValue* base = FindElement(baseArray, index);
    const JsonValue* adjustment = FindElement(adjustmentArray, index);
    if (!base && !adjustment && !missingAllowed)
        throw JSON_PropertyException(std::to_string(index), "No property or adjustment could be found at this index");
    // Only lists give their index as the name for the exception. The temporary string lives until
    // the call returns, long enough for the view.
    ReadCombined(*this, base, adjustment, out, c_IsPropertyList<T> ? std::to_string(index) : std::string());
}

template <class T> bool JSON_PropertyReader::TryGetValueAtIndex(T& out, int index) const
{
    // One past the end of the adjustment is allowed: the base element is read alone.
    if (index < 0 || (baseArray && static_cast<size_t>(index) >= baseArray->size()) ||
        (adjustmentArray && static_cast<size_t>(index) > adjustmentArray->size()))
        return false;
    // With 3 base elements and 2 adjustments, index 2 gets here and reads the base alone.
    try
    {
        T value = out;
        GetValueAtIndex(value, index);
        out = std::move(value);
        return true;
    }
    catch (const JSON_PropertyException&)
    {
        // Unlike TryGetValue, this tells the watcher nothing: its report needs an object and a
        // key.
        return false;
    }
}

void JSON_PropertyReader::GetFlags(uint64_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                                   std::string_view name) const
{
    if (missingAllowed && !FindMember(baseObject, name) && !FindMember(adjustmentObject, name))
        return;
    std::vector<std::string> names;
    // May throw, and runs before `out` is touched. TryGetFlags relies on this and passes its `out`
    // without making a copy.
    ReadFlagNames(*this, names, name);
    // With an adjustment object the flags join those already in `out`; without one they replace
    // them. If `out` is 1 and the names give 4, the result is 5 or 4.
    if (!adjustmentObject)
        out = 0;
    // Unknown names convert to 0 and so add nothing.
    for (const std::string& flag : names)
        out |= convertor->StringToFlags(category, flag);
}

void JSON_PropertyReader::GetFlags(uint32_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                                   std::string_view name) const
{
    // Starts from the present flags, because the wide form may keep them. Bits from 32 upwards are
    // lost on the way back.
    uint64_t wide = out;
    GetFlags(wide, convertor, category, name);
    out = static_cast<uint32_t>(wide);
}

bool JSON_PropertyReader::TryGetFlags(uint64_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                                      std::string_view name) const
{
    if (!FindMember(baseObject, name) && !FindMember(adjustmentObject, name))
        return false;
    try
    {
        GetFlags(out, convertor, category, name);
        return true;
    }
    catch (const JSON_PropertyException&)
    {
        NoteWrongType(*this, name);
        return false;
    }
}

bool JSON_PropertyReader::TryGetFlags(uint32_t& out, const CFlagStringConvertor* convertor, unsigned int category,
                                      std::string_view name) const
{
    uint64_t wide = out;
    const bool found = TryGetFlags(wide, convertor, category, name);
    // Harmless after a failure, as `wide` then still holds the old value.
    out = static_cast<uint32_t>(wide);
    return found;
}

// The template bodies are in this source alone, so other sources can link only against the types
// named below. Lists of converted elements use the shorter macro, because GetValueFromObject and
// GetValueFromArray call ConvertJson directly, which can't read such a list.
#define JSON_SINGLE_PROPERTY(T)                                                                                        \
    template bool GetValueFromObject(const JsonObject*, T&, std::string_view);                                         \
    template bool GetValueFromArray(const JsonArray*, T&, int);                                                        \
    JSON_READER_PROPERTY(T)
#define JSON_READER_PROPERTY(T)                                                                                        \
    template void JSON_PropertyReader::GetValue(T&, std::string_view) const;                                           \
    template bool JSON_PropertyReader::TryGetValue(T&, std::string_view) const;                                        \
    template void JSON_PropertyReader::GetValueAtIndex(T&, int) const;                                                 \
    template bool JSON_PropertyReader::TryGetValueAtIndex(T&, int) const;

JSON_SINGLE_PROPERTY(std::string)
JSON_SINGLE_PROPERTY(bool)
JSON_SINGLE_PROPERTY(int)
JSON_SINGLE_PROPERTY(unsigned int)
JSON_SINGLE_PROPERTY(int64_t)
JSON_SINGLE_PROPERTY(uint64_t)
JSON_SINGLE_PROPERTY(double)
JSON_SINGLE_PROPERTY(float)
JSON_SINGLE_PROPERTY(JsonArray)
JSON_SINGLE_PROPERTY(JsonObject)
JSON_READER_PROPERTY(std::vector<std::string>)
JSON_READER_PROPERTY(std::vector<int>)
JSON_READER_PROPERTY(std::vector<uint64_t>)
JSON_READER_PROPERTY(std::vector<double>)
JSON_READER_PROPERTY(std::vector<bool>)
JSON_READER_PROPERTY(std::vector<JsonObject>)
