/*
 * Opens and closes a screen, twelve times over, that asks for assets which cannot all be had. It
 * must start running in spite of the missing ones, and the two registered textures must be free of
 * references and requests at the end.
 */
#include "Framework/BaseApplication/AssetBag.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

class CNeedyScreen : public CBaseScreen
{
public:
    CNeedyScreen() : CBaseScreen("Needy") {}
    // Just one of the four requests can succeed: one texture is registered with a file that is not
    // there, and the last two names are unknown.
    void PreloadAssets() override
    {
        for (const char* texture : {"InGame", "a lost download", "never registered"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, texture);
        StartUsingAsset(CAssetBag::ASSET_FONT, "never registered");
    }
};

} // namespace

TEST(AssetBag, ScreensOpenWhateverIsMissingAndGiveAllBack)
{
    CSceneRunner runner({.width = 320, .height = 240});
    CTextureManager& textures = *runner.GetApp().textureManager;
    textures.CreateTexture("a lost download", "/nowhere/lost.png", eTextureType::Png, eTextureSize::None, false,
                           eTextureStorage::External);
    for (int time = 0; time < 12; ++time)
    {
        ASSERT_TRUE(runner.Open(std::make_unique<CNeedyScreen>())) << runner.GetError();
        ASSERT_EQ(runner.GetScene()->GetState(), CBaseScreen::STATE_RUNNING);
        EXPECT_EQ(textures.GetTexturePtr("InGame")->state, eTextureState::Ready);
        runner.GetScene()->MarkForRemoval();
        // Twelve rounds give 0, 1, 2 and 3 steps three times each.
        runner.Step(time % 4); // the next one opens while the textures are there, on their way out, or gone
    }
    runner.Step(4);
    for (const char* texture : {"InGame", "a lost download"})
    {
        EXPECT_EQ(textures.GetTextureReferenceCount(texture), 0) << texture;
        EXPECT_FALSE(textures.IsTextureRequested(texture)) << texture;
    }
}
