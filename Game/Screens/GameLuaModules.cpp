#include "Game/Screens/GameLuaModules.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Scripting/LuaBinding.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Objects/UI/ScissorObject.h"
#include "Game/Screens/Generic/ScriptedScreen.h"

namespace
{

int KillScreen(lua_State* state)
{
    LuaGetBasePointers(state);
    auto* const scene = dynamic_cast<GameActiveUiScene*>(&ScriptingSystem::GetCurrent()->GetActiveScene());
    if (!scene || !scene->buttonDelegate)
        return luaL_error(state, "scene is not set");
    scene->screen->ClosePopup();
    return 0;
}

int PlaySound(lua_State* state)
{
    C_GameSFXManager& sounds = C_GameSFXManager::GetInstance();
    const int32_t id = sounds.GetSoundID(luaL_checkstring(state, 1));
    sounds.Play(id);
    lua_pushinteger(state, id);
    return 1;
}

int MakeScissor(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const CVec2 position = LuaToVec2(state, 1);
    const CVec2 size = LuaToVec2(state, 2);
    PWAR::CScissorObject* const scissor = new PWAR::CScissorObject;
    scissor->SetXY(position);
    scissor->SetWH(size.x, size.y);
    scene.root->AddChild(scissor);
    LuaPushObject(state, scissor);
    return 1;
}

int SetScissorEnabled(lua_State* state)
{
    PWAR::CScissorObject& scissor = LuaCheckObject<PWAR::CScissorObject>(state, 1, "not a CScissorObject");
    scissor.clipEnabled = LuaCheckBoolean(state, 2);
    return 0;
}

int GetTowerAvatarIcon(lua_State* state)
{
    lua_pushfstring(state, "%s_avatar", luaL_checkstring(state, 1));
    return 1;
}

int HasBorders(lua_State* state)
{
    lua_pushboolean(state, LuaGetBasePointers(state).screenManager->FindScreenByName("InGameBorders") != nullptr);
    return 1;
}

const luaL_Reg c_screenModule[] = {{"kill", LuaFunction<KillScreen>}, {nullptr, nullptr}};
const luaL_Reg c_sfxModule[] = {{"play", LuaFunction<PlaySound>}, {nullptr, nullptr}};
const luaL_Reg c_gameUiModule[] = {{"make_scissor", LuaFunction<MakeScissor>},
                                   {"set_scissor_enabled", LuaFunction<SetScissorEnabled>},
                                   {"get_tower_avatar_icon", LuaFunction<GetTowerAvatarIcon>},
                                   {nullptr, nullptr}};
const luaL_Reg c_gameWindowModule[] = {{"has_borders", LuaFunction<HasBorders>}, {nullptr, nullptr}};

} // namespace

void RegisterGameLuaModules(lua_State* state)
{
    LuaRegisterModule(state, "screen", c_screenModule);
    LuaRegisterModule(state, "sfx", c_sfxModule);
    LuaRegisterModule(state, "ui", c_gameUiModule, true);
    LuaRegisterModule(state, "window", c_gameWindowModule, true);
}
