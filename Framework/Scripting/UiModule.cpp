/*
 * Makes, changes and destroys the scene objects that scripts see as handles. A make function
 * checks its arguments, creates the object and hangs it under the active scene's root; further
 * arguments become its children, and the script gets a handle. Buttons also enter the scene's
 * input list, and their script functions its callback list. Functions that read or change an
 * object take its handle first and raise an error if the object is gone or of the wrong class. The
 * destroy functions then sweep dead buttons from the scene's lists.
 */
#include "Framework/Scripting/LuaBinding.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/ColouredButton.h"
#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/StringHelper.h"

#include <memory>

namespace
{

CBasePositionableObject& CheckObject(lua_State* state, int argument)
{
    return LuaCheckObject<CBasePositionableObject>(state, argument, "not a CBasePositionableObject");
}

CTextObject& CheckText(lua_State* state)
{
    return LuaCheckObject<CTextObject>(state, 1, "not a CTextObject");
}

CSprite& CheckSprite(lua_State* state)
{
    return LuaCheckObject<CSprite>(state, 1, "not a CSprite");
}

CBaseButton& CheckButton(lua_State* state)
{
    return LuaCheckObject<CBaseButton>(state, 1, "not a CBaseButton");
}

float CheckFloat(lua_State* state, int argument)
{
    return static_cast<float>(luaL_checknumber(state, argument));
}

// Takes two arguments: the texture's name and, after it, the cell's. Callers must count both when
// they place the arguments that follow.
SSpriteInfo* CheckCell(lua_State* state, int argument)
{
    const char* const texture = luaL_checkstring(state, argument);
    return LuaGetBasePointers(state).textureManager->GetSpriteInfoPtr(texture, luaL_checkstring(state, argument + 1));
}

// Creation. Arguments after the fixed ones are children: handles, and tables of handles.

void AttachLuaChildren(lua_State* state, CBasePositionableObject& parent, int firstArgument)
{
    const int last = lua_gettop(state);
    // Values that are neither handles nor tables are passed over, so an optional child may be nil.
    for (int argument = firstArgument; argument <= last; ++argument)
    {
        if (lua_isuserdata(state, argument))
            parent.AddChild(&CheckObject(state, argument));
        if (!lua_istable(state, argument))
            continue;
        // Elements must be handles: a nested table or a dead handle raises an error, with the
        // children before it already attached.
        const lua_Integer count = luaL_len(state, argument);
        for (lua_Integer i = 1; i <= count; ++i)
        {
            lua_geti(state, argument, i);
            parent.AddChild(&CheckObject(state, -1));
            lua_pop(state, 1);
        }
    }
}

// An object belongs to the scene as soon as it hangs there, so an error among the children leaks nothing.
int PlaceObject(lua_State* state, ActiveUiScene& scene, CBasePositionableObject* object, int firstChild)
{
    scene.root->AddChild(object);
    AttachLuaChildren(state, *object, firstChild);
    LuaPushObject(state, object);
    return 1;
}

// Called before the button is created, so a wrong argument leaves nothing half made. The slot must
// be filled with nil when there is no function but children follow.
void CheckCallback(lua_State* state, int argument)
{
    luaL_argcheck(state, lua_isnoneornil(state, argument) || lua_isfunction(state, argument), argument,
                  "not nil or function");
}

int PlaceButton(lua_State* state, ActiveUiScene& scene, CBaseButton* button, int callback)
{
    button->AddDelegate({1, BE_CLICK, scene.buttonDelegate});
    scene.inputObjects.emplace_back(button);
    if (lua_isfunction(state, callback))
    {
        // luaL_ref takes a value off the top, so it gets a copy and the arguments keep their
        // places for the children.
        lua_pushvalue(state, callback);
        scene.callbacks.push_back({luaL_ref(state, LUA_REGISTRYINDEX), CTrackedPointer<CBaseButton>(button)});
    }
    // What hangs in the tree, and what the script's handle names, is the drawn object. Functions
    // such as set_button_enabled accept the handle only if that object is a CBaseButton too.
    return PlaceObject(state, scene, button->GetDrawnObject(), callback + 1);
}

int MakeEmpty(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    // Arguments are read before the object is created, because an error in them would leave it
    // without an owner.
    const CVec2 position = LuaToVec2(state, 1);
    CBasePositionableObject* const object = new CBasePositionableObject;
    object->SetXY(position);
    return PlaceObject(state, scene, object, 2);
}

int MakeSprite(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const CVec2 position = LuaToVec2(state, 1);
    return PlaceObject(state, scene, new CSprite(CheckCell(state, 2), false, position.x, position.y), 4);
}

int MakeCompound(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const CVec2 position = LuaToVec2(state, 1);
    const IBasePointers& services = LuaGetBasePointers(state);
    SCompoundSprite* const definition =
        services.textureManager->LoadCompound(luaL_checkstring(state, 2), luaL_checkstring(state, 3), false);
    return PlaceObject(state, scene, new CCompoundSprite(position, definition, services.eventManager), 4);
}

int MakeText(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const CVec2 position = LuaToVec2(state, 1);
    const std::shared_ptr<CFont> font = LuaGetBasePointers(state).fontManager->GetFont(luaL_checkstring(state, 2));
    return PlaceObject(state, scene, new CTextObject(position, font, luaL_checkstring(state, 3)), 4);
}

int MakeButton(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const char* const name = luaL_checkstring(state, 1);
    const CVec2 position = LuaToVec2(state, 2);
    SSpriteInfo* const cell = CheckCell(state, 3);
    CheckCallback(state, 5);
    CInput* const input = LuaGetBasePointers(state).input;
    // The name is argument 1, the position 2, the cell takes 3 and 4, the function 5; PlaceButton
    // starts the children one after it, at 6.
    return PlaceButton(state, scene, new CSpriteButton(input, name, cell, true, position.x, position.y), 5);
}

int MakeQuadButton(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const char* const name = luaL_checkstring(state, 1);
    const CVec2 position = LuaToVec2(state, 2);
    const CVec2 size = LuaToVec2(state, 3);
    CheckCallback(state, 4);
    CInput* const input = LuaGetBasePointers(state).input;
    return PlaceButton(state, scene, new CColouredButton(input, name, position.x, position.y, size.x, size.y), 4);
}

// Takes the place of a compound sprite that shows what the button is to look like.
int MakeCompoundButton(lua_State* state)
{
    ActiveUiScene& scene = LuaGetScene(state);
    const char* const name = luaL_checkstring(state, 1);
    const CVec2 position = LuaToVec2(state, 2);
    CCompoundSprite& compound = LuaCheckObject<CCompoundSprite>(state, 3, "not a CCompoundSprite");
    // The last check before the sprite is deleted, so a wrong function raises an error while the
    // script still has its sprite.
    CheckCallback(state, 4);
    // Read before the sprite goes. The new button uses the definition afterwards, so the
    // definition must not belong to the sprite.
    SCompoundSprite* const definition = compound.GetDefinition();
    compound.DeleteChildren();
    // From here the script's handle to the sprite is dead, and passing it among the children
    // raises an error.
    delete &compound;
    CInput* const input = LuaGetBasePointers(state).input;
    return PlaceButton(state, scene, new CCompoundSpriteButton(input, name, true, position, definition), 4);
}

int SpriteExists(lua_State* state)
{
    const char* const texture = luaL_checkstring(state, 1);
    lua_pushboolean(state,
                    LuaGetBasePointers(state).textureManager->SpriteInfoExists(texture, luaL_checkstring(state, 2)));
    return 1;
}

// The tree

int AddLuaChild(lua_State* state)
{
    CBasePositionableObject& parent = CheckObject(state, 1);
    parent.AddChild(&CheckObject(state, 2));
    return 0;
}

// Buttons that died leave the scene's lists, and their functions the registry.
void ForgetDeadButtons(lua_State* state)
{
    ActiveUiScene& scene = ScriptingSystem::GetCurrent()->GetActiveScene();
    std::erase_if(scene.inputObjects, [](const auto& button) { return !button; });
    // A released number can be given to another function, so each reference must be released
    // exactly once; erase_if asks once per element and drops the entry that answered true.
    std::erase_if(scene.callbacks,
                  [=](const ActiveUiScene::SCallback& callback)
                  {
                      if (callback.button)
                          return false;
                      luaL_unref(state, LUA_REGISTRYINDEX, callback.reference);
                      return true;
                  });
}

int Destroy(lua_State* state)
{
    CBasePositionableObject& object = CheckObject(state, 1);
    // Children go first, then the object, and the sweep comes last because it finds only buttons
    // that are already dead.
    object.DeleteChildren();
    delete &object;
    ForgetDeadButtons(state);
    return 0;
}

int DestroyChildren(lua_State* state)
{
    // The object itself stays, and so does its handle.
    CheckObject(state, 1).DeleteChildren();
    ForgetDeadButtons(state);
    return 0;
}

// Properties

int GetXY(lua_State* state)
{
    LuaPushVec2(state, CheckObject(state, 1).GetXY());
    return 1;
}

int GetXYConcat(lua_State* state)
{
    LuaPushVec2(state, CheckObject(state, 1).GetAbsolutePosition());
    return 1;
}

int GetWH(lua_State* state)
{
    // With the scale applied, so it need not equal what set_wh was given.
    LuaPushVec2(state, CheckObject(state, 1).GetScaledWH());
    return 1;
}

int SetXY(lua_State* state)
{
    CheckObject(state, 1).SetXY(CheckFloat(state, 2), CheckFloat(state, 3));
    return 0;
}

int SetWH(lua_State* state)
{
    CheckObject(state, 1).SetWH(CheckFloat(state, 2), CheckFloat(state, 3));
    return 0;
}

int SetAngle(lua_State* state)
{
    CheckObject(state, 1).SetAngle(CheckFloat(state, 2));
    return 0;
}

int SetScale(lua_State* state)
{
    CheckObject(state, 1).SetScale(CheckFloat(state, 2), CheckFloat(state, 3));
    return 0;
}

int SetAlignment(lua_State* state)
{
    CBasePositionableObject& object = CheckObject(state, 1);
    // Scripts pass the numbers of SPRITE_ALIGNMENT values, so reordering that enum changes the
    // meaning of existing scripts.
    object.SetAlignment(static_cast<SPRITE_ALIGNMENT>(luaL_checkinteger(state, 2)),
                        static_cast<SPRITE_ALIGNMENT>(luaL_checkinteger(state, 3)));
    return 0;
}

int SetVisible(lua_State* state)
{
    // Only a real boolean is accepted. Lua counts 0 as true, so a lenient test would show an
    // object that a script meant to hide with 0.
    CheckObject(state, 1).SetVisible(LuaCheckBoolean(state, 2));
    return 0;
}

int SetTexture(lua_State* state)
{
    CheckSprite(state).SetSpriteInfo(CheckCell(state, 2));
    return 0;
}

int SetSecondaryColourMultiply(lua_State* state)
{
    CSprite& sprite = CheckSprite(state);
    const auto factors = LuaToVec4(state, 2);
    sprite.SetSecondaryColourMultiplyRecursive({factors[0], factors[1], factors[2], factors[3]});
    return 0;
}

int SetShader(lua_State* state)
{
    auto& object = LuaCheckObject<CRenderableTextureObject>(state, 1, "not a CRenderableTextureObject");
    // The object gets only the hash of the name, so a misspelt name raises no error here.
    object.SetShader(StringHelper::HashFNV1a(luaL_checkstring(state, 2)));
    return 0;
}

// Texts

int SetText(lua_State* state)
{
    CheckText(state).SetText(luaL_checkstring(state, 2));
    return 0;
}

// The colour in a field of the table that is the second argument; false when there is none.
bool GetColourField(lua_State* state, const char* name, CRGBA& colour)
{
    const bool found = lua_getfield(state, 2, name) == LUA_TTABLE;
    if (found)
    {
        const auto channels = LuaToVec4(state, lua_gettop(state));
        // Channels count from 0 to 255. The fraction is cut off and the way through int64_t keeps
        // the low eight bits: 254.9 gives 254, 300 gives 44 and -1 gives 255.
        const auto byte = [&](size_t channel) { return static_cast<uint8_t>(static_cast<int64_t>(channels[channel])); };
        colour = {byte(0), byte(1), byte(2), byte(3)};
    }
    lua_pop(state, 1);
    return found;
}

int SetTextStyle(lua_State* state)
{
    CTextObject& text = CheckText(state);
    luaL_checktype(state, 2, LUA_TTABLE);
    // Starting from the present colours lets a table with second_colour alone make a gradient from
    // the colour the text already has. With colour alone the text gets one plain colour, and with
    // neither it keeps what it has.
    CRGBA colour = text.GetColour1();
    CRGBA secondColour = text.GetColour2();
    const bool hasColour = GetColourField(state, "colour", colour);
    if (GetColourField(state, "second_colour", secondColour))
        text.SetGradientColours(colour, secondColour);
    else if (hasColour)
        text.SetColour(colour);
    CRGBA outline;
    const bool outlined = GetColourField(state, "outline_colour", outline);
    if (outlined)
        text.SetOutlineColour(outline);
    // Unlike the colours, a missing outline_colour is not ignored: it turns the outline off.
    text.SetOutline(outlined);
    return 0;
}

int SetWrap(lua_State* state)
{
    CTextObject& text = CheckText(state);
    // The flag is true if the script leaves it out or passes nil; anything else must be a boolean.
    text.SetWrapWidth(CheckFloat(state, 2), lua_isnoneornil(state, 3) || LuaCheckBoolean(state, 3));
    return 0;
}

int RefreshVertices(lua_State* state)
{
    CheckText(state).RefreshVertices();
    return 0;
}

// Buttons

int SetButtonEnabled(lua_State* state)
{
    // The engine's flag means disabled, so the script's value is negated here and the answer again
    // in GetButtonEnabled.
    CheckButton(state).SetInputDisabled(!LuaCheckBoolean(state, 2));
    return 0;
}

int GetButtonEnabled(lua_State* state)
{
    lua_pushboolean(state, !CheckButton(state).IsInputDisabled());
    return 1;
}

} // namespace

