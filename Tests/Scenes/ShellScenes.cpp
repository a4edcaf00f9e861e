#include "Game/Managers/GameSystemPointers.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Generic/ScriptedScreen.h"
#include "Game/Screens/Generic/VXSplashScreen.h"
#include "Tests/Scenes/Scene.h"

#include <memory>

namespace
{

CGameSystemPointers* GetSceneSystems()
{
    return static_cast<CPlimbWarsGame*>(CApp::sm_pApp)->GetGameSystems();
}

const CSceneEntry s_splash("Splash", "The first screen; Escape asks whether to leave",
                           [] { return std::make_unique<CVXSplashScreen>(GetSceneSystems()); });

// Opens a popup over the splash.
class CScriptedPopupScene : public CVXSplashScreen
{
public:
    using CVXSplashScreen::CVXSplashScreen;
    void Activate() override
    {
        CVXSplashScreen::Activate();
        ScriptedScreenData data;
        data.scriptPath = "Assets/Scripts/demo_popup.lua";
        AddChild(std::make_unique<ScriptedScreen>(m_gameSystems), &data, 0, -1.0f);
    }
};

const CSceneEntry s_scriptedPopup("ScriptedPopup", "A popup built by a script, over the splash",
                                  [] { return std::make_unique<CScriptedPopupScene>(GetSceneSystems()); });

} // namespace
