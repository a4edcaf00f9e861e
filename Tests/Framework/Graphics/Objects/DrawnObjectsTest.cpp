/*
 * Draws single objects and compares the vertices they append with corners and colours worked out
 * by hand. The fixture supplies a texture cell and a helper that empties the global render manager
 * and queue, draws one object and copies its batch out. Sprites, quads, lines and debug shapes go
 * through that helper, except the sector, which is read from a finished frame. The scroller item
 * at the end needs no drawing and checks only touch and scale.
 */
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Graphics/Objects/ThickLines.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"

#include <gmock/gmock.h>

#include <vector>

using testing::FloatNear;

// A cell of 100 x 50 units.
class CDrawnObjects : public testing::Test
{
protected:
    CDrawnObjects()
    {
        SSpriteCell source;
        source.textureWidth = 200;
        source.textureHeight = 200;
        source.width = 100;
        source.height = 50;
        SetupSpriteInfo(cell, source);
        cell.texture = &texture;
        Forget();
    }
    ~CDrawnObjects() override { Forget(); }

    // Manager and queue are singletons, so whatever one test leaves behind would turn up in the
    // next one's vertices.
    static void Forget()
    {
        CRenderManager::GetInstance().ResetState();
        CRenderQueue::GetInstance().Clear();
    }

    // What one object appends when it is drawn alone.
    template <class Vertex, class Object> std::vector<Vertex> Draw(Object& object)
    {
        Forget();
        object.Draw(true);
        // Asking again with the same draw state returns the batch the object has just filled. An
        // object that drew nothing yields an empty batch and so an empty vector.
        IRenderBatch* const batch = CRenderManager::GetInstance().GetBatchForObject(object);
        const Vertex* const vertices = reinterpret_cast<const Vertex*>(batch->Vertices());
        // Copied before Forget clears the queue that the vertices came from.
        const std::vector<Vertex> drawn(vertices, vertices + batch->VertexCount());
        Forget();
        return drawn;
    }

    CTexture texture;
    SSpriteInfo cell;
};

namespace
{

template <class Vertex> void ExpectCorner(const Vertex& vertex, float x, float y)
{
    EXPECT_THAT(vertex.x, FloatNear(x, 0.01f));
    EXPECT_THAT(vertex.y, FloatNear(y, 0.01f));
}

} // namespace

TEST_F(CDrawnObjects, ASpriteIsAlignedScaledAndTurnedWithItsParent)
{
    CBasePositionableObject parent;
    parent.SetXY(200, 100);
    parent.SetAngle(30);
    parent.SetScale(2, 1);
    CSprite sprite(&cell, false, 10, 20);
    parent.AddChild(&sprite);
    struct SCase
    {
        SPRITE_ALIGNMENT horizontal, vertical;
        CVec2 topLeft; // in the parent's coordinates
    };
    // The cell is 100 x 50 and the sprite sits at (10, 20). Centred, it begins at (10 - 50, 20 -
    // 25); aligned right and bottom, at (10 - 100, 20 - 50). The custom offset (7, 11) is added to
    // the centred corner, giving (-33, 6).
    const SCase cases[] = {{SA_CENTRE, SA_CENTRE, {-40, -5}},
                           {SA_LEFT, SA_TOP, {10, 20}},
                           {SA_RIGHT, SA_BOTTOM, {-90, -30}},
                           {SA_CUSTOM, SA_CUSTOM, {-33, 6}}};
    sprite.SetCustomAlignment({7, 11});
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c.horizontal);
        sprite.SetAlignment(c.horizontal, c.vertical);
        const std::vector<STexturedVertex> drawn = Draw<STexturedVertex>(sprite);
        ASSERT_EQ(drawn.size(), 6u);
        const auto toScreen = [](CVec2 p)
        {
            // Cosine and sine of the parent's 30 degrees. The parent doubles x, then turns, then
            // moves: (10, 20) becomes (200 + 17.32 - 10, 100 + 10 + 17.32), about (207.32,
            // 127.32).
            constexpr float cosine = 0.8660254f, sine = 0.5f;
            return CVec2(200 + 2 * p.x * cosine - p.y * sine, 100 + 2 * p.x * sine + p.y * cosine);
        };
        const CVec2 topLeft = toScreen(c.topLeft);
        const CVec2 bottomRight = toScreen(c.topLeft + CVec2(100, 50));
        // A quad is two triangles of six vertices; number 0 is its top left corner and number 2
        // its bottom right.
        ExpectCorner(drawn[0], topLeft.x, topLeft.y);
        ExpectCorner(drawn[2], bottomRight.x, bottomRight.y);
        EXPECT_EQ(sprite.GetTopLeft(), c.topLeft);
        EXPECT_EQ(sprite.GetBottomRight(), c.topLeft + CVec2(100, 50));
    }
}

