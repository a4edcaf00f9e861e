/*
 * Fires weapon tasks in headless games and draws what comes of them as two test scenes. Both
 * scenes share a base that preloads textures and a font and lends the scene's managers to the
 * games it makes, so the assets must be loaded before a game draws. PlaceAndFire turns a piece of
 * task JSON into a tower with one weapon and lets it off. The movement scene runs its games to
 * their end while it is activated and later draws the recorded points, whereas the picture scene
 * keeps one game that it steps and draws frame by frame.
 */
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

constexpr const char* c_rangeFont = "oetztype_20_black_stroke";
constexpr CRGBA c_rangeGrass{126, 200, 80, 255};

// The task text lands between the brackets of the "Tasks" array, so it may hold several objects
// with commas between them. The type names both the tower and its weapon definition, and the
// target may be null for tasks that need none.
CBaseTower& PlaceAndFire(CHeadlessGame& game, const std::string& type, CVec2 position, const std::string& task,
                         CPlimb* target)
{
    game.DefineTower(type, R"({"DefaultSprite": "burr_tosser_plain.json"})");
    game.DefineWeapon(type, type, R"({"ManuallyFired": true, "Tasks": [)" + task + "]}");
    CBaseTower& tower = game.Place(type, position);
    // The target is set before the shot, so that the tasks begin with it.
    tower.GetWeapon(0)->Target = target;
    tower.GetWeapon(0)->Fire();
    return tower;
}

class CRangeScene : public CBaseScreen
{
public:
    using CBaseScreen::CBaseScreen;

    void PreloadAssets() override
    {
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "in_game_hud");
        StartUsingAsset(CAssetBag::ASSET_FONT, c_rangeFont);
    }

protected:
    // The game borrows the scene's managers, so its sprites and texts come from the assets named
    // in PreloadAssets.
    std::unique_ptr<CHeadlessGame> MakeGame() const
    {
        SHeadlessOptions options;
        options.textures = textureManager;
        auto game = std::make_unique<CHeadlessGame>(options);
        game->systems.fontManager = fontManager;
        return game;
    }

    static void DrawSquare(CVec2 centre, float side, CRGBA colour)
    {
        CColouredQuad square(centre.x, centre.y, side, side);
        square.SetColour(colour);
        square.Draw(false);
    }
    // Around 256, 192 a side of 700 reaches from -94 to 606 across and from -158 to 542 down.
    static void DrawGrass() { DrawSquare({256.0f, 192.0f}, 700.0f, c_rangeGrass); }
};

struct STracedMovement
{
    const char* type;
    // Members of the movement's JSON object without its braces. Trace writes a comma in front of
    // them, so an empty text would break the JSON.
    const char* keys;
};

// The position in this table is also the position of the panel and of the trace, and the type is
// printed as the panel's label.
const STracedMovement c_tracedMovements[] = {
    {"Forward", R"("Speed": 300, "SpeedDecay": 0.97)"},
    {"RotateAroundTower", R"("Offset": 35, "InitialAngle": 0, "Speed": 170)"},
    {"GoToTarget", R"("Speed": 640, "NextTargetRange": 160, "DestroyWhenNoTarget": true)"},
    {"Target", R"("Speed": 160, "CutOffDistance": 900, "TurnSpeed": 400, "TargetRange": 200, "SeekAngle": 180)"},
    {"MotionCurve", R"("Speed": 160, "TerminateAtEndOfCurve": true,
                       "Curves": [[[0, 0], [0.3, -0.5], [1, -0.5], [1, 0]], [[1, 0], [1, 0.5], [0.3, 0.5], [0, 0]]])"},
    {"ReturnToSender", R"("Speed": 320, "ReturnSpeed": 60)"},
    {"MoveToTouch", R"("Speed": 120)"},
    {"BeeMovement", R"("Speed": 160, "ReturnSpeed": 160)"},
    {"BeeSwarmMovement", R"("Speed": 80, "TargetRange": 40)"},
};

// Each movement is fired in a game of its own, from the white square at the first of two Plimbs that walk by.
class CMovementsScene : public CRangeScene
{
public:
    CMovementsScene() : CRangeScene("Movements") {}

    // The simulations run to their end here, which leaves Draw with nothing but points to place.
    void Activate() override
    {
        CRangeScene::Activate();
        for (const STracedMovement& movement : c_tracedMovements)
            m_traces.push_back(Trace(movement));
    }

    void Draw() override
    {
        DrawGrass();
        for (size_t i = 0; i < m_traces.size(); ++i)
        {
            // Three panels to a row. Entry 4 has column 1 and row 1 and so stands at 230, 186; the
            // division must stay one of integers to give the row.
            const CVec2 panel = {float(i % 3) * 170.0f + 60.0f, float(i / 3) * 128.0f + 58.0f};
            DrawSquare(panel, 8.0f, c_White);
            // Points are taken relative to the tower and shrunk: one that lies 50 to the right of
            // it is drawn 40 to the right of the white square.
            for (const CVec2 point : m_traces[i])
                DrawSquare(panel + (point - c_tower) * 0.8f, 2.0f, c_Black);

            CTextObject name(panel + CVec2(25.0f, -44.0f), fontManager->GetFont(c_rangeFont),
                             c_tracedMovements[i].type);
            name.SetUniformScale(0.6f);
            name.Draw(false);
        }
    }

private:
    static constexpr CVec2 c_tower = {200.0f, 100.0f};

