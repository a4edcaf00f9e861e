/*
 * Runs values over time and writes them into sprites, nodes, texts, vertices, floats or functions.
 * The Add methods put cells into groups, Start gives each cell a transition in CTransitions, and
 * Process reads the transitions' values, blends the cells' vectors with them and applies both. The
 * end of a group is announced by an event, and the next Process removes or repeats the group if it
 * is set to. Functions and listeners may remove groups or destroy the helper meanwhile, so the
 * loops share ownership of the group, watch the helper through a tracked pointer and stop once
 * running is cleared.
 */
#include "Framework/Graphics/Animation/TransitionHelper.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <utility>

namespace
{

CBasePositionableObject* GetNode(const STransitionCell& cell)
{
    const auto* const node = std::get_if<CTrackedPointer<CBasePositionableObject>>(&cell.target);
    return node ? node->Get() : nullptr;
}

// Null as well when the content doesn't suit the target.
template <class Class> Class* GetNodeAs(const STransitionCell& cell)
{
    return dynamic_cast<Class*>(GetNode(cell));
}

// The value is the share of the end vector: from 10 to 50, 0.25 gives 7.5 + 12.5 = 20. Cells that
// use vectors therefore run from 0 to 1.
TransitionVector Blend(const STransitionCell& cell, float value)
{
    TransitionVector blended;
    for (size_t i = 0; i < blended.size(); ++i)
        blended[i] = cell.startVector[i] * (1.0f - value) + cell.endVector[i] * value;
    return blended;
}

void ApplyToSprite(const STransitionCell& cell, CSprite& sprite, float value, const TransitionVector& vector)
{
    // A size becomes a scale by way of the sprite's width and height: 200 wanted on a width of 100
    // is a scale of 2. Where either is 0 the scale stays as it is, since the division would give
    // no usable number.
    if (cell.content == CONTENT_SPRITE_SCALE)
        sprite.SetScale(vector[0], vector[1]);
    else if (cell.content == CONTENT_SPRITE_SIZE && sprite.GetWidth() != 0.0f && sprite.GetHeight() != 0.0f)
        sprite.SetScale(vector[0] / sprite.GetWidth(), vector[1] / sprite.GetHeight());
    else if (cell.content == CONTENT_ALPHA && cell.wholeTree)
        sprite.SetAlphaRecursive(value);
    else if (cell.content == CONTENT_ALPHA)
        sprite.SetAlpha(value);
}

std::string FirstLetters(const std::string& text, float share)
{
    // Counts UTF-8 characters and rounds down: half of 5 letters shows 2. A share below 0 counts
    // as none.
    const int count = static_cast<int>(StringHelper::UTF8Length(text) * share);
    return StringHelper::UTF8Substring(text, 0, std::max(count, 0));
}

void ApplyToText(const STransitionCell& cell, CTextObject& text, float value, const TransitionVector& vector)
{
    const int number = static_cast<int>(value);
    switch (cell.content)
    {
    case CONTENT_TEXT_ALPHA:
        text.SetAlpha(value);
        break;
    case CONTENT_TEXT_COLOUR:
        text.SetColour(CRGBA::FromFloats(vector[0], vector[1], vector[2], vector[3]));
        break;
    case CONTENT_TEXT_NUMBER:
        text.SetText(StringHelper::Format(cell.text, number));
        break;
    case CONTENT_TEXT_TIME:
        // The text needs two string placeholders, for minutes and seconds: 125.9 is cut to 125 and
        // shown as 02 and 05.
        text.SetText(StringHelper::Format(cell.text, StringHelper::Format("%02d", number / 60),
                                          StringHelper::Format("%02d", number % 60)));
        break;
    default:
        text.SetText(FirstLetters(cell.text, value));
    }
}

void ApplyToNode(const STransitionCell& cell, CBasePositionableObject& node, float value,
                 const TransitionVector& vector)
{
    switch (cell.content)
    {
    case CONTENT_QUAD_SIZE:
        node.SetWH(vector[0], vector[1]);
        break;
    case CONTENT_POSITION:
        node.SetXY(vector[0], vector[1]);
        break;
    case CONTENT_SCALE:
        node.SetScale(vector[0], vector[1]);
        break;
    default:
        node.SetAngle(value);
    }
}

void ApplyToVertices(const STransitionCell& cell, SColouredVertex* vertices, float value,
                     const TransitionVector& vector)
{
    // The target must point to four vertices that live as long as the cell is applied.
    // CONTENT_VERTEX_ALPHA leaves red, green and blue as they are.
    for (int i = 0; i < 4; ++i)
        if (cell.content == CONTENT_VERTEX_ALPHA)
            vertices[i].colour.a = CRGBA::ByteFromFloat(value);
        else
            vertices[i].colour = CRGBA::FromFloats(vector[0], vector[1], vector[2], vector[3]);
}

// Gives the target the cell's value. A switch may do anything, also to the cell's group.
void ApplyCell(const STransitionCell& cell, float value, const TransitionVector& vector)
{
    switch (cell.content)
    {
    case CONTENT_NOTHING:
    case CONTENT_ANIMATION:
    case CONTENT_SHOW:
    case CONTENT_HIDE:
        break;
    case CONTENT_ALPHA:
    case CONTENT_SPRITE_SCALE:
    case CONTENT_SPRITE_SIZE:
        if (CSprite* const sprite = GetNodeAs<CSprite>(cell))
            ApplyToSprite(cell, *sprite, value, vector);
        break;
    case CONTENT_QUAD_SIZE:
    case CONTENT_POSITION:
    case CONTENT_SCALE:
    case CONTENT_ANGLE:
        if (CBasePositionableObject* const node = GetNode(cell))
            ApplyToNode(cell, *node, value, vector);
        break;
    case CONTENT_TYPE_TEXT:
    case CONTENT_TEXT_ALPHA:
    case CONTENT_TEXT_COLOUR:
    case CONTENT_RETYPE_TEXT:
    case CONTENT_TEXT_NUMBER:
    case CONTENT_TEXT_TIME:
        if (CTextObject* const text = GetNodeAs<CTextObject>(cell))
            ApplyToText(cell, *text, value, vector);
        break;
    case CONTENT_VERTEX_ALPHA:
    case CONTENT_VERTEX_COLOUR:
        if (SColouredVertex* const* const vertices = std::get_if<SColouredVertex*>(&cell.target))
            ApplyToVertices(cell, *vertices, value, vector);
        break;
    case CONTENT_FLOAT:
        // The cell holds a bare pointer, so the number must outlive the cell's run.
        if (float* const* const number = std::get_if<float*>(&cell.target))
            **number = value;
        break;
    case CONTENT_SWITCH_OFF:
    case CONTENT_SWITCH_ON:
        // Called anew each time the cell is applied, so the function must bear repeated calls
        // during one run. The cell's value doesn't matter to it.
        if (const auto* const turn = std::get_if<std::function<void(int)>>(&cell.target))
            (*turn)(cell.content == CONTENT_SWITCH_ON ? 1 : 0);
        break;
    default:
        QZLog("Unhandled content type: %d.", cell.content);
    }
}

void ApplyCellStart(const STransitionCell& cell)
{
    // Relies on CONTENT_NOTHING and CONTENT_HIDE being the first and last contents. Number and
    // time texts get no start value and first change in ProcessCells.
    if (cell.content < CONTENT_NOTHING || cell.content > CONTENT_HIDE || cell.content == CONTENT_TEXT_NUMBER ||
        cell.content == CONTENT_TEXT_TIME)
    {
        QZLog("Unhandled transition cell content type: %d.", cell.content);
        return;
    }
    if (cell.content == CONTENT_SPRITE_SCALE || cell.content == CONTENT_SPRITE_SIZE)
        if (CBasePositionableObject* const sprite = GetNode(cell))
            sprite->SetVisible(true);
    // Typing begins with no letters and retyping with all of them, whatever the cell's from says.
    if (cell.content == CONTENT_TYPE_TEXT || cell.content == CONTENT_RETYPE_TEXT)
        ApplyCell(cell, cell.content == CONTENT_RETYPE_TEXT ? 1.0f : 0.0f, cell.startVector);
    else
        ApplyCell(cell, cell.from, cell.startVector);
}

void ApplyCellEnd(const STransitionCell& cell)
{
    CBasePositionableObject* const node = GetNode(cell);
    if (!node || (cell.content != CONTENT_ANIMATION && cell.content != CONTENT_SHOW && cell.content != CONTENT_HIDE))
        return;
    node->SetVisible(cell.content != CONTENT_HIDE);
    const auto* const compound = cell.content == CONTENT_ANIMATION ? dynamic_cast<CCompoundSprite*>(node) : nullptr;
    CAnimationSystem* const animation = compound ? compound->GetAnimation() : nullptr;
    if (!animation)
        return;
    if (cell.loopAnimation)
    {
        animation->PlayLooping(true);
        return;
    }
    // A single run is set back to time 0 first; a looping one is not rewound here.
    animation->SetTime(0.0f, false);
    animation->PlayOnce(true);
}

} // namespace

