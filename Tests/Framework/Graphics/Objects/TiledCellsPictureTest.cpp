/*
 * Renders two stretched copies of one sheet cell edge to edge and reads the picture back, to see
 * that no seam shows where they meet.
 */
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

// Two copies of a cell that fills its frame, stretched far and side by side.
class CStretchedPair : public CBaseScreen
{
public:
    CStretchedPair() : CBaseScreen("StretchedPair") {}
    void PreloadAssets() override { StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet"); }
    void Draw() override
    {
        for (const float x : {156.0f, 356.0f})
        {
            CSprite tile(textureManager->GetSpriteInfoPtr("shared_sheet", "green_xp_bar"), false, x, 192.0f);
            // Each tile becomes 200 wide around its x, so they cover 56 to 256 and 256 to 456.
            tile.SetScale(200.0f / tile.GetWidth(), 4.0f);
            tile.Draw(true);
        }
    }
};

} // namespace

TEST(TiledCells, ShowNoJoint)
{
    CSceneRunner runner{{1024, 768}};
    ASSERT_TRUE(runner.Open(std::make_unique<CStretchedPair>())) << runner.GetError();
    runner.Step(2);
    const SPicture picture = runner.TakePicture();
    // Proves that a tile was drawn at all; an empty picture would also show no joint.
    ASSERT_NE(picture.At(312, 384), picture.At(10, 10));
    // The joint at 256 lies at pixel 512 of the picture, which is twice as large.
    for (int x = 500; x < 524; ++x)
        EXPECT_EQ(picture.At(x, 384), picture.At(312, 384)) << x;
}
