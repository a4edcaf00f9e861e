#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <functional>

class CDeck;

// Two decks in one place: the cards of the back deck tell more about the front deck's current one. The deck that is not
// shown hangs outside the tree, since hidden buttons would still take clicks; and while IsTurning the screen must pass
// no input to either.
class CDeckPair : public CBasePositionableObject
{
public:
    // Both become its own.
    CDeckPair(CDeck* front, CDeck* back);
    ~CDeckPair() override;

    void Process(const SGameTime& time) override;

    void ShowBack(int card);
    void ShowFront();
    bool IsShowingBack() const { return m_showingBack; }
    bool IsTurning() const { return m_turning; }
    CDeck& GetShownDeck() const { return m_showingBack ? *m_back : *m_front; }
    void LayoutArrows();

    std::function<void()> onTurned; // when the other deck has come to rest

private:
    void BeginTurn();

    CDeck* const m_front;
    CDeck* const m_back;
    OwnedTree<> m_aside;
    bool m_showingBack = false;
    bool m_turning = false;
};
