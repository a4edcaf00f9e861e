#pragma once

#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Daily/DailyPopup.h"

class CCompoundSprite;

// The present in the town. Until enough Plimbs are popped it shows a tag with how many are missing; then it opens,
// unlocks the tower in it, and shows that between the two tracks that come with it. Nothing interrupts the show.
class CPresentPopUp : public CDailyPopup
{
public:
    explicit CPresentPopUp(CGameSystemPointers* systems) : CDailyPopup(systems, "PresentPopUp") {}

    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void BackButtonPressed() override;
    void SetPopupState(ePopupState state) override;

private:
    enum class eShow
    {
        Wrapped, // while the popup opens
        Unwrapping,
        Flash,
        Gifts,
        Name,
        Description,
        Over // also where there is only the tag
    };
    struct SGift
    {
        CBasePositionableObject* object;
        TransitionSlot pop;
    };

    uint64_t GetPopsNeeded() const;
    void CreateTag(uint64_t pops);
    void CreatePresent();
    void AddGift(CBasePositionableObject* object);
    CBasePositionableObject* CreateReveal();

    void AdvanceShow();
    void OpenPresent();
    void AdvanceFlash();
    void AdvanceGifts();

    eShow m_show = eShow::Over;
    CCompoundSprite* m_present = nullptr; // these hang in the main root
    CColouredQuad* m_flashQuad = nullptr;
    CTextObject* m_description = nullptr;
    std::vector<SGift> m_gifts; // the tracks, then the tower
    TransitionSlot m_flash;
    TransitionSlot m_descriptionPop;
};