    // Follows the first projectile of a fresh game and notes its place every second step, until it
    // is gone or 120 steps have passed. That makes 60 points at most.
    std::vector<CVec2> Trace(const STracedMovement& movement) const
    {
        const std::unique_ptr<CHeadlessGame> game = MakeGame();
        CPlimb& target = game->Spawn("Red", 210.0f);
        game->Spawn("Red", 160.0f);
        // For the first table entry the movement becomes {"Type": "Forward", "Speed": 300,
        // "SpeedDecay": 0.97}. The two braces at the end close the movement and then the task.
        CBaseTower& tower = PlaceAndFire(
            *game, "DiruRidaze", c_tower,
            std::string(
                R"({"Type": "Projectile", "NumPersists": 9, "TerminateOnZeroPersists": true, "CollisionType": "Once",
                            "Movement": {"Type": ")") +
                movement.type + "\", " + movement.keys + "}}",
            &target);

        std::vector<CVec2> trace;
        // The list is tested before each call of front(), as a step may have ended the projectile.
        for (int step = 0; step < 120 && !game->GetTasks(TASK_PROJECTILE).empty(); step += 2)
        {
            trace.push_back(game->GetTasks(TASK_PROJECTILE).front()->GetXY());
            // For the first 30 points the tower aims 70 to the right, then at 20, 60 from itself,
            // so a movement that follows this position has to turn midway.
            tower.SetTargetPosition(c_tower + (step < 60 ? CVec2(70.0f, 0.0f) : CVec2(20.0f, 60.0f)));
            game->Step(2);
        }
        return trace;
    }

    std::vector<std::vector<CVec2>> m_traces;
};

// Every task that draws something, all begun in the first frame.
class CTaskPicturesScene : public CRangeScene
{
public:
    CTaskPicturesScene() : CRangeScene("TaskPictures") {}

    void Activate() override
    {
        CRangeScene::Activate();
        m_game = MakeGame();
        m_game->StopPlimbs();
        CPlimb& first = m_game->Spawn("Blue", 60.0f);
        // Gives five more at 100, 140, 180, 220 and 260.
        for (float x = 100.0f; x < 300.0f; x += 40.0f)
            m_game->Spawn("Blue", x);

        PlaceAndFire(*m_game, "MonkeyApprentice", {40.0f, 60.0f},
                     R"({"Type": "ChainTasks", "NumPersists": 1, "NumJumps": 2,
            "CutOffDistance": 140, "Tasks": [{"Type": "Damage", "DamageType": "Plasma", "Amount": 1}]})",
                     &first);
        PlaceAndFire(*m_game, "BombTower", {60.0f, 260.0f},
                     R"({"Type": "Effect", "SpriteFile": "Explosion.json", "Position": [110, 260]},
            {"Type": "Effect", "SpriteFile": "boost_glow.json", "AppliedToTower": true, "LoopForever": true})",
                     nullptr);
        PlaceAndFire(*m_game, "TackTower", {180.0f, 260.0f},
                     R"({"Type": "RandomFire", "Range": 80, "FireFullRange": true,
            "TargetIsWeaponTaskOrigin": true, "Tasks": [{"Type": "TimerFire", "TimeDelay": 3,
            "SpriteList": ["plimb_red", "plimb_blue", "plimb_green"]}]},
            {"Type": "AddChildSprite", "SpriteName": "burr_heap.json"})",
                     nullptr);
        DropPickups("BananaFarm", 300.0f, "MoneyRange");
        DropPickups("BananaFarmer", 400.0f, "LivesRange");
    }

    // One call is one step whatever time has passed, so the picture depends on the number of
    // frames alone.
    void Process(const SGameTime&) override { m_game->Step(); }
    void Draw() override
    {
        DrawGrass();
        m_game->Draw();
    }

private:
    // Two, of which one is collected.
    void DropPickups(const std::string& type, float x, const std::string& reward)
    {
        // The reward is spliced in as a key, giving for example "MoneyRange": [40, 40]. The quotes
        // around it belong to the raw strings on either side.
        CBaseTower& farm =
            PlaceAndFire(*m_game, type, {x, 260.0f},
                         R"({"Type": "Collectable", "GraphicName": "pickup_basket", ")" + reward + R"(": [40, 40],
            "Movement": {"Type": "Forward", "Speed": 400, "SpeedDecay": 0.9, "Direction": [0, 1]},
            "Tasks": [{"Type": "TextEffect", "Text": "", "Font": ")" +
                             c_rangeFont + R"(", "Colour": [1, 1, 0], "Fade": true,
                       "Movement": {"Type": "Forward", "Speed": 240, "CutOffDistance": 240, "Direction": [0, -1]}}]})",
                         nullptr);
        // PlaceAndFire has already fired once, so this shot makes the second pickup.
        farm.GetWeapon(0)->Fire();
        static_cast<CCollectableTask*>(m_game->GetTasks(TASK_COLLECTABLE).back())->Collect();
    }

    // Made in Activate, which must therefore run before Process and Draw.
    std::unique_ptr<CHeadlessGame> m_game;
};

const CSceneEntry s_movements("Movements", "The traces of the nine movements",
                              [] { return std::make_unique<CMovementsScene>(); });
const CSceneEntry s_taskPictures("TaskPictures", "Lightning, effects, a fuse, pickups and their labels",
                                 [] { return std::make_unique<CTaskPicturesScene>(); });

} // namespace
