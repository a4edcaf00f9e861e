/*
 * Plays fixed sequences of popups over a running game, to look at each without earning it. The
 * Make functions fill a queue of openers, each holding its own copy of the popup's data, and give
 * it to the scene. On each Process the scene lets the game go on first, then opens the next popup
 * if none is showing. The order in the queue is the order on screen.
 */
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

#include <deque>
#include <functional>

namespace
{

// A game that shows one popup after another, each when the one before has closed.
class CPopupParadeScene : public CGameScreen
{
public:
    using Openers = std::deque<std::function<void(CGameScreen&)>>;

    explicit CPopupParadeScene(Openers openers) : CGameScreen(GetSceneSystems()), m_openers(std::move(openers)) {}

    void Init(const IScreenData*) override
    {
        const SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
        CGameScreen::Init(&packet);
        // Drops what Init may have queued, so that the parade begins with its own first popup.
        m_popUpQueue = {};
        SaveGame();
    }

    void Process(const SGameTime& time) override
    {
        CGameScreen::Process(time);
        // Waits while a popup is open, including one that the game itself has brought up in the
        // call above.
        if (m_openers.empty() || IsPopupOpen())
            return;
        m_openers.front()(*this);
        // An opener leaves the queue only once its popup is really open; otherwise the same one is
        // tried again on the next call.
        if (IsPopupOpen())
            m_openers.pop_front();
    }

private:
    Openers m_openers;
};

template <class Data> auto Opens(const char* name, const Data& data)
{
    // Captures by value, because the data are locals of the Make functions and gone by the time
    // the game runs. The copy lives as long as the opener, which Process destroys right after a
    // successful opening, so a popup has to take what it needs during OpenPopup.
    return [=](CGameScreen& game) { game.OpenPopup(name, &data); };
}

std::unique_ptr<CBaseScreen> MakeTipParade()
{
    CPopupParadeScene::Openers openers;
    // Bits 13, 14 and 17 are left out. Each tip is a mask with a single bit set: bit 4 gives 16.
    for (const int32_t bit : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 15, 16, 18, 19})
    {
        STipsInfo tip;
        tip.tip = 1 << bit;
        openers.push_back(Opens("TipsPopup", tip));
    }
    openers.push_back(Opens("PlimbHuntInfoScreen", SPlimbHuntInfoScreenData()));
    return std::make_unique<CPopupParadeScene>(openers);
}

std::unique_ptr<CBaseScreen> MakeNewsParade()
{
    STowerUnlockScreenData tower;
    tower.towerType = TOWER_BOMB_TOWER;
    STowerUnlockScreenData fourth = tower;
    fourth.reason = UNLOCK_FOURTH_UPGRADE;
    STowerLevelUpBundleData levelUps;
    levelUps.levelUps = {{TOWER_DIRU_RIDAZE, 0, 3}, {TOWER_BOMB_TOWER, 1, 0}, {TOWER_DIRU_RIDAZE, 1, 1}};
    SAchievementPopupData achievement;
    achievement.achievementId = "PWAR_MonkeyLaneOlympian";
    return std::make_unique<CPopupParadeScene>(CPopupParadeScene::Openers{
        Opens("TowerUnlockScreen", tower), Opens("TowerUnlockScreen", fourth), Opens("TowerLevelUpScreen", levelUps),
        Opens("AchievementPopupScreen", achievement)});
}

std::unique_ptr<CBaseScreen> MakeEndParade()
{
    SWinScreenData again;
    again.hidesScreensBelow = false;
    again.zoderiVerur = 32;
    again.xp = 400;
    // Each variant is a copy of an earlier one, so a value set above reaches the later ones: all
    // four victories keep hidesScreensBelow false, and "everything" also has the gold medal and
    // the 3 tokens. A change to "first" must come before "everything" is copied from it.
    SWinScreenData first = again;
    first.zoderiVerur = 1280;
    first.tokens = 3;
    first.xp = 10000;
    first.medal = MEDAL_GOLD;
    SWinScreenData everything = first;
    everything.reverseMedal = everything.classicMedal = true;
    everything.preferredMonkeyMultiplier = 2.0f;
    SWinScreenData boss = again;
    boss.bossType = PLIMB_ZEZADO;
    return std::make_unique<CPopupParadeScene>(
        CPopupParadeScene::Openers{Opens("WinScreen", first), Opens("WinScreen", everything), Opens("WinScreen", again),
                                   Opens("WinScreen", boss), Opens("GameOverScreen", SGameOverScreenPacket())});
}

const CSceneEntry s_tipParade("Tips", "Every tip, one after another", MakeTipParade);
const CSceneEntry s_newsParade("Unlocks", "A new tower, its fourth upgrades, level-ups, an achievement",
                               MakeNewsParade);
const CSceneEntry s_endParade("Endings", "Four victories (go on with Overtime) and a loss", MakeEndParade);

} // namespace
