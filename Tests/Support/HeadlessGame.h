#pragma once

// A game without a window: the real registry, factories and managers on a track, stepped by hand.
//
//     CHeadlessGame game; // a straight road from (0, 160) to (480, 160): a Plimb's distance is its x
//     game.DefineTower("DiruRidaze", R"({"CanTargetCamo": true})");
//     game.DefineWeapon("DiruRidaze", "DiruRidaze",
//                       R"({"Tasks": [{"Type": "Damage", "DamageType": "Fire", "Amount": 1}]})");
//     CBaseTower& tower = game.Place("DiruRidaze", {100, 120});
//     CEventCounter<CPlimbPoppedEvent> pops(game);
//     game.Spawn("Red", 50);
//     game.Step(60);
//
// What a test does not define comes from the game's own files. Cash, lives and the end of a round are the game screen's
// business, and nobody's until the real one takes the stand-in's place:
//
//     CGameScreen& screen = game.Play(CHeadlessGame::MakePacket("monkey_lane"));
//     game.Place("DiruRidaze", {200, 130});
//     while (game.PlayRound() && !screen.m_gameLost) ...

#include "Framework/Events/Observer.h"
#include "Framework/Math/Vec2.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameEnums.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class CGameScreen;
class CPlimb;
class CWeaponTask;
struct SGameScreenPacket;

struct SHeadlessOptions
{
    std::string track; // one of the game's; without one the next two make a track
    std::vector<std::vector<CVec2>> routes = {{{0.0f, 160.0f}, {480.0f, 160.0f}}};
    // Its mask has road from y 150 to 170 whatever the routes, and water here.
    SPlayArea pond = {400.0f, 480.0f, 240.0f, 320.0f};
    std::vector<std::string> modeFiles = {"Default/Default.mode"};
    uint32_t seed = 1;
    CTextureManager* textures = nullptr; // an application's, for a game that is to be drawn
};

// Answers the rules in the game screen's place, and notes what they asked for.
class CStandInGameScreen : public IGameScreen
{
public:
    bool IsCoop() const override { return isCoop; }
    int GetLocalPlayer() const override { return localPlayer; }
    SPlayArea GetPlayerArea(int player) const override;
    CBaseTower* GetDummyTower() const override { return dummyTower; }
    void OpenTowerTargetScreen(CBaseTower*, COverclockTowerTask* task) override { overclockTask = task; }
    void OpenRedeployScreen(CBaseTower*, CWeapon* abilityWeapon) override { redeployWeapon = abilityWeapon; }
    void AddTouchGuidedTask() override { ++touchGuidedTasks; }
    void RemoveTouchGuidedTask() override { touchGuidedTasks -= touchGuidedTasks > 0; }
    void ReapplySkins() override {}

    bool isCoop = false;
    int localPlayer = 0;
    SPlayArea playArea;
    CBaseTower* dummyTower = nullptr; // the test's
    COverclockTowerTask* overclockTask = nullptr;
    CWeapon* redeployWeapon = nullptr;
    int touchGuidedTasks = 0;
};

class CHeadlessGame
{
    struct SParts;
    const std::unique_ptr<SParts> m_parts;

public:
    static constexpr float c_stepTime = 1.0f / 60.0f;

    explicit CHeadlessGame(const SHeadlessOptions& options = {});
    ~CHeadlessGame();

    // A file below "Assets/JSON/", in place of the game's own. It must come before the first use of what it defines.
    void Define(const std::string& path, const std::string& text);
    const std::string& GetOwnFolder() const; // where those lie
    // These two lay the keys over a plain definition. The tower: price 200, radius 10, aims at the first Plimb, with
    // the one weapon "<type>.weapon" and the upgrades A1, A2, B1 and B2 at 100 each. The weapon: range 100, wind-up
    // 0.1, cooldown 0.9, no tasks.
    void DefineTower(const std::string& type, const std::string& keys = "{}");
    void DefineWeapon(const std::string& towerType, const std::string& weaponType, const std::string& keys);

    // An ordinary game on one of the game's tracks, as the menus would ask for it.
    static SGameScreenPacket MakePacket(const std::string& track, eGameDifficulty difficulty = eGameDifficulty::Easy);
    // Ends the game so far and opens the game screen: undrawn, without a HUD, so that popups stay in their queue. The
    // profile and the saved game go from one to the next. It is good until Play or Leave.
    CGameScreen& Play(const SGameScreenPacket& packet);
    void Leave();
    // Has the game screen start the next round, and steps until that is over or lost. False when the limit came first.
    bool PlayRound(int limit = 60 * 600);

    // A tower that is not in play yet, with a seed. It is the caller's until it is given to the tower manager.
    CBaseTower* Build(const std::string& type, CVec2 position, int owner = 0);
    // Free of charge, and wherever it is told.
    CBaseTower& Place(const std::string& type, CVec2 position, int owner = 0);
    void Sell(CBaseTower& tower);
    // Queries find it at once.
    CPlimb& Spawn(const std::string& type, float distance = 0.0f);
    // From now on all Plimbs stand where they are.
    void StopPlimbs();

    // A round of the mode, with its waves.
    void StartRound(int round);
    // A round in which nothing spawns.
    void StartEmptyRound();
    void EndRound();

    void Step(int steps = 1);
    // The steps that it took, or -1 when the limit came first.
    int StepUntil(const std::function<bool()>& isDone, int limit = 3600);
    // All but the track.
    void Draw();

    // Those that have not expired, oldest first.
    std::vector<CWeaponTask*> GetTasks(TASK_TYPE type) const;
    // Those that are not popped.
    size_t CountPlimbs() const;

    CGameSystemPointers& systems;
    CStandInGameScreen screen;

private:
    void WriteTrack(const SHeadlessOptions& options);
    void LoadModes(const std::vector<std::string>& modeFiles);
};

// Counts the events of one class, and shows each to `onEvent`.
template <class Event> class CEventCounter : public CObserver<Event>
{
public:
    explicit CEventCounter(CHeadlessGame& game, std::function<void(const Event&)> onEvent = nullptr)
        : m_onEvent(std::move(onEvent))
    {
        this->Subscribe(game.systems.eventManager);
    }

    void HandleEvent(const Event& event) override
    {
        ++count;
        if (m_onEvent)
            m_onEvent(event);
    }

    int count = 0;

private:
    std::function<void(const Event&)> m_onEvent;
};
