/*
 * Runs a headless game on a chosen track and draws it layer by layer. Init builds the game with
 * the scene's textures and, if asked, tests a grid of points for where a tower may stand. Process
 * then spawns Plimbs at intervals and moves the game one step per call, whatever the frame's
 * length. Stepping, drawing and GetGame need the game, which exists only between Init and Uninit.
 */
#include "Tests/Scenes/TrackScene.h"

#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

constexpr int c_stepsBetweenPlimbs = 40;
constexpr float c_dotSpacing = 4.0f;

const CSceneEntry s_bridge("TrackBridge", "Plimbs on a bridge and under it",
                           [] { return std::make_unique<CTrackScene>("dock_side"); });
const CSceneEntry s_tunnel("TrackTunnel", "Plimbs from two starts, through a tunnel",
                           [] { return std::make_unique<CTrackScene>("igloos"); });
const CSceneEntry s_placement("TrackPlacement", "Where land, water and path towers may stand",
                              [] { return std::make_unique<CTrackScene>("monkey_lane", true); });

} // namespace

CTrackScene::CTrackScene(std::string track, bool showsPlacement)
    : CBaseScreen("Track"), m_track(std::move(track)), m_showsPlacement(showsPlacement)
{
}

// Defined here because unique_ptr needs the complete CHeadlessGame to delete it, and the header
// only declares that class.
CTrackScene::~CTrackScene() = default;

void CTrackScene::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, m_track);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
}

void CTrackScene::Init(const IScreenData* data)
{
    CBaseScreen::Init(data);
    SHeadlessOptions options;
    options.track = m_track;
    options.textures = textureManager;
    m_game = std::make_unique<CHeadlessGame>(options);
    if (m_showsPlacement)
        MarkPlaces();
}

void CTrackScene::Uninit()
{
    // The game uses the scene's texture manager, so it goes before the base is taken down.
    m_game.reset();
    CBaseScreen::Uninit();
}

void CTrackScene::MarkPlaces()
{
    // Pointers to members let one loop switch each ground on in turn and off again. A point
    // accepted for two grounds gets two dots, and the later colour covers the earlier.
    constexpr std::pair<bool STowerSettings::*, CRGBA> grounds[] = {
        {&STowerSettings::CanBePlacedOnLand, {255, 255, 255, 255}},
        {&STowerSettings::CanBePlacedInWater, {0, 0, 255, 255}},
        {&STowerSettings::CanBePlacedOnPath, {255, 0, 0, 255}}};
    CBaseTower* ghost = m_game->Build("DiruRidaze", {});
    ghost->PlacementRadius = 10.0f;
    ghost->CanBePlacedOnLand = false;
    for (const auto& [ground, colour] : grounds)
    {
        ghost->*ground = true;
        for (float y = 0.0f; y < CMap::c_size.y; y += c_dotSpacing)
            for (float x = 0.0f; x < CMap::c_size.x; x += c_dotSpacing)
            {
                ghost->SetXY(x, y);
                if (m_game->systems.currentMap->CanPlaceTower(ghost))
                    m_dots.emplace_back(std::make_unique<CColouredQuad>(x, y, 1.0f, 1.0f))->SetColour(colour);
            }
        ghost->*ground = false;
    }
    m_game->systems.towerManager->DiscardTower(ghost);
}

void CTrackScene::Process(const SGameTime& time)
{
    // The count runs only while spawning is on, so switching it off pauses it. Plimbs come at
    // counts 0, 40, 80 and so on.
    if (spawnsPlimbs && m_steps++ % c_stepsBetweenPlimbs == 0)
        m_game->Spawn("Green");
    m_game->Step();
    m_game->systems.currentMap->GetProps()->Process(time);
}

void CTrackScene::Draw()
{
    CPropManager& props = *m_game->systems.currentMap->GetProps();
    CPlimbManager& plimbs = *m_game->systems.plimbManager;
    props.DrawLayers(PROP_LAYER_GROUND);
    props.DrawLayers(PROP_LAYER_SCISSORED);
    // Plimbs under cover are drawn before the props that hide them. The order of these calls alone
    // decides what covers what.
    plimbs.DrawLayer(PLIMB_LAYER_UNDER_COVER);
    props.DrawLayers(PROP_LAYER_UNDERLAY);
    plimbs.DrawLayer(PLIMB_LAYER_GROUND);
    props.DrawLayers(PROP_LAYER_MIDLAY);
    plimbs.DrawLayer(PLIMB_LAYER_OVER_MIDLAY);
    m_game->systems.towerManager->Draw();
    props.DrawLayers(PROP_LAYER_OVERLAY);
    plimbs.DrawLayer(PLIMB_LAYER_AIR);
    for (const auto& dot : m_dots)
        dot->Draw(true);
}
