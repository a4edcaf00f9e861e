#pragma once

// The road from the play hub to a game. The track selection shows a carousel of cards; a press on the one in the middle
// opens the mode choice over it, which opens the add-ons over itself, whose Play hands a packet to the game screen.
// After a win the game comes back here with the track and its new medals.
//
// The screen has one source file a duty: TrackSelectionScreen.cpp builds it and runs its frame,
// TrackSelectionCards.cpp makes the cards and keeps them true to the profile, TrackSelectionCarousel.cpp moves them.
// Of the timed events, TrackSelectionEvents.cpp has the cards and badges, TrackSelectionEventButtons.cpp the buttons.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Profile/EventCycleInfo.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/ScriptedScreen.h"

class CCompoundSprite;
class CEventButton;
class CEventFlyIn;
class CMapSelectItem;
class CPoppingObject;
class CSelectionBackdrop;
class CStatsPanel;
class CTrackBadges;
struct SGameScreenPacket;
struct SEventCardLook;
struct SGameModeScreenPacket;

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
                              public CObservers<CZoderiVerurUpdated, CBossUpdatedEvent, CollectibleRewardIndexUpdated>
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
    void HandleEvent(const CBossUpdatedEvent& event) override;
    void HandleEvent(const CollectibleRewardIndexUpdated&) override { RefreshEventBadges(); }
    void ShowCollectibleEventPopup() override;

    // The carousel travels there, and can't be dragged on its way.
    void JumpToCard(int index);
    void JumpToDifficulty(int32_t difficulty);
    void SetMasteryMode(bool on);
    bool IsMasteryDisplayActive() const;

    const std::vector<CMapSelectItem*>& GetCards() const { return m_cards; }
    CMapSelectItem* GetCentredCard() const;       // null without cards
    int FindCard(const std::string& track) const; // -1 for none; never an event's card
    const CStatsPanel& GetStatsPanel() const { return *m_statsPanel; }

private:
    // From the top of their column.
    enum eEventButton
    {
        EVENT_COLLECTIBLE,
        EVENT_BOSS,
        EVENT_PLIMB_HUNT,
        EVENT_PREFERRED_MONKEY,
        EVENT_MONKEY_TEAM,
        EVENT_BUTTON_COUNT
    };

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
    CMapSelectItem* CreateCard(const SMapSelectInfo& info, const char* border = "map_border_compound.json");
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

    // TrackSelectionEvents.cpp
    void PrepareEvents();
    void UpdateEventManagers();
    bool ReadCycles();
    void ChooseEventFocus();
    void BuildEventCard();
    void InsertEventCard(const SEventCardLook& look, const std::string& track, const std::string& eventId);
    void RefreshMixNMatchCard();
    void LockEndedEventCard();
    bool IsEventCardDone() const;
    void CreateTitleIcons();
    void ProcessTitleIcons(const SGameTime& time);
    void RefreshEventBadges();
    void RefreshBanners();
    void UpdateCollectibleMap();
    void ProcessEvents(const SGameTime& time);
    void RefreshEvents();
    void AddTeamEvents(SGameModeScreenPacket& choice) const;
    void PressEventCard(const std::string& name);
    void StartCycleGame(const SEventCycle& cycle, bool completed, int32_t completedText,
                        const SGameScreenPacket& packet);
    void OpenPlimbvasionScreen();
    void LeaveMasteryMode();
    bool IsPreferredMonkeyOpen() const;
    bool IsMonkeyTeamOpen() const;

    // TrackSelectionEventButtons.cpp
    void CreateEventButtons();
    void CreateFlyIns();
    void ArrangeEventButtons();
    bool IsEventButtonDue(eEventButton kind) const;
    void RefreshEventButtons();
    void RefreshCollectibleButton();
    void RefreshBossButton();
    void AnimateEventButtons(const SGameTime& time);
    int64_t GetSecondsToNextHunt() const;
    void PressEventButton(eEventButton kind);
    void JumpToBadge(bool (CTrackBadges::*hasBadge)() const);
    void ShowTeamEvent(const SEventCycle& cycle, bool open, int32_t title, const char* explanation);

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

    CMapSelectItem* m_eventCard = nullptr; // the first card, if there is one
    std::string m_eventCardId;             // of its event
    bool m_eventCardEnded = false;
    OwnedTree<> m_eventTrackOverlay;                                   // the event's icon on both sides of the title
    std::array<CEventButton*, EVENT_BUTTON_COUNT> m_eventButtons = {}; // null while the event has none
    CEventFlyIn* m_collectFlyIn = nullptr;
    CEventFlyIn* m_plimbHuntFlyIn = nullptr;
    bool m_bossButtonFades = false;
    CTheCrucibleInfo m_crucible; // the cycles that are shown
    CMixNMatchInfo m_mixNMatch;
    CPreferredMonkeyInfo m_preferredMonkey;
    CMonkeyTeamInfo m_monkeyTeam;
    float m_eventRefreshTimer = 0.0f;

    float m_lastScrollOffset = 0.0f; // units
    int m_settledIndex = 0;          // in the middle when the running drag began
    bool m_swipePending = false;     // the carousel moves by itself, to the target
    int m_swipeTargetIndex = 0;
    bool m_carouselLocked = false; // during a jump, which leaves the title alone until it lands
    float m_focusTime = 0.0f;      // seconds since another card came to the middle
    CArrowRepeat m_arrowRepeat;
    double m_pressTime = 0.0;
    double m_currentTime = 0.0;

    bool m_masteryPopupChecked = false;
    bool m_unlockPopupChecked = false;
};