CTransitionHelper::CTransitionHelper(CTransitions* transitions, std::string name, CEventManager* eventManager)
    : m_name(std::move(name)), m_transitions(transitions), m_eventManager(eventManager)
{
}

CTransitionHelper::~CTransitionHelper()
{
    // Deletes the transitions still under way, so CTransitions must outlive the helper.
    while (!m_groups.empty())
        Remove(m_groups.size() - 1);
}

// Gives a position in m_groups, good until a group is removed. The id -1 stands for no group and
// is never created.
int CTransitionHelper::FindGroup(int id, bool create)
{
    if (id == -1)
        return -1;
    for (size_t i = m_groups.size(); i-- > 0;)
        if (m_groups[i]->id == id)
            return static_cast<int>(i);
    if (!create)
        return -1;
    m_groups.push_back(std::make_shared<STransitionGroup>());
    m_groups.back()->id = id;
    return static_cast<int>(m_groups.size()) - 1;
}

STransitionGroup* CTransitionHelper::GetGroup(int id)
{
    const int position = FindGroup(id, false);
    return position < 0 ? nullptr : m_groups[position].get();
}

// Returns the cell's index in its group, or 0 without adding anything when the id is -1. The cell
// stays idle until the next Start, even in a running group.
int CTransitionHelper::AddCell(int groupId, eTransitionContent content, TransitionTarget target,
                               const std::string& text, float from, float to, float duration, float delay,
                               const TransitionVector& startVector, const TransitionVector& endVector, bool wholeTree,
                               TRANSITION_TYPE easing)
{
    const int position = FindGroup(groupId, true);
    if (position < 0)
        return 0;
    auto cell = std::make_unique<STransitionCell>();
    cell->easing = easing;
    cell->groupId = groupId;
    cell->wholeTree = wholeTree;
    cell->duration = duration;
    cell->delay = delay;
    cell->from = from;
    cell->to = to;
    cell->startVector = startVector;
    cell->endVector = endVector;
    cell->content = content;
    cell->text = text;
    cell->target = std::move(target);
    // Cells are held by pointer, so a reference to one stays good when a function called from
    // Start or ProcessCells adds more and the vector grows.
    std::vector<std::unique_ptr<STransitionCell>>& cells = m_groups[position]->cells;
    cells.push_back(std::move(cell));
    return static_cast<int>(cells.size()) - 1;
}

