/*
 * Builds small object trees and checks child order, deletion while a tree is being processed, and
 * world transforms. Named nodes write into a diary string owned by their family: a small letter
 * when processed, the capital when destroyed, so one string shows both order and lifetime. A
 * family clears the diary before each pass, and what a node's action does during the pass lands in
 * the same string. The transform tests use plain objects on the stack and compare positions worked
 * out by hand.
 */
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Utilities/GameTime.h"

#include <gmock/gmock.h>

#include <functional>
#include <memory>
#include <string>

using testing::FloatNear;

namespace
{

// Writes its name down when it is processed, and then does what the test wants.
struct CNamedNode : CBasePositionableObject
{
    CNamedNode(std::string& diary_, char name_) : diary(diary_), name(name_) {}
    ~CNamedNode() override { diary += static_cast<char>(name - 'a' + 'A'); }

    void Process(const SGameTime&) override
    {
        // The name goes down before the action runs, because the action may delete this very node.
        diary += name;
        if (action)
            action();
    }

    std::string& diary;
    char name;
    std::function<void()> action;
};

struct CFamily
{
    explicit CFamily(const char* names)
    {
        for (; *names; ++names)
            parent->AddChild(new CNamedNode(diary, *names));
    }
    // The children are deleted here because a dying parent only lets go of them. A test may
    // already have reset the parent, hence the check.
    ~CFamily()
    {
        if (parent)
            parent->DeleteChildren();
    }

    CNamedNode* Child(char name)
    {
        for (CBasePositionableObject* child : parent->GetChildren())
            if (static_cast<CNamedNode*>(child)->name == name)
                return static_cast<CNamedNode*>(child);
        return nullptr;
    }
    std::string Process()
    {
        diary.clear();
        parent->ProcessTree(SGameTime(0.1f));
        return diary;
    }

    // Must stay declared before the parent: members die in reverse order, and the parent's
    // destructor still writes here.
    std::string diary;
    std::unique_ptr<CNamedNode> parent = std::make_unique<CNamedNode>(diary, 'p');
};

} // namespace

TEST(PositionableObject, ChildrenKeepTheirOrder)
{
    CFamily family("bd");
    CBasePositionableObject& parent = *family.parent;
    parent.AttachChild(new CNamedNode(family.diary, 'a'));
    parent.InsertChildBefore(new CNamedNode(family.diary, 'c'), family.Child('d'));
    parent.InsertChildAfter(new CNamedNode(family.diary, 'e'), family.Child('d'));
    CBasePositionableObject stranger;
    // A neighbour that is not a child of this parent puts the new node at the end.
    parent.InsertChildAfter(new CNamedNode(family.diary, 'f'), &stranger);
    EXPECT_EQ(family.Process(), "pabcdef");

    parent.AddChild(family.Child('b')); // to the end
    EXPECT_EQ(family.Process(), "pacdefb");
    parent.AddChild(&parent); // refused
    // Parent is above a, so this would close a loop; the tree stays as it was.
    family.Child('a')->AddChild(&parent);
    EXPECT_EQ(family.Process(), "pacdefb");
}

TEST(PositionableObject, AnythingMayBeDestroyedWhileATreeIsProcessed)
{
    CFamily family("abcde");
    family.Child('b')->action = [&]
    {
        delete family.Child('c');
        delete family.Child('b'); // this function dies with it
    };
    family.Child('d')->action = [&]
    {
        delete family.Child('e');
        family.parent->AddChild(new CNamedNode(family.diary, 'f'));
    };
    // c dies before its turn, so only its capital appears. f is added during the pass and is first
    // processed in the next one.
    EXPECT_EQ(family.Process(), "pabCBdE");
    EXPECT_EQ(family.Process(), "padf");

    family.Child('a')->action = [&]
    {
        // The captures die with node a inside DeleteChildren, so the family must be reached
        // through a local reference from then on.
        CFamily& tree = family; // this function dies with its node
        tree.parent->DeleteChildren();
        tree.parent.reset();
    };
    EXPECT_EQ(family.Process(), "paADFFP"); // d had added an f each time
}

TEST(PositionableObject, ADyingParentSetsItsChildrenFree)
{
    CBasePositionableObject child;
    const CTrackedPointer<CBasePositionableObject> gone = [&]
    {
        CBasePositionableObject parent;
        parent.SetXY(5, 5);
        parent.AddChild(&child);
        EXPECT_EQ(child.GetWorldPosition(), CVec3(5, 5, 0));
        return CTrackedPointer<CBasePositionableObject>(&parent);
    }();
    EXPECT_FALSE(gone);
    EXPECT_EQ(child.GetParent(), nullptr);
    EXPECT_EQ(child.GetWorldPosition(), CVec3(0, 0, 0));
}

TEST(PositionableObject, TheWorldMatrixFollowsEveryAncestor)
{
    CBasePositionableObject root, arm, hand;
    root.AddChild(&arm);
    arm.AddChild(&hand);
    root.SetXY(100, 50);
    root.SetScale(2, 1);
    arm.SetXY(10, 0);
    arm.SetAngle(90); // clockwise: x turns to y
    hand.SetXY(7, 0);

    const auto expectHand = [&](float x, float y)
    {
        const CVec3 position = hand.GetWorldPosition();
        EXPECT_THAT(position.x, FloatNear(x, 0.001f));
        EXPECT_THAT(position.y, FloatNear(y, 0.001f));
    };
    // The hand's (7, 0) turns to (0, 7), the arm's offset makes it (10, 7), the root doubles x to
    // 20 and adds (100, 50).
    expectHand(120, 57);
    // Only the offsets are added up here, 100 + 10 + 7, without scale or angle.
    EXPECT_EQ(hand.GetAbsolutePosition(), CVec2(117, 50));
    root.SetXY(0, 0);
    expectHand(20, 7);
    arm.SetScale(-1, 1); // mirrored before it is turned
    expectHand(20, -7);
    // A negative uniform scale counts as zero unless the second argument allows it, so the hand
    // falls onto the arm's origin.
    arm.SetUniformScale(-0.5f);
    expectHand(20, 0);
    arm.SetUniformScale(-0.5f, true);
    expectHand(20, -3.5f);

    // Hidden parts are brought up to date when they are asked for.
    root.SetVisible(false);
    root.SetX(1);
    root.Draw(true);
    EXPECT_FALSE(hand.IsVisibleInHierarchy());
    expectHand(21, -3.5f);

    root.SetTransformAlwaysDirty(true);
    hand.UpdateTransform();
    EXPECT_TRUE(hand.IsTransformDirty());
    expectHand(21, -3.5f);
}
