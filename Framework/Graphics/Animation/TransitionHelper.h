#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Math/Transitions/Easing.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

class CEventManager;
class CSprite;
class CTransitions;

// What a cell animates. Numbers as screens and scripts know them.
enum eTransitionContent : int32_t
{
    CONTENT_NOTHING = 0,
    CONTENT_ALPHA = 1, // of a sprite, or of its whole tree
    CONTENT_SPRITE_SCALE = 2,
    CONTENT_SPRITE_SIZE = 3, // by its scale
    CONTENT_QUAD_SIZE = 4,
    CONTENT_VERTEX_ALPHA = 5,
    CONTENT_VERTEX_COLOUR = 6,
    CONTENT_POSITION = 7,
    CONTENT_TYPE_TEXT = 8, // letter by letter
    CONTENT_TEXT_ALPHA = 9,
    CONTENT_TEXT_COLOUR = 10,
    CONTENT_RETYPE_TEXT = 11,
    CONTENT_ANIMATION = 12,   // starts a compound sprite's animation at the end
    CONTENT_TEXT_NUMBER = 13, // the text is a format for a whole number
    CONTENT_TEXT_TIME = 14,   // the text is a format for minutes and seconds, two strings
    CONTENT_FLOAT = 15,
    CONTENT_SWITCH_OFF = 16,
    CONTENT_SWITCH_ON = 17,
    CONTENT_SCALE = 18,
    CONTENT_ANGLE = 19,
    CONTENT_SHOW = 20, // at the end
    CONTENT_HIDE = 21  // at the end
};

// What a cell acts on: a node (a sprite, a quad, a text or a compound sprite, as the content asks), the four vertices
// of a quad, a number, or a switch that is given 0 or 1. A node may die before its cell ends.
using TransitionTarget = std::variant<std::monostate, CTrackedPointer<CBasePositionableObject>, SColouredVertex*,
                                      float*, std::function<void(int)>>;
using TransitionVector = std::array<float, 4>; // x, y, or r, g, b, a from 0 to 1

struct STransitionCell
{
    int32_t transition = -1; // while started
    TRANSITION_TYPE easing = TRANSITION_LINEAR;
    int32_t groupId = -1;
    bool started = false;
    bool wholeTree = false;
    bool loopAnimation = false;
    bool applyAtStart = true;
    float duration = 0.0f; // seconds, as the delay
    float delay = 0.0f;
    float from = 0.0f;
    float to = 0.0f;
    TransitionVector startVector{};
    TransitionVector endVector{};
    eTransitionContent content = CONTENT_NOTHING;
    std::string text;
    std::string secondText;
    TransitionTarget target;
};

struct STransitionGroup
{
    int32_t id = -1;
    int32_t activeCells = 0;
    bool running = false;
    bool ended = false; // since the last pass
    bool removeWhenEnded = false;
    int32_t repeatsDone = 0;
    int32_t repeatLimit = 0; // -1: for ever; 0: never
    std::vector<std::unique_ptr<STransitionCell>> cells;
};

// Plays groups of timed changes of scene objects: fade this in, then let that pop up, then type the text. A screen adds
// cells to a group, starts it and calls Process every frame. When the last cell of a group has ended,
// CTransitionHelperEvent_TransitionEnded is sent; its receivers may change the groups and destroy the objects and the
// helper itself.
class CTransitionHelper : public CTracked
{
public:
    // The event manager may be null; then nobody is told.
    CTransitionHelper(CTransitions* transitions, std::string name, CEventManager* eventManager);
    CTransitionHelper(const CTransitionHelper&) = delete;
    CTransitionHelper& operator=(const CTransitionHelper&) = delete;
    ~CTransitionHelper();

    // The position of the last group of that id, or -1.
    int FindGroup(int id, bool create);
    STransitionGroup* GetGroup(int id);

    // These return the cell's position in its group; the group -1 takes none and gives 0.
    int AddCell(int groupId, eTransitionContent content, TransitionTarget target, const std::string& text, float from,
                float to, float duration, float delay, const TransitionVector& startVector,
                const TransitionVector& endVector, bool wholeTree, TRANSITION_TYPE easing);
    int AddAlphaCell(float duration, int groupId, CSprite* sprite, float delay);
    int AddScaleCell(float duration, int groupId, CBasePositionableObject* object, float delay, float startX,
                     float startY, float endX, float endY);
    int AddShowCell(float delay, int groupId, CBasePositionableObject* object);

    // Starts the cells that don't run yet. All times are multiplied by the scale.
    void Start(int groupId, float timeScale);
    void RemoveGroup(int groupId);
    void Process(const SGameTime& time);

    int32_t idCounter = 0; // for whoever needs new group ids; the screens name theirs

    const std::string& GetName() const { return m_name; }

private:
    // Shared with the pass that runs while a receiver removes it.
    using Group = std::shared_ptr<STransitionGroup>;

    void ProcessCells(STransitionGroup& group);
    void DeleteTransition(STransitionCell& cell);
    void Remove(size_t position);

    std::string m_name;
    CTransitions* m_transitions;
    CEventManager* m_eventManager;
    std::vector<Group> m_groups;
};

class CTransitionHelperEvent_TransitionEnded : public IEvent
{
public:
    CTransitionHelperEvent_TransitionEnded(CTransitionHelper* helper_, int32_t groupId_)
        : helper(helper_), groupId(groupId_)
    {
    }

    CTransitionHelper* helper;
    int32_t groupId;
};

// Sets the alpha of every sprite and text in a tree.
void SetTreeAlpha(CBasePositionableObject* object, float alpha);
