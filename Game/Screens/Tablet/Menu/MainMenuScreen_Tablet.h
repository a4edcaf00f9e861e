#pragma once

#include "Game/Events/GameEvents.h"
#include "Game/Screens/Generic/Menu/MainMenuScreen.h"

#include <array>
#include <map>

class CChest;
class CColouredQuad;
class CNewsBuilding;
class CNewSashNotification;
class CSpecialtyBuilding;
struct SCompoundSprite;

// The town: one stage file, whose actors are known as buildings by their names. A building is no button; a tap belongs
// to the nearest one whose circle it is in. After the first screen an intro plays in the sky above, and the view comes
// down from there.
class CMainMenuScreen_Tablet : public CMainMenuScreen, CObservers<CTowerUnlockedEvent, SProfileRefreshedEvent>
{
public:
    struct SBuilding
    {
        std::string screenName; // empty: a decoration
        float radius = 0.0f;
        CVec2 centre;           // on the screen
        uint64_t towerType = 0; // it goes when that tower is unlocked
        CSprite* sprite = nullptr;
        CVec2 scale = {1.0f, 1.0f};
        bool enabled = true;
    };
    using Buildings = std::map<std::string, SBuilding>; // by actor

    explicit CMainMenuScreen_Tablet(CGameSystemPointers* systems);
    ~CMainMenuScreen_Tablet() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ScreenSizeChanged() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    bool IsTownActive() const { return m_menuState == eMenuState::Town; }
    const Buildings& GetBuildings() const { return m_buildings; } // only those that the stage file has
    const SBuilding* FindBuildingAt(CVec2 point) const;

private:
    enum class eMenuState
    {
        FadeIn,
        Intro,
        Pan,
        Town
    };

    void BuildSpecialtyLand() override;
    void BuildTown() override;
    bool ShowPromotion(const SSpecial* special) override;
    void HandleEvent(const CTowerUnlockedEvent& event) override;
    void HandleEvent(const SProfileRefreshedEvent&) override;

    static CVec2 GetScreenCentre();
    SCompoundSprite* LoadStage(const std::string& folder, const std::string& file) const;
    void CreateShutDownButton();

    void PrepareIntro();
    void AdvanceIntro(float frameTime);
    void StartPan();
    void AdvancePan();
    void ScaleTopBar(float tokens, float rank, float rest);
    void Arrive(bool afterIntro);

    void FindBuildings();
    SBuilding* GetBuilding(const std::string& name);
    void DressTemple();
    void AddSashes();
    void BurstSashes();
    void RemoveSashes();
    void AddQuestMarks();
    void AddLiveBuildings();
    void QuickenPresent(const SBuilding& present);
    void ShowTowerBuildings();
    void ReleaseLodgeSheets();

    void TapBuilding(const SBuilding& building, CVec2 point);
    void OpenChest();
    void OpenNews();
    void PulseHoveredBuilding();

    eMenuState m_menuState = eMenuState::Town;
    OwnedTree<CCompoundSprite> m_sky; // these three only for the intro
    OwnedTree<CCompoundSprite> m_intro;
    std::unique_ptr<CColouredQuad> m_fadeQuad;
    float m_fadeTime = 0.0f;
    TransitionSlot m_pan;
    std::array<TransitionSlot, 3> m_appearances; // of the tokens, the rank bar and the rest
    bool m_topBarAppears = false;
    OwnedTree<CSpriteButton> m_shutDownButton;

    OwnedTree<CCompoundSprite> m_town;
    CChest* m_chest = nullptr; // these hang in it
    CNewsBuilding* m_newsBuilding = nullptr;
    CSpecialtyBuilding* m_specialtyBuilding = nullptr;
    std::vector<CNewSashNotification*> m_sashes;
    CNewSashNotification* m_agentsSash = nullptr;
    std::unique_ptr<CAssetBag> m_lodgeSheet;
    std::vector<std::unique_ptr<CAssetBag>> m_oldLodgeSheets; // each goes once it has finished loading
    bool m_shopShowsSale = false;

    Buildings m_buildings;
    const SBuilding* m_hovered = nullptr;
    TransitionSlot m_hoverPulse;
    bool m_buttonTookPress = false;
};
