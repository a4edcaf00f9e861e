/*
 * Builds a compound sprite from stage text and checks what it passes on to its actors: place,
 * alignment, colour and vertices. The fixture puts the sprite at (100, 100), so most expected
 * places are 100 plus or minus scaled bounds. The bounds themselves are measured without the
 * sprite's own scale and position. The drawing test uses the global renderer and queue and empties
 * both after each draw.
 */
#include "Framework/Graphics/Animation/CompoundSprite.h"

#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Tests/Support/StageTest.h"

namespace
{

// A box at (0, 0), with the edges -10 to 10 and -5 to 5, another at (20, 10) that spans 0 to 40 and 5 to 15, and a
// nested box.
class CCompoundTest : public CStageTest
{
protected:
    CCompoundTest()
    {
        const std::string plain = R"("sprite": "box", "Alignment": [0, 0], "Alpha": 1)";
        const std::string still = R"({"Time": 0, "Position": [0, 0], "Scale": [1, 1]})";
        // Has to come first, since the stage below names this file.
        Load(Stage(R"({"uid": 1, "Position": [0, 0], "Scale": [1, 1], )" + plain + "}"), "nested.json");
        const std::string text =
            Stage(R"({"uid": 3, "Position": [0, 0], "Scale": [1, 1], )" + plain + "}," +
                      R"({"uid": 4, "Position": [20, 10], "Scale": [-2, 1], )" + plain + "}," +
                      R"({"uid": 5, "type": 2, "sprite": "nested.json", "Position": [0, 0], "Scale": [1, 1],
                    "Alignment": [0, 0], "Alpha": 1})",
                  R"({"spriteuid": 3, "stage": [)" + still +
                      R"(, {"Time": 1, "Position": [0, 0], "Scale": [1, 1], "Alpha": 0}]},
               {"spriteuid": 4, "stage": [)" +
                      still + R"(, {"Time": 1, "Angle": 90}]})");
        sprite = std::make_unique<CCompoundSprite>(CVec2(100, 100), Load(text), nullptr);
    }

    std::unique_ptr<CCompoundSprite> sprite;
};

} // namespace

TEST_F(CCompoundTest, BuildsAnObjectForEachActor)
{
    ASSERT_EQ(sprite->GetObjects().size(), 3u);
    EXPECT_EQ(sprite->GetObjectById(4), sprite->GetObjects()[1]);
    EXPECT_EQ(sprite->GetObjectById(5), sprite->GetSubCompounds()[0]);
    // Uid 1 belongs to the nested stage, and the search covers only the sprite's own actors.
    EXPECT_FALSE(sprite->GetObjectById(1));
    EXPECT_TRUE(sprite->GetObjectById(3)->IsStatic()); // it only fades
    EXPECT_FALSE(sprite->GetObjectById(4)->IsStatic());
    EXPECT_EQ(sprite->GetTextureName(), "shapes");

    EXPECT_EQ(sprite->GetBoundsMinimum(), CVec2(-10, -5));
    EXPECT_EQ(sprite->GetBoundsMaximum(), CVec2(40, 15));
    sprite->SetScale(-2, 1);
    // The negative scale swaps the sides: 100 - 2 * 40 = 20 is now the left and 100 + 2 * 10 = 120
    // the right, so the top left corner still has the smaller X.
    EXPECT_EQ(sprite->GetTopLeft(), CVec2(20, 95));
    EXPECT_EQ(sprite->GetBottomRight(), CVec2(120, 115));

    CCompoundSprite empty({5, 5}, nullptr, nullptr);
    // Without a definition the sprite has no extent, and its corner is its position.
    EXPECT_EQ(empty.GetBottomRight(), CVec2(5, 5));
    CBasePositionableObject label;
    empty.AddChild(&label);
    empty.CreateFromCompound(sprite->GetDefinition());
    EXPECT_FALSE(*empty.GetChildren().begin() == &label); // which stays on top of the actors
}

TEST_F(CCompoundTest, MeasuresActorsWhereTheirAlignmentPutsThem)
{
    const std::string actor = R"({"uid": 1, "sprite": "box", "Position": [5, 0], "Scale": [1, 1], "Alignment": )";
    const std::string moves = R"({"spriteuid": 1, "stage": [{"Time": 0, "Scale": [1, 1]}, {"Time": 1, "Angle": 90}]})";
    sprite->CreateFromCompound(Load(Stage(actor + "[1, 4]}", moves), "edges.json"));
    // This alignment puts the left and the bottom edge of the 20 x 10 box on the actor's position
    // (5, 0).
    EXPECT_EQ(sprite->GetBoundsMinimum(), CVec2(5, -10));
    EXPECT_EQ(sprite->GetBoundsMaximum(), CVec2(25, 0));
    sprite->CreateFromCompound(Load(Stage(actor + R"([5, 5], "Point": [3, 4]})", moves), "point.json"));
    // The point shifts the box by (3, 4): left edge 5 + 3 - 10 = -2, top edge 0 + 4 - 5 = -1.
    EXPECT_EQ(sprite->GetBoundsMinimum(), CVec2(-2, -1));
}

