/*
 * Shows the title picture for a few seconds and then hands over to the main menu. Init builds the
 * picture as a tree under m_root, which sits in the middle of the screen, so positions are offsets
 * from there. Process advances a single clock, m_time, which places the moving scenery, starts the
 * line of text and triggers the handover. A back press opens a question in front, whose answer
 * comes back to ButtonPressed; the handover waits while it is open.
 */
#include "Game/Screens/Generic/VXSplashScreen.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <cmath>
#include <iterator>
#include <utility>

namespace
{

constexpr float c_lineAfter = 0.9f; // seconds, when the logo has come to rest
constexpr float c_townAfter = 3.0f;
constexpr CRGBA c_skyTop = {61, 143, 224, 255};
constexpr CRGBA c_skyBottom = {202, 236, 255, 255};

// What stands in the meadow, from the back to the front: the middle of its lower edge, from the middle of the screen.
constexpr struct
{
    const char* cell;
    float x;
    float y;
    // -1 mirrors the picture, so that one ground cell serves both halves.
    float scaleX;
} c_meadow[] = {{"title_ground", -172.0f, 193.0f, 1.0f},
                {"title_ground", 171.5f, 193.0f, -1.0f},
                {"title_tree", -292.0f, 112.0f, 1.0f},
                {"title_tree", 298.0f, 106.0f, 1.0f}};

constexpr struct
{
    const char* cell;
    float x;
} c_monkeys[] = {{"title_thrower", -192.0f}, {"title_marksman", 192.0f}};

// The number of names also sets the length of the lap in WrapAround, which the clouds share.
constexpr const char* c_parade[] = {"plimb_red", "plimb_blue", "plimb_green", "plimb_yellow", "plimb_pink"};
constexpr float c_paradeStep = 150.0f; // units from one to the next

// Who leaves on the right comes in again from the left.
float WrapAround(float x)
{
    // Five names at 150 units make a lap of 750, so results run from -375 up to 375: 700 gives
    // 325, and 760 gives 10 - 375 = -365. fmod keeps the sign of its argument, so x must not be
    // negative or the result falls below -375.
    constexpr float c_length = std::size(c_parade) * c_paradeStep;
    return std::fmod(x, c_length) - c_length * 0.5f;
}

// Once a run, before the first picture. The weapons follow while the screen shows.
void PreloadDefinitions(CGameSystemPointers& systems)
{
    // Without a tower factory nothing is preloaded, the specialties and plimbs included.
    if (!systems.towerFactory || systems.towerFactory->IsPreloaded())
        return;
    systems.specialtyFactory->PreloadCacheList();
    systems.towerFactory->PreloadCacheList();
    systems.plimbFactory->PreloadCacheList();
    systems.towerFactory->StartWeaponCaching();
}

} // namespace

CVXSplashScreen::CVXSplashScreen(CGameSystemPointers* systems) : CPlimbsBaseScreen("VXSplashScreen", systems) {}

CVXSplashScreen::~CVXSplashScreen() = default;

void CVXSplashScreen::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "title"); // all that the first picture needs
}

// m_root holds the sprite, and the returned pointer is only borrowed until Uninit. Sprites added
// later stand in front of earlier ones, so the order of calls in Init matters.
CSprite* CVXSplashScreen::AddSprite(const char* cell, float x, float y)
{
    CSprite* const sprite = new CSprite(textureManager->GetSpriteInfoPtr("title", cell), false, x, y);
    sprite->SetVerticalAlignment(SA_BOTTOM);
    m_root->AddChild(sprite);
    return sprite;
}

void CVXSplashScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    m_root = std::make_unique<CBasePositionableObject>();
    m_root->SetXY(static_cast<float>(screen.width) * 0.5f, static_cast<float>(screen.height) * 0.5f);
    // Created without a size; PlaceSky sets it below and again whenever the screen size changes.
    m_sky = new CColouredQuad(0.0f, 0.0f, 0.0f, 0.0f);
    for (int corner = 0; corner < CColouredQuad::c_allCorners; ++corner)
        m_sky->SetColour(corner < 2 ? c_skyTop : c_skyBottom, corner);
    m_root->AddChild(m_sky);
    PlaceSky();

    // The x of 0 is provisional for clouds and parade alike: MoveScenery, near the end of Init,
    // places them before the first picture.
    for (float y : {-92.0f, -128.0f, -60.0f})
        m_clouds.push_back(AddSprite("title_cloud", 0.0f, y));
    for (const auto& [cell, x, y, scaleX] : c_meadow)
        AddSprite(cell, x, y)->SetScaleX(scaleX);
    for (const auto& [cell, x] : c_monkeys)
        m_monkeys.push_back(AddSprite(cell, x, 128.0f));
    for (const char* const cell : c_parade)
    {
        m_parade.push_back(AddSprite(cell, 0.0f, 0.0f));
        m_parade.back()->SetScale(1.4f, 1.4f);
    }
    // Added after the parade, so that the plimbs pass behind the bushes.
    AddSprite("title_bush", -236.0f, 200.0f);
    AddSprite("title_bush", 150.0f, 204.0f);

    SCompoundSprite* const logo = textureManager->LoadCompound("Assets/JSON/UILayout/", "splash_logo.json", false);
    m_logo = new CCompoundSprite({0.0f, -74.0f}, logo, eventManager);
    m_logo->SetScale(1.35f, 1.35f);
    m_root->AddChild(m_logo);
    m_line = new CBuildingName(transitions, m_mainFont, 0.05f);
    m_line->SetName(loc->GetText("LOC_SPLASH_LINE"));
    m_line->ResetLetters();
    m_line->SetXY(0.0f, 44.0f);
    m_root->AddChild(m_line);
    MoveScenery();
    PreloadDefinitions(*m_gameSystems);
    CHintsManager::GetInstance().Load(*m_gameSystems);
}

void CVXSplashScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "newshared"); // the sheets of popups, which then open at once
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet");
    C_GameMusicManager::GetInstance().Init(m_gameSystems);
    C_GameMusicManager::GetInstance().PlayTrack("main.mp3");
    C_GameSFXManager::GetInstance().Init(m_gameSystems);
    // A logo without an animation simply stays still.
    if (CAnimationSystem* const animation = m_logo->GetAnimation())
        animation->PlayOnce(false);
}

void CVXSplashScreen::Uninit()
{
    // The sky, the logo, the line and the sprite lists all point into this tree, so they must not
    // be used once its children are deleted.
    if (m_root)
        m_root->DeleteChildren();
    m_root.reset();
    CPlimbsBaseScreen::Uninit();
}

void CVXSplashScreen::Process(const SGameTime& time)
{
    m_time += time.frameTime;
    // exchange sets the flag and returns its old value, so the line starts once; before 0.9 s the
    // flag is not touched at all.
    if (m_time >= c_lineAfter && !std::exchange(m_lineStarted, true))
        m_line->StartLetterTransitions();
    // The flag must be tested last. Tested before m_children, it would be set while a question is
    // open and the handover would never come; as it stands, a question open from 2 s to 5 s merely
    // delays it to the first frame after.
    if (m_time >= c_townAfter && m_children.empty() && !std::exchange(m_townAsked, true)) // not under a question
        AskForTown();
    MoveScenery();
    m_root->ProcessTree(time);
}

// Each position is worked out from m_time alone and not added up frame by frame, so uneven frames
// cause no drift and Init can call this as well.
void CVXSplashScreen::MoveScenery()
{
    // The first cloud starts at 120 - 375 = -255 and, at 6 units a second, needs 125 s for a lap.
    for (size_t i = 0; i < m_clouds.size(); ++i)
        m_clouds[i]->SetX(WrapAround(120.0f + 270.0f * static_cast<float>(i) + m_time * 6.0f));
    // The height swings between 0.98 and 1.02 from the lower edge, so the feet stay put; the index
    // shifts the phase to keep the two out of step.
    for (size_t i = 0; i < m_monkeys.size(); ++i) // they breathe
        m_monkeys[i]->SetScaleY(1.0f + 0.02f * std::sin(m_time * 4.0f + static_cast<float>(i)));
    for (size_t i = 0; i < m_parade.size(); ++i)
    {
        const float place = static_cast<float>(i);
        // At first the last plimb stands at 600 - 375 = 225. After 10 s it has gone 260 units
        // further, past the right end, and is back at 860 - 750 - 375 = -265.
        m_parade[i]->SetXY(WrapAround(place * c_paradeStep + m_time * 26.0f),
                           172.0f + 3.0f * std::sin(m_time * 2.5f + place * 1.3f));
    }
}

void CVXSplashScreen::AskForTown()
{
    const auto town = std::make_shared<SMainMenuScreenData>();
    town->intro = true;
    HandOver(m_gameSystems, "MainMenuScreen", town, -5.0f);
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
    m_sky->SetWH(GetSeenSize().x, GetSeenSize().y);
}

void CVXSplashScreen::BackButtonPressed()
{
    // An open question takes the back press itself, so a second one is not stacked on it.
    if (!m_children.empty())
    {
        DeliverBackPress();
        return;
    }
    // buttonSet keeps its default of No and Yes, which is where the button name tested in
    // ButtonPressed comes from.
    SConfirmationScreenData question;
    question.listener = this;
    question.titleText = loc->GetText("LOC_LEAVE_TITLE");
    question.bodyText = loc->GetText("LOC_LEAVE_BODY");
    OpenInFront(*this, m_gameSystems, "ConfirmationScreen", &question);
}

void CVXSplashScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // Any other answer changes nothing here: the title goes on, and a handover held back by the
    // question follows from Process.
    if (button->GetName() == "ConfirmYes")
        app->RequestQuit();
}
