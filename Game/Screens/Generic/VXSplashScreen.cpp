#include "Game/Screens/Generic/VXSplashScreen.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/BaseApplication/GameTime.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/AnimationSystem.h"
#include "Framework/Graphics/Objects/BaseButton.h"
#include "Framework/Graphics/Objects/BuildingName.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/CompoundSprite.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Generic/TransitionScreen.h"
#include "Game/Screens/Screens.h"

#include <utility>

namespace
{

constexpr float c_lineAfter = 0.9f; // seconds, when the logo has come to rest
constexpr float c_menuAfter = 3.0f;
constexpr CRGBA c_skyTop = {61, 143, 224, 255};
constexpr CRGBA c_skyBottom = {202, 236, 255, 255};

} // namespace

CVXSplashScreen::CVXSplashScreen(CGameSystemPointers* systems) : CPlimbsBaseScreen("VXSplashScreen", systems) {}

CVXSplashScreen::~CVXSplashScreen() = default;

void CVXSplashScreen::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "title");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
}

CCompoundSprite* CVXSplashScreen::AddCompound(const std::string& file)
{
    SCompoundSprite* const definition = textureManager->LoadCompound("Assets/JSON/UILayout/", file, false);
    CCompoundSprite* const compound = new CCompoundSprite({0.0f, -30.0f}, definition, eventManager);
    m_root->AddChild(compound);
    return compound;
}

void CVXSplashScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    m_root = std::make_unique<CBasePositionableObject>();
    m_root->SetXY(static_cast<float>(screen.width) * 0.5f, static_cast<float>(screen.height) * 0.5f);
    m_sky = new CColouredQuad(0.0f, 0.0f, 0.0f, 0.0f);
    for (int corner = 0; corner < CColouredQuad::c_allCorners; ++corner)
        m_sky->SetColour(corner < 2 ? c_skyTop : c_skyBottom, corner);
    m_root->AddChild(m_sky);
    PlaceSky();
    m_plimbs = AddCompound("splash_plimbs.json");
    m_logo = AddCompound("splash_logo.json");
    m_line = new CBuildingName(transitions, m_mainFont, 0.05f);
    m_line->SetName(loc->GetText("LOC_SPLASH_LINE"));
    m_line->ResetLetters();
    m_line->SetXY(0.0f, 110.0f);
    m_root->AddChild(m_line);
}

void CVXSplashScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    C_GameMusicManager::GetInstance().Init(m_gameSystems);
    C_GameMusicManager::GetInstance().PlayTrack("main.mp3");
    C_GameSFXManager::GetInstance().Init(m_gameSystems);
    if (CAnimationSystem* const animation = m_plimbs->GetAnimation())
        animation->PlayLooping(false);
    if (CAnimationSystem* const animation = m_logo->GetAnimation())
        animation->PlayOnce(false);
}

void CVXSplashScreen::Uninit()
{
    if (m_root)
        m_root->DeleteChildren();
    m_root.reset();
    CPlimbsBaseScreen::Uninit();
}

void CVXSplashScreen::Process(const SGameTime& time)
{
    m_time += time.frameTime;
    if (m_time >= c_lineAfter && !std::exchange(m_lineStarted, true))
        m_line->StartLetterTransitions();
    if (m_time >= c_menuAfter && !std::exchange(m_menuAsked, true))
        OpenMainMenu();
    m_root->ProcessTree(time);
}

void CVXSplashScreen::OpenMainMenu()
{
    STransitionScreenData transition;
    transition.nextScreen =
        GetScreenForParadigm("MainMenuScreen", CScreenSettings::GetInstance().desktopLayout, m_gameSystems);
    if (transition.nextScreen)
        screenManager->AddChild(std::make_unique<CTransitionScreen>(m_gameSystems), &transition, 0, -5.0f);
}

void CVXSplashScreen::Draw()
{
    m_root->Draw(true);
}

void CVXSplashScreen::ScreenSizeChanged()
{
    CPlimbsBaseScreen::ScreenSizeChanged();
    PlaceSky();
}

void CVXSplashScreen::PlaceSky()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    m_sky->SetWH(screen.GetViewWidth(), static_cast<float>(screen.height));
}

void CVXSplashScreen::BackButtonPressed()
{
    if (!m_children.empty())
    {
        DeliverBackPress();
        return;
    }
    SConfirmationScreenData question;
    question.listener = this;
    question.titleText = loc->GetText("LOC_LEAVE_TITLE");
    question.bodyText = loc->GetText("LOC_LEAVE_BODY");
    AddChild(GetScreenForParadigm("ConfirmationScreen", CScreenSettings::GetInstance().desktopLayout, m_gameSystems),
             &question, 0, -1.0f);
}

void CVXSplashScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button->GetName() == "ConfirmYes")
        app->RequestQuit();
}
