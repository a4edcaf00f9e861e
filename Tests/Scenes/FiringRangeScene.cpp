/*
 * Runs a small game without its usual screen and draws it, so that ranges, ghosts, weapons and
 * aircraft can be seen at work. Activate builds the game and places the towers, the heaps and the
 * Plimbs; Process then takes one step at a time and records the plane's first lap; Draw paints the
 * ground, the lap and the game on top. Towers that the scene changes are defined here as JSON
 * under their usual names, before they are placed.
 */
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

// From the left: a selected tower, one that is still being built, a ghost that may not stand there, a harpooner with a
// weapon that aims by itself, and an airfield whose plane plots its course. On the road lie heaps of three sizes.
class CFiringRangeScene : public CBaseScreen
{
public:
    CFiringRangeScene() : CBaseScreen("FiringRange") {}

    void PreloadAssets() override
    {
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "in_game_hud");
    }

    void Activate() override
    {
        CBaseScreen::Activate();
        SHeadlessOptions options;
        // The game draws with the textures that this screen loaded.
        options.textures = textureManager;
        m_game = std::make_unique<CHeadlessGame>(options);
        PlaceTowers();
        PlaceHarpooner();
        PlaceAirfield();
        PlaceHeaps();
        // Eight Plimbs from 0 to 210 along the road. They come after the heaps, whose placing
        // takes steps of the game that would already have moved them.
        for (float x = 0.0f; x < 240.0f; x += 30.0f)
            m_game->Spawn("Ceramic", x);
    }

    void Process(const SGameTime&) override
    {
        // Without a game, before Activate, there is nothing to step or to record.
        if (!m_game)
            return;
        m_game->Step();
        // Stops after one lap, so the list doesn't grow for ever. front() needs at least one
        // aircraft, which the airfield provides.
        if (m_course.size() < c_stepsALap)
            m_course.push_back(m_game->systems.aircraftManager->GetObjects().front()->GetXY());
    }

    void Draw() override
    {
        Fill({256.0f, 192.0f}, {700.0f, 384.0f}, {126, 200, 80, 255});
        Fill({240.0f, 160.0f}, {480.0f, 20.0f}, {220, 190, 130, 255});
        for (const CVec2 point : m_course)
            Fill(point, {1.0f, 1.0f}, c_White);
        if (m_game)
            m_game->Draw();
    }

private:
    // A circle of radius 100 at speed 100 takes 2 * pi = 6.28 seconds, which is 377 steps at sixty
    // a second. Whoever changes the plane's speed or radius below has to change this too.
    static constexpr size_t c_stepsALap = 377;

    static void Fill(CVec2 centre, CVec2 size, CRGBA colour)
    {
        // Drawn at once and gone at the end of the call, so the ground needs no objects that are
        // kept.
        CColouredQuad quad(centre.x, centre.y, size.x, size.y);
        quad.SetColour(colour);
        quad.Draw(false);
    }

    void PlaceTowers()
    {
        CTowerManager& towers = *m_game->systems.towerManager;
        m_game->Place("DiruRidaze", {80.0f, 110.0f}).IsSelected = true;
        towers.AddPendingTower(-1.0f, m_game->Build("BombTower", {80.0f, 260.0f}));

        // The manager just gets the bare pointer as a preview, and the ghost stays the property of
        // this scene. The red range and tint are set by hand to look like a forbidden place.
        m_ghost.reset(m_game->Build("TackTower", {170.0f, 280.0f}));
        m_ghost->IsSelected = true;
        m_ghost->RangeCircleColour = {255, 0, 0, 64};
        m_ghost->TowerColour = {255, 128, 128, 255};
        towers.AddPreviewTower(m_ghost.get());
    }

    void PlaceHarpooner()
    {
        m_game->DefineTower("MonkeyBuccaneer", R"({"DefaultSprite": "thorn_barrel_plain.json", "DrawWeaponsOnTop": true,
                                                   "RotatesToTarget": false})");
        // The burr flies 160 units at speed 120, about 1.33 seconds, so it reaches its end before
        // the 1.5 seconds of cooldown are over.
        m_game->DefineWeapon("MonkeyBuccaneer", "MonkeyBuccaneer", R"({
            "TargetRange": 400, "TargetsIndependently": true, "DefaultSprite": "long_pipe_plain.json", "CooldownTime": 1.5,
            "Tasks": [{"Type": "Harpoon", "GraphicName": "burr", "NumPersists": -1, "TerminateOnZeroPersists": false,
                       "CollisionType": "None", "Movement": {"Type": "Forward", "Speed": 120, "CutOffDistance": 160}}]})");
        m_game->Place("MonkeyBuccaneer", {280.0f, 280.0f});
    }

    void PlaceAirfield()
    {
        // Names the plane that is defined next, so both definitions have to be there before the
        // airfield is placed.
        m_game->DefineTower("ZevivuZev", R"({"DefaultSprite": "thorn_barrel_plain.json", "DefaultWeapons": [],
                                             "AircraftList": ["AcePlane.tower"]})");
        m_game->DefineTower("AcePlane", R"({"IsAircraft": true, "DefaultSprite": "long_pipe_plain.json",
                                            "DefaultWeapons": [], "AircraftSpeed": 100, "AircraftRadius": 100})");
        m_game->Place("ZevivuZev", {420.0f, 220.0f});
    }

    void PlaceHeaps()
    {
        float x = 400.0f;
        // The heaps come to x 425, 450 and 475, from the largest to the smallest.
        for (const int32_t pierce : {10, 5, 1})
        {
            m_game->Place("RoadSpikes", {x += 25.0f, 160.0f});
            // The projectile that lies on the road appears when the game takes a step, so it can't
            // be found before.
            m_game->Step();
            // Earlier heaps are in the list as well, and x tells the new one apart. The exact
            // comparison works because steps of 25 have no rounding error in a float. The cast
            // relies on GetTasks being asked for projectiles.
            for (CWeaponTask* task : m_game->GetTasks(TASK_PROJECTILE))
                if (task->GetX() == x)
                    static_cast<CProjectile*>(task)->NumPersists = pierce;
        }
    }

    std::unique_ptr<CHeadlessGame> m_game;
    // Declared after m_game and so destroyed before it, while the systems that the tower was built
    // with still exist.
    std::unique_ptr<CBaseTower> m_ghost;
    std::vector<CVec2> m_course;
};

const CSceneEntry s_firingRange("FiringRange", "Towers at work: ranges, a ghost, a building site, a harpoon, a plane",
                                [] { return std::make_unique<CFiringRangeScene>(); });

} // namespace
