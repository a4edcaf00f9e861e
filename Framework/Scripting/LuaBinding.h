#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <array>
#include <exception>

#include <lua.hpp>

class CBasePositionableObject;
struct ActiveUiScene;
struct IBasePointers;

// What functions for scripts are made of. All of these raise a Lua error, with the text that scripts know, when
// something is not as it should be; such an error runs the destructors of everything on its way.

// Wrap every function that is given to Lua: a C++ exception becomes a Lua error.
//
//     const luaL_Reg functions[] = {{"play", LuaFunction<PlaySound>}, {nullptr, nullptr}};
template <lua_CFunction function> int LuaFunction(lua_State* state)
{
    try
    {
        return function(state);
    }
    catch (const std::exception& error)
    {
        lua_pushstring(state, error.what());
    }
    return lua_error(state);
}

// Moves the value on top of the stack into the table below it, where table.insert would put it. Negative positions
// count from the end.
void LuaInsertAt(lua_State* state, int position);
void LuaAddSearcher(lua_State* state, lua_CFunction function, int position);

CVec2 LuaToVec2(lua_State* state, int argument);
std::array<float, 4> LuaToVec4(lua_State* state, int argument);
void LuaPushVec2(lua_State* state, CVec2 value);
bool LuaCheckBoolean(lua_State* state, int argument);
void LuaPushJson(lua_State* state, const JsonValue& value);
// The reference of a function in the table on top of the stack, ScriptRefs::c_none for anything else.
int LuaRefField(lua_State* state, const char* name);

IBasePointers& LuaGetBasePointers(lua_State* state);
// The active scene, which must have a root.
ActiveUiScene& LuaGetScene(lua_State* state);

// A handle knows when its object is gone. Collecting it does nothing to the object.
void LuaPushObject(lua_State* state, CBasePositionableObject* object);
// Null for anything but the handle of an object that still lives.
CBasePositionableObject* LuaToObject(lua_State* state, int argument);

// The object of a handle, which must be of the class; `message` says so.
template <class T> T& LuaCheckObject(lua_State* state, int argument, const char* message)
{
    luaL_checktype(state, argument, LUA_TUSERDATA);
    T* const object = dynamic_cast<T*>(LuaToObject(state, argument));
    luaL_argcheck(state, object, argument, message);
    return *object;
}

// Creates the module as a global table, or adds to the one that is there.
void LuaRegisterModule(lua_State* state, const char* name, const luaL_Reg* functions, bool extend = false);

// The modules that every script has. The first makes and changes scene objects.
extern const luaL_Reg c_uiModule[];
void RegisterEngineModules(lua_State* state);
