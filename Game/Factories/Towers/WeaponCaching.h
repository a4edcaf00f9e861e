#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>

// The thread that builds every tower once while the first screens show, so that no game waits for a file. It runs the
// same code as the main thread and shares all that this code touches, so the two take turns on one mutex:
//
//     main thread      | a frame's work |    render thread, sleep    | a frame's work |
//     caching thread                     | tower | tower | tower |  .
//
// "Main thread only" means, while the thread runs, whoever has the turn. It is the one lock that is held while calling
// out. The caching thread keeps its turns short, and steps back when the main thread asks.
class CWeaponCaching
{
public:
    ~CWeaponCaching() { Stop(); }

    // The main thread's. It has the turn when Start returns, and none after Stop, which waits for the thread to end.
    void Start(std::function<void()> work);
    void Stop();
    // Around each frame's work. They cost nothing while no thread runs.
    void BeginMainTurn();
    void EndMainTurn();

    // The caching thread's: waits for its turn and takes it. False, with the step not taken, when it is to stop.
    bool TakeTurn(const std::function<void()>& step);

private:
    std::thread m_thread;
    std::mutex m_workMutex;
    std::atomic<bool> m_working = false;
    std::atomic<bool> m_stopRequested = false;
    std::atomic<bool> m_mainIsAsking = false;
    bool m_mainHasTurn = false;
};
