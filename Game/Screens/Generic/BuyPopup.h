#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

struct SBuyPopupData;

// Asks before a currency is spent, or gives a notice with one button. It spends nothing itself: whoever opened it hears
// "BuyYes", "BuyNo", "BuyPopUpOk" or "AcceptGift" at once, and closes it unless it was told to close on any button.
class CBuyPopup : public CPopupScreenBase
{
public:
    explicit CBuyPopup(CGameSystemPointers* systems) : CPopupScreenBase(systems, "BuyPopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    virtual void CreateBackdrop(const std::string& title);
    virtual void CreateBody(const std::string& text);
    virtual bool IsGift(const SBuyPopupData& offer) const; // which cannot be declined

private:
    void CreateItem(const SBuyPopupData& offer);
    void CreateBuyButton(const SBuyPopupData& offer);
    void Report(const SBuyPopupData& offer);

    CTrackedPointer<IButtonDelegate> m_listener;
    bool m_closeOnAnyButton = false;
};

// The same on a wooden card.
class CBuyPopupCard : public CBuyPopup
{
public:
    using CBuyPopup::CBuyPopup;
    void BackButtonPressed() override;

private:
    void CreateBackdrop(const std::string& title) override;
    void CreateBody(const std::string& text) override;
    bool IsGift(const SBuyPopupData&) const override { return false; }
};
