/*
 * Turns a seeded random generator into mouse, wheel, key and window input for the scene runner.
 * Act draws one deed by weight, or takes a step towards a partner, and each deed returns the text
 * that describes it. The deeds inside a game use GetOpenGame without a check, so they rely on Act
 * giving them no weight while it is null. Between calls the player remembers how often he pressed
 * each button and how many deeds he has done in the running game.
 */
#include "Tools/RoughPlay/RandomPlayer.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"
#include "Platform/window.h"
#include "Tests/Support/SceneRunner.h"
#include "Tools/RoughPlay/ScreenTree.h"

using StringHelper::Format;

namespace
{

// The window is 682 wide and 384 high, and its left edge is negative: a button at x = -40 can
// still be clicked.
constexpr float c_windowLeft = -85.0f; // at 16:9
constexpr float c_windowRight = 597.0f;
constexpr float c_windowBottom = 384.0f;
constexpr int c_deedsUntilBored = 250;
constexpr double c_luckyCash = 30'000.0;
constexpr int32_t c_luckyLives = 100'000;

bool IsInWindow(CVec2 point)
{
    return point.x > c_windowLeft && point.x < c_windowRight && point.y > 0.0f && point.y < c_windowBottom;
}

// The way to a game is long, and one button ends it.
double GetLiking(const std::vector<std::string>& screens, const std::string& button, bool bored)
{
    // With a second screen over the splash screen or the main menu, "ConfirmYes" is as unwelcome
    // as "ShutDown"; elsewhere it keeps the usual 1.
    const bool overStart =
        screens.size() == 2 && (screens[0] == "CVXSplashScreen" || screens[0].starts_with("CMainMenu"));
    if (button == "ShutDown" || (overStart && button == "ConfirmYes"))
        return 0.01;
    // Boredom lifts these from 0.25 to 100, four hundred times as much, so that a long game is
    // left at last.
    if (button == "Home" || button == "Pause")
        return bored ? 100.0 : 0.25;
    if (button == "Restart" || button == "BuyCashLives" || button.starts_with("Info") ||
        button.starts_with("Abilities"))
        return 0.1;
    return button.starts_with("temple") ? 15.0 : 1.0;
}

} // namespace

CRandomPlayer::CRandomPlayer(CSceneRunner& runner, CGameSystemPointers& systems, uint32_t seed, bool seeksPartner)
    : m_runner(runner), m_systems(systems), m_seeksPartner(seeksPartner), m_random(seed)
{
}

std::string CRandomPlayer::Act()
{
    static constexpr struct
    {
        // The weights are relative and need not add up to 100. In a game they come to 109, so
        // BuildTower has 20 in 109, about 18 per cent. A weight of 0 is never drawn, which keeps
        // the last five deeds out of the menus.
        std::string (CRandomPlayer::*deed)();
        int inMenus; // how often
        int inGame;
    } c_deeds[] = {{&CRandomPlayer::PressButton, 52, 20}, {&CRandomPlayer::ClickAnywhere, 18, 10},
                   {&CRandomPlayer::DragAnywhere, 9, 8},  {&CRandomPlayer::MovePointer, 3, 3},
                   {&CRandomPlayer::PressKey, 10, 4},     {&CRandomPlayer::GoBack, 3, 2},
                   {&CRandomPlayer::TurnWheel, 4, 3},     {&CRandomPlayer::Resize, 2, 1},
                   {&CRandomPlayer::BuildTower, 0, 20},   {&CRandomPlayer::UpgradeTower, 0, 20},
                   {&CRandomPlayer::UseAbility, 0, 6},    {&CRandomPlayer::StartRound, 0, 7},
                   {&CRandomPlayer::GetLucky, 0, 5}};
    const CGameScreen* const game = CGameScreen::GetRunning(m_systems);
    // Starts again from 0 as soon as no game is running, so boredom is counted for each game
    // separately.
    m_deedsInGame = game ? m_deedsInGame + 1 : 0;
    // Outside a game 39 deeds in 40 go towards the partner, and in a game alone one in three, to
    // get out of it. In a co-op game he plays like anyone else.
    if (m_seeksPartner && (game ? !game->IsCoop() && Roll(3) == 0 : Roll(40) != 0))
        return SeekPartner();
    std::vector<int> weights;
    // A game under a popup counts as a menu here, although m_deedsInGame goes on counting it.
    for (const auto& deed : c_deeds)
        weights.push_back(GetOpenGame() ? deed.inGame : deed.inMenus);
    return (this->*c_deeds[std::discrete_distribution(weights.begin(), weights.end())(m_random)].deed)();
}

