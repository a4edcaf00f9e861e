#pragma once

#include "Framework/IO/FilePolicy.h"

#include <cstddef>
#include <initializer_list>
#include <string>

struct ActiveUiScene;
struct IBasePointers;
struct lua_State;

// References to the functions that a screen's script exports; c_none where there is none.
struct ScriptRefs
{
    static constexpr int c_none = -2;

    void Release(lua_State* state);

    int on_back_button = c_none;
    int on_cleanup = c_none;
    int on_init = c_none;
    int on_update = c_none;
};

// Runs the game's scripts in one Lua state. Scripts lie in "Assets/Scripts/"; require("ui.panel") loads ui/panel.lua or
// ui/panel/init.lua from there. A screen's script returns a table of the functions that the screen calls:
//
//     local screen = {}
//     function screen.on_init() ui.make_text({0, 0}, "oetztype_30", "Hello") end
//     return screen
//
// Whatever a script does wrong is logged, and the program goes on. Main thread only; one host at a time.
class ScriptingSystem
{
public:
    // Scripts reach the services through the record, which must outlive the host.
    explicit ScriptingSystem(IBasePointers& services);
    ScriptingSystem(const ScriptingSystem&) = delete;
    ScriptingSystem& operator=(const ScriptingSystem&) = delete;
    ~ScriptingSystem();

    // Runs a screen's script. The caller releases the references.
    ScriptRefs RunScript(const std::string& path);

    // Calls the function below its arguments on the stack. Its results take their place, or a message with a traceback.
    bool CallWithTraceback(int argumentCount);

    enum eCallResult
    {
        CALL_SUCCEEDED,
        CALL_FAILED, // and was asserted with its message
        CALL_SKIPPED // the reference is no function
    };
    // Calls a referenced function with these numbers, and drops its results.
    eCallResult CallReference(int reference, std::initializer_list<double> arguments = {});

    // Null chooses an empty scene, in which nothing can be made.
    void SetActiveScene(ActiveUiScene* scene);
    ActiveUiScene& GetActiveScene() const { return *m_activeScene; }

    lua_State* GetState() const { return m_state; } // null when it could not be created
    size_t GetAllocatedBytes() const { return m_allocatedBytes; }

    // The running host, if any.
    static ScriptingSystem* GetCurrent();
    IBasePointers& GetBasePointers() const { return m_services; }

    // Loads a script's text as a function; raises a Lua error when it can't.
    void LoadFile(lua_State* state, const std::string& path);
    bool FileExists(const std::string& path) const;

    static void* LuaAlloc(void* userData, void* block, size_t oldSize, size_t newSize);

private:
    IBasePointers& m_services;
    // Downloads never run.
    CFilePolicy m_scripts;
    lua_State* m_state = nullptr;
    size_t m_allocatedBytes = 0;
    ActiveUiScene* m_activeScene;
};