TEST_F(CDrawnObjects, ABakedSpriteMovesWithItsParentOnly)
{
    CBasePositionableObject parent;
    CSprite sprite(&cell, true, 10, 20);
    parent.AddChild(&sprite);
    // Has no effect on the vertices, which were baked around (10, 20) by the constructor; only the
    // parent's 5 units are added below.
    sprite.SetXY(300, 300);
    parent.SetXY(5, 0);
    parent.UpdateTransform();
    ExpectCorner(Draw<STexturedVertex>(sprite)[0], 10 - 50 + 5, 20 - 25);

    sprite.SetAlignment(SA_LEFT, SA_TOP); // rebuilt vertices stay where they were baked
    ExpectCorner(Draw<STexturedVertex>(sprite)[0], 10 + 5, 20);
}

TEST_F(CDrawnObjects, ColoursOfCornersAndTheirMultipliers)
{
    CSprite sprite(&cell, false, 0, 0);
    sprite.SetColour({0, 0, 0, 255});
    sprite.SetColour({255, 0, 0, 255}, CORNER_TOP_LEFT);
    // Without a corner the four are averaged and the fraction dropped: 255 / 4 gives 63.
    EXPECT_EQ(sprite.GetColour(), CRGBA(63, 0, 0, 255));
    sprite.SetAlpha(0.5f);
    EXPECT_EQ(sprite.GetColour(CORNER_BOTTOM_RIGHT).a, 127);
    // Values above 1 are cut to 1.
    sprite.SetAlpha(1.05f); // as elastic curves give it
    EXPECT_EQ(sprite.GetAlpha(), 1);

    // Multipliers act on the drawn vertices only: alpha 255 * 0.5 is drawn as 127, while the
    // stored corner colour remains 255.
    sprite.SetColourMultiply({1, 1, 1, 0.5f});
    const std::vector<STexturedVertex> drawn = Draw<STexturedVertex>(sprite);
    EXPECT_EQ(drawn[0].colour, CRGBA(255, 0, 0, 127));
    // Vertices 0 and 5 are the same corner, so both are red.
    EXPECT_EQ(drawn[5].colour, CRGBA(255, 0, 0, 127));
    EXPECT_EQ(drawn[1].colour, CRGBA(0, 0, 0, 127));
    EXPECT_EQ(sprite.GetColour(CORNER_TOP_LEFT), CRGBA(255, 0, 0, 255));
    sprite.SetColourMultiply({});
    // A multiplier is not limited to 1, and the product wraps: 25500 - 99 * 256 = 156.
    sprite.SetSecondaryColourMultiply({1, 1, 1, 100}); // the low eight bits of 25500
    EXPECT_EQ(Draw<STexturedVertex>(sprite)[0].colour.a, 156);

    SSpriteInfo other = cell;
    // A new cell must not reset the corner colours.
    sprite.SetSpriteInfo(&other);
    EXPECT_EQ(sprite.GetColour(CORNER_TOP_LEFT), CRGBA(255, 0, 0, 255));
    EXPECT_EQ(CSprite(nullptr, false, 0, 0).GetAlpha(), 1);
}

TEST_F(CDrawnObjects, AHiddenAncestorHidesASpriteThatIsDrawnDirectly)
{
    CBasePositionableObject grandparent, parent;
    CSprite sprite(&cell, false, 0, 0);
    grandparent.AddChild(&parent);
    parent.AddChild(&sprite);
    grandparent.SetVisible(false);
    // The switch is global, so its former value is kept and put back at the end. Only when it is
    // on does a directly drawn sprite look at its ancestors' visibility.
    const bool before = LegacyFeatures::LegacySpriteProcessing;
    LegacyFeatures::LegacySpriteProcessing = false;
    EXPECT_EQ(Draw<STexturedVertex>(sprite).size(), 6u);
    LegacyFeatures::LegacySpriteProcessing = true;
    EXPECT_EQ(Draw<STexturedVertex>(sprite).size(), 0u);
    LegacyFeatures::LegacySpriteProcessing = before;
}

