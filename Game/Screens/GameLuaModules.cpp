/*
 * Lets Lua scripts reach the player's profile, collectible rewards, sounds, the screen they run in
 * and a few UI objects. Each script function takes its arguments from the Lua stack, finds the
 * game systems through the pointers its scripting host was made with or through a singleton, and
 * returns how many results it has pushed. The tables near the end give these functions their
 * script names, and RegisterGameLuaModules hands the tables to a Lua state. Giving or spending
 * currency and setting the reward index change the profile in memory only; saving is a separate
 * call.
 */
#include "Game/Screens/GameLuaModules.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Scripting/LuaBinding.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/ScissorObject.h"
#include "Game/Screens/Generic/ScriptedScreen.h"

namespace
{

// The game makes its scripting host over the registry.
CGameSystemPointers& LuaGetSystems(lua_State* state)
{
    // The cast is unchecked. It holds only as long as the scripting host is built over a
    // CGameSystemPointers, so a host made over plain base pointers must not register these
    // modules.
    return static_cast<CGameSystemPointers&>(LuaGetBasePointers(state));
}

// Finds the screen that the calling script belongs to, by way of the active scene. The scene has
// to be a GameActiveUiScene with its button delegate set. Otherwise the script gets a Lua error,
// and as luaL_error does not return, the last line is reached only with a scene.
ScriptedScreen& LuaGetScriptedScreen(lua_State* state)
{
    LuaGetBasePointers(state);
    auto* const scene = dynamic_cast<GameActiveUiScene*>(&ScriptingSystem::GetCurrent()->GetActiveScene());
    if (!scene || !scene->buttonDelegate)
        luaL_error(state, "scene is not set");
    return *scene->screen;
}

// Callers may use the special events straight after this, without a check of their own, because
// luaL_error leaves the function for good.
void LuaCheckSpecialEvents(lua_State* state)
{
    if (!CSpecialEvents::GetInstance())
        luaL_error(state, "no special events");
}

// Amounts and indexes are 32 bits wide, and wrap.
uint32_t LuaCheckUnsigned(lua_State* state, int argument)
{
    // The cast keeps the low 32 bits, so -1 from a script becomes 4294967295.
    return static_cast<uint32_t>(luaL_checkinteger(state, argument));
}

int GetZoderiVerurMultiplier(lua_State* state)
{
    lua_pushnumber(state, CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY));
    return 1;
}

int GetCollectibleCurrency(lua_State* state)
{
    lua_pushinteger(state, LuaGetSystems(state).profile->Collectibles.currency);
    return 1;
}

int GiveCollectibleCurrency(lua_State* state)
{
    CPlayerProfileV1& profile = *LuaGetSystems(state).profile;
    // A negative amount takes currency away by wrapping: with 10 held, -3 arrives as 4294967293
    // and the sum comes to 7.
    profile.Collectibles.currency += LuaCheckUnsigned(state, 1);
    return 0;
}

// Pays the whole amount or nothing, and tells the script which. With 50 held, 50 returns true and
// leaves 0, while 51 returns false and leaves the 50 alone. Comparing before subtracting is what
// keeps the unsigned balance from wrapping below zero.
int TrySpendCollectibleCurrency(lua_State* state)
{
    uint32_t& currency = LuaGetSystems(state).profile->Collectibles.currency;
    const uint32_t amount = LuaCheckUnsigned(state, 1);
    const bool affordable = currency >= amount;
    if (affordable)
        currency -= amount;
    lua_pushboolean(state, affordable);
    return 1;
}

// Scripts count from 1.
int GetCollectibleRewardIndex(lua_State* state)
{
    // The sum is made unsigned and then read as signed, so a stored 0 is given as 1 and a stored
    // 4294967295 as 0.
    lua_pushinteger(state, static_cast<int32_t>(LuaGetSystems(state).profile->Collectibles.reward_idx + 1));
    return 1;
}

int SetCollectibleRewardIndex(lua_State* state)
{
    CGameSystemPointers& systems = LuaGetSystems(state);
    // Reverses the shift of GetCollectibleRewardIndex: 1 is stored as 0, and 0 wraps to
    // 4294967295, which the getter turns back into 0.
    systems.profile->Collectibles.reward_idx = LuaCheckUnsigned(state, 1) - 1;
    // Sent after the store, so that a listener reading the profile finds the new index. It goes
    // out even if the index is the same as before.
    systems.eventManager->SendEvent(CollectibleRewardIndexUpdated());
    return 0;
}

int SaveProfileForScript(lua_State* state)
{
    CGameSystemPointers& systems = LuaGetSystems(state);
    systems.profile->Save(systems.fileIO);
    return 0;
}

