#pragma once

#include "Framework/Utilities/BasePointers.h"
#include "Game/Objects/Maps/TrackList.h"

class C_AdManager;
class CLiveContent;
class CSteamCloud;

// The game's systems beside the engine's services: one record that every game screen, factory and manager is given, so
// that each reaches the others through it and none holds another. The application creates it at start-up.
struct CGameSystemPointers : public IBasePointers
{
    explicit CGameSystemPointers(const IBasePointers& services);
    CGameSystemPointers(const CGameSystemPointers&) = delete;
    CGameSystemPointers& operator=(const CGameSystemPointers&) = delete;

    // The application's.
    CSteamCloud* cloudSave = nullptr;
    C_AdManager* adManager = nullptr;
    CLiveContent* liveContent = nullptr;

    CTrackList trackList;
    CTrackList coopTrackList;
};
