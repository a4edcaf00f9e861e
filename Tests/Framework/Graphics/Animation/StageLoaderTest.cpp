/*
 * Feeds small JSON stages to the stage loader and checks what comes out: actors, timelines, values
 * for the game, nested files and the answer to damaged input. The fixture is CStageTest under
 * another name. Its Stage joins actors, timelines and further keys to one JSON text, and its Load
 * turns such a text into a definition, or into null if the text is damaged. Sprites are compared
 * by pointer with what the fixture's textures hold, and messages through its log.
 */
#include "Framework/Graphics/Animation/StageLoader.h"

#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/StageTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

using CStageLoaderTest = CStageTest;

TEST_F(CStageLoaderTest, ReadsActors)
{
    // The entry of type 9 is dropped without a message, so the dot moves up to index 1. The box
    // names no type and becomes a sprite. Of its path only the last part counts for finding it
    // among the shapes.
    const SCompoundSprite* const stage = Load(Stage(R"(
        {"uid": 7, "sprite": "any/folder/box", "Position": [1, 2.5], "Scale": [2, 3], "Alignment": [1, 4],
         "Angle": 90, "Colour": 4278190335, "Alpha": 0.5, "Flip": 3, "Shown": false},
        {"type": 9, "sprite": "of no kind"},
        {"uid": 8, "sprite": "dot", "Position": [0, 0], "Scale": [1, 1], "Alignment": [5, 0], "Point": [3, 4]})",
                                                    "", R"(, "Alignment": [5, 0], "Point": [6, 7])"));
    ASSERT_TRUE(stage);
    ASSERT_EQ(stage->actors.size(), 2u);
    const CStageObject& box = *stage->actors[0];
    EXPECT_EQ(box.type, STAGE_SPRITE);
    EXPECT_EQ(static_cast<const CSpriteObject&>(box).spriteInfo, textures.GetSpriteInfoPtr("shapes", "box"));
    EXPECT_EQ(box.uid, 7);
    EXPECT_EQ(box.position, CVec2(1, 2.5f));
    // Flip 3 mirrors both axes, which is kept as the sign of the scale: (2, 3) becomes (-2, -3).
    EXPECT_EQ(box.scale, CVec2(-2, -3));
    EXPECT_EQ(box.horizontalAlignment, SA_LEFT);
    EXPECT_EQ(box.verticalAlignment, SA_BOTTOM);
    EXPECT_EQ(box.angle, 90);
    // 4278190335 is 0xFF0000FF, an opaque red. Alpha replaces its opacity: 0.5 * 255 = 127.5, cut
    // to 127.
    EXPECT_EQ(box.colour, CRGBA(255, 0, 0, 127));
    EXPECT_FALSE(box.shown);
    const CStageObject& dot = *stage->actors[1];
    EXPECT_EQ(dot.alignmentPoint, CVec2(3, 4));
    // Without Colour and Alpha an actor is white with an alpha of 0.
    EXPECT_EQ(dot.colour, CRGBA(255, 255, 255, 0));
    EXPECT_EQ(stage->alignmentPoint, CVec2(6, 7));
    EXPECT_EQ(stage->texture, textures.GetTexturePtr("shapes"));
    // The list must match as a whole, so this also proves that nothing else was logged. The 2
    // counts the actors that were kept, not the three entries.
    EXPECT_THAT(log.m_lines,
                ElementsAre(HasSubstr("Actor/timeline list size mismatch: 2 vs 0 in JSON: 'stage.json'.")));
}

TEST_F(CStageLoaderTest, SortsKeyframesAndFindsWhatChanges)
{
    // The timelines come in another order than the actors, and the keyframes of the first are out
    // of order with time 1 given twice. Timelines are matched by uid: 6 belongs to actor 1 and 5
    // to actor 0.
    const SCompoundSprite* const stage = Load(Stage(R"(
        {"uid": 5, "sprite": "box", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]},
        {"uid": 6, "sprite": "box", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]})",
                                                    R"(
        {"spriteuid": 6, "stage": [{"Time": 1, "Position": [3, 0]}, {"Time": 0.5, "Alpha": 0.25},
                                   {"Time": 1, "Angle": 9}, {"Time": 0, "Alignment": [1, 0]}]},
        {"spriteuid": 5, "stage": [{"Time": 1}, {"Time": 2}]}, {"spriteuid": 99})"));
    const CAnimationSystem& animation = *stage->animation;
    EXPECT_EQ(animation.GetTimelineChangeFlags(0), 0u);
    // No flag for the angle: the second keyframe at time 1 is dropped, and its Angle with it.
    EXPECT_EQ(animation.GetTimelineChangeFlags(1), KEYFRAME_POSITION | KEYFRAME_ALIGNMENT | KEYFRAME_COLOUR);
    // No actor has uid 99, so this timeline stays under its own number. Index 2 has neither an
    // actor nor a timeline, which gives c_noTimeline instead of 0.
    EXPECT_EQ(animation.GetTimelineChangeFlags(99), 0u);
    EXPECT_EQ(animation.GetTimelineChangeFlags(2), CAnimationSystem::c_noTimeline);
    const SKeyframe* const second = animation.GetFirstKeyframeAfterStart();
    EXPECT_EQ(second->time, 0.5f);
    EXPECT_EQ(second->index, 1);
    // 0.25 * 255 = 63.75, cut to 63. The scale below was not given in this keyframe and is zero,
    // so the change flags must tell which values count.
    EXPECT_EQ(second->colour, CRGBA(255, 255, 255, 63));
    EXPECT_EQ(second->scale, CVec2(0, 0));
    // The latest keyframe of any timeline sets the length, here the one at time 2 of actor 5.
    EXPECT_EQ(animation.length, 2);
}

