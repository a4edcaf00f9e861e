#pragma once

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Objects/UI/WidgetKit.h"

class CBaseButton;
class CCard;
class CSpriteButton;
class IButtonDelegate;
struct SButtonCB;

// A row of cards of which the one in the middle is the current one: it is full size, the others are small. It is moved
// by swiping, by the wheel, by two arrows and by the left and right keys; Enter and Space tap the current card.
class CDeck : public CDynamicScroller
{
public:
    CDeck(const IBasePointers& services, float x, float y, float width, float height);
    ~CDeck() override;

    // Also while it is invisible: this is what shows it again.
    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    // Also where it returns to after sliding.
    void SetXY(float x, float y) override;
    using CDynamicScroller::SetXY;
    // Below one half it turns invisible, and stays so.
    void SetUniformScale(float scale, bool allowNegative = false) override;
    void OnDeleteChildren() override;

    // "PrevCard" and "NextCard". The delegate passes what it hears on to HandleArrowEvent.
    void CreateArrowButtons(IButtonDelegate* delegate);
    // After the screen's size has changed.
    void LayoutArrows();
    // Ignores other buttons.
    void HandleArrowEvent(CBaseButton* button, SButtonCB& event);
    void ScrollTo(int index);
    void JumpTo(int index); // at once
    // A tap on a card beside the current one brings it to the middle. False on the current one.
    bool ScrollToTapped(int index);
    bool IsAnimating() const;
    // A press on a card's button holds the deck. One that went as far as a swipe is no click, though.
    bool IsSwipe(const SButtonCB& event) const;

    // The first two end invisible; the other two begin after a short wait.
    void SlideOut() { m_slideOutTransition.Restart(); }
    void Gather() { m_gatherTransition.Restart(); }
    void SlideIn() { m_slideInDelayTransition.Restart(); }
    void Spread() { m_spreadDelayTransition.Restart(); }

    void LockAllCards();
    // Takes back the cards that a screen has borrowed, and shows them all.
    void ResetCards();
    void RefreshAllCards();

    // Null in an empty deck.
    CCard* GetCard(int index) const;
    CCard* GetCurrentCard() const { return GetCard(GetCentredItem()); }

    bool navigationEnabled = true; // arrows, keys and ScrollTo
    bool accelerateArrows = false; // a held arrow takes ever larger steps
    bool autoFocus = true;         // the current card grows, the others shrink
    int spreadDistance = 220;

private:
    enum eDirection : int32_t
    {
        PREVIOUS = -1,
        NEXT = 1
    };

    void PlaceArrows();
    void UpdateArrow(CSpriteButton* arrow, int limit);
    void AdvanceScrollTo(const SGameTime& time);
    void KeepArrowsFromCards();
    void StopGlideUnderPress();
    void ProcessKeys();
    void Step(eDirection direction, bool released);
    void ApplyMovement();
    void HandleMovementEnds();
    CCard* TakeBack(int index);

    IBasePointers m_services;
    CSpriteButton* m_prevArrow = nullptr; // children
    CSpriteButton* m_nextArrow = nullptr;
    // Each rests paused at its start.
    TransitionSlot m_slideInTransition;
    TransitionSlot m_slideOutTransition;
    TransitionSlot m_spreadTransition;
    TransitionSlot m_gatherTransition;
    TransitionSlot m_spreadDelayTransition;
    TransitionSlot m_slideInDelayTransition;
    CVec2 m_home;
    bool m_pressedArrow = false;
    bool m_scrollingToTarget = false;
    int m_targetIndex = 0;
    int m_selectedIndex = 0; // the current card as of the last input pass without a drag
    CArrowRepeat m_arrowRepeat;
    int m_arrowStep = 1;
    double m_repeatStartTime = 0.0; // total time, seconds
};