int CRandomPlayer::Hesitate()
{
    // One time in three 1 to 4 frames, otherwise 5 to 39.
    return Roll(3) == 0 ? 1 + Roll(4) : 5 + Roll(35);
}

// Often near the middle, where the chosen card of a list is; sometimes outside the window.
CVec2 CRandomPlayer::PickPoint()
{
    constexpr float c_beyond = 10.0f;
    // The middle is favoured only in menus; in an open game the point may be anywhere, up to 10
    // units beyond each edge.
    if (!GetOpenGame() && Roll(3) == 0)
        return {Between(200.0f, 312.0f), Between(130.0f, 250.0f)};
    return {Between(c_windowLeft - c_beyond, c_windowRight + c_beyond), Between(-c_beyond, c_windowBottom + c_beyond)};
}

// Each move gets a frame of its own, and the last one lands exactly on the target: with 4 frames
// the pointer stands at 1/4, 2/4, 3/4 and 4/4 of the way. It takes at least one frame to arrive.
// Releasing is left to the caller.
void CRandomPlayer::Drag(CVec2 from, CVec2 to, int frames)
{
    m_runner.Press(from.x, from.y);
    for (int frame = 1; frame <= frames; ++frame)
    {
        m_runner.Step();
        const CVec2 point = from + (to - from) * (static_cast<float>(frame) / static_cast<float>(frames));
        m_runner.Move(point.x, point.y);
    }
    m_runner.Step();
}

// Null also while the game has no HUD or no profile yet. Act asks for it before it draws a deed,
// and the deeds ask again without checking.
CGameScreen* CRandomPlayer::GetOpenGame() const
{
    CGameScreen* const game = CGameScreen::GetRunning(m_systems);
    return game && game->GetHud() && game->m_gameProfile && !game->IsPopupOpen() ? game : nullptr;
}

// Buttons and the town's buildings, by their names.
std::vector<std::pair<std::string, CVec2>> CRandomPlayer::ListTargets() const
{
    std::vector<std::pair<std::string, CVec2>> targets;
    for (const IInput* const listener : m_systems.input->GetListeners())
    {
        // The cast gives null for listeners that are no buttons, and a button without a click
        // point is passed over as well.
        const auto* const button = dynamic_cast<const CBaseButton*>(listener);
        if (const std::optional<CVec2> point = button ? button->FindClickPoint() : std::nullopt)
            targets.emplace_back(button->GetName(), *point);
    }
    const auto* const town =
        dynamic_cast<const CMainMenuScreen_Tablet*>(m_systems.screenManager->FindChildByName("MainMenuScreen"));
    // With a child screen on top, the buildings are not offered.
    if (town && town->IsTownActive() && town->GetChildren().empty())
    {
        for (const auto& [name, building] : town->GetBuildings())
            targets.emplace_back(name, building.centre);
    }
    std::erase_if(targets, [](const auto& target) { return !IsInWindow(target.second); });
    return targets;
}

