/*
 * Checks two services of the base screen without opening the whole game. One is the count of new
 * tracks, taken from a track list, the player's progress and the unlocked towers. The other is
 * loading the game's texture ahead, which must neither hold up the closing of a screen nor leave a
 * reference behind.
 */
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

TEST(PlimbsBaseScreen, CountsTheNewTracksThatThePlayerSeesAndHasNotPlayed)
{
    CHeadlessGame game;
    // "old" lacks the flag the others carry and "played" has progress 40, so neither counts.
    // "opened" counts with progress 0, and "gift" waits for its tower, which makes 1 and, after
    // the unlock, 2.
    game.Define("coop_tracklist.json",
                R"({"Size": [1, 1], "DifficultyColours": [], "DifficultyDescriptions": [], "Tracks": [
        [0, "old", "", 0, 0, false, false, false, []],
        [0, "played", "", 0, 0, false, true, false, []],
        [0, "opened", "", 0, 0, false, true, false, []],
        [0, "gift", "", 0, 0, false, true, true, ["TackTower"]]]})");
    game.systems.coopTrackList = {};
    game.systems.coopTrackList.Load(game.systems.fileIO, "coop_tracklist.json");
    CPlayerProfileV1& player = *game.systems.profile;
    player.SetMapProgress("played_coop", 40, 0);
    player.SetMapProgress("opened_coop", 0, 0);
    // Progress without the suffix belongs to another mode and must not make the coop track count
    // as played.
    player.SetMapProgress("opened", 40, 0);

    const CPlimbsBaseScreen screen("Menu", &game.systems);
    EXPECT_EQ(screen.CountTracksInListFile("coop_tracklist.json", "_coop"), 1);
    player.UnlockTower(TOWER_TACK_TOWER);
    EXPECT_EQ(screen.CountTracksInListFile("coop_tracklist.json", "_coop"), 2);
}

TEST(PlimbsBaseScreen, ClosesAtOnceWhileTheGameIsBeingLoadedAhead)
{
    struct CLobby : CPlimbsBaseScreen
    {
        CLobby() : CPlimbsBaseScreen("Lobby", nullptr) {}
        void Activate() override
        {
            CPlimbsBaseScreen::Activate();
            LoadGameAhead();
        }
    };
    WinFileIO fileIO;
    CTextureLoader loader(fileIO);
    CTextureManager textures(loader, fileIO);
    textures.CreateTexture("InGame", "InGame.png", eTextureType::Png, eTextureSize::None);
    IBasePointers services;
    services.textureManager = &textures;
    services.textureLoader = &loader;
    {
        // The inner block ends the screen manager before the queue is cleared.
        CScreenManager screens(services);
        screens.AddChild(std::make_unique<CLobby>());
        screens.UpdatePass(SGameTime());
        ASSERT_EQ(textures.GetTextureReferenceCount("InGame"), 1); // without a render thread it never arrives
        // Marking alone removes nothing; the update and the cleanup pass have to follow in this
        // order.
        screens.GetChildren().front()->MarkForRemoval();
        screens.UpdatePass(SGameTime());
        screens.CleanupPass();
        EXPECT_TRUE(screens.GetChildren().empty());
        EXPECT_EQ(textures.GetTextureReferenceCount("InGame"), 0);
    }
    // The queue is a singleton and outlives this test, so it is emptied while the loader and the
    // textures still exist.
    CRenderQueue::GetInstance().Clear();
}
