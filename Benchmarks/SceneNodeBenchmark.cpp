// How many sprites a second the scene tree moves, processes and draws: each is a node below one root and gets a new
// place and angle every frame.

#include "Benchmarks/MovingSprites.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"

#include <array>

int main(int argc, char** argv)
{
    LegacyFeatures::LegacySpriteProcessing = true; // as in the game
    // The sprites get pointers into this array, so it is declared before them and outlives them.
    std::array<SSpriteInfo, 64> cells;
    // The root is given plain pointers; the sprites themselves belong to nodes.
    CBasePositionableObject root;
    std::vector<std::unique_ptr<CSprite>> nodes;

    const auto prepare = [&](const std::vector<SMovingSprite>& sprites)
    {
        SSpriteCell cell;
        cell.textureWidth = c_AtlasSize;
        cell.width = cell.height = c_AtlasSize / 8.0f;
        // Cell size times scale gives c_SpriteSize, whatever the size of the atlas.
        cell.scale = {c_SpriteSize / cell.width, c_SpriteSize / cell.height};
        // Eight cells make a row: cell 10 lies in column 2 of row 1, at x = 2 * width and y = 1 *
        // height.
        for (size_t i = 0; i < cells.size(); ++i)
        {
            cell.x = float(i % 8) * cell.width;
            cell.y = float(i / 8) * cell.height;
            SetupSpriteInfo(cells[i], cell);
        }
        for (const SMovingSprite& sprite : sprites)
        {
            cells[sprite.cell].texture = sprite.texture;
            nodes.push_back(std::make_unique<CSprite>(&cells[sprite.cell], false, sprite.x, sprite.y));
            nodes.back()->SetColour(sprite.colour);
            root.AddChild(nodes.back().get());
        }
    };
    const auto draw = [&](const std::vector<SMovingSprite>& sprites)
    {
        // Node i was made from sprite i, so prepare must have run before, with at least as many
        // sprites in the same order.
        for (size_t i = 0; i < sprites.size(); ++i)
        {
            nodes[i]->SetXY(sprites[i].x, sprites[i].y);
            nodes[i]->SetAngle(sprites[i].angle);
        }
        root.ProcessTree(SGameTime(1.0f / 60.0f));
        root.Draw(true);
    };
    return RunSpriteBenchmark(argc, argv, prepare, draw);
}
