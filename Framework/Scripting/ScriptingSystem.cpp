/*
 * Owns the Lua state and runs scripts in it. The constructor makes itself the current host, then
 * opens the libraries and engine modules and adds a searcher for the game's scripts to require.
 * RunScript loads and runs a file and keeps registry references to functions in the table it
 * returns; CallReference calls these later, and both go through CallWithTraceback. Bindings find
 * the services and the active scene through the current host, whose scene pointer falls back to an
 * empty scene and so is never null.
 */
#include "Framework/Scripting/ScriptingSystem.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/LuaBinding.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace
{

ScriptingSystem* s_currentHost = nullptr;

ActiveUiScene& EmptyScene()
{
    static ActiveUiScene s_scene;
    return s_scene;
}

// Called by require with the module's name.
int FindScript(lua_State* state)
{
    LuaGetBasePointers(state);
    std::string name = luaL_checkstring(state, 1);
    std::replace(name.begin(), name.end(), '.', '/');
    for (const char* const ending : {".lua", "/init.lua"})
    {
        const std::string path = "Assets/Scripts/" + name + ending;
        if (!ScriptingSystem::GetCurrent()->FileExists(path))
            continue;
        ScriptingSystem::GetCurrent()->LoadFile(state, path);
        return 1;
    }
    // A string instead of a function tells require to go on to the next searcher, and joins its
    // error message if none succeeds.
    lua_pushfstring(state, "\n\tno '%s.lua' in Scripts directory", name.c_str());
    return 1;
}

int RefuseCompiledModule(lua_State* state)
{
    lua_pushliteral(state, "\n\tloading c dynamic modules is currently disabled");
    return 1;
}

// The standard searchers stay, but have nowhere to look, and nothing loads native code.
int SetUpScriptState(lua_State* state)
{
    luaL_openlibs(state);
    RegisterEngineModules(state);
    // Place 1 stays with package.preload. The script searcher becomes the second and the refusal
    // the third, which pushes the standard file searchers behind them.
    LuaAddSearcher(state, LuaFunction<FindScript>, 2);
    LuaAddSearcher(state, RefuseCompiledModule, 3);
    lua_getglobal(state, "package");
    for (const char* const field : {"path", "cpath"})
    {
        lua_pushliteral(state, "");
        lua_setfield(state, -2, field);
    }
    lua_pushnil(state);
    lua_setfield(state, -2, "loadlib");
    return 0;
}

} // namespace

// A scene that dies while active would leave the host with a dangling pointer.
ActiveUiScene::~ActiveUiScene()
{
    if (s_currentHost && &s_currentHost->GetActiveScene() == this)
        s_currentHost->SetActiveScene(nullptr);
}

// A second call finds c_none everywhere and does nothing. Without references the state isn't used,
// so it may be null.
void ScriptRefs::Release(lua_State* state)
{
    for (int* const reference : {&on_back_button, &on_cleanup, &on_init, &on_update})
    {
        if (*reference != c_none)
            luaL_unref(state, LUA_REGISTRYINDEX, *reference);
        *reference = c_none;
    }
}

ScriptingSystem::ScriptingSystem(IBasePointers& services)
    : m_services(services), m_scripts(services.fileIO->m_asset.WithoutDownloads()), m_activeScene(&EmptyScene())
{
    s_currentHost = this;
    m_state = lua_newstate(LuaAlloc, &m_allocatedBytes);
    if (!m_state)
    {
        QZLog("Failed to create lua state");
        return;
    }
    lua_pushcfunction(m_state, SetUpScriptState);
    // An error outside a protected call would make Lua abort the program.
    if (lua_pcall(m_state, 0, 0, 0) != LUA_OK)
        QZLog("Scripts will miss some functions: %s", lua_tostring(m_state, -1));
    lua_settop(m_state, 0);
}

ScriptingSystem::~ScriptingSystem()
{
    // Closing runs the finalizers of object handles while the host is still current and its byte
    // count alive.
    if (m_state)
        lua_close(m_state);
    if (s_currentHost == this)
        s_currentHost = nullptr;
}

ScriptingSystem* ScriptingSystem::GetCurrent()
{
    return s_currentHost;
}

void ScriptingSystem::SetActiveScene(ActiveUiScene* scene)
{
    m_activeScene = scene ? scene : &EmptyScene();
}

