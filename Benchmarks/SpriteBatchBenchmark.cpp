// How many sprites a second reach OpenGL without scene nodes: each asks for its batch and appends its six vertices.

#include "Benchmarks/MovingSprites.h"
#include "Framework/Utilities/StringHelper.h"

#include <cmath>

namespace
{

// Holds nothing but what the render manager asks for when it looks for a batch: texture, shader
// and type of vertex.
struct SBatchedSprite : IRenderable
{
    CTexture* texture;

    SObjectDrawState GetDrawState() const override
    {
        return {texture, StringHelper::HashFNV1a("default"), eBaseObjectType::Textured};
    }
};

// Turns the corners on the processor and writes them as two triangles.
void DrawSprite(const SMovingSprite& sprite)
{
    const float radians = sprite.angle * 0.0174533f;
    // Both are scaled by half the sprite's size, so the corners need only sums. At 0 degrees the
    // top left corner lies half a size left of and above the centre; at 90 degrees it lies right
    // of and above it.
    const float cosine = std::cos(radians) * c_SpriteSize * 0.5f;
    const float sine = std::sin(radians) * c_SpriteSize * 0.5f;
    // The atlas has eight by eight cells, each 0.125 wide: cell 10 starts at left 0.25 and top
    // 0.125.
    const float left = float(sprite.cell % 8) / 8.0f;
    const float top = float(sprite.cell / 8) / 8.0f;
    const STexturedVertex topLeft{sprite.x - cosine + sine, sprite.y - sine - cosine, sprite.colour, left, top};
    const STexturedVertex topRight{sprite.x + cosine + sine, sprite.y + sine - cosine, sprite.colour, left + 0.125f,
                                   top};
    const STexturedVertex bottomRight{sprite.x + cosine - sine, sprite.y + sine + cosine, sprite.colour, left + 0.125f,
                                      top + 0.125f};
    const STexturedVertex bottomLeft{sprite.x - cosine - sine, sprite.y - sine + cosine, sprite.colour, left,
                                     top + 0.125f};

    SBatchedSprite object;
    object.texture = sprite.texture;
    auto* const out = CRenderManager::GetInstance().GetBatchForObject(object)->Append<STexturedVertex>(6);
    // The triangles share the diagonal from top left to bottom right, so these two corners are
    // written twice.
    out[0] = topLeft;
    out[1] = topRight;
    out[2] = bottomRight;
    out[3] = bottomRight;
    out[4] = bottomLeft;
    out[5] = topLeft;
}

} // namespace

int main(int argc, char** argv)
{
    // There are no nodes to set up, so the preparation is empty.
    return RunSpriteBenchmark(
        argc, argv, [](const std::vector<SMovingSprite>&) {},
        [](const std::vector<SMovingSprite>& sprites)
        {
            for (const SMovingSprite& sprite : sprites)
                DrawSprite(sprite);
        });
}
