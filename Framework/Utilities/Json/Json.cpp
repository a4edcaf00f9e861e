/*
 * Parses and prints JSON for both the sorted and the insertion-ordered value type through shared
 * templates. Parsing feeds the library's events to CJsonBuilder, which grows the tree in a local
 * value and limits its depth; only a complete tree is moved to the caller. The compact and the
 * pretty writers differ just in the indent they pass.
 */
#include "Framework/Utilities/Json/Json.h"

#include <type_traits>

// JsonFwd.h spells these containers out by itself. Calls such as get_ptr<JsonObject*> work only if
// they are exactly the library's types.
static_assert(std::is_same_v<JsonObject, JsonValue::object_t> && std::is_same_v<JsonArray, JsonValue::array_t>);

namespace
{

// The outermost container counts: 100 nested arrays pass, the 101st is refused.
constexpr size_t c_MaxJsonDepth = 100;

// Builds a value from the parser's events. The library's own builder takes any depth, and a deep enough text ends the
// program when the value is destroyed.
template <class Json> class CJsonBuilder
{
public:
    explicit CJsonBuilder(Json& root) : m_root(root) { m_open.reserve(16); }

    // Each handler returns true to go on; false ends the parse at once.
    bool null() { return Add(nullptr); }
    bool boolean(bool value) { return Add(value); }
    bool number_integer(int64_t value) { return Add(value); }
    bool number_unsigned(uint64_t value) { return Add(value); }
    bool number_float(double value, const std::string&) { return Add(value); }
    bool string(std::string& value) { return Add(std::move(value)); }
    bool binary(typename Json::binary_t&) { return false; }
    bool start_object(size_t) { return Open(Json::value_t::object); }
    bool start_array(size_t) { return Open(Json::value_t::array); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }
    // Creates the member as null, or finds the one already there, so of repeated names the last
    // value wins: {"a":1,"a":2} gives 2. The pointer stays good because the value's event follows
    // directly, before another member can move it.
    bool key(std::string& name)
    {
        m_member = &m_open.back()->template get_ref<typename Json::object_t&>()[std::move(name)];
        return true;
    }
    bool parse_error(size_t, const std::string&, const std::exception& exception)
    {
        error = exception.what();
        return false;
    }

    std::string error;

private:
    // Puts a value where the text has it: at the root while nothing is open, at the end of the
    // innermost array, or in the member that key() chose. Returns its address so that Open can
    // descend into it.
    template <class T> Json* Place(T&& value)
    {
        if (m_open.empty())
        {
            m_root = Json(std::forward<T>(value));
            return &m_root;
        }
        if (m_open.back()->is_array())
            return &m_open.back()->template get_ref<typename Json::array_t&>().emplace_back(std::forward<T>(value));
        *m_member = Json(std::forward<T>(value));
        return m_member;
    }
    template <class T> bool Add(T&& value)
    {
        Place(std::forward<T>(value));
        return true;
    }
    bool Open(typename Json::value_t type)
    {
        // Tested before the container is created. The library does not call parse_error for this
        // refusal, so the message is set here.
        if (m_open.size() == c_MaxJsonDepth)
        {
            error = "nested too deeply";
            return false;
        }
        // Built from a type tag, the value is an empty object or array. Its address remains valid
        // while it is open, since its parent gets no new element until it is closed.
        m_open.push_back(Place(type));
        return true;
    }
    bool Close()
    {
        m_open.pop_back();
        return true;
    }

    Json& m_root;
    std::vector<Json*> m_open; // the objects and arrays around the next value
    Json* m_member = nullptr;  // where the value of the last name goes
};

template <class Json> bool ParseAnyJson(std::string_view text, Json& out, std::string* error)
{
    // Parsing into a local keeps `out` untouched when the text turns out bad halfway.
    Json value;
    CJsonBuilder<Json> builder(value);
    const bool strict = false;
    const bool ignoreComments = true;
    if (Json::sax_parse(text.data(), text.data() + text.size(), &builder, Json::input_format_t::json, strict,
                        ignoreComments))
    {
        out = std::move(value);
        return true;
    }
    if (error)
        *error = std::move(builder.error);
    return false;
}

template <class Json> std::string WriteAnyJson(const Json& value, int indent)
{
    // The library's default handler would throw on invalid UTF-8. An indent of -1 means a single
    // line.
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}

} // namespace

bool ParseJson(std::string_view text, JsonValue& out, std::string* error)
{
    return ParseAnyJson(text, out, error);
}

bool ParseJson(std::string_view text, OrderedJson& out, std::string* error)
{
    return ParseAnyJson(text, out, error);
}

std::string WriteJson(const JsonValue& value)
{
    return WriteAnyJson(value, -1);
}

std::string WriteJson(const OrderedJson& value)
{
    return WriteAnyJson(value, -1);
}

std::string WriteJsonPretty(const JsonValue& value)
{
    return WriteAnyJson(value, 4);
}

std::string WriteJsonPretty(const OrderedJson& value)
{
    return WriteAnyJson(value, 4);
}

void AppendPair(OrderedJson& object, std::string name, OrderedJson value)
{
    // Only null is turned into an object. For other types that are no object, get_ref throws.
    if (object.is_null())
        object = OrderedJson::object();
    // Appends to the vector beneath the ordered map, whose own emplace would keep an existing
    // member of that name and drop the new one.
    object.get_ref<OrderedJson::object_t&>().emplace_back(std::move(name), std::move(value));
}
