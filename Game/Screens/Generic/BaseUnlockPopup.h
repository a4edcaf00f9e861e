#pragma once

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

// Shows what has been unlocked, a page each. Derived popups fill the pages; two arrows and dragging turn them.
class CBaseUnlockPopup : public CPopupScreenBase, public CDynamicScrollerDelegate
{
public:
    CBaseUnlockPopup(CGameSystemPointers* systems, const std::string& name);

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    void CreatePageButtons(); // for more than one page
    // False when the last page has been reached.
    bool TurnToNextPage();

    CDynamicScroller* m_pages = nullptr; // below the main root

private:
    CSpriteButton* CreatePageButton(const char* name, float direction);
    void PlacePageButtons();
    void TurnPage(int pages);

    CSpriteButton* m_previous = nullptr;
    CSpriteButton* m_next = nullptr;
    int m_turn = -1; // the running change of pages
};

// A popup without content.
class CToggleUnlockPopup : public CBaseUnlockPopup
{
public:
    explicit CToggleUnlockPopup(CGameSystemPointers* systems) : CBaseUnlockPopup(systems, "ToggleUnlockPopup") {}
};
