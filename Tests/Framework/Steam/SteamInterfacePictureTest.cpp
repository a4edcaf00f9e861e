/*
 * Draws avatar sprites in a real scene and compares the picture with the pixels the player's
 * client gives out. The screen fills its list through Show, Draw paints it in each frame, and the
 * test reads the result after three steps.
 */
#include "Framework/Steam/SteamInterface.h"

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Tests/Support/SceneRunner.h"
#include "Tests/Support/SteamPlayers.h"

#include <gtest/gtest.h>

namespace
{

class CAvatarScreen : public CBaseScreen
{
public:
    explicit CAvatarScreen(CSteamInterface& steam) : CBaseScreen("Avatars"), m_steam(steam) {}

    void Show(const std::string& account, uint32_t size, float x)
    {
        m_sprites.emplace_back(m_steam.CreateAvatarSprite(account, size, textureManager));
        m_sprites.back()->SetXY(CVec2(x, 192));
    }
    void Draw() override
    {
        for (const auto& sprite : m_sprites)
            sprite->Draw(true);
    }

private:
    // Kept by reference, so the interface must outlive the screen; the test therefore creates it
    // before the runner.
    CSteamInterface& m_steam;
    std::vector<std::unique_ptr<CSprite>> m_sprites;
};

} // namespace

TEST(SteamInterfacePicture, ShowsAvatarsInTheSizeOfTheFirstRequest)
{
    SSteamPlayer player(1);
    CSteamInterface steam(player.client.get());
    CSceneRunner runner({.width = 1024, .height = 768});
    auto screen = std::make_unique<CAvatarScreen>(steam);
    // Taken before the move, since screen is empty afterwards.
    CAvatarScreen& avatars = *screen;
    ASSERT_TRUE(runner.Open(std::move(screen))) << runner.GetError();
    avatars.Show("1", 92, 60);
    avatars.Show("1", 184, 180); // as large as the first
    avatars.Show("2", 92, 300);
    runner.Step(3);
    const SPicture picture = runner.TakePicture();

    std::vector<uint8_t> pixels;
    player->Avatar(SteamUser(1), pixels);
    // A sprite at x = 60 has its centre at pixel 120, and its 92 units cover 184 pixels, so it
    // starts at 120 - 92 = 28. The second starts at 360 - 92 = 268, with the same width although
    // 184 was asked for.
    for (const int left : {120 - 92, 360 - 92}) // of the first two, at two pixels a unit
        for (int y = 12; y < 184; y += 23)
            for (int x = 12; x < 184; x += 23)
                ASSERT_EQ(picture.At(left + x, 384 - 92 + y).r, pixels[static_cast<size_t>(y * 184 + x) * 4]);
}