int CTransitionHelper::AddAlphaCell(float duration, int groupId, CSprite* sprite, float delay)
{
    // The base type is spelled out because deduction would give a pointer to CSprite, which is not
    // what GetNode looks for.
    return AddCell(groupId, CONTENT_ALPHA, CTrackedPointer<CBasePositionableObject>(sprite), "", 0.0f, 1.0f, duration,
                   delay, {}, {}, true, TRANSITION_LINEAR);
}

int CTransitionHelper::AddScaleCell(float duration, int groupId, CBasePositionableObject* object, float delay,
                                    float startX, float startY, float endX, float endY)
{
    return AddCell(groupId, CONTENT_SCALE, CTrackedPointer(object), "", 0.0f, 1.0f, duration, delay, {startX, startY},
                   {endX, endY}, false, TRANSITION_BACK_IN);
}

// With no duration only the delay counts; ApplyCellEnd then makes the object visible.
int CTransitionHelper::AddShowCell(float delay, int groupId, CBasePositionableObject* object)
{
    return AddCell(groupId, CONTENT_SHOW, CTrackedPointer(object), "", 0.0f, 0.0f, 0.0f, delay, {}, {}, false,
                   TRANSITION_LINEAR);
}

// Durations and delays are multiplied, so a timeScale of 0.5 runs a cell of 2 seconds in 1. Cells
// still under way go on undisturbed but count towards the group's end.
void CTransitionHelper::Start(int groupId, float timeScale)
{
    const CTrackedPointer self(this);
    for (size_t i = 0; self && i < m_groups.size(); ++i)
    {
        // A copy of the shared pointer, which keeps the group alive if a cell's function removes
        // it.
        const Group group = m_groups[i];
        if (group->id != groupId)
            continue;
        group->activeCells = 0;
        group->running = true;
        group->ended = false;
        // Remove clears running, also when the destructor calls it, and so ends this loop before
        // it touches a helper that is gone.
        for (size_t j = 0; group->running && j < group->cells.size(); ++j)
        {
            STransitionCell& cell = *group->cells[j];
            ++group->activeCells;
            if (cell.started)
                continue;
            // Set before the start value is applied, so that a Remove from within deletes this
            // transition as well.
            cell.started = true;
            cell.transition =
                m_transitions->AddTransition(cell.from, cell.to, cell.duration * timeScale, cell.easing, true);
            m_transitions->SetDelay(cell.transition, cell.delay * timeScale);
            if (cell.applyAtStart)
                ApplyCellStart(cell);
        }
    }
}

