#pragma once

#include "Game/Screens/Generic/Menu/Decks/AskingShopScreen.h"

class CDeckPair;
class CSpecialtyBuildingItem;

// The land and the buildings that may stand on it, one at a time; behind each building, its four tiers. A building
// that has just been bought is switched on.
class CSpecialtiesScreen : public CAskingShopScreen
{
public:
    explicit CSpecialtiesScreen(CGameSystemPointers* systems) : CAskingShopScreen(systems, "SpecialtiesScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void SetPopupState(ePopupState state) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

    CDeckPair& GetDecks() const { return *m_decks; }

private:
    uint32_t GetPrice(const CCard& card) const override;
    void Buy(CCard& card) override;
    void DescribeHelp(SInfoBoxPopUpData& help) override;

    int AddBuildings(); // gives the index of the one that is on
    void CreateTierDeck();
    CSpecialtyBuildingItem* GetCurrentBuilding() const;
    uint32_t GetLevel(const CSpecialtyBuildingItem& building) const;
    std::string DescribeNextLevel(const CSpecialtyBuildingItem& building) const;
    void ShowCaption();
    void ShowTiers();
    void SwitchBuilding(const std::string& file, bool on);
    void Commit();

    CDeckPair* m_decks = nullptr; // in the main layer
    CDeck* m_tiers = nullptr;
    CTextObject* m_caption = nullptr;
    bool m_buttonTookPress = false; // in this input pass, so it is no tap on a card
};
