/*
 * Runs whole scenes in a window and compares single pixels, received clicks or log lines with what
 * is expected. A scene runner opens a scene by name, feeds it pointer and key input and steps
 * frames; pictures are taken after such steps, so that input and resizing have had their effect.
 */
#include "Framework/BaseApplication/App.h"
#include "Framework/IO/Input.h"
#include "Game/Managers/GameSFXManager.h"
#include "Tests/Scenes/PopupOverHudScene.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SceneRunner.h"

#include <gmock/gmock.h>

TEST(App, FillsTheViewportOfAWindowOfAnyShape)
{
    constexpr CRGBA c_fence{122, 79, 42, 255};
    constexpr CRGBA c_grass{126, 200, 80, 255};

    struct SCase
    {
        int width, height;            // the window
        int left, top, right, bottom; // the first and last pixels of the viewport
    };
    CSceneRunner runner;
    ASSERT_TRUE(runner.Open("Field")) << runner.GetError();
    // The viewport is centred and keeps between 4:3 and 16:9. 2560x1080 is too wide: 1920 columns
    // are used and (2560 - 1920) / 2 = 320 are left over on each side. 1024x1024 is too tall: 768
    // rows are used, with 128 left above and below.
    for (const SCase& c : {SCase{1920, 1080, 0, 0, 1919, 1079}, SCase{2560, 1080, 320, 0, 2239, 1079},
                           SCase{1024, 1024, 0, 128, 1023, 895}})
    {
        SCOPED_TRACE(c.width);
        runner.Resize(c.width, c.height);
        runner.Step(2);
        const SPicture picture = runner.TakePicture();
        EXPECT_EQ(picture.width, c.width);
        EXPECT_EQ(picture.At(c.left, c.top), c_fence);
        EXPECT_EQ(picture.At(c.right, c.bottom), c_fence);
        EXPECT_EQ(picture.At(c.width / 2, c.height / 2), c_grass);
        // Without bars the point lies outside the picture, at column -1 or one row past the last,
        // where At() is expected to give a default colour.
        EXPECT_EQ(picture.At(c.left - 1, c.height / 2), c.left > 0 ? c_Black : CRGBA());
        EXPECT_EQ(picture.At(c.width / 2, c.bottom + 1), c.top > 0 ? c_Black : CRGBA());
    }
}

TEST(App, DrawsACursorOfItsOwnAtThePointer)
{
    constexpr CRGBA c_paw{242, 162, 51, 255};
    CSceneRunner runner;
    ASSERT_TRUE(runner.Open("Field")) << runner.GetError();
    const auto seen = [&](float x, float y) // 15 units right of and below the tip is the middle of the paw
    {
        // x = 256 falls on column 640 and a unit is 1.875 pixels, so x + 15 lies (x - 241) units
        // from there. For (100, 100) that gives column 376, row 215.
        return runner.TakePicture().At(640 + static_cast<int>((x - 241) * 1.875f), static_cast<int>((y + 15) * 1.875f));
    };

    runner.Move(100, 100);
    runner.Step(3);
    EXPECT_NE(seen(100, 100), c_paw);
    runner.GetApp().SetSoftwareCursor(true);
    runner.Step(3);
    EXPECT_EQ(seen(100, 100), c_paw);
    runner.Press(200, 50);
    runner.Step(3);
    EXPECT_EQ(seen(200, 50), c_paw);
    runner.Release(300, 60);
    runner.Step(3);
    EXPECT_EQ(seen(300, 60), c_paw);
    EXPECT_NE(seen(200, 50), c_paw);
}

TEST(App, WithoutASoundDeviceNoSoundIsMissed)
{
    CLogCapture log;
    setenv("SDL_AUDIODRIVER", "none", 1);
    CSceneRunner runner;
    // The runner has been built with the driver that fails, so the dummy is put back at once for
    // whatever runs next.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(runner.Open("Field")) << runner.GetError();
    EXPECT_TRUE(log.Has("Failed to init XAudio2 engine"));
    C_GameSFXManager::GetInstance().Play(SOUND_POPS);
    EXPECT_FALSE(log.Has("Playing SFX"));
}

TEST(App, ClicksOnAPopupNeverReachTheHud)
{
    CSceneRunner runner;
    ASSERT_TRUE(runner.Open("PopupOverHud")) << runner.GetError();
    auto& scene = dynamic_cast<CPopupOverHudScene&>(*runner.GetScene());

    runner.Click(200, 150);
    runner.Click(-85, 0); // beside the popup, in the corner of the window: blocked as well
    runner.Step(5);
    ASSERT_EQ(scene.GetPopup()->GetClicks().size(), 2u);
    EXPECT_EQ(scene.GetPopup()->GetClicks()[1].x, -85);
    EXPECT_TRUE(scene.GetHud()->GetClicks().empty());

    runner.PressKey(KEY_ESCAPE);
    runner.Step(3);
    // The same point as the first click. The HUD ends up with just this one, so the blocked clicks
    // were dropped and not kept for later.
    runner.Click(200, 150);
    runner.Step(3);
    EXPECT_FALSE(scene.GetPopup());
    EXPECT_EQ(scene.GetHud()->GetClicks().size(), 1u);
    EXPECT_EQ(runner.TakePicture().At(640 - 105, 360 - 79), CRGBA(214, 64, 48, 255));
}
