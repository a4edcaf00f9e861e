#pragma once

#include "Game/Objects/UI/WidgetKit.h"

class CBaseScreen;
class CCompoundSprite;

// The mill that carries a list of cards past the player: a valley and cogs behind the cards, beams in front of them.
class CSelectionBackdrop
{
public:
    // Has the screen load the sheets.
    explicit CSelectionBackdrop(CBaseScreen& screen);
    ~CSelectionBackdrop();

    void Process(const SGameTime& time);
    // The cogs turn with the list; its offset counts in items.
    void SyncCogsToList(float scrollOffset);
    void DrawRear();
    void DrawFront();

private:
    OwnedTree<CCompoundSprite> m_rear;
    OwnedTree<CCompoundSprite> m_cogs;
    OwnedTree<CCompoundSprite> m_front;
};
