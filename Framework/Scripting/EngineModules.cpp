/*
 * Gives scripts their tables of engine functions: analytics, animation, assets, texts, special
 * events, time, transitions and the window. Bindings read their arguments from the Lua stack,
 * raise a Lua error if one doesn't fit, call an engine service and return the number of results
 * they pushed. The services come from singletons, static calls or the current scripting host; the
 * bindings keep no state of their own. RegisterEngineModules installs the tables, and the ui table
 * with them, in a state whose standard libraries are already open.
 */
#include "Framework/Scripting/LuaBinding.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/BaseApplication/AssetBag.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/ScreenSettings.h"

namespace
{

// analytics

int SendEvent(lua_State* state)
{
    SAnalyticsEvent event(luaL_checkstring(state, 1));
    luaL_checktype(state, 2, LUA_TTABLE);
    // lua_next needs the previous key on top of the stack, so the step pops only the value. Pairs
    // come in no fixed order.
    for (lua_pushnil(state); lua_next(state, 2); lua_pop(state, 1))
    {
        // Checked before lua_tostring, which would turn a number key into a string in place and
        // confuse lua_next. A list such as {5} fails here, because its key is the number 1.
        if (lua_type(state, -2) != LUA_TSTRING)
            return luaL_error(state, "unknown analytic table key type '%d'", lua_type(state, -2));
        const char* const key = lua_tostring(state, -2);
        switch (lua_type(state, -1))
        {
        case LUA_TBOOLEAN:
            event.AddIntValue(key, lua_toboolean(state, -1));
            break;
        case LUA_TNUMBER:
            event.AddIntValue(key, static_cast<int32_t>(lua_tointeger(state, -1)));
            break;
        case LUA_TSTRING:
            event.AddValue(key, lua_tostring(state, -1));
            break;
        default:
            return luaL_error(state, "unknown analytic table value type '%d'", lua_type(state, -1));
        }
    }
    // Reached only when the whole table was accepted; one bad key or value raises an error earlier
    // and nothing is logged.
    CAnalyticsManager::GetInstance().LogEvent(event);
    return 0;
}

// animation

CAnimationSystem& CheckAnimation(lua_State* state)
{
    CAnimationSystem* const animation =
        LuaCheckObject<CCompoundSprite>(state, 1, "not a CCompoundSprite").GetAnimation();
    luaL_argcheck(state, animation, 1, "CCompoundSprite doesn't have an animation");
    return *animation;
}

int PlayOnce(lua_State* state)
{
    CheckAnimation(state).PlayOnce(false);
    return 0;
}

int PlayLooping(lua_State* state)
{
    CheckAnimation(state).PlayLooping(false);
    return 0;
}

int IsAnimationPaused(lua_State* state)
{
    lua_pushboolean(state, CheckAnimation(state).playState == CAnimationSystem::STOPPED);
    return 1;
}

// assets

int AddShader(lua_State* state)
{
    RenderSystem::AddShader(luaL_checkstring(state, 1));
    return 0;
}

int UseTexture(lua_State* state)
{
    const char* const texture = luaL_checkstring(state, 1);
    // Called for its check alone: it raises an error if no host runs, so GetCurrent can be
    // dereferenced below.
    LuaGetBasePointers(state);
    CAssetBag* const assets = ScriptingSystem::GetCurrent()->GetActiveScene().assetBag;
    // The empty scene has no asset bag, so a script that runs without an active scene ends here.
    if (!assets)
        return luaL_error(state, "scene not set");
    assets->StartUsing(CAssetBag::ASSET_TEXTURE, texture);
    return 0;
}

// loc

int GetText(lua_State* state)
{
    const std::string key = luaL_checkstring(state, 1);
    CLoc& loc = *LuaGetBasePointers(state).loc;
    // A text made for this platform wins: for the key PLAY, PLAY_DESKTOP is looked up first and
    // PLAY serves only if that is missing.
    const SLocText* const desktopText = loc.FindText(key + "_DESKTOP");
    lua_pushstring(state, desktopText ? desktopText->text.c_str() : loc.GetText(key).c_str());
    return 1;
}

int GetDurationDisplay(lua_State* state)
{
    const int seconds = static_cast<int>(luaL_checkinteger(state, 1));
    lua_pushstring(state, LuaGetBasePointers(state).loc->GetDurationDisplay(seconds).c_str());
    return 1;
}

// special_events

int FindActiveEvent(lua_State* state)
{
    const char* const type = luaL_checkstring(state, 1);
    const auto time = static_cast<uint64_t>(luaL_checkinteger(state, 2));
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    if (!events)
        return luaL_error(state, "special events not set");
    const CSpecialEvents::SpecialEvent* const event = events->GetActiveEvent(type, time);
    // Without an event the JSON null becomes nil, so scripts can test the result directly.
    // Otherwise they get a new table with id, end_time and metadata, and changes to it don't reach
    // the event.
    LuaPushJson(state, event ? JsonValue{{"id", event->id}, {"end_time", event->end}, {"metadata", *event->metadata}}
                             : nullptr);
    return 1;
}

// time

int GetServerNow(lua_State* state)
{
    lua_pushinteger(state, static_cast<lua_Integer>(QZManager::GetInstance().GetServerTime()));
    return 1;
}

// transitions

CTransitions& GetTransitions(lua_State* state)
{
    return *LuaGetBasePointers(state).transitions;
}

// Raises an error for -1, the only handle refused here, so that it never reaches CTransitions.
int CheckTransition(lua_State* state)
{
    const lua_Integer handle = luaL_checkinteger(state, 1);
    luaL_argcheck(state, handle != -1, 1, "invalid transition handle");
    return static_cast<int>(handle);
}

int CreateTransition(lua_State* state)
{
    lua_pushinteger(state, GetTransitions(state).CreateTransition());
    return 1;
}

int AddSegment(lua_State* state)
{
    // The three floats are the arguments after the handle. The segment's type follows as the
    // number of a TRANSITION_TYPE value, so renumbering that enum changes what existing scripts
    // ask for.
    const auto number = [=](int argument) { return static_cast<float>(luaL_checknumber(state, argument)); };
    GetTransitions(state).AddSegment(CheckTransition(state), number(2), number(3), number(4),
                                     static_cast<TRANSITION_TYPE>(luaL_checkinteger(state, 5)));
    return 0;
}

int GetTransitionValue(lua_State* state)
{
    lua_pushnumber(state, GetTransitions(state).GetValue(CheckTransition(state)));
    return 1;
}

// A lua_CFunction carries no member pointer, so the method is a template argument and each method
// gets a function of its own. It fits methods that take only the handle and return nothing.
template <void (CTransitions::*operation)(int)> int CallTransition(lua_State* state)
{
    (GetTransitions(state).*operation)(CheckTransition(state));
    return 0;
}

template <bool (CTransitions::*question)(int) const> int AskTransition(lua_State* state)
{
    lua_pushboolean(state, (GetTransitions(state).*question)(CheckTransition(state)));
    return 1;
}

// window

int GetSize(lua_State* state)
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    LuaPushVec2(state, {static_cast<float>(screen.width), static_cast<float>(screen.height)});
    return 1;
}