void CTransitionHelper::RemoveGroup(int groupId)
{
    const int position = FindGroup(groupId, false);
    if (position >= 0)
        Remove(static_cast<size_t>(position));
}

void CTransitionHelper::Remove(size_t position)
{
    // Keeps the group alive beyond the erase. With both flags cleared, loops further up the stack
    // stop and Process sends no event for it.
    const Group group = m_groups[position];
    m_groups.erase(m_groups.begin() + static_cast<std::ptrdiff_t>(position));
    group->running = false;
    group->ended = false;
    for (const std::unique_ptr<STransitionCell>& cell : group->cells)
        if (cell->started)
            DeleteTransition(*cell);
}

void CTransitionHelper::DeleteTransition(STransitionCell& cell)
{
    m_transitions->DeleteTransition(cell.transition);
    cell.started = false;
}

void CTransitionHelper::Process(const SGameTime&)
{
    const CTrackedPointer self(this);
    for (size_t i = 0; self && i < m_groups.size();)
    {
        const Group group = m_groups[i];
        // An ended group stays until the next call, so listeners can still look it up during the
        // event.
        if (group->ended && group->removeWhenEnded)
        {
            Remove(i);
            continue;
        }
        // The limit counts runs: with 3, and repeatsDone starting at 0, the first two ends start
        // another run, as 1 and 2 are below 3, and the third doesn't. -1 repeats for ever. Repeats
        // ignore the timeScale of the first Start.
        if (group->ended && (group->repeatLimit == -1 || ++group->repeatsDone < group->repeatLimit))
            Start(group->id, 1.0f);
        group->ended = false;
        if (self)
            ProcessCells(*group);
        if (group->ended)
        {
            // Cleared before the event, so that a listener that starts the group again isn't
            // overruled.
            group->running = false;
            if (self && m_eventManager)
                m_eventManager->SendEvent(std::make_unique<CTransitionHelperEvent_TransitionEnded>(this, group->id));
        }
        // Where the group was removed meanwhile, the next one has taken its place.
        if (self && i < m_groups.size() && m_groups[i] == group)
            ++i;
    }
}

void CTransitionHelper::ProcessCells(STransitionGroup& group)
{
    for (size_t i = 0; group.running && i < group.cells.size(); ++i)
    {
        STransitionCell& cell = *group.cells[i];
        if (!cell.started || m_transitions->IsDelayed(cell.transition))
            continue;
        const bool ended = m_transitions->IsTransitionFinished(cell.transition);
        if (!ended && !m_transitions->IsTransitionRunning(cell.transition))
            continue;
        // Read now, as a finished transition is deleted below.
        const float value = m_transitions->GetValue(cell.transition);
        if (ended)
        {
            // Settled before the target is touched: a function that calls Start or RemoveGroup
            // sets these fields itself, and that must not be overwritten. Of three cells, the last
            // to end brings the count to 0 and ends the group.
            DeleteTransition(cell);
            group.ended = --group.activeCells < 1;
        }
        ApplyCell(cell, value, Blend(cell, value));
        if (ended)
            ApplyCellEnd(cell);
    }
}

// Gives the same alpha to the object and, depth first, to those below it. Nodes that are neither
// sprite nor text are merely passed through.
void SetTreeAlpha(CBasePositionableObject* object, float alpha)
{
    if (!object)
        return;
    if (auto* const sprite = dynamic_cast<CSprite*>(object))
        sprite->SetAlpha(alpha);
    else if (auto* const text = dynamic_cast<CTextObject*>(object))
        text->SetAlpha(alpha);
    for (CBasePositionableObject* const child : object->GetChildren())
        SetTreeAlpha(child, alpha);
}
