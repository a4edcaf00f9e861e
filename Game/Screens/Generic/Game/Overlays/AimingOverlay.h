#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <vector>

class CColouredQuad;
class CGameScreen;

// The overlays of this folder are children of the game screen, in front of the HUD, and take all input while the game
// runs on behind them. This is the base of those that ask the player for one point or one tower. They give up, leaving
// things as they were, on Escape, when a popup opens, when the round ends or the game is lost, and when a tower that
// they concern is removed.
class CAimingOverlay : public CPlimbsBaseScreen,
                       private CObservers<CRoundEndedEvent, CLostGameEvent, CTowerRemovedEvent>
{
public:
    ~CAimingOverlay() override;

    void Init(const IScreenData* data) override;
    void Suspend() override;
    void BackButtonPressed() override { Cancel(); }

protected:
    static constexpr float c_pickRadius = 65.0f;
    static constexpr CRGBA c_promptColour = {233, 0, 0, 255};

    CAimingOverlay(const std::string& name, CGameSystemPointers* systems);

    // The press that closed it reaches no other screen.
    void Close();
    // Closes without a choice.
    void Cancel();
    virtual void OnCancelled() {}
    virtual void OnTowerRemoved(const CBaseTower* tower) = 0;
    virtual bool OutlastsRounds() const;

    void SetPrompt(unsigned int textId, const CRGBA& colour);
    // A narrow screen has no room for the HUD beside the prompt.
    void HideHudIfNarrow();
    void DrawDimmer() const;
    void DrawPrompt() const;
    // The first of equals; null when none is within the pick radius.
    static CBaseTower* FindNearestTower(const std::vector<CBaseTower*>& towers, CVec2 point);

    CGameScreen* m_gameScreen = nullptr;

private:
    void HandleEvent(const CRoundEndedEvent&) override;
    void HandleEvent(const CLostGameEvent&) override { Cancel(); }
    void HandleEvent(const CTowerRemovedEvent& event) override { OnTowerRemoved(event.Tower); }
    float GetPromptX() const;

    std::unique_ptr<CColouredQuad> m_dimmer;
    std::unique_ptr<CTextObject> m_promptText;
};
