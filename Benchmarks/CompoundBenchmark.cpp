// How long a frame of moving compound sprites takes: 5,000 of them, each with four actors that its animation moves,
// turns and stretches.

#include "Benchmarks/MovingSprites.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"

// Gives RunSpriteBenchmark two callbacks: prepare builds one stage shared by all compounds, and
// draw copies each sprite's position to the compound with the same index before updating and
// drawing the tree. The locals are kept here because both callbacks use them by reference for the
// whole run. The compounds are declared last, so they are destroyed before the root, event manager
// and stage whose addresses were handed around.
int main(int argc, char** argv)
{
    LegacyFeatures::LegacySpriteProcessing = true; // as in the game
    SSpriteInfo cell;
    SCompoundSprite stage;
    CEventManager events;
    CBasePositionableObject root;
    std::vector<std::unique_ptr<CCompoundSprite>> compounds;

    const auto prepare = [&](const std::vector<SMovingSprite>& sprites)
    {
        SSpriteCell source;
        source.textureWidth = c_AtlasSize;
        source.width = source.height = c_SpriteSize / 2.0f;
        SetupSpriteInfo(cell, source);
        cell.texture = sprites.front().texture;

        stage.animation = std::make_unique<CAnimationSystem>();
        stage.animation->length = 1.0f;
        for (uint32_t i = 0; i < 4; ++i)
        {
            stage.actors.push_back(std::make_unique<CSpriteObject>(&cell));
            Timeline timeline(5);
            // The five keys lie at 0, 0.25, 0.5, 0.75 and 1, which spans the length set above. The
            // last key equals the first in position and scale and is a full turn of 360 degrees
            // on, so the end meets the start without a jump.
            for (size_t k = 0; k < timeline.size(); ++k)
            {
                timeline[k].time = float(k) / 4.0f;
                timeline[k].position = {float(i * 8), float(k % 4)};
                timeline[k].scale = {1.0f, 1.0f + float(k % 2) * 0.2f};
                timeline[k].angle = float(k) * 90.0f;
                timeline[k].changes = KEYFRAME_POSITION | KEYFRAME_SCALE | KEYFRAME_ANGLE;
            }
            stage.animation->Add(i, std::move(timeline));
        }
        for (const SMovingSprite& sprite : sprites)
        {
            compounds.push_back(std::make_unique<CCompoundSprite>(CVec2(sprite.x, sprite.y), &stage, &events));
            // Starting angles lie between 0 and 360, so the times are spread from 0 to 1 and the
            // compounds are not all in the same pose.
            compounds.back()->SetAnimationTime(sprite.angle / 360.0f);
            root.AddChild(compounds.back().get());
        }
    };
    const auto draw = [&](const std::vector<SMovingSprite>& sprites)
    {
        for (size_t i = 0; i < sprites.size(); ++i)
            compounds[i]->SetXY(sprites[i].x, sprites[i].y);
        root.ProcessTree(SGameTime(1.0f / 60.0f));
        root.Draw(true);
    };
    return RunSpriteBenchmark(argc, argv, prepare, draw, 5000);
}
