/*
 * Moves values between C++ and the Lua stack for the modules that scripts call. Scene objects
 * travel as userdata that holds a tracked pointer, under one metatable shared by their classes;
 * the exact class is checked when a script hands the value back. Vectors become tables of numbers
 * and JSON becomes nested tables. The functions that need the scene reach it through the current
 * scripting host. A Lua error raised here doesn't return to the caller.
 */
#include "Framework/Scripting/LuaBinding.h"

#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Utilities/Json/Json.h"

#include <new>

namespace
{

using LuaHandle = CTrackedPointer<CBasePositionableObject>;

constexpr const char* c_handleType = "CBasePositionableObject";
constexpr int c_deepestJson = 64;

// Lua frees only the memory of the userdata, so the tracked pointer inside must be destroyed here.
int CollectHandle(lua_State* state)
{
    static_cast<LuaHandle*>(lua_touserdata(state, 1))->~LuaHandle();
    return 0;
}

template <size_t count> std::array<float, count> ToLuaVector(lua_State* state, int argument, const char* message)
{
    luaL_argcheck(state, lua_istable(state, argument) && lua_rawlen(state, argument) == count, argument, message);
    std::array<float, count> vector;
    for (size_t i = 0; i < count; ++i)
    {
        lua_rawgeti(state, argument, static_cast<lua_Integer>(i) + 1);
        vector[i] = static_cast<float>(luaL_checknumber(state, -1));
        lua_pop(state, 1);
    }
    return vector;
}

// Leaves exactly one value on the stack. LuaPushJson starts at depth 1 and each container passes
// depth + 1, so a value inside 64 nested arrays has depth 65 and raises the error instead of
// exhausting the stacks.
void PushLuaJson(lua_State* state, const JsonValue& value, int depth)
{
    if (depth > c_deepestJson)
        luaL_error(state, "the data nests too deep");
    // Lua promises a C function only 20 free slots, which nested data would use up.
    luaL_checkstack(state, 3, nullptr);
    switch (value.type())
    {
    case JsonValue::value_t::object:
        lua_createtable(state, 0, static_cast<int>(value.size()));
        for (const auto& member : value.items())
        {
            PushLuaJson(state, member.value(), depth + 1);
            // Takes the value off the stack. A null member is nil here, so its key doesn't appear
            // in the table.
            lua_setfield(state, -2, member.key().c_str());
        }
        break;
    case JsonValue::value_t::array:
        lua_createtable(state, static_cast<int>(value.size()), 0);
        for (size_t i = 0; i < value.size(); ++i)
        {
            PushLuaJson(state, value[i], depth + 1);
            lua_rawseti(state, -2, static_cast<lua_Integer>(i) + 1);
        }
        break;
    case JsonValue::value_t::string:
    {
        const std::string& text = value.get_ref<const std::string&>();
        lua_pushlstring(state, text.data(), text.size());
        break;
    }
    case JsonValue::value_t::boolean:
        lua_pushboolean(state, value.get<bool>());
        break;
    case JsonValue::value_t::number_integer:
    case JsonValue::value_t::number_unsigned:
        lua_pushinteger(state, value.get<lua_Integer>());
        break;
    case JsonValue::value_t::number_float:
        lua_pushnumber(state, value.get<lua_Number>());
        break;
    default:
        lua_pushnil(state);
    }
}

} // namespace

void LuaInsertAt(lua_State* state, int position)
{
    const lua_Integer length = luaL_len(state, -2);
    // With 4 elements, position 2 stays 2, while -1 gives 4 + 1 - 1 = 4, the place before the last
    // element.
    const lua_Integer place = position < 0 ? length + 1 + position : position;
    // From the end downwards, so that no element is overwritten before it has moved. A place past
    // the end moves nothing.
    for (lua_Integer i = length; i >= place; --i)
    {
        lua_geti(state, -2, i);
        lua_seti(state, -3, i + 1);
    }
    lua_seti(state, -2, place);
}

