/*
 * Runs small trees of scripted steps and compares their states and the order in which the steps
 * started. Each step writes a letter to the blackboard in Start, so the string there shows which
 * steps ran. A tree goes through Start, Update and Stop, and a clone taken in the middle goes the
 * same way with a blackboard of its own.
 */
#include "Framework/BehaviourTree/BehaviourTree.h"

#include <gtest/gtest.h>

namespace
{

using namespace BehaviourTree;

struct SStepsDone : IBlackboard
{
    std::string names;
};

// Notes its name when it starts, and ends with the state: at once, or with the first update.
class CStep : public Leaf
{
public:
    CStep(char name, eState end, bool waits = false) : m_name(name), m_end(end), m_waits(waits) {}
    void Start(IBlackboard& blackboard) override
    {
        // The cast is to a reference, so a blackboard of another type throws std::bad_cast instead
        // of going unnoticed.
        dynamic_cast<SStepsDone&>(blackboard).names += m_name;
        m_state = m_waits ? Running : m_end;
    }
    void Update(IBlackboard&, float) override { m_state = m_end; }
    // m_state is not handed over, so the copy begins as a newly built step does.
    std::unique_ptr<Action> Clone() const override { return std::make_unique<CStep>(m_name, m_end, m_waits); }

private:
    char m_name;
    eState m_end;
    bool m_waits;
};

// A download that fails after a while, forced to the state, then a step that ends at once, and one more.
std::unique_ptr<Sequence> MakeTree(eState forced)
{
    auto inner = std::make_unique<Sequence>();
    // Runs until the first update and then fails, so the 'x' behind it must not start; no expected
    // string has an x.
    inner->AddChild(std::make_unique<CStep>('a', Failure, true));
    inner->AddChild(std::make_unique<CStep>('x', Success));
    auto tree = std::make_unique<Sequence>();
    // The forced state replaces the inner failure: Success lets the outer sequence go on to 'b',
    // Failure ends it after 'a'.
    tree->AddChild(std::make_unique<ForceState>(std::move(inner), forced));
    tree->AddChild(std::make_unique<CStep>('b', Success));
    tree->AddChild(std::make_unique<CStep>('c', Success));
    return tree;
}

} // namespace

TEST(BehaviourTree, RunsStepsInOrderUpToAFailure)
{
    struct SCase
    {
        eState forced;
        eState result;
        const char* names;
    };
    for (const SCase& test : {SCase{Success, Success, "abc"}, SCase{Failure, Failure, "a"}})
    {
        SStepsDone steps;
        const std::unique_ptr<Sequence> tree = MakeTree(test.forced);
        tree->Start(steps);
        EXPECT_EQ(tree->GetState(), Running);
        const std::unique_ptr<Action> clone = tree->Clone();
        // One update finishes the tree: 'a' fails, its result is forced, and 'b' and 'c' end
        // within their Start, so the sequence runs straight through them.
        tree->Update(steps, 0.1f);
        EXPECT_EQ(tree->GetState(), test.result);
        EXPECT_EQ(steps.names, test.names);
        EXPECT_EQ(tree->Stop(steps), test.result);
        // A second Stop still has to give the result; only GetState falls back to Idle.
        EXPECT_EQ(tree->Stop(steps), test.result);
        EXPECT_EQ(tree->GetState(), Idle);

        // The copy of a running tree is a fresh one.
        SStepsDone cloneSteps;
        EXPECT_EQ(clone->GetState(), Idle);
        EXPECT_EQ(clone->Stop(cloneSteps), Idle);
        clone->Start(cloneSteps);
        clone->Update(cloneSteps, 0.1f);
        EXPECT_EQ(clone->GetState(), test.result);
        EXPECT_EQ(cloneSteps.names, test.names);
    }
}

TEST(BehaviourTree, FailsWithoutChildren)
{
    SStepsDone steps;
    Sequence empty;
    Decorator childless(nullptr);
    // Without a child there is no result to replace, so this node fails like the others even
    // though it forces Success.
    ForceState forced(nullptr, Success);
    for (Action* const node : std::initializer_list<Action*>{&empty, &childless, &forced})
    {
        node->Start(steps);
        node->Update(steps, 0.1f);
        EXPECT_EQ(node->Stop(steps), Failure);
    }
    // Clone has to cope with the missing child too, and the copy keeps the forced state.
    EXPECT_EQ(forced.Clone()->Describe(), "Success");
}
