#pragma once

#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

// A reward that was already paid pops up, flies to its currency's button, and makes that show the new balance.
class CCurrencyRewardScreen : public CPlimbsBaseScreen
{
public:
    explicit CCurrencyRewardScreen(CGameSystemPointers* systems) : CPlimbsBaseScreen("CurrencyRewardScreen", systems) {}

    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override { m_root->Draw(true); }

private:
    std::string FormatAmount(uint64_t amount) const;
    void Arrive();

    SCurrencyRewardScreenData m_flight;
    OwnedTree<> m_root;
    TransitionSlot m_move;
    TransitionSlot m_pop;
};
