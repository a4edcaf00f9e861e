/*
 * Runs an emitter through simulated frames and checks how many particles it makes, how they move,
 * when they die and who owns them. The fixture sets up an emitter with endless, steady particles,
 * and each test changes the few public settings it needs. Setting the timer to zero makes the next
 * step emit at once, so tests clear the particles and the timer together to start afresh.
 * Tolerances of about one unit allow for one frame of movement or acceleration.
 */
#include "Framework/Graphics/Particles/ParticleEmitter.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Particles/Particle.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Support/StageTest.h"

using namespace PARTICLES;

namespace
{

// Throws particles to the right at 60 units a second. They live for ever.
class CEmitterTest : public CStageTest
{
protected:
    CEmitterTest()
    {
        emitter->lifetime.centre = -1;
        emitter->speed.centre = 60;
        emitter->useEmissionAngle = true;
    }
    void Run(float seconds)
    {
        // The half rounds to the nearest frame, so that 1.2 seconds are 72 frames even if the
        // product falls slightly short.
        for (int frame = 0; frame < int(seconds * 60 + 0.5f); ++frame)
            emitter->Process(1.0 / 60.0);
    }
    size_t Count() const { return emitter->GetParticles().size(); }
    // Needs at least one particle in the list.
    CParticle& First() const { return *emitter->GetParticles().front(); }

    std::unique_ptr<CParticleEmitter> emitter =
        std::make_unique<CParticleEmitter>(CVec2(10, 20), textures.GetSpriteInfoPtr("shapes", "dot"));
};

} // namespace

TEST_F(CEmitterTest, EmitsBurstsInTime)
{
    emitter->interval = 0.5f;
    emitter->particlesPerBurst = 2;
    Run(1.2f);
    // Bursts of two at 0, 0.5 and 1 second.
    EXPECT_EQ(Count(), 6u);

    emitter->RemoveAllParticles();
    emitter->timer = 0;
    // Without catching up, a long frame gives one burst however many were due.
    emitter->Process(1.2); // one frame
    EXPECT_EQ(Count(), 2u);

    emitter->RemoveAllParticles();
    emitter->timer = 0;
    emitter->catchUp = true;
    emitter->Process(1.2);
    EXPECT_EQ(Count(), 6u);
    emitter->Process(3600 * 24);
    // A day holds 172800 intervals, but one step of catching up adds no more than 2000 particles
    // here.
    EXPECT_EQ(Count(), 2006u);

    emitter->RemoveAllParticles();
    emitter->startDelay = 0.2f;
    emitter->emitTimeLeft = 1;
    Run(3);
    EXPECT_EQ(Count(), 4u);
    // The emitter switches itself off when its time is up, yet the particles already thrown live
    // on.
    EXPECT_FALSE(emitter->emitting);
    EXPECT_TRUE(emitter->HasLiveParticles());
}

TEST_F(CEmitterTest, MovesParticles)
{
    emitter->interval = 100;
    Run(1);
    EXPECT_NEAR(First().GetX(), 70, 1.1f);
    EXPECT_EQ(First().GetY(), 20);

    emitter->RemoveAllParticles();
    emitter->timer = 0;
    // A quarter turn in radians, so particles start towards positive y. Spin, in contrast, is in
    // degrees a second.
    emitter->emissionAngle.centre = 1.5707963f;
    emitter->dampingBase.centre = 0.5f;
    emitter->dampingWeights.centre = {1, 0};
    emitter->acceleration.centre = {0, 60};
    emitter->spin.centre = 90;
    Run(1);
    // 60 at the start and 60 more from one second of acceleration; the damping weight of 0 leaves
    // y alone.
    EXPECT_NEAR(First().velocity.y, 120, 1.1f);
    EXPECT_NEAR(First().GetAngle(), 90, 1.6f);
    First().velocity.x = 10;
    Run(1);
    // The damping base is what remains after one second, so 10 * 0.5 = 5.
    EXPECT_NEAR(First().velocity.x, 5, 0.01f);

    // Without an angle they fly away from the middle; there is no such way from the middle itself.
    emitter->useEmissionAngle = false;
    emitter->emitting = true;
    emitter->particlesPerBurst = 50;
    emitter->acceleration = {};
    // A base of 1 keeps the whole speed, so the lengths below can be compared with 60 exactly.
    emitter->dampingBase = {1, 0};
    for (const float spread : {0.0f, 5.0f})
    {
        emitter->RemoveAllParticles();
        emitter->timer = 0;
        emitter->spread = {spread, spread};
        emitter->Process(0.01);
        for (const CParticle* const particle : emitter->GetParticles())
        {
            const CVec2 way = particle->GetXY() - emitter->spawnOffset;
            EXPECT_LE(std::abs(way.x), spread + 0.01f);
            EXPECT_NEAR(particle->velocity.Length(), spread > 0 ? 60 : 0, 0.01f);
            // The dot product equals the product of the lengths only if both vectors point the
            // same way, that is, straight outwards.
            EXPECT_NEAR(particle->velocity.Dot(way), particle->velocity.Length() * way.Length(), 0.01f);
        }
    }
}

