/*
 * Runs the inner nodes of a tree. Start and Update go down to a child, then Evaluate turns the
 * child's state into the parent's, so a result climbs to the root within the same call. Stop also
 * goes down first and ends in Action::Stop, which makes the node idle and hands back its result.
 */
#include "Framework/BehaviourTree/BehaviourTree.h"

namespace BehaviourTree
{

eState Action::Stop(IBlackboard&)
{
    // A second Stop finds the node idle and returns the earlier result again.
    if (m_state != Idle)
        m_lastResult = m_state;
    m_state = Idle;
    return m_lastResult;
}

void Decorator::Start(IBlackboard& blackboard)
{
    m_state = Failure;
    if (!m_child)
        return;
    m_child->Start(blackboard);
    Evaluate(blackboard);
}

void Decorator::Update(IBlackboard& blackboard, float timeStep)
{
    if (!m_child)
        return;
    if (m_child->GetState() == Running)
        m_child->Update(blackboard, timeStep);
    Evaluate(blackboard);
}

eState Decorator::Stop(IBlackboard& blackboard)
{
    if (m_child)
        m_child->Stop(blackboard);
    return Action::Stop(blackboard);
}

void ForceState::Evaluate(IBlackboard&)
{
    // Whatever is not running counts as ended, an idle child too.
    m_state = m_child->GetState() == Running ? Running : m_forcedState;
}

std::string ForceState::Describe() const
{
    switch (m_forcedState)
    {
    case Running:
        return "Running";
    case Success:
        return "Success";
    case Failure:
        return "Failure";
    default:
        return {};
    }
}

void Composite::Start(IBlackboard& blackboard)
{
    m_current = 0;
    m_state = Failure;
    if (m_children.empty())
        return;
    m_children.front()->Start(blackboard);
    Evaluate(blackboard);
}

void Composite::Update(IBlackboard& blackboard, float timeStep)
{
    // This also guards the index below: without children the state never becomes Running.
    if (m_state != Running)
        return;
    if (m_children[m_current]->GetState() == Running)
        m_children[m_current]->Update(blackboard, timeStep);
    Evaluate(blackboard);
}

eState Composite::Stop(IBlackboard& blackboard)
{
    // Only the current child needs it, as Sequence stops each earlier one before moving on.
    if (m_current < m_children.size())
        m_children[m_current]->Stop(blackboard);
    m_current = 0;
    return Action::Stop(blackboard);
}

void Sequence::Evaluate(IBlackboard& blackboard)
{
    // Children that end at once all run within this call.
    while (m_children[m_current]->GetState() == Success && m_current + 1 < m_children.size())
    {
        m_children[m_current]->Stop(blackboard);
        m_children[++m_current]->Start(blackboard);
    }
    const eState state = m_children[m_current]->GetState();
    // A child left idle by its start would never end, so it counts as failed.
    m_state = state == Idle ? Failure : state;
}

std::unique_ptr<Action> Sequence::Clone() const
{
    auto clone = std::make_unique<Sequence>();
    for (const std::unique_ptr<Action>& child : m_children)
        clone->AddChild(child->Clone());
    return clone;
}

} // namespace BehaviourTree
