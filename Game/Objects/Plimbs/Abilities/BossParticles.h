#pragma once

// The particles of boss fights. An emitter is a scene node that hangs on what sheds them; the particles hang nowhere,
// so they stay behind where they were shed.

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"

#include <deque>
#include <memory>
#include <optional>
#include <vector>

struct CGameSystemPointers;

// Flies straight on, shrinking and fading.
class CBossTrailParticle : public CBasePositionableObject
{
public:
    CBossTrailParticle(const CGameSystemPointers* systems, std::unique_ptr<CSprite> visual, float baseScale);

    void Launch(CVec2 position, float direction, float life, float speed);
    void Process(const SGameTime& time) override;
    // Once a frame, however often it is reached.
    void Draw(bool drawChildren) override;

    bool IsAlive() const { return m_life > 0.0f; }
    float GetBaseScale() const { return m_baseScale; }
    CSprite& GetVisual() { return *m_visual; }

private:
    const CGameSystemPointers* m_systems;
    float m_maxLife = 0.0f;
    float m_life = 0.0f;
    float m_direction = 0.0f; // degrees
    float m_speed = 0.0f;
    float m_baseScale;
    std::optional<uint32_t> m_lastDrawnFrame;
    std::unique_ptr<CSprite> m_visual;
};

// Sheds particles backwards from the way its parent faces.
class CBossTrailEmitter : public CBasePositionableObject
{
public:
    // Particles start on the line from -spread to spread, in the emitter's own space.
    CBossTrailEmitter(float interval, const CGameSystemPointers* systems, CVec2 spread, float particleLife,
                      float particleSpeed, float particleScale);

    void Process(const SGameTime& time) override;
    // The particles also when the emitter is hidden.
    void Draw(bool drawChildren) override;

    const std::vector<std::unique_ptr<CBossTrailParticle>>& GetParticles() const { return m_live; }

    bool emitting = true;
    std::vector<SSpriteInfo*> spriteChoices;
    std::vector<SCompoundSprite*> compoundChoices; // when there are no sprites

protected:
    virtual void Emit();
    CVec2 ChooseSpawnPoint();
    void Launch(CVec2 position, float direction);

private:
    std::unique_ptr<CSprite> CreateVisual() const;

    const CGameSystemPointers* m_systems;
    float m_timer = 0.0f;
    float m_interval;
    CVec2 m_spread;
    float m_particleLife;
    float m_particleSpeed;
    float m_particleScale;
    std::vector<std::unique_ptr<CBossTrailParticle>> m_live;
    std::deque<std::unique_ptr<CBossTrailParticle>> m_spares;
};

// Bursts in all directions; its particles shrink without fading.
class CBossIntroEmitter : public CBossTrailEmitter
{
public:
    using CBossTrailEmitter::CBossTrailEmitter;
    void Process(const SGameTime& time) override;

    int32_t ringCount = 0;

private:
    void Emit() override;
};

// Throws a ring outwards, or draws one in whose particles grow as they come.
class CBossShieldEmitter : public CBossTrailEmitter
{
public:
    using CBossTrailEmitter::CBossTrailEmitter;
    void Process(const SGameTime& time) override;

    int32_t ringCount = 0;
    float ringRadius = 0.0f;
    bool inward = false;

private:
    void Emit() override;
};

// The picture of a fireball's flight from a boss to a tower, and of its explosion there.
class CBossStunProjectile : public CBasePositionableObject
{
public:
    static constexpr float c_flightTime = 1.0f;

    CBossStunProjectile(const CGameSystemPointers* systems, CVec2 start, CVec2 target);

    void Process(const SGameTime& time) override;

    float GetElapsed() const { return m_elapsed; }
    bool HasExploded() const { return m_exploded; }
    // Nothing is left to see.
    bool IsFinished() const;

private:
    void Explode();

    CCubicBezierCurve m_curve;
    CCompoundSprite m_fireball;
    CCompoundSprite m_explosion;
    CBossTrailEmitter m_lava;
    CBossTrailEmitter m_smoke;
    float m_elapsed = 0.0f;
    bool m_exploded = false;
};