void LuaAddSearcher(lua_State* state, lua_CFunction function, int position)
{
    if (lua_getglobal(state, "package") != LUA_TTABLE)
        luaL_error(state, "package table does not exist.");
    if (lua_getfield(state, -1, "searchers") == LUA_TNIL)
        luaL_error(state, "package.searchers table does not exist.");
    lua_pushcfunction(state, function);
    LuaInsertAt(state, position);
    lua_pop(state, 2);
}

CVec2 LuaToVec2(lua_State* state, int argument)
{
    const auto vector = ToLuaVector<2>(state, argument, "vec2 must be a table with 2 elements");
    return {vector[0], vector[1]};
}

std::array<float, 4> LuaToVec4(lua_State* state, int argument)
{
    return ToLuaVector<4>(state, argument, "vec4 must be a table with 4 elements");
}

void LuaPushVec2(lua_State* state, CVec2 value)
{
    lua_createtable(state, 2, 0);
    lua_pushnumber(state, value.x);
    lua_rawseti(state, -2, 1);
    lua_pushnumber(state, value.y);
    lua_rawseti(state, -2, 2);
}

bool LuaCheckBoolean(lua_State* state, int argument)
{
    luaL_checktype(state, argument, LUA_TBOOLEAN);
    return lua_toboolean(state, argument);
}

void LuaPushJson(lua_State* state, const JsonValue& value)
{
    PushLuaJson(state, value, 1);
}

// Both ways take the field's value off the stack, so the table is on top again and calls can
// follow one another.
int LuaRefField(lua_State* state, const char* name)
{
    if (lua_getfield(state, -1, name) == LUA_TFUNCTION)
        return luaL_ref(state, LUA_REGISTRYINDEX);
    lua_pop(state, 1);
    return ScriptRefs::c_none;
}

IBasePointers& LuaGetBasePointers(lua_State* state)
{
    ScriptingSystem* const host = ScriptingSystem::GetCurrent();
    if (!host)
        luaL_error(state, "scene is not set");
    return host->GetBasePointers();
}

ActiveUiScene& LuaGetScene(lua_State* state)
{
    LuaGetBasePointers(state);
    ActiveUiScene& scene = ScriptingSystem::GetCurrent()->GetActiveScene();
    // The empty scene has no root, so without an active scene scripts get this error and nothing
    // is made.
    if (!scene.root)
        luaL_error(state, "scene not set");
    return scene;
}

void LuaPushObject(lua_State* state, CBasePositionableObject* object)
{
    new (lua_newuserdata(state, sizeof(LuaHandle))) LuaHandle(object);
    // True only for the first object of a state; later the existing metatable is pushed and needs
    // no setup.
    if (luaL_newmetatable(state, c_handleType))
    {
        lua_pushcfunction(state, CollectHandle);
        lua_setfield(state, -2, "__gc");
        lua_pushboolean(state, false); // scripts can't take the table from one value and put it on another
        lua_setfield(state, -2, "__metatable");
    }
    lua_setmetatable(state, -2);
}

CBasePositionableObject* LuaToObject(lua_State* state, int argument)
{
    // Compares the metatable with the registered one, so the cast below never meets userdata of
    // another type.
    const void* const handle = luaL_testudata(state, argument, c_handleType);
    return handle ? static_cast<const LuaHandle*>(handle)->Get() : nullptr;
}

void LuaRegisterModule(lua_State* state, const char* name, const luaL_Reg* functions, bool extend)
{
    luaL_checkversion(state);
    // Without extend a new table replaces whatever global has this name.
    if (!extend || lua_getglobal(state, name) != LUA_TTABLE)
        lua_newtable(state);
    luaL_setfuncs(state, functions, 0);
    luaL_getsubtable(state, LUA_REGISTRYINDEX, "_LOADED");
    lua_pushvalue(state, -2);
    lua_setfield(state, -2, name); // require finds it too
    lua_pop(state, 1);
    lua_setglobal(state, name);
}
