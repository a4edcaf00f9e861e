#pragma once

#include "Game/Objects/Profile/GameScreenPacket.h"

#include <vector>

class CGameProfile;
class CPlayerProfileV1;
struct STrack;

// The two games that the play hub starts by itself.

// The first track on Easy, the first time. Later a track that is open by rank and lacks a medal: the easiest medal
// first, and for each the easiest class of tracks first. With all medals won, any open track on Hard.
SGameScreenPacket BuildQuickPlayPacket(const CPlayerProfileV1& player, const std::vector<STrack>& tracks);

SGameScreenPacket BuildResumePacket(const CGameProfile& saved);
