#pragma once

#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class ScriptedScreen;

struct GameActiveUiScene : public ActiveUiScene
{
    ScriptedScreen* screen = nullptr;
};

struct ScriptedScreenData : public IScreenData
{
    std::string scriptPath; // "Assets/Scripts/collectionEvent_popup.lua"
};

// The track selection, as the collectible event's script knows it.
class ICollectibleEventHost
{
public:
    virtual ~ICollectibleEventHost() = default;
    virtual void ShowCollectibleEventPopup() = 0;
};

// A popup whose content and behaviour come from a script. The script returns a table that may hold on_init, on_update
// (given the frame's seconds), on_back_button and on_cleanup. It runs anew each time the screen opens.
class ScriptedScreen : public CPopupScreenBase
{
public:
    explicit ScriptedScreen(CGameSystemPointers* systems);
    ~ScriptedScreen() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void BackButtonPressed() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    // Scripts of other screens may have run since: whoever calls makes its own scene the active one.
    ScriptingSystem::eCallResult Call(int reference, std::initializer_list<double> arguments = {});

    ScriptRefs m_scriptRefs;
    GameActiveUiScene m_scene;
};