TEST_F(CStageLoaderTest, ReadsValuesForTheGame)
{
    // Both spellings of the keys are read, VariableName with ValueType and Name with Type. An
    // unknown type such as 77 keeps its entry but has no value, and a missing Value gives an empty
    // one of the named type.
    const CAnimationSystem& animation = *Load(Stage("", "", R"(, "customvariables": [
        {"VariableName": "FirePosition", "ValueType": 4, "Value": [12, -3]}, {"Name": "Layers", "Type": 5, "Value": [1, 2]},
        {"Name": "Speed", "Type": 1, "Value": 3}, {"Name": "Odd", "Type": 77, "Value": 3}, {"Name": "Rest", "Type": 6}])"))
                                             ->animation;
    using Value = decltype(SCustomVariable::value);
    EXPECT_EQ(animation.FindCustomVariable("FirePosition")->value, Value(CVec2(12, -3)));
    EXPECT_EQ(animation.FindCustomVariable("Layers")->value, Value(std::vector<uint32_t>{1, 2}));
    // The whole number 3 in the file must arrive as a float, since the type asks for one.
    EXPECT_EQ(animation.FindCustomVariable("Speed")->value, Value(3.0f));
    EXPECT_EQ(animation.FindCustomVariable("Odd")->GetType(), VARIABLE_NONE);
    EXPECT_EQ(animation.FindCustomVariable("Rest")->GetType(), VARIABLE_FLOAT_ARRAY);
    // Names are matched with their case.
    EXPECT_FALSE(animation.FindCustomVariable("speed"));
}

TEST_F(CStageLoaderTest, OnlyVersion1KnowsColours)
{
    // In a file of version 2 the Colour and Alpha here are ignored and the actor stays white.
    const SCompoundSprite* const stage = Load(R"({"stageOptions": {"Version": 2}, "actors": [
                {"Colour": 0, "Alpha": 1, "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]}]})");
    EXPECT_EQ(stage->actors[0]->colour, c_White);
    EXPECT_EQ(stage->animation->length, 20);
}

TEST_F(CStageLoaderTest, FindsNestedFilesAndEndsRings)
{
    const auto nest = [](const std::string& file)
    {
        return R"({"actors": [{"type": 2, "sprite": ")" + file +
               R"(", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]}]})";
    };
    // The cast is unchecked and holds just for actors of type 2, which is what nest writes.
    const auto nestedOf = [](const SCompoundSprite& stage)
    { return static_cast<const CCompoundObject&>(*stage.actors[0]).definition; };
    // The ring is a, b, c and a again. b names c without a folder, so c is looked for beside b, in
    // Other/.
    WriteTestFile("Other/b.json", nest("c.json"));
    WriteTestFile("Other/c.json", nest("Stages/a.json"));
    const SCompoundSprite* const a = Load(nest("Other/b.json"), "a.json");
    ASSERT_TRUE(a);
    const SCompoundSprite* const c = nestedOf(*nestedOf(*a));
    EXPECT_EQ(c->folder, "Other/");
    // The ring is cut where it would close: c keeps its actor, but the actor has no definition.
    EXPECT_FALSE(nestedOf(*c));
    EXPECT_TRUE(log.Has("'Stages/a.json' contains itself"));

    // A missing file gives an empty definition, unlike a ring, which gives null.
    EXPECT_TRUE(nestedOf(*Load(nest("missing.json")))->actors.empty()); // and is not looked for again
}

TEST_F(CStageLoaderTest, DamagedFilesGiveNothing)
{
    // In turn: JSON that breaks off, a list as the root, an actor without Alignment, a version
    // that is no number, and a keyframe that is no object.
    for (const char* const text : {"{", "[]", R"({"actors": [{"Position": [0, 0], "Scale": [1, 1]}]})",
                                   R"({"stageOptions": {"Version": "one"}})", R"({"timelines": [{"stage": [7]}]})"})
    {
        SCOPED_TRACE(text);
        EXPECT_FALSE(Load(text));
        SCompoundSprite stage;
        // Called directly as well, to see that a failed load leaves the caller's stage without an
        // animation.
        EXPECT_FALSE(CStageLoader::Load(&textures, &fileIO, "Stages/", "stage.json", stage));
        EXPECT_FALSE(stage.animation);
        EXPECT_TRUE(log.Has("Stages/stage.json is no stage file"));
        // Otherwise the message of this text would answer for the next one.
        log.m_lines.clear();
    }
}
