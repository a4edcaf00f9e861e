#include "Game/Objects/Plimbs/StatusEffects/SpeedStatusEffects.h"

#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"

namespace
{

constexpr float c_blastInterval = 0.075f;
constexpr float c_blastParticleSpeed = 50.0f;
constexpr ePlimbStage c_blastParticles[] = {ePlimbStage::BlastDust, ePlimbStage::BlastWind, ePlimbStage::BlastGreenLeaf,
                                            ePlimbStage::BlastRedLeaf};

constexpr float c_dazedSpeed = 0.5f;
constexpr float c_longestBUVACripple = 2.0f;
constexpr float c_longestZUVACripple = 0.5f;

} // namespace

CModifySpeedStatusEffect::CModifySpeedStatusEffect(float speedFactor, float duration_, eStatusKind kind,
                                                   int32_t layers_)
    : CStatusEffect(kind, layers_, duration_), m_speedFactor(speedFactor)
{
}

std::unique_ptr<CStatusEffect> CModifySpeedStatusEffect::Clone() const
{
    return MakeClone<CModifySpeedStatusEffect>(INHERIT_NOTHING, m_speedFactor, duration, GetType(), layers);
}

void CModifySpeedStatusEffect::Update(const SGameTime& time)
{
    if (duration < 0.0f)
        return;
    m_elapsed += time.frameTime;
    expired |= m_elapsed >= duration;
}

// The boss's speed is no factor, so what the boss pops into inherits a slow that does nothing.
CBossModifySpeedStatusEffect::CBossModifySpeedStatusEffect(float bossSpeed, float duration_, int32_t layers_)
    : CModifySpeedStatusEffect(1.0f, duration_, STATUS_SLOW, layers_), m_bossSpeed(bossSpeed)
{
}

void CBossModifySpeedStatusEffect::Update(const SGameTime& time)
{
    if (duration >= 0.0f)
    {
        m_elapsed += time.frameTime;
        expired |= !IsBlowing() && m_particles.IsEmpty();
    }
    m_particles.Update(time);
    if (!IsBlowing())
        return;

    const CVec2 backwards = UnitVector(ToRadians(owner->GetAngle() + 180.0f)) * c_blastParticleSpeed;
    for (m_spawnTimer += time.frameTime; m_spawnTimer >= c_blastInterval; m_spawnTimer -= c_blastInterval)
    {
        for (const ePlimbStage stage : c_blastParticles)
            m_particles.Spawn(GetPlimbArt(owner->systems, stage), owner->GetXY(), backwards);
    }
}

void CConfusedStatusEffect::OnApply()
{
    owner->AddChild(&m_stars);
    m_stars.SetXY(0.0f, (owner->GetTop() - owner->GetBottom()) * 0.5f);
    m_stars.CreateFromCompound(GetPlimbArt(owner->systems, ePlimbStage::Confused));
    PlayLooping(m_stars);
}

void CConfusedStatusEffect::Update(const SGameTime& time)
{
    m_stars.Process(time);
    remaining -= time.frameTime;
    expired |= remaining <= 0.0f;
}

CStunStatusEffect::CStunStatusEffect(float duration_, int32_t layers_)
    : CConfusedStatusEffect(0.0f, duration_, STATUS_STUN, layers_)
{
}

std::unique_ptr<CStatusEffect> CStunStatusEffect::Clone() const
{
    return MakeClone<CStunStatusEffect>(INHERIT_REMAINING, duration, layers);
}

CDazeStatusEffect::CDazeStatusEffect(float duration_, int32_t layers_)
    : CConfusedStatusEffect(c_dazedSpeed, duration_, STATUS_DAZE, layers_)
{
}

std::unique_ptr<CStatusEffect> CDazeStatusEffect::Clone() const
{
    return MakeClone<CDazeStatusEffect>(INHERIT_NOTHING, duration, layers);
}

CCrippleVUVAEffect::CCrippleVUVAEffect(float duration_) : CStatusEffect(STATUS_CRIPPLE_VUVA, c_allLayers, duration_) {}

CCrippleVUVAEffect::~CCrippleVUVAEffect() = default;

std::unique_ptr<CStatusEffect> CCrippleVUVAEffect::Clone() const
{
    return MakeClone<CCrippleVUVAEffect>(INHERIT_REMAINING, duration);
}

// A boss is not held but brought to speed 0, so that a blast can still drive it.
void CCrippleVUVAEffect::OnApply()
{
    holdsInPlace = !owner->isBoss;
    if (owner->GetType() == PLIMB_BUVA)
        remaining = std::min(remaining, c_longestBUVACripple);
    else if (owner->GetType() == PLIMB_ZUVA)
        remaining = std::min(remaining, c_longestZUVACripple);
    else if (owner->isBoss)
        StartSnowflakes();
}

void CCrippleVUVAEffect::StartSnowflakes()
{
    SSpriteInfo* const snowflake = GetPlimbArt(owner->systems, ePlimbCell::Snowflake);
    if (!snowflake)
        return;
    m_fade = std::make_unique<PARTICLES::CFadeWithGrav>(CVec2(0.0f, 10.0f));
    m_snowflakes = std::make_unique<CParticleEmitter>(owner->GetXY(), snowflake);
    m_snowflakes->modifiers.push_back(m_fade.get());
    m_snowflakes->speed = {10.0f, 0.0f};
    m_snowflakes->interval = 0.01f;
    m_snowflakes->lifetime = {2.0f, 0.0f};
    m_snowflakes->spread = {50.0f, 50.0f};
    m_snowflakes->useEmissionAngle = true;
    m_snowflakes->emissionAngle = {c_Pi / 2.0f, 0.0f};
    m_snowflakes->emitTimeLeft = 0.3f;
}

void CCrippleVUVAEffect::Update(const SGameTime& time)
{
    if (duration >= 0.0f)
    {
        remaining -= time.frameTime;
        expired |= remaining <= 0.0f;
    }
    if (m_snowflakes)
        m_snowflakes->Process(time.frameTime);
}

void CCrippleVUVAEffect::Draw()
{
    if (m_snowflakes)
        m_snowflakes->Draw();
}

float CCrippleVUVAEffect::ModifySpeed(float speed) const
{
    return owner->isBoss ? 0.0f : speed;
}
