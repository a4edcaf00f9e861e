/*
 * Sheds, moves, draws and recycles the particles of boss fights. An emitter's Process turns
 * elapsed time into calls of Emit, which picks places and directions and hands them to Launch;
 * that takes a spare particle or builds a new one. The same Process then moves the live particles
 * and puts the dead ones among the spares. Derived emitters change the pattern in Emit and correct
 * the look after the base Process. The stun projectile flies a fireball along a curve with two
 * such emitters as children, then plays an explosion.
 */
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbArt.h"

namespace
{

// The fireball's control points, in lengths of its way: along it and to its right. It swings back before it sets off.
constexpr CVec2 c_fireballBackswing = {-0.4f, 0.4f};
constexpr CVec2 c_fireballApproach = {0.4f, 0.2f};

// Evenly around a circle, from a random start.
template <class Visit> void ForEachRingAngle(int32_t count, Visit visit)
{
    // One start is shared by the whole ring, which keeps the gaps equal: a count of 4 from 30
    // gives 30, 120, 210 and 300 degrees. A count of 0 skips the loop and so the division.
    const float base = static_cast<float>(SceneRand() % 360);
    for (int32_t i = 0; i < count; ++i)
        visit(360.0f / static_cast<float>(count) * static_cast<float>(i) + base);
}

// The list must not be empty, or the remainder is taken by zero; CreateVisual checks that before
// it calls.
template <class Choice> Choice ChooseAtRandom(const std::vector<Choice>& choices)
{
    return choices[static_cast<size_t>(SceneRand()) % choices.size()];
}

} // namespace

CBossTrailParticle::CBossTrailParticle(const CGameSystemPointers* systems, std::unique_ptr<CSprite> visual,
                                       float baseScale)
    : m_systems(systems), m_baseScale(baseScale), m_visual(std::move(visual))
{
    AddChild(m_visual.get());
}

// Sets what the flight depends on, so a spare starts like a new particle. Scale and alpha still
// hold old values here; the emitter launches before it processes its particles, so both are
// renewed in the same step.
void CBossTrailParticle::Launch(CVec2 position, float direction, float life, float speed)
{
    SetXY(position);
    m_direction = direction;
    m_life = m_maxLife = life;
    m_speed = speed;
}

void CBossTrailParticle::Process(const SGameTime& time)
{
    SetXY(GetXY() + UnitVector(ToRadians(m_direction)) * std::abs(m_speed * time.frameTime));
    m_visual->Process(time);
    m_life -= time.frameTime;
    // Held at 0 because the last step usually overshoots. With a life of 0.5, a step of 0.1 leaves
    // 0.8 of the scale and of the alpha.
    const float left = m_life > 0.0f ? m_life / m_maxLife : 0.0f;
    SetUniformScale(m_baseScale * left);
    m_visual->SetAlpha(left);
}

void CBossTrailParticle::Draw(bool drawChildren)
{
    if (m_systems && m_systems->app)
    {
        const uint32_t frame = m_systems->app->GetFrameCounter();
        // The exchange notes this frame and gives back the one before. An empty optional equals no
        // number, so the first draw passes even in frame 0.
        if (std::exchange(m_lastDrawnFrame, frame) == frame)
            return;
    }
    CBasePositionableObject::Draw(drawChildren);
}

CBossTrailEmitter::CBossTrailEmitter(float interval, const CGameSystemPointers* systems, CVec2 spread,
                                     float particleLife, float particleSpeed, float particleScale)
    : m_systems(systems), m_interval(interval), m_spread(spread), m_particleLife(particleLife),
      m_particleSpeed(particleSpeed), m_particleScale(particleScale)
{
}

void CBossTrailEmitter::Process(const SGameTime& time)
{
    // An interval of 0 would keep the loop below from ending.
    if (emitting && m_interval > 0.0f)
    {
        // Taking the interval off, rather than setting the timer to 0, carries the rest over: 0.12
        // seconds at an interval of 0.05 emit twice and leave 0.02.
        for (m_timer += time.frameTime; m_timer > m_interval; m_timer -= m_interval)
            Emit();
    }
    // Moving a dead particle out leaves a null in its place, so the list keeps its size during the
    // loop and is tidied afterwards. A particle that dies in this pass stays listed until the
    // next.
    for (std::unique_ptr<CBossTrailParticle>& particle : m_live)
    {
        if (particle->IsAlive())
            particle->Process(time);
        else
            m_spares.push_back(std::move(particle));
    }
    std::erase(m_live, nullptr);
}

void CBossTrailEmitter::Draw(bool drawChildren)
{
    CBasePositionableObject::Draw(drawChildren);
    for (const std::unique_ptr<CBossTrailParticle>& particle : m_live)
        particle->Draw(drawChildren);
}

void CBossTrailEmitter::Emit()
{
    if (GetParent())
        Launch(ChooseSpawnPoint(), GetParent()->GetAngle() - 180.0f);
}

CVec2 CBossTrailEmitter::ChooseSpawnPoint()
{
    // One random factor from -1 to 1 scales both coordinates, which keeps the point on the line.
    const CVec2 local = m_spread * (static_cast<float>(SceneRand()) / (c_RandMax + 1) * 2.0f - 1.0f);
    // The matrix is brought up to date before it is read. The particles have no parent, so they
    // need the point in world space; row 3 holds the translation.
    UpdateTransform(false);
    const float(&m)[4][4] = GetMatrix().m;
    return {m[0][0] * local.x + m[1][0] * local.y + m[3][0], m[0][1] * local.x + m[1][1] * local.y + m[3][1]};
}