// Keeps the sum of live bytes: growing a block from 100 to 160 adds 60. When it shrinks back, the
// unsigned difference wraps and the addition wraps again, which takes off 60. If realloc fails,
// the old block and the count stay as they were and Lua gets null.
void* ScriptingSystem::LuaAlloc(void* userData, void* block, size_t oldSize, size_t newSize)
{
    size_t* const allocated = static_cast<size_t*>(userData);
    const size_t freed = block ? oldSize : 0; // without a block the old size is the kind of the new object
    if (newSize == 0)
    {
        std::free(block);
        *allocated -= freed;
        return nullptr;
    }
    void* const grown = std::realloc(block, newSize);
    if (grown)
        *allocated += newSize - freed;
    return grown;
}

bool ScriptingSystem::FileExists(const std::string& path) const
{
    return m_services.fileIO->FileExists(path, m_scripts);
}

void ScriptingSystem::LoadFile(lua_State* state, const std::string& path)
{
    const std::unique_ptr<IFile> file = m_services.fileIO->OpenFile(path, m_scripts, eFileOpenMode::Read);
    std::string text;
    if (!file || !file->ReadString(text))
        luaL_error(state, "failed to open file '%s'", path.c_str());
    // Text only: the interpreter trusts compiled scripts blindly.
    if (luaL_loadbufferx(state, text.data(), text.size(), ("@" + path).c_str(), "t") != LUA_OK)
        luaL_error(state, "failed to load file '%s': '%s'", path.c_str(), lua_tostring(state, -1));
}

ScriptRefs ScriptingSystem::RunScript(const std::string& path)
{
    ScriptRefs refs;
    if (!m_state)
        return refs;
    const std::unique_ptr<IFile> file = m_services.fileIO->OpenFile(path, m_scripts, eFileOpenMode::Read);
    if (!file)
        return refs;
    std::string text;
    if (!file->ReadString(text))
    {
        QZLog("Failed to read script from file");
        return refs;
    }

    // The base to which the stack returns at the end. Comparing with it finds a script that
    // returned nothing; of several results the last is taken as the module.
    const int height = lua_gettop(m_state);
    if (luaL_loadbufferx(m_state, text.data(), text.size(), ("@" + path).c_str(), "t") != LUA_OK)
    {
        QZLog("Failed to load %s script", path);
        QZLog("%s", lua_tostring(m_state, -1));
    }
    else if (!CallWithTraceback(0))
    {
        QZLog("Failed to execute %s script", path);
        QZLog("%s", lua_tostring(m_state, -1));
    }
    else if (lua_gettop(m_state) == height || !lua_istable(m_state, -1))
        QZLog("script '%s' doesn't return a module table to use", path);
    else
    {
        refs.on_back_button = LuaRefField(m_state, "on_back_button");
        refs.on_cleanup = LuaRefField(m_state, "on_cleanup");
        refs.on_init = LuaRefField(m_state, "on_init");
        refs.on_update = LuaRefField(m_state, "on_update");
    }
    lua_settop(m_state, height);
    return refs;
}

bool ScriptingSystem::CallWithTraceback(int argumentCount)
{
    // With 2 arguments and a stack height of 5 the function is at 3. The traceback handler goes in
    // at 3 and moves the function to 4; once the handler is removed, the results begin at 3.
    const int function = lua_gettop(m_state) - argumentCount;
    lua_getglobal(m_state, "debug");
    // Scripts can overwrite debug, so it may be no table; without a traceback function the call
    // runs with no handler.
    if (lua_istable(m_state, -1))
        lua_getfield(m_state, -1, "traceback");
    else
        lua_pushnil(m_state);
    lua_remove(m_state, -2);
    const bool handles = lua_isfunction(m_state, -1);
    lua_insert(m_state, function);
    const bool succeeded = lua_pcall(m_state, argumentCount, LUA_MULTRET, handles ? function : 0) == LUA_OK;
    lua_remove(m_state, function);
    return succeeded;
}

ScriptingSystem::eCallResult ScriptingSystem::CallReference(int reference, std::initializer_list<double> arguments)
{
    if (!m_state || reference < 0)
        return CALL_SKIPPED;
    const int height = lua_gettop(m_state);
    eCallResult result = CALL_SKIPPED;
    if (lua_rawgeti(m_state, LUA_REGISTRYINDEX, reference) == LUA_TFUNCTION)
    {
        for (const double argument : arguments)
            lua_pushnumber(m_state, argument);
        result = CallWithTraceback(static_cast<int>(arguments.size())) ? CALL_SUCCEEDED : CALL_FAILED;
        // Null when a script raises a value that is neither string nor number. The text lives on
        // the Lua stack, so it must be used before lua_settop.
        const char* const message = result == CALL_FAILED ? lua_tostring(m_state, -1) : nullptr;
        QZAssert(result != CALL_FAILED, message ? message : "A script failed");
    }
    lua_settop(m_state, height);
    return result;
}
