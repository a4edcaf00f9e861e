/*
 * The common ground of the selection tests: it runs the program in a scene runner behind an empty
 * first screen, loads a short track list and offers steps such as opening the selection, pressing
 * a button or listing what is visible. SetUp fills systems and player, and OpenWith fills screen,
 * so the helpers that ask for cards need an Open before them. The program moves on when the runner
 * is stepped, which is why the input helpers step a few frames after each action. Once the
 * selection screen has been replaced, its pointer must be fetched again.
 */
#pragma once

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/SceneRunner.h"

#include <gmock/gmock.h>

#include <filesystem>

// The selection screens in the real program, with a short track list. Nothing is drawn unless a test asks for it.
class Selection : public testing::Test
{
protected:
    // Twelve cards, of which a new player can't open the last three, and a gift that he doesn't see.
    static constexpr const char* c_tracks = R"(
        [0, "monkey_lane", "", 0, 0, false, false], [0, "dock_side", "", 0, 0, false, true],
        [0, "snowy_backyard", "", 0, 0, false, false], [0, "z_factor", "", 0, 0, false, false],
        [1, "igloos", "", 0, 0, false, false], [1, "stream", "", 0, 0, false, false],
        [1, "ice_flow", "", 0, 0, false, false, true, ["RezadiDad"]], [1, "patch", "", 0, 0, false, false],
        [1, "tidal_pools", "", 0, 0, false, false], [1, "daffodils", "", 0, 0, false, false],
        [2, "slalom", "", 2, 0, false, false], [3, "promontory", "", 0, 14, false, false],
        [4, "bigfoot", "", 0, 34, false, false])";

    // With counts the runner gets a layer that counts instead of drawing; null makes it draw.
    explicit Selection(bool drawn = false) : runner({.width = 512, .height = 384, .counts = drawn ? nullptr : &counts})
    {
    }

    void SetUp() override
    {
        // The systems exist after the runner has opened a screen, so this must come before they
        // are fetched.
        ASSERT_TRUE(runner.Open(std::make_unique<CBaseScreen>("Nothing"))) << runner.GetError();
        systems = GetSceneSystems();
        player = systems->profile;
        UseTracks(c_tracks);
    }

    // Both lists; the player has heard of all their tracks.
    void UseTracks(const std::string& tracks)
    {
        // The list is written and loaded by a relative path, so the working directory moves to the
        // test folder for that time. It must be set back before the game looks for its own files
        // again.
        const std::filesystem::path gameFolder = std::filesystem::current_path();
        std::filesystem::current_path(testFolder);
        WriteTestFile("Assets/JSON/own_tracks.json",
                      R"({"Size": [250, 180], "DifficultyColours": [[0, 255, 0]], "DifficultyDescriptions": [],
                          "Tracks": [)" +
                          tracks + "]}");
        systems->trackList = {};
        systems->trackList.Load(systems->fileIO, "own_tracks.json");
        systems->coopTrackList = systems->trackList;
        std::filesystem::current_path(gameFolder);
        for (const STrack& track : systems->trackList.GetAllTracks())
            player->MarkMapUnlockViewed(track.ID);
    }

    // Leaves screen pointing at the new selection screen. The loading screen has to be gone first,
    // or it would take the input.
    void OpenWith(std::shared_ptr<const IScreenData> data)
    {
        HandOver(systems, "TrackSelectionScreen", std::move(data));
        WaitUntilGone("LoadingScreen");
        screen = &WaitFor<CTrackSelectionScreen>("TrackSelectionScreen");
        runner.Move(256.0f, 340.0f); // there is a mouse
        runner.Step(3);
    }

    void Open(const std::string& track = "")
    {
        auto entry = std::make_shared<CTrackSelectData>();
        entry->trackName = track;
        OpenWith(entry);
    }

    // Throws when the screen doesn't come, because ASSERT can't be used in a function that returns
    // a value. A screen of another type throws too, through the cast to a reference.
    template <class Screen = CPopupScreenBase> Screen& WaitFor(const std::string& name)
    {
        if (!runner.WaitForScreen(name))
            throw std::runtime_error(runner.GetError());
        return dynamic_cast<Screen&>(*systems->screenManager->FindScreenByName(name));
    }

    void WaitUntilGone(const std::string& name) { ASSERT_TRUE(runner.WaitForScreenToClose(name)) << runner.GetError(); }
    bool IsOpen(const std::string& name) { return systems->screenManager->FindScreenByName(name) != nullptr; }

    // A failed ASSERT leaves just this helper; the test itself goes on with its next line.
    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(4);
    }

    void Key(int key)
    {
        runner.PressKey(key);
        runner.Step(4);
    }

    int Centred() { return screen->GetCentredCard()->index; }
    // at() throws for an index outside the list, so a missing card can't lead to a stray read.
    CMapSelectItem& Card(const std::string& track)
    {
        return *screen->GetCards().at(static_cast<size_t>(screen->FindCard(track)));
    }

    // The texts, and the cells of the sprites, that are not hidden in a tree.
    static std::vector<std::string> Shown(const CBasePositionableObject& node)
    {
        std::vector<std::string> shown;
        // A hidden node hides its whole branch. Scale and transparency are not looked at, so
        // something shrunk to nothing is still listed.
        if (!node.IsVisible())
            return shown;
        if (const auto* const text = dynamic_cast<const CTextObject*>(&node))
            shown.push_back(text->GetText());
        else if (const auto* const sprite = dynamic_cast<const CSprite*>(&node); sprite && sprite->GetSpriteInfo())
            shown.push_back(sprite->GetSpriteInfo()->name);
        for (const CBasePositionableObject* const child : node.GetChildren())
            std::ranges::copy(Shown(*child), std::back_inserter(shown));
        return shown;
    }

    // Taken while the fixture is built, before SetUp opens the game, whose working directory is
    // another one.
    const std::filesystem::path testFolder = std::filesystem::current_path();
    // Declared before the runner, which keeps its address: members are built in this order and
    // destroyed in reverse.
    SRenderCounts counts;
    CSceneRunner runner;
    CGameSystemPointers* systems = nullptr;
    CPlayerProfileV1* player = nullptr;
    CTrackSelectionScreen* screen = nullptr;
};
