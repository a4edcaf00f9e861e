#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Objects/Profile/GameEnums.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

// A line or two of advice at the lower edge of the track. The game below keeps its input. It goes after its time, at a
// touch, with the back key, and when a round starts.
class CHintsScreen : public CPlimbsBaseScreen, private CObserver<CRoundStartedEvent>
{
public:
    explicit CHintsScreen(CGameSystemPointers* systems) : CPlimbsBaseScreen("HintsPopup", systems) {}

    // All three come before Init.
    void SetText(const std::string& text) { m_text = text; }
    void SetDisplayTime(float seconds) { m_displayTime = seconds; }
    // False when nothing is said after that round.
    bool SetHint(int32_t hint, eGameDifficulty difficulty);

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override { m_strip->Draw(true); }
    void BackButtonPressed() override { m_closing |= TakesBackPress(); }

    // Not while it loads or goes: the player doesn't see it then, and means to pause.
    bool TakesBackPress() const { return GetState() == STATE_RUNNING && !m_closing; }

private:
    void HandleEvent(const CRoundStartedEvent&) override { m_closing = true; }

    std::string m_text;
    float m_displayTime = 5.0f;
    float m_time = 0.0f;
    float m_unrolled = 0.0f; // 0 to 1
    bool m_closing = false;
    OwnedTree<> m_strip;
};
