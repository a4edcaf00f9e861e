#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Small trees of steps for work that has to wait. Leaves do the work, the other nodes order it; what the nodes of one
// tree share lies in a blackboard, which whoever drives the tree passes to each call. A download that always reports to
// its caller, for instance:
//
//     Sequence
//         ForceState (Success)     a failed download does not stop the sequence
//             download a file      stays running until the server has answered
//         report to the caller
//
// No frame loop ticks a tree. Its driver starts the root, updates it whenever a leaf has got further, and stops it once
// it is no longer running. Main thread only.
namespace BehaviourTree
{

enum eState : int32_t
{
    Idle = 0, // not started, or stopped
    Running = 1,
    Success = 2,
    Failure = 3,
};

struct IBlackboard
{
    virtual ~IBlackboard() = default;
};

class Action
{
public:
    virtual ~Action() = default;

    virtual void Start(IBlackboard&) { m_state = Running; }
    virtual void Update(IBlackboard&, float /*timeStep*/) {}
    // Makes the node idle and says how its last run ended.
    virtual eState Stop(IBlackboard& blackboard);

    virtual std::unique_ptr<Action> Clone() const = 0; // the same tree, idle
    virtual std::string Describe() const { return {}; }

    eState GetState() const { return m_state; }

protected:
    eState m_state = Idle;

private:
    eState m_lastResult = Idle;
};

class Leaf : public Action
{
};

// Takes over the state of its child. Without one it fails.
class Decorator : public Action
{
public:
    explicit Decorator(std::unique_ptr<Action> child) : m_child(std::move(child)) {}

    void Start(IBlackboard& blackboard) override;
    void Update(IBlackboard& blackboard, float timeStep) override;
    eState Stop(IBlackboard& blackboard) override;
    std::unique_ptr<Action> Clone() const override { return std::make_unique<Decorator>(CloneChild()); }

protected:
    virtual void Evaluate(IBlackboard&) { m_state = m_child->GetState(); }
    std::unique_ptr<Action> CloneChild() const { return m_child ? m_child->Clone() : nullptr; }

    const std::unique_ptr<Action> m_child;
};

// Ends with one state, however its child ends.
class ForceState : public Decorator
{
public:
    ForceState(std::unique_ptr<Action> child, eState state) : Decorator(std::move(child)), m_forcedState(state) {}

    std::unique_ptr<Action> Clone() const override { return std::make_unique<ForceState>(CloneChild(), m_forcedState); }
    std::string Describe() const override;

protected:
    void Evaluate(IBlackboard& blackboard) override;

private:
    const eState m_forcedState;
};

// Runs one of its children at a time. Without any it fails.
class Composite : public Action
{
public:
    void AddChild(std::unique_ptr<Action> child) { m_children.push_back(std::move(child)); }

    void Start(IBlackboard& blackboard) override;
    void Update(IBlackboard& blackboard, float timeStep) override;
    eState Stop(IBlackboard& blackboard) override;

protected:
    virtual void Evaluate(IBlackboard& blackboard) = 0;

    std::vector<std::unique_ptr<Action>> m_children;
    size_t m_current = 0;
};

// Runs its children in order up to the first that fails.
class Sequence : public Composite
{
public:
    std::unique_ptr<Action> Clone() const override;

protected:
    void Evaluate(IBlackboard& blackboard) override;
};

} // namespace BehaviourTree
