#pragma once

// The road from the play hub to a game. The track selection shows a carousel of cards; a press on the one in the middle
// opens the mode choice over it, which opens the add-ons over itself, whose Play hands a packet to the game screen.
// After a win the game comes back here with the track and its new medals.
//
// The screen has one source file a duty: TrackSelectionScreen.cpp builds it and runs its frame,
// TrackSelectionCards.cpp makes the cards and keeps them true to the profile, TrackSelectionCarousel.cpp moves them.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/Menu/Selection/TrackProgress.h"
#include "Game/Screens/Generic/ScriptedScreen.h"

class CCompoundSprite;
class CMapSelectItem;
class CPoppingObject;
class CSelectionBackdrop;
class CStatsPanel;

// Draws the farthest item first, so that the one in the middle lies on top.
class CCenterDistScrollSorter : public CBaseScrollSorter
{
public:
    void Sort(const std::vector<CBaseScrollerItem*>& items, std::vector<int>& order) override;
};

class CTrackSelectionScreen : public CPlimbsBaseScreen,
                              public CDynamicScrollerDelegate,
                              public IButtonDelegate,
                              public ICollectibleEventHost,
                              public CObserver<CZoderiVerurUpdated>
{
public:
    explicit CTrackSelectionScreen(CGameSystemPointers* systems);
    ~CTrackSelectionScreen() override;

    void PreloadAssets() override;
    // Takes a CTrackSelectData, an SCoopTrackSelectData or nothing.
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ProcessInput(const SGameTime& time) override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override;
    void ScreenSizeChanged() override;

    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;
    void ItemTouched(CDynamicScroller* scroller, int index) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void HandleEvent(const CZoderiVerurUpdated& event) override;
    void ShowCollectibleEventPopup() override;

    // The carousel travels there, and can't be dragged on its way.
    void JumpToCard(int index);
    void JumpToDifficulty(int32_t difficulty);
    void SetMasteryMode(bool on);
    bool IsMasteryDisplayActive() const;

    const std::vector<CMapSelectItem*>& GetCards() const { return m_cards; }
    CMapSelectItem* GetCentredCard() const;       // null without cards
    int FindCard(const std::string& track) const; // -1 for none
    const CStatsPanel& GetStatsPanel() const { return *m_statsPanel; }

private:
    // TrackSelectionScreen.cpp
    void ReadScreenData(const IScreenData* data);
    void CreateButtons();
    void CreateMasteryToggle();
    void ShowMasteryState();
    void PressMasteryToggle();
    void PlaceEdges();
    void ShowPendingPopups();
    void AnnounceMastery();
    bool AnnounceCollectibleEvent();
    void AnnounceUnlockedTracks();
    void FollowModeScreen(float frameTime);

    // TrackSelectionCards.cpp
    const CTrackList& GetTrackList() const;
    void LoadJsonTrackList();
    CMapSelectItem* CreateCard(const SMapSelectInfo& info);
    CSprite* CreateNameBar(const SMapSelectInfo& info);
    void RefreshCards();
    void RevealNewMedals();
    void StreamThumbnails();
    void UnloadThumbnails();
    void UnwrapGift(CMapSelectItem& card);

    // TrackSelectionCarousel.cpp
    void CreateTrackScroller();
    void SetGroupTitle(const SMapSelectInfo& info);
    void OpenModeScreen(const SMapSelectInfo& info);
    void ProcessCarouselInput(const SGameTime& time);
    void DetectFlick();
    void StepByArrow(int cards);
    void MoveTo(int index);
    void MoveCarousel(const SGameTime& time);
    void SwipeStep(const SGameTime& time);
    void HighlightNewTrack(const SGameTime& time);
    void UpdateArrows();

    CPlayerProfileV1& m_profile;
    CTrackSelectData m_entry; // its medals are those yet to be revealed
    bool m_isCoop = false;
    bool m_viewOnly = false;

    std::unique_ptr<CSelectionBackdrop> m_backdrop;
    OwnedTree<CDynamicScroller> m_trackScroller;
    std::vector<CMapSelectItem*> m_cards; // the scroller's items
    CardCounts m_cardCounts;
    OwnedTree<CCompoundSprite> m_cardGlow; // behind a new track
    OwnedTree<CBuildingName> m_groupTitleLabel;
    int32_t m_shownGroup = -1;
    std::unique_ptr<CStatsPanel> m_statsPanel;

    OwnedTree<> m_buttonLayer;
    CPlayerCurrencyButton* m_zoderiVerurButton = nullptr;
    CSpriteButton* m_homeButton = nullptr;
    CSpriteButton* m_prevButton = nullptr;
    CSpriteButton* m_nextButton = nullptr;
    CPoppingObject* m_masteryToggleHolder = nullptr; // these four are null in co-op
    CMainButton* m_masteryToggle = nullptr;
    CSprite* m_masteryLightOn = nullptr;
    CSprite* m_masteryInfoIcon = nullptr;

    float m_lastScrollOffset = 0.0f; // units
    int m_settledIndex = 0;          // in the middle when the running drag began
    bool m_swipePending = false;     // the carousel moves by itself, to the target
    int m_swipeTargetIndex = 0;
    bool m_carouselLocked = false; // during a jump, which leaves the title alone until it lands
    float m_focusTime = 0.0f;      // seconds since another card came to the middle
    double m_lastArrowStepTime = -1.0;
    double m_pressTime = 0.0;
    double m_currentTime = 0.0;

    bool m_masteryPopupChecked = false;
    bool m_unlockPopupChecked = false;
};
