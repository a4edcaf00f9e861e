/*
 * Checks how JSON descriptions of weapon tasks and movements become objects, and how upgrades
 * alter those objects afterwards. A description is filled up from one common block of keys, so a
 * test writes down just the keys it cares about. The result is appended under a root node, which
 * owns it, and comes back as a raw pointer. Changes go to the node that was read last, so a test
 * has to read a task right before it changes it.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Objects/Weapons/Movements/BeeMovement.h"
#include "Game/Objects/Weapons/Movements/ForwardMovement.h"
#include "Game/Objects/Weapons/Movements/GuidedMovements.h"
#include "Game/Objects/Weapons/Movements/MotionCurveMovement.h"
#include "Game/Objects/Weapons/Movements/ReturnToSenderMovement.h"
#include "Game/Objects/Weapons/Movements/TargetMovement.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/Tasks/BoardTasks.h"
#include "Game/Objects/Weapons/Tasks/ChainWeaponTask.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Tasks/DamageTasks.h"
#include "Game/Objects/Weapons/Tasks/EffectTask.h"
#include "Game/Objects/Weapons/Tasks/FiringPatternTasks.h"
#include "Game/Objects/Weapons/Tasks/LaunchAircraftTask.h"
#include "Game/Objects/Weapons/Tasks/StatusEffectTasks.h"
#include "Game/Objects/Weapons/Tasks/TextEffectTask.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

// What any kind of task or movement requires. All distances are 16, which is 10 on the screen.
constexpr const char* c_everyRequiredKey = R"({
    "NumPersists": -1, "TerminateOnZeroPersists": true, "CollisionType": "Once", "AngleIncrement": 1, "InitialOffset": 0,
    "FireCount": 1, "DamageType": "Fire", "Amount": 2, "Status": "Glue", "Range": 16, "MaxTargets": 1, "FireFullRange": true,
    "TimeDelay": 2, "Graphic": "plimb_red", "Text": "hello", "Font": "none", "Duration": 1, "NumJumps": 1,
    "CutOffDistance": 16, "Aircraft": "AcePlane.tower", "PriorityLevel": 1, "TerminateOnUserUpgrade": false,
    "SpriteName": "burr_heap.json", "Mask": "Water", "TowerType": "IceTower", "TowerColour": [1, 2, 3, 4], "SlotIndex": 1,
    "Speed": 16, "BossDamageMod": 1, "Offset": 16, "InitialAngle": 0, "NextTargetRange": 16, "DestroyWhenNoTarget": true,
    "TurnSpeed": 16, "TargetRange": 16, "SeekAngle": 16, "TerminateAtEndOfCurve": true, "ReturnSpeed": 16,
    "Curves": [[[0, 0], [1, 1], [2, 2], [3, 3]], [[0, 0], [1, 1], [2, 2]]]})";

class TaskReaderTest : public DefinitionsTest
{
protected:
    // update replaces whole values at the top level, so keys wins over the common block: {"Range":
    // null} wipes out the 16, and a nested "Movement" is taken as it stands without being filled
    // up.
    static JsonValue Complete(const std::string& type, const std::string& keys)
    {
        JsonValue object = Json(c_everyRequiredKey);
        object["Type"] = type;
        object.update(Json(keys));
        return object;
    }

    // Null when it could not be read. It is the task that Change changes.
    template <class Task = CWeaponTask> Task* Read(const std::string& type, const std::string& keys = "{}")
    {
        // A task that cannot be read still leaves a node behind, with a null task. So back() is
        // the node of this call even after a failure, and not that of an earlier read.
        weapons.ReadTaskList(JsonArray(1, Complete(type, keys)), root);
        return dynamic_cast<Task*>(root.children.back()->task.get());
    }

    template <class Movement> Movement* ReadMovement(const std::string& type, const std::string& keys = "{}")
    {
        // Goes back to text because Read takes its keys as text. The projectile around the
        // movement has to be readable, as the movement is reached through it.
        const JsonValue task = {{"Movement", Complete(type, keys)}};
        return dynamic_cast<Movement*>(Read("Projectile", task.dump())->Movement.get());
    }

    void Change(TASK_OPERATION operation, const std::string& keys)
    {
        // Unlike Read, this fills in no required keys: an upgrade holds just what it alters. The
        // task is altered in place, so a pointer from Read shows the new values.
        weapons.ReadTask(Object(keys), *root.children.back(), operation);
    }

    SWeaponTaskNode root;
};

} // namespace

TEST_F(TaskReaderTest, EveryNameGivesATaskOfItsKindThatCanBeCopiedAndUpgraded)
{
    for (int type = 0; type < TASK_TYPE_COUNT; ++type)
    {
        const std::string name = weapons.FlagsToString(CWeaponFactory::CATEGORY_TASK_TYPE, uint64_t(type));
        const CWeaponTask* task = Read(name);
        // TASK_FIRE_TASK_AT_LOCATION has a name but gives no task. Its node still goes through the
        // empty upgrade below, and with nothing to clone its type is compared with itself.
        ASSERT_EQ(task == nullptr, type == TASK_FIRE_TASK_AT_LOCATION) << name;
        EXPECT_NO_THROW(Change(TASK_OPERATION_REPLACE, "{}")) << name;
        EXPECT_EQ(task ? task->Clone()->TaskType : type, type) << name;
    }
}

TEST_F(TaskReaderTest, SomeDistancesAreScaledAndOthersAreNot)
{
    EXPECT_EQ(Read("AreaOfEffect", R"({"Range": null})"), nullptr); // and leaves no scale behind
    // Each was written as 16 and has to come out as 10, a factor of 0.625. The initialisers run in
    // order, and each value is copied out before the next task is read.
    const float scaled[] = {Read<CAreaOfEffectTask>("AreaOfEffect")->Range,
                            Read<CDamageSpreadTask>("DamageSpread")->Range,
                            Read<CRandomFireTask>("RandomFire")->Range,
                            Read<CChainWeaponTask>("ChainTasks")->CutOffDistance,
                            Read<CApplyTowerModifierTask>("TowerModifier")->Range,
                            Read<CApplyStatusEffectTask>("StatusEffect", R"({"RangeFromTower": 16})")->RangeFromTower,
                            ReadMovement<CForwardMovement>("Forward")->CutOffDistance,
                            ReadMovement<CGoToTargetMovement>("GoToTarget")->NextTargetRange,
                            ReadMovement<CTargetMovement>("Target")->TurnSpeed,
                            ReadMovement<CMotionCurveMovement>("MotionCurve")->Speed,
                            ReadMovement<CReturnToSenderMovement>("ReturnToSender")->ReturnSpeed,
                            ReadMovement<CMoveToTouchMovement>("MoveToTouch")->Speed,
                            ReadMovement<CBeeMovement>("BeeMovement")->ReturnSpeed,
                            ReadMovement<CBeeSwarmMovement>("BeeSwarmMovement")->TargetRange};
    // The key alone does not decide: Speed is scaled for MotionCurve but not for
    // RotateAroundTower, and Range for RandomFire but not for CollectCollectables. Target even
    // mixes both, with a scaled TurnSpeed and a plain SeekAngle.
    const float plain[] = {Read<CCollectCollectableTask>("CollectCollectables")->Range,
                           Read<CRandomFireTask>("RandomFire", R"({"MinimumRange": 16})")->MinimumRange,
                           Read<CChangeTerrainTask>("ChangeTerrain", R"({"Radius": 16})")->Radius,
                           Read<CApplyStatusEffectTask>("StatusEffect", R"({"TargetSpeed": 16})")->TargetSpeed,
                           ReadMovement<CRotateAroundTowerMovement>("RotateAroundTower")->Speed,
                           ReadMovement<CTargetMovement>("Target")->SeekAngle};
    // Taken by reference so that the pointer difference is the index in a failure message; a copy
    // would lie outside the array.
    for (const float& distance : scaled)
        EXPECT_EQ(distance, 10.0f) << &distance - scaled;
    for (const float& distance : plain)
        EXPECT_EQ(distance, 16.0f) << &distance - plain;
}

TEST_F(TaskReaderTest, SomeKeysDependOnOthers)
{
    // No Radius key is given, so the radius is half the height of the sprite.
    EXPECT_EQ(Read<CProjectile>("Projectile", R"({"GraphicName": "plimb_red"})")->Radius,
              systems.textureManager->GetSpriteInfoPtr("InGame", "plimb_red")->spriteHeight / 2);
    EXPECT_EQ(Read<CProjectile>("Mauve")->Radius, 5.0f);
    // The common block gives -1 here, which stands for unlimited.
    EXPECT_EQ(Read<CProjectile>("Projectile")->NumPersists, CProjectile::c_unlimitedPierce);
    EXPECT_EQ(Read("Projectile", R"({"HasLimitedDuration": false})"), nullptr);
    EXPECT_EQ(Read("Effect", R"({"Graphic": null})"), nullptr);
    EXPECT_EQ(Read<CEffectTask>("Effect", R"({"SpriteFile": "Explosion.json", "Audio": "ANGRY_SQUIRREL"})")->SoundId,
              SOUND_EXPLOSION);
    // The false OnlyTargetPathLocations wins over the true value beside it.
    EXPECT_FALSE(Read<CRandomFireTask>("RandomFire",
                                       R"({"OnlyTargetPathLocations": false, "OnlyTargetPlacementLocations": true})")
                     ->OnlyTargetPlacementLocations);
    EXPECT_EQ(Read<CTextEffectTask>("TextEffect", R"({"Fade": true})")->FadeTime, 1.0f);
    EXPECT_TRUE(Read<CChangeTerrainTask>("ChangeTerrain", R"({"Area": [4, 5]})")->UsesArea);
    // The last point of the second segment has one coordinate instead of two, which drops that
    // segment and keeps the first.
    EXPECT_EQ(
        Read<CLaunchAircraftTask>("LaunchAircraft", R"({"Path": [[[1, 2], [3, 4]], [[1, 2], [3]]]})")->Path.size(), 1u);
}

TEST_F(TaskReaderTest, ABrokenMovementCostsTheRestOfItsTaskOnly)
{
    // The nested Forward lacks its Speed. The projectile survives without a movement, but its
    // sub-task list is skipped although it is well formed.
    const CWeaponTask* task =
        Read("Projectile", R"({"Movement": {"Type": "Forward"}, "Tasks": [{"Type": "ResetPopCount"}]})");
    ASSERT_NE(task, nullptr);
    EXPECT_EQ(task->Movement, nullptr);
    EXPECT_TRUE(root.children.back()->children.empty());
    EXPECT_TRUE(log.Has("\"Speed\""));
    EXPECT_EQ(ReadMovement<CWeaponTaskMovement>("Sideways"), nullptr);
}

TEST_F(TaskReaderTest, AdjustAddsAndReplaceSets)
{
    const auto* damage = Read<CApplyDamageTask>("Damage");
    // Amounts add up, 2 + 1 = 3, whereas damage types are bits that are joined. The Replace below
    // sets Amount to 1 and leaves the types alone, because their key is missing.
    Change(TASK_OPERATION_ADJUST, R"({"Amount": 1, "DamageType": "Ice"})");
    EXPECT_EQ(std::pair(damage->Amount, damage->DamageType), std::pair(3u, uint32_t(DAMAGE_FIRE | DAMAGE_ICE)));
    Change(TASK_OPERATION_REPLACE, R"({"Amount": 1})");
    EXPECT_EQ(std::pair(damage->Amount, damage->DamageType), std::pair(1u, uint32_t(DAMAGE_FIRE | DAMAGE_ICE)));

    const auto* volley = Read<CMultiFireTask>("MultiFire", R"({"Offsets": [[1, 0]], "DisabledTasks": [0]})");
    // Adjust appends to Offsets and adds to the disabled positions, so 0 and 1 are both off.
    // Replace swaps the whole list, and an empty DisabledTasks turns position 0 on again.
    Change(TASK_OPERATION_ADJUST, R"({"Offsets": [[2, 0]], "DisabledTasks": [1]})");
    EXPECT_EQ(volley->Offsets.size(), 2u);
    EXPECT_FALSE(volley->SubtaskFilter.Matches(0) || volley->SubtaskFilter.Matches(1));
    Change(TASK_OPERATION_REPLACE, R"({"Offsets": [[3, 0]], "DisabledTasks": []})");
    EXPECT_EQ(volley->Offsets, std::vector<CVec2>(1, {3, 0}));
    EXPECT_TRUE(volley->SubtaskFilter.Matches(0));

    const auto* pickup = Read<CCollectableTask>("Collectable", R"({"MoneyRange": [10, 20]})");
    Change(TASK_OPERATION_ADJUST, R"({"MoneyRange": [1, 2]})");
    EXPECT_EQ(pickup->MoneyRange, CVec2(11, 22));

    // The colour from the first reading survives an upgrade that does not name it, and giving a
    // lifetime also sets HasLifetime.
    const auto* builder = Read<CCreateTowerTask>("CreateTower");
    Change(TASK_OPERATION_REPLACE, R"({"TowerLifetime": 3})");
    EXPECT_EQ(builder->TowerColour, CRGBA(1, 2, 3, 4));
    EXPECT_TRUE(builder->HasLifetime);
}

TEST_F(TaskReaderTest, AnUpgradeKeepsAMovementOfItsTypeWithItsCurves)
{
    const auto* movement = ReadMovement<CMotionCurveMovement>("MotionCurve");
    // The 16 is scaled to 10 both on reading and on adjusting, hence 20. With a matching Type the
    // existing object is altered, so the pointer stays good.
    Change(TASK_OPERATION_ADJUST, R"({"Movement": {"Type": "MotionCurve", "Speed": 16}})");
    EXPECT_EQ(movement->Speed, 20.0f);
    // The second curve of the common block has three points instead of four and is dropped. In the
    // first, the third point is the second control and the fourth the end.
    ASSERT_EQ(movement->Curves.size(), 1u);
    EXPECT_EQ(movement->Curves[0].secondControl, CVec2(2, 2));
    EXPECT_EQ(movement->Curves[0].end, CVec2(3, 3));

    // Another Type puts a new movement in place even under Adjust, with a speed of 10 and not 20 +
    // 10. The old pointer must not be used from here on.
    Change(TASK_OPERATION_ADJUST, R"({"Movement": {"Type": "Forward", "Speed": 16}})");
    EXPECT_EQ(dynamic_cast<CForwardMovement&>(*root.children.back()->task->Movement).Speed, 10.0f);
}
