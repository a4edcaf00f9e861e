#pragma once

#include "Game/Screens/Generic/Game/Popups/WinScreen.h"

#include <optional>

class CDecisionObject;

// Before a co-op game: who plays on which half of what track, and for what.
class CCoopWelcomePopup : public CGamePopup
{
public:
    explicit CCoopWelcomePopup(CGameSystemPointers* systems) : CGamePopup(systems, "CoopWelcomePopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;

private:
    void ShowHalves(const SGameScreenPacket& packet);
    void ShowTerms(const SGameScreenPacket& packet);
    void Act(CGameScreen&, const std::string&) override {}
};

// The rewards, and then the question whether to play on.
class CCoopWinScreen : public CWinScreen
{
public:
    explicit CCoopWinScreen(CGameSystemPointers* systems) : CWinScreen(systems, "CoopWinScreen") {}

private:
    void CreateButtons(const CGameScreen& game) override;
    const char* GetMedalCell(const CGameScreen&) const override { return "%s_coop_medal"; }
    void Act(CGameScreen& game, const std::string& choice) override;
};

// A question that needs a yes of both players. One no leads to the town, and so does the partner's leaving a lost game;
// in another the player is asked next whether to go on alone. Whoever has said yes can still say no: a silent partner
// holds nobody.
class CCoopQuestion : public CGamePopup
{
public:
    using CGamePopup::CGamePopup;

    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    struct SAnswer
    {
        std::string name;
        std::string label;
    };

    void CreateAnswers(const SAnswer& yes, const SAnswer& no);
    virtual void GoOnTogether(CGameScreen& game) = 0;

    CMainButton* m_noButton = nullptr;

private:
    enum class eOutcome
    {
        Together,
        Alone, // the partner went, and the player did not refuse
        Home
    };

    void Answer(int32_t decision);
    void WatchAnswers();
    void Act(CGameScreen& game, const std::string& choice) override;

    CDecisionObject* m_own = nullptr; // these hang in the main root
    CDecisionObject* m_partners = nullptr;
    std::optional<eOutcome> m_outcome; // once it is settled
    float m_settledSeconds = 0.0f;
};

class CCoopFreeplayChoice : public CCoopQuestion
{
public:
    explicit CCoopFreeplayChoice(CGameSystemPointers* systems) : CCoopQuestion(systems, "CoopFreeplayChoice") {}

    void Init(const IScreenData* data) override;

private:
    void GoOnTogether(CGameScreen&) override {}
};

class CCoopGameOverScreen : public CCoopQuestion
{
public:
    explicit CCoopGameOverScreen(CGameSystemPointers* systems) : CCoopQuestion(systems, "CoopGameOverScreen") {}

    void Init(const IScreenData* data) override;

private:
    void GoOnTogether(CGameScreen& game) override { RestartBehindTransition(game); }
};
