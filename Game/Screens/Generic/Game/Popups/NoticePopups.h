#pragma once

#include "Game/Screens/Generic/Game/Popups/GamePopup.h"

// A piece of news with one button, OK. The game rests while it is open.
class CNoticePopup : public CGamePopup
{
public:
    using CGamePopup::CGamePopup;
    void Init(const IScreenData* data) override;

protected:
    // The lower half of a notice that shows something before a flare.
    void ShowCaption(const std::string& name, const std::string& description);
    // The whole of one that explains something with a stage file of "UILayout/Tips/".
    void ShowLesson(const std::string& heading, const std::string& picture, const std::string& text);

    void Act(CGameScreen& game, const std::string& choice) override;
};

class CTipsScreen : public CNoticePopup
{
public:
    explicit CTipsScreen(CGameSystemPointers* systems) : CNoticePopup(systems, "TipsPopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;

private:
    void PointAtFirstTower();

    CSprite* m_pointer = nullptr; // hangs in the overlay
    float m_time = 0.0f;
};

// A new tower, or the fourth upgrades of one.
class CTowerUnlockScreen : public CNoticePopup
{
public:
    explicit CTowerUnlockScreen(CGameSystemPointers* systems) : CNoticePopup(systems, "TowerUnlockScreen") {}
    void Init(const IScreenData* data) override;

private:
    void ShowFourthUpgrades(uint64_t type);
};

class CAchievementPopupScreen : public CNoticePopup
{
public:
    explicit CAchievementPopupScreen(CGameSystemPointers* systems) : CNoticePopup(systems, "AchievementPopupScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
};

// Before the player's first hunt for the golden Plimb.
class CPlimbHuntInfoScreen : public CNoticePopup
{
public:
    explicit CPlimbHuntInfoScreen(CGameSystemPointers* systems) : CNoticePopup(systems, "PlimbHuntInfoScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
};