TEST_F(CEmitterTest, ReusesTheDead)
{
    CFadeWithGrav fade({0, 60});
    emitter->modifiers = {&fade};
    emitter->lifetime.centre = 0.4f;
    emitter->interval = 0.1f;
    Run(0.2f);
    EXPECT_NEAR(First().GetAlpha(), 0.58f, 0.01f);
    // Gravity of 60 for 0.2 seconds gives 12.
    EXPECT_NEAR(First().velocity.y, 12, 1.1f);
    Run(3);
    // About thirty are thrown in three seconds, but with 0.4 seconds of life and 0.1 between them
    // only about four live at once. The list stays that short because dead ones are used again.
    EXPECT_LE(Count(), 5u);
    emitter->emitting = false;
    // Longer than one lifetime, so even the last one thrown has died.
    Run(0.5f);
    EXPECT_FALSE(emitter->HasLiveParticles());
}

TEST_F(CEmitterTest, SnowFallsDriftsAndDiesBelowTheScreen)
{
    CSnowModifier snow;
    emitter->modifiers = {&snow};
    emitter->interval = 100;
    Run(1);
    // Speeds are per step: (250 to 749) / 60 down and (100 to 349) / 60 to the side.
    EXPECT_GT(First().GetY(), 20 + 250 / 60.0f);
    EXPECT_LT(First().GetY(), 20 + 750 / 60.0f);
    EXPECT_GT(First().GetX(), 10 + 100 / 60.0f);
    EXPECT_LT(First().GetX(), 10 + 350 / 60.0f);
    snow.fallRange = snow.driftRange = 0;
    // A whole screen height in one step carries the flake past the bottom edge, wherever it had
    // got to.
    snow.stepOffset = {0, float(CScreenSettings::GetInstance().height)};
    Run(0.1f);
    EXPECT_TRUE(First().dead);
}

TEST_F(CEmitterTest, ParticlesMayCarryAnimations)
{
    emitter->compoundDefinition = Load(Stage(""));
    emitter->animationSpeed.centre = 2;
    emitter->interval = 100;
    CBasePositionableObject parent;
    emitter->attachParent = &parent;
    Run(0.5f);
    parent.ProcessTree(SGameTime(0.25f)); // leaves them to the emitter
    // Half a second at speed 2 makes 1. Had the parent processed the animation as well, its 0.25
    // seconds would have brought it to 1.5.
    EXPECT_NEAR(First().compound->GetAnimation()->time, 1, 0.05f);
}

TEST_F(CEmitterTest, TheParentMayDeleteTheParticles)
{
    auto parent = std::make_unique<CBasePositionableObject>();
    emitter->attachParent = parent.get();
    emitter->compoundDefinition = Load(Stage(""));
    emitter->particlesPerBurst = 3;
    Run(0.1f);
    EXPECT_EQ(First().GetParent(), parent.get());
    const size_t before = Count();
    // A particle deleted from outside must take itself out of the emitter's list, or the emitter
    // would go on to use a dead pointer.
    delete emitter->GetParticles()[1];
    EXPECT_EQ(Count(), before - 1);
    parent->DeleteChildren();
    EXPECT_EQ(Count(), 0u);
    Run(0.1f);
    parent.reset();
    Run(0.1f);
    // The emitter runs on after its parent has died, and its particles then have no parent.
    EXPECT_FALSE(First().GetParent());
    emitter.reset();
}
