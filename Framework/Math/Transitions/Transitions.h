#pragma once

#include "Framework/Math/Transitions/Easing.h"

#include <cstdint>
#include <memory>
#include <vector>

struct STransitionSegment
{
    enum eState : int32_t
    {
        RUNNING = 0,
        PAUSED = 1,
        ENDED = 2, // for one pass
        STOPPED = 3
    };

    float from = 0.0f;
    float current = 0.0f;
    float to = 0.0f;
    float elapsed = 0.0f;
    float duration = 0.0f; // seconds
    TRANSITION_TYPE type = TRANSITION_LINEAR;
    eState state = RUNNING;
    TransitionFunction easing = nullptr;
};

// One value on its way through its segments. Its end takes two updates: the first reaches the end value, the next marks
// the segment ended.
struct STransition
{
    enum eDelayMode : int32_t
    {
        NO_DELAY = 0,
        COUNTS_DOWN = 1
    };

    void AddSegment(float from, float to, float duration, TRANSITION_TYPE type);
    // Restarts at the current segment.
    void Reset();
    void Update(float dt);
    // Jumps to the end of the last segment.
    void Finish();
    void ClearSegments();

    STransitionSegment* GetCurrentSegment() { return segment < 0 ? nullptr : &segments[segment]; }
    const STransitionSegment* GetCurrentSegment() const { return segment < 0 ? nullptr : &segments[segment]; }

    float value = 0.0f;
    float time = 0.0f; // into the current segment
    bool endReached = false;
    bool looping = false;
    bool persistent = false; // stays after its end until it is deleted
    eDelayMode delayMode = NO_DELAY;
    float delay = 0.0f;
    float* boundValue = nullptr; // also receives every value
    float speed = 1.0f;
    std::vector<STransitionSegment> segments;
    int32_t segment = -1; // the current one

private:
    void SetValue(float newValue);
    float GetLength() const; // of all segments, seconds
};

// Animates single numbers: positions, alphas, scales. Whoever starts a transition gets its index, reads its value every
// frame and applies it.
//
//     int fade = transitions->AddTransition(0.0f, 1.0f, 0.5f, TRANSITION_QUAD_OUT, true);
//     sprite->SetAlpha(transitions->GetValue(fade)); // every frame
//     transitions->DeleteTransition(fade);
//
// Indices start at 1. One that is not persistent frees itself at its end, and its index may then be another's. Calls
// with an index that has no transition do nothing and answer 0 or false.
class CTransitions
{
public:
    CTransitions();
    CTransitions(const CTransitions&) = delete;
    CTransitions& operator=(const CTransitions&) = delete;

    int AddTransition(float from, float to, float duration, TRANSITION_TYPE type, bool persistent);
    int AddPersistentTransition(float from, float to, float duration, TRANSITION_TYPE type);
    // Persistent, and without segments yet.
    int CreateTransition();
    void DeleteTransition(int index);

    void AddSegment(int index, float from, float to, float duration, TRANSITION_TYPE type);
    void AppendSegment(int index, float from, float to, float duration, TRANSITION_TYPE type)
    {
        AddSegment(index, from, to, duration, type);
    }
    // One new segment in place of all others, running. Speed and looping stay.
    void ResetTransition(int index, float from, float to, float duration, TRANSITION_TYPE type);
    void ReplaceTransition(int index, float from, float to, float duration, TRANSITION_TYPE type)
    {
        ResetTransition(index, from, to, duration, type);
    }

    // Starts or resumes, without waiting for the rest of a delay.
    void StartTransition(int index);
    void PauseTransition(int index);
    void Rewind(int index);
    void FinishTransition(int index);
    void SetDelay(int index, float seconds);
    void SetLooping(int index);

    float GetValue(int index) const;
    STransition* GetTransition(int index) const;
    bool IsDelayed(int index) const;
    bool IsTransitionRunning(int index) const;
    bool IsTransitionPaused(int index) const;
    bool IsTransitionEnded(int index) const; // in this frame
    bool IsTransitionFinished(int index) const;

    // Once a frame, before the screens.
    void Process(float frameTime);

    // How many there are now.
    int GetCount() const { return m_created - m_freed; }

private:
    void Free(std::unique_ptr<STransition>& slot);
    bool IsInState(int index, STransitionSegment::eState state) const;

    std::vector<std::unique_ptr<STransition>> m_slots; // null: free; slot 0 is never used
    int32_t m_created = 0;
    int32_t m_freed = 0;
};
