/*
 * Shows the first screen on its own and with different popups over it. Each static entry pairs a
 * scene's name and description with a factory, so a screen is built only when its factory is
 * called. A popup scene is the splash screen plus an opener function: once the splash is active,
 * the opener fills in the popup's data and hands it back to the scene, which adds the popup as its
 * child.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Generic/Menu/Coop/CoopJoinData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Generic/VXSplashScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"

#include <memory>

namespace
{

const CSceneEntry s_splash("Splash", "The first screen; Escape asks whether to leave",
                           [] { return std::make_unique<CVXSplashScreen>(GetSceneSystems()); });

// The first screen with a popup over it.
class CPopupScene : public CVXSplashScreen
{
public:
    using Open = void (*)(CPopupScene&);

    explicit CPopupScene(Open open) : CVXSplashScreen(GetSceneSystems()), m_open(open) {}
    void Activate() override
    {
        // The splash screen has to be active before the opener adds a child to it.
        CVXSplashScreen::Activate();
        m_open(*this);
    }
    void OpenPopup(const char* name, const IScreenData& data)
    {
        // The data is a local of the opener, so this pointer is good only until the opener
        // returns.
        AddChild(GetScreenForParadigm(name, PARADIGM_TABLET, m_gameSystems), &data, 0, -1.0f);
    }

private:
    Open m_open;
};

void OpenQuestion(CPopupScene& scene)
{
    SGenericConfirmationScreenData data;
    data.titleText = "Partner gone";
    data.bodyText = "Your partner has lost the connection. Do you want to play on alone, with the towers of both?";
    data.extraLine = "Wave 25";
    data.noLabel = "Leave";
    data.yesLabel = "Play on";
    scene.OpenPopup("GenericConfirmationScreen", data);
}

void OpenInfoBox(CPopupScene& scene)
{
    SInfoBoxPopUpData data;
    data.titleText = "New monkey";
    data.bodyText = "The marksman sees the whole track and never misses, but takes his time.";
    data.ExtraIcon = new CSprite(scene.textureManager->GetSpriteInfoPtr("title", "title_marksman"), false, 0, 130);
    data.showExtraButton = true;
    data.extraButtonText = "Hire";
    scene.OpenPopup("InfoBoxPopUp", data);
}

void OpenInvitations(CPopupScene& scene)
{
    SCoopAvailableGameScreenData data;
    data.games = {{"steam_2", "Auntie Fig"}, {"steam_3", "Plum of the Upper Orchard"}};
    scene.OpenPopup("CoopAvailableGameScreen", data);
}

// The opener is a template argument, so each instance is a plain function without parameters and
// fits an entry as its factory.
template <CPopupScene::Open open> std::unique_ptr<CBaseScreen> MakePopupScene()
{
    return std::make_unique<CPopupScene>(open);
}

const CSceneEntry s_question("Question", "A question with its answers", MakePopupScene<OpenQuestion>);
const CSceneEntry s_invitations("Invitations", "Two friends wait for a partner", MakePopupScene<OpenInvitations>);
const CSceneEntry s_infoBox("InfoBox", "A text with a picture and a button", MakePopupScene<OpenInfoBox>);

} // namespace
