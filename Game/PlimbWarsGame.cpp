#include "Game/PlimbWarsGame.h"

#include "Framework/BaseApplication/AssetBag.h"
#include "Framework/BaseApplication/LegacyFeatures.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/Input.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Screens/Generic/FieldScreen.h"

CPlimbWarsGame::CPlimbWarsGame()
{
    LegacyFeatures::Set(LegacyFeatures::LegacyNetworking, true);
    LegacyFeatures::Set(LegacyFeatures::MatchmakingMode, 1);
    LegacyFeatures::Set(LegacyFeatures::AnimationTimelineCheck, false);
    LegacyFeatures::Set(LegacyFeatures::RecursiveScreenFlags, false);
    LegacyFeatures::Set(LegacyFeatures::LegacySpriteProcessing, true);
    LegacyFeatures::Set(LegacyFeatures::LegacyTextLayout, true);
    LegacyFeatures::Set(LegacyFeatures::LegacyAnalytics, true);
}

CPlimbWarsGame::~CPlimbWarsGame()
{
    DeleteScreens();
}

bool CPlimbWarsGame::Start()
{
    if (!MountAssets())
        return false;
    Init(true);
    SetupSprites();
    m_appAssetBag = std::make_shared<CAssetBag>(*this, "PlimbWars");
    m_appAssetBag->StartUsing(CAssetBag::ASSET_TEXTURE, "error"); // its cells stand in for missing ones
    ApplyLanguageFonts();
    OpenFirstScreen();
    RenderSystem::SetSwapInterval(1);
    m_initialised = true;
    return true;
}

bool CPlimbWarsGame::MountAssets()
{
    const std::string path = fileIO->GetFullPath(FolderAssets, "Assets/PWAR.jet");
    const C_ZipArchive* const archive = OpenArchive(path);
    if (!archive)
    {
        m_startError = "The game's data is missing or damaged: " + path;
        return false;
    }
    fileIO->m_asset.AddArchiveLocation(archive->GetName());
    return true;
}

void CPlimbWarsGame::OpenFirstScreen()
{
    screenManager->AddChild(std::make_unique<CFieldScreen>(), nullptr, 0, -1.0f);
}

void CPlimbWarsGame::Update()
{
    if (!m_initialised)
        return;
    if (input->IsKeyState(KEY_ESCAPE, CInput::KEY_WENT_DOWN))
        BackButtonPressed();
    CApp::Update();
    eventManager->ProcessQueue();
}

void CPlimbWarsGame::DidReceiveMemoryWarning()
{
    QZLog("Memory Warning!");
}
