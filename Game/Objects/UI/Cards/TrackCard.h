#pragma once

#include "Game/Objects/Profile/PlayerState.h"
#include "Game/Objects/UI/Cards/CardUpgrades.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"

#include <array>

// A track of the co-op list, with the medals won on it hanging from six pins. It is only there to be looked at.
class CTrackCard : public CCardUpgrades
{
public:
    CTrackCard(CGameSystemPointers* systems, SSpriteInfo* thumbnail, SMapSelectInfo track);

    void Process(const SGameTime& time) override;

    void ShowCoopMedal(eMedal medal);
    // Turns those that are shown further by that many degrees, up to the limit.
    void SwingMedals(float degrees, float limit);

    const SMapSelectInfo info;
    // Each turns about its pin, and swings back by itself.
    std::array<CBasePositionableObject*, 6> medalSlots = {};

private:
    void FitToFrame();
    void CreateMedalRow();

    std::array<CSprite*, 6> m_coopMedals = {};
};
