#include "Game/Objects/Plimbs/StatusEffects/EffectParticles.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Objects/Plimbs/PlimbArt.h"

namespace
{

float DrawParticleOffset()
{
    constexpr float c_furthest = 50.0f;
    return (static_cast<float>(SceneRand()) / c_RandMax * 2.0f - 1.0f) * c_furthest;
}

} // namespace

CEffectParticles::CEffectParticles() = default;
CEffectParticles::~CEffectParticles() = default;

void CEffectParticles::Spawn(SCompoundSprite* definition, CVec2 centre, CVec2 velocity)
{
    if (m_liveCount == m_particles.size())
        m_particles.push_back({std::make_unique<CCompoundSprite>(centre, definition, nullptr), {}});
    SParticle& particle = m_particles[m_liveCount++];
    particle.velocity = velocity;
    const float y = DrawParticleOffset();
    particle.sprite->SetXY(centre + CVec2(DrawParticleOffset(), y));
    PlayFromStart(*particle.sprite);
}

void CEffectParticles::Update(const SGameTime& time)
{
    for (size_t i = 0; i < m_liveCount;)
    {
        CCompoundSprite& sprite = *m_particles[i].sprite;
        sprite.Process(time);
        sprite.SetXY(sprite.GetXY() + m_particles[i].velocity * time.frameTime);
        if (IsPlaying(sprite))
            ++i;
        else
            std::swap(m_particles[i], m_particles[--m_liveCount]);
    }
}

void CEffectParticles::Draw()
{
    for (size_t i = 0; i < m_liveCount; ++i)
        m_particles[i].sprite->Draw(true);
}