TEST_F(CDrawnObjects, ACustomAlignedQuadBeginsAtItsOffset)
{
    CColouredQuad quad(100, 0, 10, 4);
    // Unlike a sprite's, a quad's custom offset counts from its position and not from the centred
    // corner: 100 + 5 = 105 and 0 + 6 = 6.
    quad.SetCustomAlignment({5, 6});
    quad.SetAlignment(SA_CUSTOM, SA_CUSTOM);
    quad.SetColour({1, 2, 3, 4}, 2);
    const std::vector<SColouredVertex> drawn = Draw<SColouredVertex>(quad);
    ASSERT_EQ(drawn.size(), 6u);
    ExpectCorner(drawn[0], 105, 6);
    ExpectCorner(drawn[2], 115, 10);
    EXPECT_EQ(drawn[2].colour, CRGBA(1, 2, 3, 4));
    // The quad spans x from 105 to 115, so 106 hits and 104 misses.
    EXPECT_TRUE(quad.HitTest({106, 7}, 1));
    EXPECT_FALSE(quad.HitTest({104, 7}, 1));
}

TEST_F(CDrawnObjects, AThickLineIsABandWithJoins)
{
    CThickLines line({0, 0}, c_White);
    line.AddPoint({0, 0}, 3);
    line.BuildMesh();
    // A single point has no direction, so there is nothing to build.
    EXPECT_EQ(line.GetVertices().size(), 0u);
    line.AddPoint({10, 0}, 3);
    line.BuildMesh();
    const std::vector<STexturedVertex> band = Draw<STexturedVertex>(line);
    ASSERT_EQ(band.size(), 6u);
    // The 3 given with each point is half the width: the band reaches from y = 3 to y = -3.
    ExpectCorner(band[0], 0, 3);
    ExpectCorner(band[1], 0, -3);
    ExpectCorner(band[2], 10, -3);
    ExpectCorner(band[4], 10, 3);

    line.AddPoint({10, 10}, 0);
    line.BuildMesh();
    // Two bands of six vertices and six more for the join between them.
    EXPECT_EQ(line.GetVertices().size(), 18u);
    // Recolours only the mesh that is already built; the next BuildMesh goes back to the white
    // given at the start.
    line.SetColour(c_Black);
    EXPECT_EQ(line.GetVertices()[17].colour, c_Black);
    line.BuildMesh();
    EXPECT_EQ(line.GetVertices()[17].colour, c_White);
}

TEST_F(CDrawnObjects, DebugLinesGoInPairsAndSectorsBeginAtTheXAxis)
{
    CDebugLines lines({1, 1}, c_White);
    for (const float x : {0.0f, 1.0f, 2.0f})
        lines.AddPoint(x, 0);
    // The third point has no partner and is left out.
    EXPECT_EQ(Draw<SColouredVertex>(lines).size(), 2u);
    lines.SetVisible(false);
    EXPECT_EQ(Draw<SColouredVertex>(lines).size(), 0u);

    CDebugCircle sector({0, 0}, 10, c_White, 90);
    Forget();
    sector.Draw(false);
    // The open batch is closed before the swap hands the written side over for reading.
    CRenderManager::GetInstance().FlushBatch();
    CRenderQueue::GetInstance().SwapBuffers();
    const SRenderFrame& frame = CRenderQueue::GetInstance().ReadFrame();
    const auto* const vertices = reinterpret_cast<const SColouredVertex*>(frame.colouredVertices.Data());
    ASSERT_EQ(frame.colouredVertices.Size(), 72 * sizeof(SColouredVertex));
    // The first vertex is the centre and the second lies on the x axis. The last is at 90 degrees,
    // which is towards positive y.
    ExpectCorner(vertices[0], 0, 0);
    ExpectCorner(vertices[1], 10, 0);
    ExpectCorner(vertices[71], 0, 10);
}

TEST(ScrollerItem, ShrinksOnceWhileItIsTouched)
{
    CBaseScrollerItem item;
    item.SetXY(50, 0);
    item.SetWH(100, 20);
    item.scaleOnTouch = true;
    item.UpdateTransform();
    struct SCase
    {
        float x;
        bool touched;
    };
    // The item is centred on 50 and 100 wide, so it covers 0 to 100, with the left edge itself
    // outside. The second touch finds it already shrunk: the scale must stay 0.95 and not become
    // 0.95 * 0.95, and 100 must still hit.
    for (const SCase& c : {SCase{0, false}, SCase{0.5f, true}, SCase{100, true}, SCase{101, false}})
    {
        SCOPED_TRACE(c.x);
        item.UpdateTouch(SGameTime(), {c.x, 0});
        EXPECT_EQ(item.touched, c.touched);
        EXPECT_FLOAT_EQ(item.GetScale().x, c.touched ? 0.95f : 1.0f);
    }
}