// The header declares this list extern, which gives the const array external linkage so that
// RegisterEngineModules can install it. The empty pair at the end stops luaL_setfuncs, so new
// entries go above it.
const luaL_Reg c_uiModule[] = {{"make_empty", LuaFunction<MakeEmpty>},
                               {"make_sprite", LuaFunction<MakeSprite>},
                               {"make_compound", LuaFunction<MakeCompound>},
                               {"make_text", LuaFunction<MakeText>},
                               {"make_button", LuaFunction<MakeButton>},
                               {"make_quad_button", LuaFunction<MakeQuadButton>},
                               {"make_button_with_compoundsprite", LuaFunction<MakeCompoundButton>},
                               {"sprite_exists", LuaFunction<SpriteExists>},
                               {"add_child", LuaFunction<AddLuaChild>},
                               {"destroy", LuaFunction<Destroy>},
                               {"destroy_children", LuaFunction<DestroyChildren>},
                               {"get_xy", LuaFunction<GetXY>},
                               {"get_xy_concat", LuaFunction<GetXYConcat>},
                               {"get_wh", LuaFunction<GetWH>},
                               {"set_xy", LuaFunction<SetXY>},
                               {"set_wh", LuaFunction<SetWH>},
                               {"set_angle", LuaFunction<SetAngle>},
                               {"set_scale", LuaFunction<SetScale>},
                               {"set_alignment", LuaFunction<SetAlignment>},
                               {"set_visible", LuaFunction<SetVisible>},
                               {"set_texture", LuaFunction<SetTexture>},
                               {"set_secondary_colour_multiply_r", LuaFunction<SetSecondaryColourMultiply>},
                               {"set_shader", LuaFunction<SetShader>},
                               {"set_text", LuaFunction<SetText>},
                               {"set_text_style", LuaFunction<SetTextStyle>},
                               {"set_wrap", LuaFunction<SetWrap>},
                               {"refresh_vertices", LuaFunction<RefreshVertices>},
                               {"set_button_enabled", LuaFunction<SetButtonEnabled>},
                               {"get_button_enabled", LuaFunction<GetButtonEnabled>},
                               {nullptr, nullptr}};