// One step on the way to a quick match, from wherever he is.
std::string CRandomPlayer::SeekPartner()
{
    const bool waits = m_systems.screenManager->FindScreenByName("CoopQuickMatchScreen") != nullptr;
    const bool inGame = CGameScreen::GetRunning(m_systems) != nullptr;
    const auto targets = ListTargets();
    // The order is the priority: the first name that starts a target's name wins. "ConfirmOk" goes
    // first, and "Home" is tried when nothing nearer is found. A question is answered with yes
    // inside a game, which he wants to leave, and with no elsewhere.
    for (const std::string_view next :
         {"ConfirmOk", waits ? "Play" : "QuickMatch", "COOP", "temple", inGame ? "ConfirmYes" : "ConfirmNo", "Home"})
    {
        const auto found = std::ranges::find_if(targets, [&](const auto& one) { return one.first.starts_with(next); });
        if (found == targets.end())
            continue;
        m_runner.Click(found->second.x, found->second.y);
        return "on to " + found->first;
    }
    // With nothing to press he waits on the quick match screen. Elsewhere he waits two times in
    // three, and otherwise goes back or presses some button, so that he does not stay where the
    // list leads nowhere.
    if (waits || Roll(3) != 0)
        return "wait";
    return Roll(2) == 0 ? GoBack() : PressButton();
}

std::string CRandomPlayer::PressButton()
{
    const std::vector<std::string> screens = ListRunningScreens(*m_systems.screenManager);
    std::vector<std::pair<std::string, CVec2>> buttons = ListTargets();
    std::vector<double> weights;
    for (auto& [name, point] : buttons)
    {
        // The liking is asked for before the name gets the screen in front of it, because
        // GetLiking compares bare names.
        const double liking = GetLiking(screens, name, m_deedsInGame > c_deedsUntilBored && !m_seeksPartner);
        name = (screens.empty() ? "" : screens.back()) + " " + name;
        // A button of liking 1 weighs 1 when new and 0.25 after three presses. The entry starts at
        // 0 when it is first looked up.
        weights.push_back(liking / (1 + m_presses[name]));
    }
    // Must come before the draw: without weights the distribution gives 0, and there would be no
    // button at that index.
    if (buttons.empty())
        return ClickAnywhere();
    const auto& [name, point] = buttons[std::discrete_distribution(weights.begin(), weights.end())(m_random)];
    ++m_presses[name];
    const int clicks = Roll(8) == 0 ? 2 : 1;
    for (int click = 0; click < clicks; ++click)
        m_runner.Click(point.x, point.y);
    return Format("button %s at %.0f %.0f, %d times", name, point.x, point.y, clicks);
}

std::string CRandomPlayer::ClickAnywhere()
{
    const CVec2 point = PickPoint();
    m_runner.Click(point.x, point.y);
    return Format("click %.0f %.0f", point.x, point.y);
}

// Some drags stay held through the deeds that follow.
std::string CRandomPlayer::DragAnywhere()
{
    const CVec2 from = PickPoint();
    const CVec2 to = PickPoint();
    const bool held = Roll(5) == 0;
    Drag(from, to, 1 + Roll(8));
    if (!held)
        m_runner.Release(to.x, to.y);
    return Format("drag %.0f %.0f to %.0f %.0f%s", from.x, from.y, to.x, to.y, held ? " and hold" : "");
}

std::string CRandomPlayer::MovePointer()
{
    const CVec2 point = PickPoint();
    m_runner.Move(point.x, point.y);
    return Format("move %.0f %.0f", point.x, point.y);
}

std::string CRandomPlayer::PressKey()
{
    // Half the keys come from KEY_SHIFT to KEY_SPACE, both included. Of the others three in four
    // are codes from 1 to 127, the rest from 1 to 255.
    const int code = Roll(2) == 0 ? KEY_SHIFT + Roll(KEY_SPACE - KEY_SHIFT + 1) : 1 + Roll(Roll(4) == 0 ? 255 : 127);
    m_runner.PressKey(code);
    return Format("key %d", code);
}

std::string CRandomPlayer::GoBack()
{
    m_runner.PressKey(KEY_ESCAPE);
    return "key escape";
}

std::string CRandomPlayer::TurnWheel()
{
    // From -6 to 6, with 0 among them.
    const int notches = Roll(13) - 6;
    m_runner.Wheel(static_cast<float>(notches));
    return Format("wheel %d", notches);
}

