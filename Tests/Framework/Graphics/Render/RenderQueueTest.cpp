/*
 * Checks the two-sided queue between writing and drawing: which texture commands survive, and how
 * long a frame's data stays readable. Each test writes, swaps, and then looks at the side that was
 * just written.
 */
#include "Framework/Graphics/Render/RenderQueue.h"

#include <gtest/gtest.h>

TEST(RenderQueue, TheLaterOfALoadAndAnUnloadStays)
{
    CRenderQueue queue;
    queue.AddTextureCommand(SLoadTexture{"InGame"});
    queue.AddTextureCommand(SLoadTexture{"cursor"});
    queue.AddTextureCommand(SLoadTexture{"cursor"});
    queue.AddTextureCommand(SReuploadTexture{nullptr});
    queue.AddTextureCommand(SUnloadTexture{"InGame"});
    queue.SwapBuffers();

    const std::vector<STextureCommand>& commands = queue.ReadFrame().textureCommands;
    // The repeated load of cursor is dropped, and the load of InGame gives way to its later
    // unload, so five commands become three.
    ASSERT_EQ(commands.size(), 3u);
    EXPECT_EQ(std::get<SLoadTexture>(commands[0]).name, "cursor");
    EXPECT_TRUE(std::holds_alternative<SReuploadTexture>(commands[1]));
    EXPECT_EQ(std::get<SUnloadTexture>(commands[2]).name, "InGame");
}

TEST(RenderQueue, AFrameLivesUntilItsSideIsWrittenAgain)
{
    CRenderQueue queue;
    // Three megabytes of text, to see that Store can hold a string of that size whole.
    queue.PushOperation(queue.Keep(SAddShader{queue.Store("glow"), queue.Store(std::string(3u << 20, 'v')), {}}));
    queue.NewBatch(c_ColouredFormat, eRenderMode::Coloured, eRenderPrimitive::Triangles)->Append<SColouredVertex>(500);
    queue.SwapBuffers();
    const SAddShader& shader = *std::get<const SAddShader*>(queue.ReadFrame().operations[0]);
    EXPECT_EQ(shader.name, "glow");
    EXPECT_EQ(shader.vertexSource.size(), 3u << 20);
    EXPECT_EQ(queue.ReadFrame().colouredVertices.Size(), 500 * sizeof(SColouredVertex));

    // Shows the other side, which was never written, and clears the first one for writing. The
    // shader reference above is not valid beyond this point; the next swap shows the first side
    // again, now empty.
    queue.SwapBuffers();
    EXPECT_TRUE(queue.ReadFrame().operations.empty());
    queue.SwapBuffers();
    EXPECT_TRUE(queue.ReadFrame().operations.empty());
    EXPECT_EQ(queue.ReadFrame().colouredVertices.Size(), 0u);
}
