/*
 * Feeds sequences of small drawables to the render manager and checks which of them share a batch.
 * A string of letters describes what is drawn, and the recorded frame is turned back into a string
 * of operations, so each expectation is a plain text comparison. The manager and the queue are
 * singletons: the fixture clears them around each test, and EndFrame resets the manager so that
 * the next sequence states its shader and texture anew.
 */
#include "Framework/Graphics/Render/RenderManager.h"

#include "Framework/Console/ConsoleVariable.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Render/RenderSystem.h"

#include <gtest/gtest.h>

namespace
{

struct STestObject : IRenderable
{
    // The shader number is the same for all objects here, so an S between a textured and a
    // coloured object comes from the change of type alone.
    explicit STestObject(eBaseObjectType type, CTexture* texture = nullptr, uint32_t shader = 7)
        : state{texture, shader, type}
    {
    }
    SObjectDrawState GetDrawState() const override { return state; }
    SObjectDrawState state;
};

} // namespace

class RenderManager : public testing::Test
{
protected:
    void SetUp() override { CRenderQueue::GetInstance().Clear(); }
    void TearDown() override
    {
        // Drops the manager's state before the queue is cleared, so it does not carry a batch from
        // a cleared frame into the next test.
        m_manager.ResetState();
        CRenderQueue::GetInstance().Clear();
    }

    // Draws one object for each letter: a and b textured, c coloured, l a pair of lines, f a fan; ( and ) are scissors.
    void Draw(const std::string& objects)
    {
        for (const char letter : objects)
        {
            if (letter == 'a' || letter == 'b')
                Append<STexturedVertex>(STestObject(eBaseObjectType::Textured, letter == 'a' ? &m_a : &m_b), 6);
            else if (letter == 'c')
                Append<SColouredVertex>(STestObject(eBaseObjectType::Coloured), 6);
            else if (letter == 'l')
                Append<SColouredVertex>(STestObject(eBaseObjectType::Lines), 2);
            else if (letter == 'f')
                Append<SColouredVertex>(STestObject(eBaseObjectType::TriangleFan), 4);
            else if (letter == '(')
                RenderSystem::PushScissor(0, 0, 10, 10);
            else if (letter == ')')
                RenderSystem::PopScissor();
        }
    }

    template <class Vertex> void Append(const STestObject& object, uint32_t count)
    {
        // Append returns the first of the new vertices. The caller must choose a Vertex that fits
        // the object's type.
        Vertex* const vertices = m_manager.GetBatchForObject(object)->Append<Vertex>(count);
        for (uint32_t i = 0; i < count; ++i)
            vertices[i].x = m_nextX++;
    }

    // Ends the frame and writes down its operations: S a shader, T a texture, ( ) scissors, numbers the vertices drawn.
    std::string EndFrame()
    {
        // Closes the last batch, which would otherwise still be open, before the frame is swapped
        // to the reading side.
        m_manager.ResetState();
        CRenderQueue::GetInstance().SwapBuffers();
        std::string text;
        for (const SRenderOperation& operation : CRenderQueue::GetInstance().ReadFrame().operations)
        {
            // Vertices are counted now and not when the batch was opened, so later additions are
            // included. Kinds of operations not listed here leave no trace in the text.
            if (const auto* draw = std::get_if<SDrawBatch>(&operation))
                text += std::to_string(draw->batch->VertexCount()) + " ";
            else if (std::holds_alternative<SUseShader>(operation))
                text += "S ";
            else if (std::holds_alternative<SBindTexture>(operation))
                text += "T ";
            else if (std::holds_alternative<SPushScissor>(operation))
                text += "( ";
            else if (std::holds_alternative<SPopScissor>(operation))
                text += ") ";
        }
        return text;
    }

    CRenderManager& m_manager = CRenderManager::GetInstance();
    CTexture m_a, m_b;
    float m_nextX = 0;
};

TEST_F(RenderManager, OnlyChangesBreakABatch)
{
    // Drawing order is kept, so "aba" needs three batches although the first and last share a
    // texture. Two line pairs join into one draw of 2 + 2 = 4 vertices. A scissor ends the batch
    // but leaves shader and texture in place, so no S or T follows it.
    const struct
    {
        const char* objects;
        const char* operations;
    } cases[] = {
        {"aa", "S T 12 "},
        {"aba", "S T 6 T 6 T 6 "},
        {"aca", "S T 6 S 6 S 6 "}, // the texture stays bound
        {"cll", "S 6 4 "},         // other primitive, same shader
        {"ff", "S 4 4 "},          // fans cannot be chained
        {"a(a)a", "S T 6 ( 6 ) 6 "},
        {"", ""},
    };
    for (const auto& test : cases)
    {
        Draw(test.objects);
        EXPECT_EQ(EndFrame(), test.operations) << test.objects;
    }
}

TEST_F(RenderManager, ABatchWithoutVerticesIsNotDrawn)
{
    m_manager.GetBatchForObject(STestObject(eBaseObjectType::Coloured));
    // The shader change is still recorded; only the empty draw is left out.
    EXPECT_EQ(EndFrame(), "S ");
}

TEST_F(RenderManager, TheConsoleCanBreakEveryBatch)
{
    ConsoleVariable* const noBatch = FindConsoleVariable("render.no_batch");
    ASSERT_TRUE(noBatch);
    // The variable is global, so it is set back at the end or later tests would see no batching.
    noBatch->SetValue("1");
    Draw("aacc");
    // Each object gets its own draw, but shader and texture are still set only when they change.
    EXPECT_EQ(EndFrame(), "S T 6 6 S 6 6 ");
    noBatch->SetValue("0");
}

// Whoever still holds a batch after the next one was opened may go on filling it.
TEST_F(RenderManager, AnOlderBatchKeepsItsVertices)
{
    IRenderBatch* const older = m_manager.GetBatchForObject(STestObject(eBaseObjectType::Textured, &m_a));
    older->Append<STexturedVertex>(1)->x = 1;
    Draw("b");
    // The batch of b has been opened in between, and these vertices must still end up side by side
    // in the older one.
    older->Append<STexturedVertex>(1)->x = 2;
    Draw("b");
    const auto* const vertices = reinterpret_cast<const STexturedVertex*>(older->Vertices());
    EXPECT_EQ(older->VertexCount(), 2u);
    EXPECT_EQ(vertices[0].x, 1);
    EXPECT_EQ(vertices[1].x, 2);
    // Batches are drawn in the order they were opened, so the older one comes first with both its
    // vertices. The second b joins the first: 6 + 6 = 12.
    EXPECT_EQ(EndFrame(), "S T 2 T 12 ");
}
