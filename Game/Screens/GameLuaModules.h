#pragma once

struct lua_State;

// What scripts may do with the game itself: close their screen, play sounds, clip objects.
void RegisterGameLuaModules(lua_State* state);
