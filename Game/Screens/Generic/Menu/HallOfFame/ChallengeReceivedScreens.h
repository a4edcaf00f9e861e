/*
 * Declares the screen for a challenge from a friend in two kinds, one for an achievement and one
 * for a score, each with the data that its opener passes to Init. The base class does the loading,
 * layout, drawing and closing; a subclass only supplies its name and the text.
 */
#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <array>

// Both are shown as they are, from top to bottom.
struct SChallengeAchievementReceivedData : IScreenData
{
    std::string challenger;
    std::string achievement;
    std::string description;
    std::string message;
};

struct SChallengeScoreReceivedData : IScreenData
{
    std::string challenger;
    uint64_t score = 0;
    std::string leaderboard;
    std::string message;
};

// One challenge on a few planks. "AcceptChallenge" and "Later" both close it.
class CChallengeReceivedScreen : public CPlimbsBaseScreen, public IButtonDelegate
{
public:
    using CPlimbsBaseScreen::CPlimbsBaseScreen;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ProcessInput(const SGameTime& time) override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    using Lines = std::array<std::string, 4>;
    // Init calls this once, with the pointer it was given, which may be null or of another type.
    // The lines come back from top to bottom.
    virtual Lines GetLines(const IScreenData* data) const = 0;

private:
    // Holds the sprite with all buttons and labels under it. It is filled between Init and Uninit,
    // and Process and Draw use it without a check.
    OwnedTree<> m_planks;
};

class CChallengeAchievementReceivedScreen : public CChallengeReceivedScreen
{
public:
    explicit CChallengeAchievementReceivedScreen(CGameSystemPointers* systems)
        : CChallengeReceivedScreen("ChallengeAchievementReceivedScreen", systems)
    {
    }

private:
    Lines GetLines(const IScreenData* data) const override;
};

class CChallengeScoreReceivedScreen : public CChallengeReceivedScreen
{
public:
    explicit CChallengeScoreReceivedScreen(CGameSystemPointers* systems)
        : CChallengeReceivedScreen("ChallengeScoreReceivedScreen", systems)
    {
    }

private:
    Lines GetLines(const IScreenData* data) const override;
};
