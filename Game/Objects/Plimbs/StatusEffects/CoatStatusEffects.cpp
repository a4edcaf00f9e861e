/*
 * Lays glue or ice on a Plimb as a sprite and runs the timers that end it. Applying the effect
 * attaches the coat and picks its picture, and each later update picks again only if the Plimb's
 * regrow variant has changed. Glue may also deal damage at intervals, while ice holds the Plimb in
 * place and lends it immunity to piercing. When ice ends, it marks other effects on the same Plimb
 * as expired.
 */
#include "Game/Objects/Plimbs/StatusEffects/CoatStatusEffects.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"

namespace
{

// Glue that eats this fast or faster has a look of its own.
constexpr float c_corrosiveInterval = 0.75f;
constexpr float c_glueY = -3.0f;
constexpr float c_glueRegrowY = -4.0f;
constexpr float c_iceAlpha = 0.75f;

bool ShowsRegrowth(const CPlimb& plimb)
{
    return plimb.GetVariant() & PLIMB_VARIANT_REGEN;
}

void PutOn(CSprite& coat, CPlimb& plimb)
{
    // The Plimb is handed a pointer to a member of the effect, so OnRemove has to detach the coat
    // before the effect is destroyed.
    plimb.AddChild(&coat);
    coat.SetScale(plimb.childEffectScale, plimb.childEffectScale);
}

void MarkExpired(CPlimb& plimb, eStatusKind kind)
{
    if (CStatusEffect* const effect = plimb.GetStatusEffect(kind))
        effect->expired = true;
}

} // namespace

CGlueStatusEffect::CGlueStatusEffect(float duration_, int32_t layers_, float speedFactor, float damageInterval,
                                     float damageTimer)
    : CModifySpeedStatusEffect(speedFactor, duration_, STATUS_GLUE, layers_), m_damageInterval(damageInterval),
      m_damageTimer(damageTimer)
{
}

std::unique_ptr<CStatusEffect> CGlueStatusEffect::Clone() const
{
    // The zero is the damage timer: the clone's first tick is a full interval away.
    return MakeClone<CGlueStatusEffect>(INHERIT_REMAINING | INHERIT_TOWER, duration, layers, m_speedFactor,
                                        m_damageInterval, 0.0f);
}

void CGlueStatusEffect::OnApply()
{
    PutOn(m_coat, *owner);
    ChooseLook();
}

void CGlueStatusEffect::ChooseLook()
{
    m_regrowLook = ShowsRegrowth(*owner);
    // The lower bound keeps out glue that does no damage: 0.5 is corrosive, while 1.0 and -1.0
    // look plain.
    const bool corrosive = m_damageInterval >= 0.0f && m_damageInterval <= c_corrosiveInterval;
    const ePlimbCell plain = corrosive ? ePlimbCell::CorrosiveGlue : ePlimbCell::Glue;
    const ePlimbCell regrowing = corrosive ? ePlimbCell::CorrosiveGlueRegen : ePlimbCell::GlueRegen;
    m_coat.SetSpriteInfo(GetPlimbArt(owner->systems, m_regrowLook ? regrowing : plain));
    m_coat.SetXY(0.0f, m_regrowLook ? c_glueRegrowY : c_glueY);
}

void CGlueStatusEffect::Update(const SGameTime& time)
{
    remaining -= time.frameTime;
    expired |= remaining <= 0.0f;
    if (m_damageInterval >= 0.0f && (m_damageTimer += time.frameTime) >= m_damageInterval)
    {
        // Keeps the overshoot so that ticks do not drift: at an interval of 0.5, a timer of 0.51
        // leaves 0.01. One update deals one tick at most.
        m_damageTimer -= m_damageInterval;
        if (DealTick())
            CreditOwnerPop();
    }
    if (m_regrowLook != ShowsRegrowth(*owner))
        ChooseLook();
}

std::unique_ptr<CStatusEffect> CIceStatusEffect::Clone() const
{
    return MakeClone<CIceStatusEffect>(INHERIT_REMAINING, duration, layers);
}

void CIceStatusEffect::OnApply()
{
    holdsInPlace = true;
    // Read before the flag is set, so that OnRemove can leave the immunity to a Plimb that had it
    // anyway.
    m_wasPiercingImmune = owner->damageImmunity & DAMAGE_PIERCING;
    owner->damageImmunity |= DAMAGE_PIERCING;
    PutOn(m_coat, *owner);
    ChooseLook();
}

void CIceStatusEffect::ChooseLook()
{
    m_regrowLook = ShowsRegrowth(*owner);
    m_coat.SetSpriteInfo(GetPlimbArt(owner->systems, m_regrowLook ? ePlimbCell::IceRegen : ePlimbCell::Ice));
    m_coat.SetAlpha(c_iceAlpha);
}

void CIceStatusEffect::Update(const SGameTime& time)
{
    if (expired)
        return;
    remaining -= time.frameTime;
    if (remaining <= 0.0f)
    {
        // Reached only when the time runs out; ice that was marked expired elsewhere has already
        // returned above.
        MarkExpired(*owner, STATUS_ICE_SHARDS);
        expired = true;
    }
    if (m_regrowLook != ShowsRegrowth(*owner))
        ChooseLook();
}

void CIceStatusEffect::OnRemove()
{
    m_coat.RemoveFromParent();
    if (!m_wasPiercingImmune)
        owner->damageImmunity &= ~DAMAGE_PIERCING;
    MarkExpired(*owner, STATUS_VIRAL_FROST);
}

std::unique_ptr<CStatusEffect> CAbsoluteZeroStatusEffect::Clone() const
{
    // The inherited Clone would make plain STATUS_ICE, so this kind needs its own.
    return MakeClone<CAbsoluteZeroStatusEffect>(INHERIT_NOTHING, duration, layers);
}