void CBossTrailEmitter::Launch(CVec2 position, float direction)
{
    // A spare keeps the sprite it was built with, so a random picture is chosen only when a
    // particle is built.
    if (!m_spares.empty())
    {
        m_live.push_back(std::move(m_spares.front()));
        m_spares.pop_front();
    }
    else if (std::unique_ptr<CSprite> visual = CreateVisual())
        m_live.push_back(std::make_unique<CBossTrailParticle>(m_systems, std::move(visual), m_particleScale));
    else
        return;
    m_live.back()->Launch(position, direction, m_particleLife, m_particleSpeed);
}

std::unique_ptr<CSprite> CBossTrailEmitter::CreateVisual() const
{
    if (!spriteChoices.empty())
        return std::make_unique<CSprite>(ChooseAtRandom(spriteChoices), false, 0.0f, 0.0f);
    if (compoundChoices.empty())
        return nullptr;
    auto compound = std::make_unique<CCompoundSprite>(CVec2(), ChooseAtRandom(compoundChoices), nullptr);
    PlayLooping(*compound);
    return compound;
}

void CBossIntroEmitter::Process(const SGameTime& time)
{
    // Must come first: it writes the fading alpha that the loop below replaces.
    CBossTrailEmitter::Process(time);
    for (const std::unique_ptr<CBossTrailParticle>& particle : GetParticles())
        particle->GetVisual().SetAlpha(1.0f);
}

void CBossIntroEmitter::Emit()
{
    // The spawn point is chosen anew for each angle, so the particles of one ring need not share a
    // centre.
    ForEachRingAngle(ringCount, [this](float angle) { Launch(ChooseSpawnPoint(), angle); });
}

void CBossShieldEmitter::Process(const SGameTime& time)
{
    CBossTrailEmitter::Process(time);
    if (!inward)
        return;
    for (const std::unique_ptr<CBossTrailParticle>& particle : GetParticles())
    {
        particle->GetVisual().SetAlpha(1.0f);
        // The base Process has just set the scale to base times the life left, so the difference
        // grows as life runs out: at base 1 with 0.8 left it is 0.2. Without that fresh value the
        // scale would flip back and forth.
        particle->SetUniformScale(particle->GetBaseScale() - particle->GetScale().x);
    }
}

void CBossShieldEmitter::Emit()
{
    // The centre is the emitter's own position, taken as a world position without its parent's
    // transform, so the owner must keep it up to date.
    ForEachRingAngle(ringCount, [this](float angle)
                     { Launch(GetXY() + UnitVector(ToRadians(angle)) * ringRadius, inward ? angle + 180.0f : angle); });
}

CBossStunProjectile::CBossStunProjectile(const CGameSystemPointers* systems, CVec2 start, CVec2 target)
    : m_fireball({}, GetPlimbArt(systems, ePlimbStage::Fireball), nullptr),
      m_explosion({}, GetPlimbArt(systems, ePlimbStage::Explosion), nullptr),
      m_lava(0.05f, systems, {10.0f, 10.0f}, 1.0f, 50.0f, 1.0f),
      m_smoke(0.01f, systems, {10.0f, 5.0f}, 2.0f, 50.0f, 0.5f)
{
    // A flight from (0, 0) to (100, 0) has across at (0, 100) and control points at (-40, 40) and
    // (40, 20).
    const CVec2 along = target - start;
    const CVec2 across = {-along.y, along.x};
    m_curve.start = start;
    m_curve.firstControl = start + along * c_fireballBackswing.x + across * c_fireballBackswing.y;
    m_curve.secondControl = start + along * c_fireballApproach.x + across * c_fireballApproach.y;
    m_curve.end = target;
    m_position = start;

    PlayLooping(m_fireball);
    m_fireball.SetAngle(-90.0f);
    m_explosion.SetVisible(false);
    m_lava.spriteChoices = {GetPlimbArt(systems, ePlimbCell::Lava1), GetPlimbArt(systems, ePlimbCell::Lava2)};
    m_smoke.spriteChoices = {GetPlimbArt(systems, ePlimbCell::Smoke)};
    AddChild(&m_smoke);
    AddChild(&m_lava);
    AddChild(&m_fireball);
    AddChild(&m_explosion);
}

void CBossStunProjectile::Process(const SGameTime& time)
{
    m_elapsed += time.frameTime;
    if (m_elapsed <= c_flightTime)
    {
        const CVec2 point = m_curve.PointAtFraction(m_elapsed / c_flightTime);
        // The angle comes from the way between the old position and the new, so it must be set
        // before the position. The trail emitters read it to shed backwards.
        SetAngle(ToDegrees(AngleOf(point - GetXY())));
        SetXY(point);
    }
    else if (!m_exploded)
        Explode();

    m_explosion.SetVisible(IsPlaying(m_explosion));
    m_fireball.Process(time);
    m_explosion.Process(time);
    m_lava.Process(time);
    m_smoke.Process(time);
}

void CBossStunProjectile::Explode()
{
    m_exploded = true;
    PlayFromStart(m_explosion);
    m_fireball.SetVisible(false);
    // This stops new particles; those in flight live on, and IsFinished waits for them.
    m_lava.emitting = false;
    m_smoke.emitting = false;
}

bool CBossStunProjectile::IsFinished() const
{
    // Before the first step nothing plays and both lists are empty, so m_exploded is needed to
    // tell the start from the end.
    return m_exploded && !IsPlaying(m_explosion) && m_lava.GetParticles().empty() && m_smoke.GetParticles().empty();
}