int GetTopLeft(lua_State* state)
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // Half of what the window has beyond the view on each axis: a width of 1280 with a view width
    // of 1024 gives x = 128, a height of 800 with a logical height of 768 gives y = 16. A view
    // wider than the window gives a negative x.
    LuaPushVec2(state, {(static_cast<float>(screen.width) - screen.GetViewWidth()) * 0.5f,
                        static_cast<float>(screen.height - screen.logicalHeight) * 0.5f});
    return 1;
}

// Scripts may print, but nobody reads it.
int Print(lua_State* state)
{
    for (int argument = 1; argument <= lua_gettop(state); ++argument)
    {
        lua_getglobal(state, "tostring");
        lua_pushvalue(state, argument);
        lua_call(state, 1, 1);
        if (!lua_isstring(state, -1))
            return luaL_error(state, "'tostring' must return a string to 'print'");
        // Without this pop lua_gettop would grow with each round and the loop would go on to its
        // own results.
        lua_pop(state, 1);
    }
    return 0;
}

const luaL_Reg c_analyticsModule[] = {{"send_event", LuaFunction<SendEvent>}, {nullptr, nullptr}};

const luaL_Reg c_animationModule[] = {{"play_once", LuaFunction<PlayOnce>},
                                      {"play_looping", LuaFunction<PlayLooping>},
                                      {"is_paused", LuaFunction<IsAnimationPaused>},
                                      {nullptr, nullptr}};

const luaL_Reg c_assetsModule[] = {
    {"add_shader", LuaFunction<AddShader>}, {"use_texture", LuaFunction<UseTexture>}, {nullptr, nullptr}};

const luaL_Reg c_locModule[] = {
    {"get_text", LuaFunction<GetText>}, {"get_duration_display", LuaFunction<GetDurationDisplay>}, {nullptr, nullptr}};

const luaL_Reg c_specialEventsModule[] = {{"find_active_event", LuaFunction<FindActiveEvent>}, {nullptr, nullptr}};

const luaL_Reg c_timeModule[] = {{"server_now", LuaFunction<GetServerNow>}, {nullptr, nullptr}};

// Script names differ from the methods in places: resume calls StartTransition and reset calls
// Rewind.
const luaL_Reg c_transitionsModule[] = {{"create", LuaFunction<CreateTransition>},
                                        {"add", LuaFunction<AddSegment>},
                                        {"delete", LuaFunction<CallTransition<&CTransitions::DeleteTransition>>},
                                        {"get_value", LuaFunction<GetTransitionValue>},
                                        {"is_ended", LuaFunction<AskTransition<&CTransitions::IsTransitionFinished>>},
                                        {"is_paused", LuaFunction<AskTransition<&CTransitions::IsTransitionPaused>>},
                                        {"pause", LuaFunction<CallTransition<&CTransitions::PauseTransition>>},
                                        {"resume", LuaFunction<CallTransition<&CTransitions::StartTransition>>},
                                        {"reset", LuaFunction<CallTransition<&CTransitions::Rewind>>},
                                        {nullptr, nullptr}};

const luaL_Reg c_windowModule[] = {
    {"get_size", LuaFunction<GetSize>}, {"get_top_left", LuaFunction<GetTopLeft>}, {nullptr, nullptr}};

} // namespace

void RegisterEngineModules(lua_State* state)
{
    LuaRegisterModule(state, "analytics", c_analyticsModule);
    LuaRegisterModule(state, "animation", c_animationModule);
    LuaRegisterModule(state, "assets", c_assetsModule);
    LuaRegisterModule(state, "loc", c_locModule);
    LuaRegisterModule(state, "special_events", c_specialEventsModule);
    LuaRegisterModule(state, "time", c_timeModule);
    LuaRegisterModule(state, "transitions", c_transitionsModule);
    LuaRegisterModule(state, "ui", c_uiModule);
    LuaRegisterModule(state, "window", c_windowModule);
    // Replaces the print of the base library, so the standard libraries must be opened before this
    // function runs.
    lua_register(state, "print", LuaFunction<Print>);
}
