#pragma once

#include "Game/Objects/Profile/PlayerState.h"
#include "Game/Objects/UI/Cards/CardUpgrades.h"
#include "Game/Objects/UI/MedalRow.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"

#include <array>

// A track of the co-op list, with the medals won on it hanging from six pins. It is only there to be looked at.
class CTrackCard : public CCardUpgrades
{
public:
    CTrackCard(CGameSystemPointers* systems, SSpriteInfo* thumbnail, SMapSelectInfo track);

    void Process(const SGameTime& time) override;

    void ShowCoopMedal(eMedal medal);
    void SwingMedals(float degrees, float limit) { medals->Swing(degrees, limit); }

    const SMapSelectInfo info;
    CMedalRow* medals = nullptr;

private:
    void FitToFrame();
    void CreateMedalRow();

    std::array<CSprite*, CMedalRow::c_columns> m_coopMedals = {};
};
