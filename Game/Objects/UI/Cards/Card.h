#pragma once

// The cards that menus line up in a CDeck. A CCard moves itself: it flips edge-on and back, and grows or shrinks as it
// comes into the deck's middle and leaves it. CCardUpgrades gives it two faces and a row of buttons.
//
//     CDeck* deck = new CDeck(*systems, 0, 0, width, height);
//     deck->CreateArrowButtons(screen); // whose ButtonPressed calls deck->HandleArrowEvent
//     deck->AddItem(new CCardUpgrades(icon, font, NewLayout(*systems, "wooden_card_w_large_parch.json"), ...));
//
// The screen gives its tree the input pass (PassInputToButtons) and the process pass; no card runs its buttons itself.

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Game/Objects/UI/WidgetKit.h"

class CDeck;
struct CGameSystemPointers;

class CCard : public CBaseScrollerItem
{
public:
    static constexpr float c_smallScale = 0.75f;

    // The content becomes its first child.
    CCard(CBasePositionableObject* content, CGameSystemPointers* systems);
    ~CCard() override;

    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_content = nullptr; }

    // Reads anew what the card shows.
    virtual void Refresh() {}
    virtual void SetInputLocked(bool) {}
    // The card or its deck is moving.
    virtual bool IsBusy() const;
    // A bump does not count.
    virtual bool IsAnimating() const;
    // Of a flip's half or of a delay: compare with the slot's GetIndex.
    virtual void OnTransitionEnded(int) {}

    // A delayed one bumps as the last immediate one did.
    void Show(bool delayed, bool bump);
    void Hide(bool delayed, bool bump);
    // Edge-on and back; nothing while it is turning.
    void Flip();
    // These wait until the card stands still.
    void RequestGrow();
    void RequestShrink();

    bool IsLarge() const { return m_grow.reached; }
    bool IsSmall() const { return m_shrink.reached; }
    // Null while it is in none.
    CDeck* GetDeck() const;
    // It lies in the middle of its scroller.
    bool IsCurrent() const;

protected:
    CBasePositionableObject* m_content;
    CGameSystemPointers* const m_systems;
    // Each rests paused at its start.
    TransitionSlot m_bumpTransition;
    TransitionSlot m_flipInTransition;
    TransitionSlot m_flipOutTransition;
    TransitionSlot m_hideDelayTransition;
    TransitionSlot m_showDelayTransition;

private:
    struct SSizeChange
    {
        TransitionSlot transition;
        bool requested = false;
        bool reached = false;
    };

    bool IsTurning() const;
    void ApplyScale();
    void HandleEnds();
    static void Request(SSizeChange& change, SSizeChange& opposite);
    void StartIfRequested(SSizeChange& change, SSizeChange& opposite);

    SSizeChange m_grow;
    SSizeChange m_shrink;
    float m_sizeStartScale = 1.0f;
    bool m_bumpOnShow = true;
    bool m_bumpOnHide = true;
};
