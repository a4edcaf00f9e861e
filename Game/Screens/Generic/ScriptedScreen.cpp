/*
 * Runs a popup from a Lua script: opening it executes the script and keeps references to its
 * handlers, and later frames, back presses, button presses and the closing are passed on to them.
 * Every handler goes through Call, which first makes this popup's scene the active one. The scene
 * also holds the buttons and their callback references, which input and presses read and Uninit
 * releases.
 */
#include "Game/Screens/Generic/ScriptedScreen.h"

#include "Framework/IO/Input.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

#include <lua.hpp>

ScriptedScreen::ScriptedScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "ScriptedScreen")
{
    m_processLayers = true;
}

ScriptedScreen::~ScriptedScreen() = default;

ScriptingSystem::eCallResult ScriptedScreen::Call(int reference, std::initializer_list<double> arguments)
{
    // An absent handler counts as skipped, not failed, so nothing is logged for it.
    if (reference == ScriptRefs::c_none)
        return ScriptingSystem::CALL_SKIPPED;
    scriptingSystem->SetActiveScene(&m_scene);
    const ScriptingSystem::eCallResult result = scriptingSystem->CallReference(reference, arguments);
    if (result == ScriptingSystem::CALL_FAILED)
        QZLog("failed to execute script");
    return result;
}

void ScriptedScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    CBasePositionableObject* const root = new CBasePositionableObject;
    AddPopupObject(root, m_main.get(), 1);
    // The scene is filled before RunScript, because the script's top-level code already runs
    // against it.
    m_scene.buttonDelegate = this;
    m_scene.assetBag = m_assetBag.get();
    m_scene.root = root;
    m_scene.screen = this;

    const auto* const script = dynamic_cast<const ScriptedScreenData*>(data);
    // Null data or a record of another type gives null here, and the popup opens without running a
    // script.
    if (!script)
        return;
    scriptingSystem->SetActiveScene(&m_scene);
    m_scriptRefs = scriptingSystem->RunScript(script->scriptPath);
    Call(m_scriptRefs.on_init);
}

void ScriptedScreen::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    Call(m_scriptRefs.on_update, {time.frameTime});
}

void ScriptedScreen::ProcessInput(const SGameTime& time)
{
    CPopupScreenBase::ProcessInput(time);
    // A script may make and destroy buttons while it answers one.
    for (size_t index = 0; GetPopupState() == POPUP_OPEN && index < m_scene.inputObjects.size(); ++index)
    {
        // An index and a size read anew on each pass survive a list that changes under the loop,
        // where iterators could not. The state is read again too, so a press that closes the popup
        // ends the round.
        if (CBaseButton* const button = m_scene.inputObjects[index].Get())
            button->ProcessInput(time);
    }
}

void ScriptedScreen::BackButtonPressed()
{
    // A screen opened on top takes the back press first; the script hears of it only while the
    // popup is fully open.
    if (!m_children.empty())
        DeliverBackPress();
    else if (GetPopupState() == POPUP_OPEN)
        Call(m_scriptRefs.on_back_button);
}

void ScriptedScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const auto callback = std::find_if(m_scene.callbacks.begin(), m_scene.callbacks.end(),
                                       [=](const auto& entry) { return entry.button.Get() == button; });
    if (callback == m_scene.callbacks.end())
        return;
    // The reference goes by value and the iterator is not used afterwards, so the handler may
    // change the callback list.
    if (Call(callback->reference) == ScriptingSystem::CALL_SKIPPED)
        QZLog("callback reference is not a function");
    input->Reset(); // other screens don't see this press
}

void ScriptedScreen::Uninit()
{
    CPopupScreenBase::Uninit();
    m_scene.root = nullptr;
    // on_cleanup runs after the base's Uninit, with no root in the scene but with the delegate and
    // the asset bag still set.
    Call(m_scriptRefs.on_cleanup);
    m_scene.inputObjects.clear();
    m_scene.buttonDelegate = nullptr;
    m_scene.assetBag = nullptr;
    lua_State* const state = scriptingSystem->GetState();
    if (!state)
        return;
    // The exchange empties the scene's list first, so no reference can be released twice.
    for (const auto& callback : std::exchange(m_scene.callbacks, {}))
        luaL_unref(state, LUA_REGISTRYINDEX, callback.reference);
    m_scriptRefs.Release(state);
    // Comes last, since functions can be collected only once the registry no longer refers to
    // them.
    lua_gc(state, LUA_GCCOLLECT, 0);
}
