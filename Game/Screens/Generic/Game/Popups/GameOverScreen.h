#pragma once

#include "Game/Screens/Generic/Game/Popups/GamePopup.h"

struct SGameOverScreenPacket;

// Says why the game was lost, gives a tip, and offers to continue for monkey money, to try again or to go home.
class CGameOverScreen : public CGamePopup
{
public:
    static constexpr uint32_t c_continuePrice = 100; // monkey money

    explicit CGameOverScreen(CGameSystemPointers* systems) : CGamePopup(systems, "GameOverScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;

private:
    std::string GetHeading(const SGameOverScreenPacket& loss) const;
    void ShowReason(const SGameOverScreenPacket& loss, float y);
    bool IsWithinReach(const std::string& tower) const;
    void ShowTip(float y);
    void OfferContinue(const CGameScreen& game);
    void ShowPurse();
    void CreateButtons(const CGameScreen& game);
    void AskForPayment();
    void OpenAgentShop();
    void Act(CGameScreen& game, const std::string& choice) override;
    void PayAndContinue(CGameScreen& game);

    std::string m_continueGift; // in words
    CTextObject* m_purseText = nullptr;
    uint64_t m_shownPurse = 0;
    bool m_agreedToPay = false;
};
