#include "Game/Managers/GameSystemPointers.h"

CGameSystemPointers::CGameSystemPointers(const IBasePointers& services) : IBasePointers(services)
{
    trackList.Load(fileIO, "tracklist.json");
    coopTrackList.Load(fileIO, "coop_tracklist.json");
}
