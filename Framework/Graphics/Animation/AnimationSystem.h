#pragma once

#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class CCompoundSprite;
class CSprite;

// What changes in a timeline. What doesn't is left as the actor has it.
enum eKeyframeChange : uint8_t
{
    KEYFRAME_POSITION = 0x01,
    KEYFRAME_SCALE = 0x02,
    KEYFRAME_ANGLE = 0x04,
    KEYFRAME_ALIGNMENT = 0x08,
    KEYFRAME_COLOUR = 0x10,
    KEYFRAME_SHOWN = 0x20
};

// How an actor looks at one moment of its stage.
struct SKeyframe
{
    float time = 0.0f; // seconds
    int32_t index = 0; // in the timeline
    CVec2 position;
    CVec2 scale;
    float angle = 0.0f;
    SPRITE_ALIGNMENT horizontalAlignment = SA_CENTRE;
    SPRITE_ALIGNMENT verticalAlignment = SA_CENTRE;
    CRGBA colour;
    bool shown = true;
    uint8_t changes = 0; // eKeyframeChange bits, the same in the whole timeline
};

// In ascending time, no two at the same.
using Timeline = std::vector<SKeyframe>;

struct SStageEvent
{
    std::string key; // "TimedEvent" is sent, others are for those who look them up
    std::string string;
};

enum eCustomVariableType : int32_t
{
    VARIABLE_NONE = 0,
    VARIABLE_FLOAT = 1,
    VARIABLE_UNSIGNED = 2,
    VARIABLE_INT = 3,
    VARIABLE_VEC2 = 4,
    VARIABLE_UNSIGNED_ARRAY = 5,
    VARIABLE_FLOAT_ARRAY = 6
};

// A named value that a stage file gives to the game, such as where a tower's shots leave it.
struct SCustomVariable
{
    std::string name;
    // The place of the alternative is its eCustomVariableType.
    std::variant<std::monostate, float, uint32_t, int32_t, CVec2, std::vector<uint32_t>, std::vector<float>> value;

    eCustomVariableType GetType() const { return eCustomVariableType(value.index()); }
};

// Plays the keyframes of a compound sprite.
//
// The definition of a compound sprite has an animation system that holds timelines, events and variables and stands
// still. Each sprite built from it has its own, which shares those records and moves the sprite's actors. Process moves
// the time as the play state says, applies the keyframes and sends the events: CAnimationEndedEvent,
// CAnimationLoopedEvent (with every frame of a loop) and CAnimationTimedEvent. Their receivers may destroy the sprite
// or give it another animation.
class CAnimationSystem : public CTracked
{
public:
    enum ePlayState : int32_t
    {
        STOPPED = 0,
        PLAY_TO_END = 1,
        LOOP = 2,
        HELD = 3,
        PLAY_TO_TARGET = 4,
        PLAY_BACK_TO_TARGET = 5,
        LOOP_RANGE = 6
    };

    static constexpr uint32_t c_noTimeline = 0xFFFFFFFF;

    CAnimationSystem();
    // The player of a sprite. It starts as the definition's stands.
    CAnimationSystem(const CAnimationSystem& definition, CCompoundSprite* owner);
    CAnimationSystem& operator=(const CAnimationSystem&) = delete;

    // For the definition, before sprites are built from it. Of two timelines for an actor the one with more keyframes
    // stays, of two events at one time the first.
    void Add(uint32_t actor, Timeline keyframes);
    void AddEvent(float time, SStageEvent event);
    void AddCustomVariable(SCustomVariable variable);

    // The eKeyframeChange bits of an actor, c_noTimeline when it has no timeline.
    uint32_t GetTimelineChangeFlags(uint32_t actor) const;
    const SCustomVariable* FindCustomVariable(std::string_view name) const;
    // The earliest keyframe that lies at 0.001 s or later, over all timelines; null when there is none.
    const SKeyframe* GetFirstKeyframeAfterStart() const;

    // Takes that long out of the time between the first and the second keyframes. The timelines are shared, so the
    // first call moves them for every sprite of the definition; each sprite that calls it gets shorter.
    void CutOpening(float seconds);

    void Process(float frameTime);

    // The time is wrapped into the length. "Recursive" always means: the compound sprites among the actors too.
    void SetTime(float newTime, bool recursive);
    void ApplyKeyframes();

    void PlayOnce(bool recursive);
    void Restart();
    void PlayTo(float target);
    void PlayLooping(bool recursive);
    void PlayChildrenLooping();
    void PlayReverse(float newSpeed, bool recursive);
    void Stop();
    void SetChildrenSpeed(bool recursive);
    bool IsPlaying() const { return playState >= PLAY_TO_END && playState <= PLAY_BACK_TO_TARGET; }

    // The game reads and writes these as it likes.
    float length = 20.0f; // seconds
    float time = 0.00001f;
    float speed = 1.0f;
    ePlayState playState = STOPPED;
    float targetTime = 0.0f;
    float rangeStart = 0.0f;
    float rangeEnd = 20.0f;

private:
    CAnimationSystem(const CAnimationSystem&) = default;

    struct STimeline
    {
        uint32_t actor;
        Timeline keyframes;
    };
    struct STimedEvent
    {
        float time;
        SStageEvent event;
    };
    // What the definition and all its sprites share.
    struct SRecords
    {
        std::vector<STimeline> timelines; // by actor
        std::vector<STimedEvent> events;  // by time
        std::vector<SCustomVariable> customVariables;
        bool openingCut = false;
    };

    float Wrap(float newTime) const;
    void SendTimedEvents(float after, float until);
    // Calls an operation with the animation system of every compound sprite among the actors.
    template <class Operation> void ForEachNested(Operation operation);

    std::shared_ptr<SRecords> m_records;
    // For each timeline the last keyframe that the time has reached, or -1. Time moves on, so the next look-up begins
    // there.
    std::vector<int32_t> m_reached;
    float m_lastAppliedTime = -1.0f;
    CCompoundSprite* m_owner = nullptr;
};