// Grants the reward of one level of a named collectible event. The name and the index are both
// checked before anything is granted, so a bad argument raises a Lua error and leaves the profile
// as it was. The event is looked up by name alone, with no time given, unlike in
// ShowCollectiblePopup.
int GiveCollectibleReward(lua_State* state)
{
    CGameSystemPointers& systems = LuaGetSystems(state);
    const char* const name = luaL_checkstring(state, 1);
    const lua_Integer index = luaL_checkinteger(state, 2);
    LuaCheckSpecialEvents(state);
    const auto* const event = CPWARSpecialEvents::Find<CPWARSpecialEvents::CollectibleEvent>(name);
    luaL_argcheck(state, event, 1, "event doesn't exist");
    // The index is still signed here, so 0 and negative numbers fail before the cast to size_t
    // could make them huge. With five rewards 1 to 5 pass, and 5 reads element 4.
    luaL_argcheck(state, index >= 1 && index <= std::ssize(event->levelRewards), 2, "invalid reward index");
    const JsonObject& reward = event->levelRewards[static_cast<size_t>(index - 1)].Get();
    CGameRewardData::ReadFromJSON(reward, systems).Grant(*systems.profile, systems);
    return 0;
}

int ShowCollectiblePopup(lua_State* state)
{
    ScriptedScreen& screen = LuaGetScriptedScreen(state);
    auto* const host = dynamic_cast<ICollectibleEventHost*>(
        LuaGetSystems(state).screenManager->FindScreenByName("TrackSelectionScreen"));
    // If the track selection screen is not found, or is no event host, the call ends quietly: no
    // button is hidden and no error reaches the script.
    if (!host)
        return 0;
    LuaCheckSpecialEvents(state);
    // Checked before the buttons are hidden, so that a script error leaves the screen usable.
    if (!CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(QZManager::GetInstance().GetServerTime()))
        return luaL_error(state, "no collectable events");
    screen.HideAllButtons([host](int) { host->ShowCollectibleEventPopup(); }); // the host is the screen's parent
    return 0;
}

int KillScreen(lua_State* state)
{
    LuaGetScriptedScreen(state).ClosePopup();
    return 0;
}

// The script gets back the id that the name was resolved to, not a handle for this one playing of
// the sound.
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
    // Both vectors are read before the object is made, so an error raised while reading them would
    // leave no scissor behind.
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

int GetAgentAvatarIcon(lua_State* state)
{
    CTowerFactory& towers = *LuaGetSystems(state).towerFactory;
    const char* const name = luaL_checkstring(state, 1);
    const uint64_t type = towers.GetTypeByName(name);
    // Type 0 means that no tower has this name. There is no tower info to ask then, and the script
    // gets its own string back, so it may also pass the name of an icon.
    lua_pushstring(state, type != 0 ? towers.GetTowerInfo(type)->frontEndAvatar.c_str() : name);
    return 1;
}

// Only puts the name together: "abc" gives "abc_avatar", whether or not there is such a tower or
// image.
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

// A new function goes before the pair of nulls, which by Lua's convention ends such a list.
const luaL_Reg c_profileModule[] = {{"get_zoderiverur_multiplier", LuaFunction<GetZoderiVerurMultiplier>},
                                    {"get_collectible_currency", LuaFunction<GetCollectibleCurrency>},
                                    {"get_collectible_reward_index", LuaFunction<GetCollectibleRewardIndex>},
                                    {"give_collectible_currency", LuaFunction<GiveCollectibleCurrency>},
                                    {"save", LuaFunction<SaveProfileForScript>},
                                    {"set_collectible_reward_index", LuaFunction<SetCollectibleRewardIndex>},
                                    {"try_spend_collectible_currency", LuaFunction<TrySpendCollectibleCurrency>},
                                    {nullptr, nullptr}};
const luaL_Reg c_gameSpecialEventsModule[] = {{"give_collectible_reward", LuaFunction<GiveCollectibleReward>},
                                              {"show_collectible_popup", LuaFunction<ShowCollectiblePopup>},
                                              {nullptr, nullptr}};
const luaL_Reg c_screenModule[] = {{"kill", LuaFunction<KillScreen>}, {nullptr, nullptr}};
const luaL_Reg c_sfxModule[] = {{"play", LuaFunction<PlaySound>}, {nullptr, nullptr}};
const luaL_Reg c_gameUiModule[] = {{"make_scissor", LuaFunction<MakeScissor>},
                                   {"set_scissor_enabled", LuaFunction<SetScissorEnabled>},
                                   {"get_agent_avatar_icon", LuaFunction<GetAgentAvatarIcon>},
                                   {"get_tower_avatar_icon", LuaFunction<GetTowerAvatarIcon>},
                                   {nullptr, nullptr}};
const luaL_Reg c_gameWindowModule[] = {{"has_borders", LuaFunction<HasBorders>}, {nullptr, nullptr}};

} // namespace

// The module names here and the function names in the tables are what scripts are written against.
// Renaming a C++ function does not affect them, but changing one of these strings does.
void RegisterGameLuaModules(lua_State* state)
{
    LuaRegisterModule(state, "profile", c_profileModule);
    LuaRegisterModule(state, "screen", c_screenModule);
    LuaRegisterModule(state, "sfx", c_sfxModule);
    LuaRegisterModule(state, "special_events", c_gameSpecialEventsModule, true);
    LuaRegisterModule(state, "ui", c_gameUiModule, true);
    LuaRegisterModule(state, "window", c_gameWindowModule, true);
}
