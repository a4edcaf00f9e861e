/*
 * Shows compound sprites built from two stage texts, one nested in the other, beside two stage
 * files of the game. Activate registers the inner text, then builds the outer one that names it,
 * and hangs all sprites and marks under m_root, which Process and Draw then run as one tree. The
 * ball's timed event comes back through the event manager and leaves a red square, so both motion
 * and events can be judged by eye.
 */
#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Animation/AnimationEvents.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Animation/StageLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// A Plimb that crosses 50 units in a second, turns upright to lying and fades to half, then waits. A spark rides on it.
const char* const c_ballStage = R"(
{"stageOptions": {"Version": 1, "StageLength": 2.0, "SpriteInfo": [{"Texture": "InGame", "SpriteInfo": "plimb_red"}]},
 "actors": [{"type": 1, "uid": 1, "sprite": "plimb_red", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0], "Alpha": 1},
            {"type": 2, "uid": 2, "sprite": "spark.json", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0], "Alpha": 1}],
 "timelines": [{"spriteuid": 1, "stage": [{"Time": 0, "Position": [0, 0], "Scale": [1, 1]},
                                          {"Time": 1, "Position": [50, 0], "Scale": [1, 1], "Angle": 90, "Alpha": 0.5}]},
               {"spriteuid": 2, "stage": [{"Time": 0, "Position": [0, -30], "Scale": [1, 1]},
                                          {"Time": 1, "Position": [50, -30], "Scale": [1, 1]}]}],
 "events": [{"Time": 0.5, "Key": "TimedEvent", "String": "half"}]})";

// One sparkle that turns by 270 degrees in three seconds, 90 a second. It is longer than the two
// seconds of the ball it rides on, so the nested stage has a length of its own.
const char* const c_sparkStage = R"(
{"stageOptions": {"Version": 1, "StageLength": 3.0,
                  "SpriteInfo": [{"Texture": "shared_sheet", "SpriteInfo": "sparkle_shared"}]},
 "actors": [{"uid": 1, "sprite": "sparkle_shared", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0], "Alpha": 1}],
 "timelines": [{"spriteuid": 1, "stage": [{"Time": 0, "Scale": [1, 1]}, {"Time": 3, "Scale": [1, 1], "Angle": 270}]}]})";

// The Plimb passes marks at 0, 25 and 50 units, and each timed event adds one below. Stage files of the game play
// beside it.
class CCompoundSpritesScene : public CBaseScreen, CObserver<CAnimationTimedEvent>
{
public:
    CCompoundSpritesScene() : CBaseScreen("CompoundSprites") {}
    // The children are made with new and handed over as bare pointers, so they are freed here
    // through the root.
    ~CCompoundSpritesScene() override { m_root.DeleteChildren(); }

    void PreloadAssets() override
    {
        // The first two are the sheets that the stage texts above name as their textures.
        for (const char* sheet : {"InGame", "shared_sheet", "newshared"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    }

    void Activate() override
    {
        CBaseScreen::Activate();
        // Before the sprites are made, so that none of their events is missed.
        Subscribe(eventManager);
        AddQuad({256, 192}, {700, 384}, CRGBA(126, 200, 80, 255));
        // The marks stand at 100, 125 and 150, measured from the ball's own place at x 100. The
        // event at 0.5 seconds thus comes when the ball is at the middle one.
        for (const float x : {0.0f, 25.0f, 50.0f})
            AddQuad({100 + x, 220}, {1, 20}, c_White);

        // Has to come before the ball, whose second actor refers to the name "spark.json"; there
        // is no need for a file of that name.
        ReadStage("spark.json", c_sparkStage);
        AddCompound(ReadStage("ball.json", c_ballStage), {100, 180});
        float x = 250;
        for (const char* file : {"loading_spinner.json", "spinning_flare.json"})
        {
            // The two stand at x 250 and 380, to the right of the ball's path.
            AddCompound(textureManager->LoadCompound("Assets/JSON/UILayout/", file, false), {x, 180});
            x += 130;
        }
    }

    void Process(const SGameTime& time) override { m_root.ProcessTree(time); }
    void Draw() override { m_root.Draw(true); }

private:
    void HandleEvent(const CAnimationTimedEvent&) override
    {
        // The old count gives the place, so the squares stand at x 100, 106, 112 and so on, and
        // their number tells how often the event came.
        AddQuad({100 + 6.0f * float(m_events++), 240}, {4, 4}, CRGBA(224, 68, 62, 255));
    }

    SCompoundSprite* ReadStage(const char* name, const char* text)
    {
        JsonValue root;
        ParseJson(text, root);
        auto stage = std::make_unique<SCompoundSprite>();
        CStageLoader::LoadVersion1(textureManager, root, "", *stage);
        // The texture manager takes over the stage and keeps it under its name; the pointer
        // returned is borrowed.
        return textureManager->AddCompoundStruct(name, std::move(stage));
    }
    void AddCompound(SCompoundSprite* definition, CVec2 position)
    {
        auto* const compound = new CCompoundSprite(position, definition, eventManager);
        // Puts the sprite into its pose at time 0 before it is first drawn.
        compound->SetAnimationTime(0);
        m_root.AddChild(compound);
    }
    void AddQuad(CVec2 position, CVec2 size, CRGBA colour)
    {
        auto* const quad = new CColouredQuad(position.x, position.y, size.x, size.y);
        quad->SetColour(colour);
        m_root.AddChild(quad);
    }

    CBasePositionableObject m_root;
    int m_events = 0;
};

const CSceneEntry s_compoundSprites("CompoundSprites", "A stage file with a nested one, and those of the game",
                                    [] { return std::make_unique<CCompoundSpritesScene>(); });

} // namespace
