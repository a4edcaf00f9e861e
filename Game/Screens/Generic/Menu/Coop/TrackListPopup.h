#pragma once

#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CDeck;
class CTrackCard;

// Every co-op track with the medals won on it, to leaf through. The medals swing while the deck moves.
class CTrackListPopup : public CPopupScreenBase
{
public:
    explicit CTrackListPopup(CGameSystemPointers* systems) : CPopupScreenBase(systems, "TrackListPopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    const std::vector<CTrackCard*>& GetCards() const { return m_cards; }

private:
    void CreateCorners();
    void LoadCoopTrackList();
    bool IsCoopTrackUnlocked(SMapSelectInfo track, const CardCounts& listedBefore) const;
    void CreateDeck();
    void SwingMedals(float frameTime);

    CDeck* m_deck = nullptr;          // below the main root
    std::vector<CTrackCard*> m_cards; // the deck's
    float m_lastDeckOffset = 0.0f;
};
