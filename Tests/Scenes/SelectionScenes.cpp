#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Tests/Scenes/Scene.h"

namespace
{

std::unique_ptr<CBaseScreen> MakeTrackSelection(void (*preparePlayer)(CGameSystemPointers&))
{
    CGameSystemPointers* const systems = static_cast<CPlimbWarsGame*>(CApp::sm_pApp)->GetGameSystems();
    C_GameMusicManager::GetInstance().Init(systems); // as the splash would have
    C_GameSFXManager::GetInstance().Init(systems);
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
        for (const auto& [medal, flag] : c_medalFlags)
        {
            if (track.DIFFICULTY == TRACK_GROUP_BEGINNER || medal == MEDAL_BRONZE)
                player.SetMapMedal(track.ID, medal);
        }
        if (track.DIFFICULTY != TRACK_GROUP_ADVANCED)
            player.MarkMapUnlockViewed(track.ID);
    }
    player.SetMapMedal(AddMasterySuffix(tracks.front().ID), MEDAL_SILVER);
}

const CSceneEntry s_trackSelection("TrackSelection", "The carousel of a new player",
                                   [] { return MakeTrackSelection([](CGameSystemPointers&) {}); }),
    s_veteranSelection("VeteranSelection", "The carousel of a player of rank 35, with medals and mastery",
                       [] { return MakeTrackSelection(MakeVeteran); });

} // namespace
