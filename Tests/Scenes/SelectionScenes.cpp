/*
 * Opens the game's own selection and menu screens for players at different stages. Each scene
 * fetches the systems, changes the profile in them and only then makes the screen, so that the
 * screen finds the finished player from the start. The veteran's profile is the base for three of
 * the four scenes.
 */
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Takes a plain function pointer, which a lambda without captures also converts to; the new
// player's scene passes an empty one.
std::unique_ptr<CBaseScreen> MakeTrackSelection(void (*preparePlayer)(CGameSystemPointers&))
{
    CGameSystemPointers* const systems = GetSceneSystems();
    preparePlayer(*systems);
    return std::make_unique<CTrackSelectionScreen>(systems);
}

// Has every medal on the beginner tracks and one on each other, and has yet to hear of the advanced ones.
void MakeVeteran(CGameSystemPointers& systems)
{
    CPlayerProfileV1& player = *systems.profile;
    player.Rank = 35;
    player.ZoderiVerur = 5000;
    player.Mastery.UnlockedLevel = 1;
    const std::vector<STrack> tracks = systems.trackList.GetAllTracks();
    for (const STrack& track : tracks)
    {
        // Beginner tracks pass for each medal, the others for bronze alone.
        for (const auto& [medal, flag] : c_medalFlags)
        {
            if (track.DIFFICULTY == TRACK_GROUP_BEGINNER || medal == MEDAL_BRONZE)
                player.SetMapMedal(track.ID, medal);
        }
        if (track.DIFFICULTY != TRACK_GROUP_ADVANCED)
            player.MarkMapUnlockViewed(track.ID);
    }
    // Mastery medals are stored under the track's ID with a suffix. This needs at least one track
    // in the list.
    player.SetMapMedal(AddMasterySuffix(tracks.front().ID), MEDAL_SILVER);
}

void EarnMastery(CGameSystemPointers& systems)
{
    MakeVeteran(systems);
    // The medals stay while the level goes back to 0, which leaves mastery to be announced.
    systems.profile->Mastery.UnlockedLevel = 0;
}

// The same player, who has been told everything and has all towers but the present.
std::unique_ptr<CBaseScreen> MakeVeteranTown()
{
    CGameSystemPointers* const systems = GetSceneSystems();
    MakeVeteran(*systems);
    CPlayerProfileV1& player = *systems->profile;
    player.Tokens = 12;
    player.MarkGenericUnlockViewed("WelcomePopup4.0");
    // Covers the advanced tracks too, which MakeVeteran leaves unviewed.
    for (const STrack& track : systems->trackList.GetAllTracks())
        player.MarkMapUnlockViewed(track.ID);
    // Tower types are single bits, so doubling steps from one to the next: a first value of 1
    // would give 1, 2, 4. The end itself is left out.
    for (uint64_t type = TOWER_DIRU_RIDAZE; type < TOWER_REZADI_DAD; type <<= 1)
        player.UnlockTower(type);
    return GetScreen("MainMenuScreen", systems);
}

const CSceneEntry s_veteranTown("VeteranTown", "The town of a player of rank 35", MakeVeteranTown);
const CSceneEntry s_newMaster("NewMaster", "The carousel announces mastery, then new tracks",
                              [] { return MakeTrackSelection(EarnMastery); });
const CSceneEntry s_trackSelection("TrackSelection", "The carousel of a new player",
                                   [] { return MakeTrackSelection([](CGameSystemPointers&) {}); }),
    s_veteranSelection("VeteranSelection", "The carousel of a player of rank 35, with medals and mastery",
                       [] { return MakeTrackSelection(MakeVeteran); });

} // namespace