std::string CRandomPlayer::Resize()
{
    // Half the time back to 16:9, the shape the window constants hold for; otherwise 320 to 2619
    // wide and 240 to 1439 high, in any proportion.
    const Size size = Roll(2) == 0 ? Size{1280, 720} : Size{320 + Roll(2300), 240 + Roll(1200)};
    m_runner.Resize(size.width, size.height);
    return Format("resize %d %d", size.width, size.height);
}

// From the bar beside the track or the one under it, in the way of the chosen controls.
std::string CRandomPlayer::BuildTower()
{
    // The tower goes to the local player's own area, while the bar's left edge is taken from the
    // area of player 1, whoever is local.
    const SPlayArea area = GetOpenGame()->GetPlayerArea(GetOpenGame()->GetLocalPlayer());
    const float barLeft = GetOpenGame()->GetPlayerArea(1).maxX;
    const CVec2 to = {Between(area.minX, area.maxX), Between(area.minY, area.maxY)};
    const CVec2 from = Roll(4) == 0 ? CVec2{Between(c_windowLeft, barLeft), Between(area.maxY, c_windowBottom)}
                                    : CVec2{Between(barLeft, c_windowRight), Between(0.0f, area.maxY)};
    // With the mouse scheme a tower is picked by a click or a letter key, and a second click puts
    // it down. Otherwise it is one drag from the bar, and the release puts it down.
    if (m_systems.profile->GetControlScheme() == CONTROL_SCHEME_MOUSE)
    {
        Roll(2) == 0 ? m_runner.Click(from.x, from.y) : m_runner.PressKey('A' + Roll(26));
        m_runner.Step(4);
        m_runner.Move(to.x, to.y);
        m_runner.Step(2);
        m_runner.Click(to.x, to.y);
    }
    else
    {
        Drag(from, to, 8);
        m_runner.Release(to.x, to.y);
    }
    return Format("build from %.0f %.0f at %.0f %.0f", from.x, from.y, to.x, to.y);
}

std::string CRandomPlayer::UpgradeTower()
{
    const auto& towers = m_systems.towerManager->GetObjects();
    // Without towers Roll would divide by 0.
    if (towers.empty())
        return BuildTower();
    const CVec2 point = towers[Roll(static_cast<int>(towers.size()))]->GetXY();
    m_runner.Click(point.x, point.y);
    m_runner.Step(Hesitate());
    std::string keys;
    for (int count = 1 + Roll(5); count > 0; --count)
    {
        keys += ",."[Roll(2)];
        m_runner.PressKey(keys.back());
        m_runner.Step(3);
    }
    return Format("upgrade %.0f %.0f with %s", point.x, point.y, keys);
}

std::string CRandomPlayer::UseAbility()
{
    const int number = 1 + Roll(4);
    m_runner.PressKey('0' + number);
    return Format("ability %d", number);
}

std::string CRandomPlayer::StartRound()
{
    m_runner.PressKey(KEY_SPACE);
    return "key space";
}

// Nobody who plays like this would ever see a last upgrade or win a track.
std::string CRandomPlayer::GetLucky()
{
    CGameProfile& game = *m_systems.currentGame;
    CRoundManager& rounds = *m_systems.roundManager;
    const int32_t lastRound = m_systems.gameRules->targetRound;
    game.AddMoney(c_luckyCash);
    // The cash is given in any case. The jump is left out in co-op, when it would lead no further,
    // and three times in four besides. With a last round of 60, a round number of 59 brings only
    // cash, while 58 may bring round 59.
    if (GetOpenGame()->IsCoop() || rounds.GetRoundNumber() + 1 >= lastRound || Roll(4) != 0)
        return "cash";
    rounds.SetRound(lastRound - 1);
    // One jump in four leaves the lives as they were, so a defeat stays possible.
    game.Health += Roll(4) == 0 ? 0 : c_luckyLives;
    return Format("round %d with %d lives", lastRound - 1, game.Health);
}
