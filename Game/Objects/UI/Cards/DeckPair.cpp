/*
 * Turns between two decks by starting the exit of one and the entrance of the other, then waiting
 * in Process until the first is invisible and the second is visible and at rest. Only then does
 * the leaving deck go under m_aside, which ends the turn.
 */
#include "Game/Objects/UI/Cards/DeckPair.h"

#include "Game/Objects/UI/Cards/Deck.h"

CDeckPair::CDeckPair(CDeck* front, CDeck* back) : m_front(front), m_back(back), m_aside(new CBasePositionableObject)
{
    AddChild(front);
    m_aside->AddChild(back);
    back->SetVisible(false);
}

CDeckPair::~CDeckPair()
{
    DeleteChildren();
}

void CDeckPair::ShowBack(int card)
{
    if (m_turning || m_showingBack)
        return;
    m_front->JumpTo(m_front->GetCentredItem()); // it may still be gliding, to another card
    m_back->JumpTo(card);
    m_front->SlideOut();
    m_back->Spread();
    BeginTurn();
}

void CDeckPair::ShowFront()
{
    if (m_turning || !m_showingBack)
        return;
    m_back->Gather();
    m_front->SlideIn();
    BeginTurn();
}

void CDeckPair::BeginTurn()
{
    m_turning = true;
    m_showingBack = !m_showingBack;
    AddChild(&GetShownDeck());
}

void CDeckPair::Process(const SGameTime&)
{
    CDeck* const leaving = m_showingBack ? m_front : m_back;
    if (!m_turning || leaving->IsVisible() || !GetShownDeck().IsVisible() || GetShownDeck().IsAnimating())
        return;
    m_aside->AddChild(leaving);
    // Cleared before the callback, so that onTurned may itself start the next turn.
    m_turning = false;
    if (onTurned)
        onTurned();
}

void CDeckPair::LayoutArrows()
{
    m_front->LayoutArrows();
    m_back->LayoutArrows();
}