TEST_F(CCompoundTest, AlignsByItsEdgesOrAPoint)
{
    struct SCase
    {
        SPRITE_ALIGNMENT horizontal, vertical;
        CVec2 origin; // of the actors
    };
    sprite->SetScale(2, 1);
    sprite->SetCustomAlignment({10, 5});
    // At scale (2, 1) the bounds reach from -20 to 80 and from -5 to 15. Left and top give 100 +
    // 20 and 100 + 5, right and bottom 100 - 80 and 100 - 15, the custom point 100 - 10 * 2 and
    // 100 - 5. SA_CENTRE uses the actors' origin, not the middle of the bounds.
    for (const SCase& c : {SCase{SA_LEFT, SA_TOP, {120, 105}}, SCase{SA_CUSTOM, SA_CUSTOM, {80, 95}},
                           SCase{SA_RIGHT, SA_BOTTOM, {20, 85}}, SCase{SA_CENTRE, SA_CENTRE, {100, 100}}})
    {
        SCOPED_TRACE(c.horizontal);
        sprite->SetAlignment(c.horizontal, c.vertical);
        sprite->ApplyAlignment();
        // Actor 3 lies at (0, 0) in the stage, so its world position is the origin of the actors.
        EXPECT_EQ(sprite->GetObjectById(3)->GetWorldPosition().XY(), c.origin);
    }
}

TEST_F(CCompoundTest, DrawsItsActorsWhereTheFirstAlignmentPutsThem)
{
    CRenderManager& renderer = CRenderManager::GetInstance();
    sprite->SetAlignment(SA_LEFT, SA_TOP);
    // Nothing applied the alignment before, so Draw has to do it: the actors' origin moves to
    // (110, 105).
    sprite->Draw(true);
    IRenderBatch* const batch = renderer.GetBatchForObject(*sprite->GetObjectById(3));
    const auto* const vertices = reinterpret_cast<const STexturedVertex*>(batch->Vertices());
    // Three boxes of 6 vertices, the nested one included, share this batch.
    ASSERT_EQ(batch->VertexCount(), 18u);
    EXPECT_EQ(CVec2(vertices[0].x, vertices[0].y), CVec2(100, 100)); // a baked actor
    // Its centre is (130, 115) and its scale -2, so the corner that was on the left lies at 130 +
    // 20 = 150.
    EXPECT_EQ(CVec2(vertices[6].x, vertices[6].y), CVec2(150, 110)); // a mirrored one
    // Both singletons outlive the test and would carry this draw into the next one. The vertices
    // are not read after this.
    renderer.ResetState();
    CRenderQueue::GetInstance().Clear();

    sprite->SetVisible(false);
    sprite->Draw(true);
    EXPECT_EQ(renderer.GetBatchForObject(*sprite->GetObjectById(3))->VertexCount(), 0u);
    renderer.ResetState();
    CRenderQueue::GetInstance().Clear();
}

TEST_F(CCompoundTest, HandsColoursToItsActors)
{
    sprite->SetRGBBytes(255, 0, 51);
    sprite->SetAlpha(0.5f);
    // 0.5 * 255 = 127.5 is cut to 127.
    EXPECT_EQ(sprite->GetColour(), CRGBA(255, 0, 51, 127));
    // Actors get the colour as a multiplier, so applying it to white shows it unchanged.
    EXPECT_EQ(sprite->GetObjectById(3)->GetColourMultiply().Apply(c_White), CRGBA(255, 0, 51, 127));
    // Compounds among them keep their own colour and take the alpha.
    const CCompoundSprite& nested = *sprite->GetSubCompounds()[0];
    EXPECT_EQ(nested.GetColour(), CRGBA(255, 255, 255, 127));
    EXPECT_EQ(nested.GetObjects()[0]->GetColourMultiply().Apply(c_White), CRGBA(255, 255, 255, 127));
}

TEST_F(CCompoundTest, CanBeFilledAgainAfterItsChildrenWereDeleted)
{
    // A tracked pointer turns null when its object is deleted, which is how the test sees that
    // DeleteChildren destroys the children. Nothing here may delete them a second time.
    const CTrackedPointer<CBasePositionableObject> attached(new CBasePositionableObject);
    const CTrackedPointer<CBasePositionableObject> added(new CBasePositionableObject);
    sprite->AttachChild(attached.Get());
    sprite->AddChild(added.Get());
    // AttachChild puts an object beside the actors, AddChild directly under the sprite.
    EXPECT_EQ(attached->GetParent(), sprite->GetObjects()[0]->GetParent());
    EXPECT_EQ(added->GetParent(), sprite.get());

    sprite->DeleteChildren();
    EXPECT_FALSE(attached);
    EXPECT_FALSE(added);
    EXPECT_TRUE(sprite->GetObjects().empty());
    EXPECT_TRUE(sprite->GetSubCompounds().empty());
    EXPECT_FALSE(sprite->GetAnimation());

    // Lives on the stack and ends before the sprite, which belongs to the fixture, so here the
    // sprite must not delete it.
    CBasePositionableObject child;
    sprite->AttachChild(&child);
    // Attaching must work even after the actors were deleted, and the child still lands on the
    // sprite's place.
    EXPECT_EQ(child.GetWorldPosition().XY(), CVec2(100, 100));
    // The definition outlasts DeleteChildren, so the sprite can be built from it again. The
    // attached child is not counted among the three objects.
    sprite->CreateFromCompound(sprite->GetDefinition());
    EXPECT_EQ(sprite->GetObjects().size(), 3u);
}
