/*
 * Runs a boss's shield, both its strength and its look. Damage events wear m_shield down, and what
 * the last hit has left over goes to the boss. Update marks the boss as shielded, starts a
 * regrowth when the count of lost sections changes or the regeneration timer runs out, and then
 * moves the pieces, the emitters and the intro on. While m_regrowTimer is above 0 the shield
 * follows that timer and hits do not reach it. The armour picture follows the shield, except
 * during a regrowth or the intro, when it follows the pieces.
 */
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SharedSeed.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/SpeedStatusEffects.h"

namespace
{

constexpr int32_t c_highShieldLevel = 10; // from here on it grows with the square; above, it regenerates
constexpr float c_shieldPerLevel = 100.0f;
constexpr float c_shieldPerSquaredLevel = 10.0f;

constexpr float c_shieldRegrowTime = 3.0f;
constexpr int32_t c_firstRegenDelay = 25;
constexpr int32_t c_laterRegenDelay = 28;
constexpr uint32_t c_regenDelaySpread = 10;
constexpr float c_shatterTime = 0.5f;
constexpr float c_quarter = 0.25f;

float GetMaximumShieldAt(int32_t level)
{
    const float value = static_cast<float>(level);
    // Both formulas give 1000 at level 10, so there is no jump: level 9 has 900 and level 12 has
    // 1440.
    return level >= c_highShieldLevel ? value * value * c_shieldPerSquaredLevel : value * c_shieldPerLevel;
}

CBossShieldEmitter MakeRockEmitter(const CGameSystemPointers* systems)
{
    return CBossShieldEmitter(0.05f, systems, {}, 0.5f, 150.0f, 1.0f);
}

} // namespace

// The shield starts full, and the count of lost sections starts at its present value, so the first
// Update does not take it for a loss.
CShieldAbility::CShieldAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack, int32_t sections,
                               std::vector<float> regenPercentages)
    : CPlimbAbility(PLIMB_ABILITY_SHIELD, systems, plimb, attack, sections),
      m_regenPercentages(std::move(regenPercentages)), m_sectionsLost(GetSectionsLost()),
      m_maximumShield(GetMaximumShieldAt(m_level)), m_shield(m_maximumShield),
      m_armour({}, GetPlimbArt(systems, ePlimbStage::Armour), nullptr), m_rechargeEmitter(MakeRockEmitter(systems)),
      m_shatterEmitter(MakeRockEmitter(systems))
{
    m_regenTimer = DrawRegenDelay(c_firstRegenDelay);

    m_armour.SetVisible(false);
    plimb->AddChild(&m_armour);
    for (int32_t i = 0; i < c_pieceCount; ++i)
    {
        // Relies on the stages of the four pieces standing one after another in the enum.
        const auto stage = ePlimbStage(int32_t(ePlimbStage::ArmourPiece1) + i);
        m_pieces[i] = std::make_unique<CCompoundSprite>(CVec2(), GetPlimbArt(systems, stage), nullptr);
        m_pieces[i]->SetVisible(false);
        plimb->AddChild(m_pieces[i].get());
    }

    // Rocks fly 150 * 0.5 = 75 in their life, so those drawn in from 100 end 25 from the centre,
    // and shattered ones starting at 30 get to 105.
    m_rechargeEmitter.ringCount = 7;
    m_rechargeEmitter.ringRadius = 100.0f;
    m_rechargeEmitter.inward = true;
    m_shatterEmitter.ringCount = 4;
    m_shatterEmitter.ringRadius = 30.0f;
    for (CBossShieldEmitter* const emitter : {&m_rechargeEmitter, &m_shatterEmitter})
    {
        for (const ePlimbCell rock : {ePlimbCell::Rock1, ePlimbCell::Rock2, ePlimbCell::Rock3})
            emitter->spriteChoices.push_back(GetPlimbArt(systems, rock));
        emitter->emitting = false;
        plimb->AddChild(emitter);
    }

    CObserver<CPlimbDamagedEvent>::Subscribe(systems->eventManager);
    CObserver<CPlimbSparkEvent>::Subscribe(systems->eventManager);
}

// Co-op partners each play the fight for themselves, and must see the same shield.
float CShieldAbility::DrawRegenDelay(int32_t shortest)
{
    // The shared seed is drawn once, at the constructor's call. After that the delays come from
    // the shield's own state, so other random draws do not shift them.
    if (m_randomState == 0)
        m_randomState = MinStdSeed(DrawSharedSeed(*m_systems));
    m_randomState = MinStdRandNext(c_MinStdMultiplier, m_randomState);
    // Adds 0 to 9 whole seconds: 25 to 34 for the first delay, 28 to 37 for later ones.
    return static_cast<float>(shortest + m_randomState % c_regenDelaySpread);
}

void CShieldAbility::Update(float frameTime)
{
    ProtectBoss();
    // The exchange stores the new count while comparing it with the old, so two sections lost in
    // one step start one regrowth.
    if (const int32_t lost = GetSectionsLost(); std::exchange(m_sectionsLost, lost) != lost)
    {
        StartRegrowing(m_maximumShield);
        m_rechargeEmitter.emitting = true;
    }
    // During a regrowth UpdatePieces sets the armour picture and during the intro StepIntro does,
    // so it is not set from the shield then.
    if (m_regrowTimer > 0.0f)
        Regrow(frameTime);
    else if (!m_introRunning)
        ShowArmour(GetFraction(m_shield));
    RegenerateWhenDue(frameTime);

    const SGameTime time(frameTime);
    UpdatePieces(time);
    UpdateEmitters(time);
    m_introDelay -= frameTime;
    if (m_introDelay <= 0.0f && m_introRunning)
        StepIntro();
}

// Not by the damage multiplier: a weakening sets that as it comes and goes, and would open the shield.
void CShieldAbility::ProtectBoss()
{
    m_plimb->shielded = m_shield > 0.0f || m_regrowTimer > 0.0f;
}

void CShieldAbility::StartRegrowing(float target)
{
    m_targetShield = target;
    m_regrowTimer = c_shieldRegrowTime;
    // Restarted at each regrowth, so a timed one is not due soon after a lost section.
    m_regenTimer = DrawRegenDelay(c_laterRegenDelay);
    // Lasts exactly as long as the regrowth.
    m_plimb->AddStatusEffect(std::make_unique<CModifySpeedStatusEffect>(0.0f, c_shieldRegrowTime, STATUS_PERMAFROST, 1),
                             true);
    C_GameSFXManager::GetInstance().Play(SOUND_ZEDIREVUVA_RECHARGE);
    // Needs the new m_targetShield, set above.
    QueuePieces();
}

void CShieldAbility::Regrow(float frameTime)
{
    // Stopping at exactly 0 makes the comparison below reliable and ends the shield right on its
    // target. With a target of 1000, one second in gives about 333.
    m_regrowTimer = std::max(m_regrowTimer - frameTime, 0.0f);
    m_shield = m_targetShield * (1.0f - m_regrowTimer / c_shieldRegrowTime);
    if (m_regrowTimer == 0.0f)
        m_rechargeEmitter.emitting = false;
}

void CShieldAbility::RegenerateWhenDue(float frameTime)
{
    // The order matters: the timer is counted down only on levels above 10 and while it still
    // runs, so it comes due once until StartRegrowing sets it again.
    if (m_level <= c_highShieldLevel || m_regenTimer <= 0.0f || (m_regenTimer -= frameTime) > 0.0f)
        return;
    // The entries are used as fractions: 0.2 adds 200 to a shield of 500 whose maximum is 1000. An
    // empty list starts nothing.
    if (const float* const share = GetEntry(m_regenPercentages, m_sectionsLost))
        StartRegrowing(std::min(m_maximumShield, m_shield + m_maximumShield * *share));
}

// Whichever Plimb it is about.
void CShieldAbility::HandleEvent(const CPlimbDamagedEvent& event)
{
    if (m_shield <= 0.0f || m_regrowTimer > 0.0f)
    {
        if (!event.applied)
            C_GameSFXManager::GetInstance().Play(SOUND_METAL_HIT);
        return;
    }

    C_GameSFXManager::GetInstance().Play(SOUND_DOZE_RUR);
    // Counts begun quarters, before the hit is taken off. A fall from 0.8 to 0.7 goes from 4 to 3
    // and shatters rock; one from 0.7 to 0.6 stays at 3 and does not.
    const float quartersBefore = std::ceil(GetFraction(m_shield) / c_quarter);
    m_shield -= event.amount * m_plimb->damageMultiplier;
    if (m_shield <= 0.0f)
        PassOnOverflow();
    if (m_introRunning || std::ceil(GetFraction(m_shield) / c_quarter) >= quartersBefore)
        return;
    m_shatterEmitter.emitting = true;
    m_shatterTimer = c_shatterTime;
    C_GameSFXManager::GetInstance().Play(SOUND_ZEDIREVUVA_ROCK_SHATTER);
}

// The overflow has been multiplied already.
void CShieldAbility::PassOnOverflow()
{
    // A shield of 10 hit by 20 at a multiplier of 2 stands at -30 here: it becomes 0 and 30 go on
    // to the boss.
    const float overflow = -std::exchange(m_shield, 0.0f);
    // Opened before the Damage call, or the boss would still count as shielded when the rest
    // arrives.
    m_plimb->shielded = false;
    // Set to 1 for the one call, so that the 30 are not doubled again, and put back afterwards.
    const float multiplier = std::exchange(m_plimb->damageMultiplier, 1.0f);
    if (overflow > 0.0f)
        m_plimb->Damage(overflow, DAMAGE_NONE);
    m_plimb->damageMultiplier = multiplier;
}

void CShieldAbility::HandleEvent(const CPlimbSparkEvent& event)
{
    if (m_shield <= 0.0f)
        m_systems->plimbManager->GetPopEffectPool().ShowSpark(event.point);
}

// The look: each quarter of the armour flies in as a piece, which then becomes part of the armour's own picture.

void CShieldAbility::QueuePieces()
{
    // Drops what an earlier regrowth has left waiting.
    m_pieceQueue.clear();
    for (int32_t i = 0; i < c_pieceCount; ++i)
    {
        const float threshold = static_cast<float>(i + 1) * c_quarter;
        // Takes the quarters that this regrowth completes: from 0.3 to 0.8 these are pieces 1 and
        // 2, with thresholds of 0.5 and 0.75.
        if (GetFraction(m_shield) < threshold && GetFraction(m_targetShield) >= threshold)
            m_pieceQueue.push_back(i);
    }
    if (!m_pieceQueue.empty())
        PlayFromStart(*m_pieces[m_pieceQueue.front()]);
}

void CShieldAbility::UpdatePieces(const SGameTime& time)
{
    for (const std::unique_ptr<CCompoundSprite>& piece : m_pieces)
    {
        piece->Process(time);
        piece->SetVisible(IsPlaying(*piece));
    }
    // The front piece was started when it came to the front, so if it no longer plays it has
    // arrived. The armour then takes over its quarter and the next piece starts.
    if (m_pieceQueue.empty() || IsPlaying(*m_pieces[m_pieceQueue.front()]))
        return;
    ShowArmour(static_cast<float>(m_pieceQueue.front() + 1) * c_quarter);
    m_pieceQueue.pop_front();
    if (!m_pieceQueue.empty())
        PlayFromStart(*m_pieces[m_pieceQueue.front()]);
}

void CShieldAbility::UpdateEmitters(const SGameTime& time)
{
    for (CBossShieldEmitter* const emitter : {&m_rechargeEmitter, &m_shatterEmitter})
    {
        // The rings are laid around this position, so it must follow the boss before Process
        // emits. Both emitters are processed even when switched off, to let their last rocks fly
        // out.
        emitter->SetXY(m_plimb->GetXY());
        emitter->Process(time);
    }
    m_shatterTimer -= time.frameTime;
    if (m_shatterTimer <= 0.0f)
        m_shatterEmitter.emitting = false;
}

void CShieldAbility::ShowArmour(float fraction)
{
    if (const CAnimationSystem* const animation = m_armour.GetAnimation())
        m_armour.SetTime(fraction * animation->length);
    m_armour.SetVisible(fraction > 0.0f);
}

void CShieldAbility::StepIntro()
{
    if (m_introPiece < 0)
        C_GameSFXManager::GetInstance().Play(SOUND_ZEDIREVUVA_RECHARGE_SHORT);
    else if (IsPlaying(*m_pieces[m_introPiece]))
        return;

    // Counts from -1, so the first call starts piece 0 with no armour showing. When piece 0 has
    // arrived, piece 1 starts over armour at 0.25.
    const float built = static_cast<float>(++m_introPiece) * c_quarter;
    // Ends after the fourth piece, or early if hits have brought the shield below what is built:
    // at 0.4 the step to 0.5 is not taken. Update then shows the true strength.
    m_introRunning = m_introPiece < c_pieceCount && GetFraction(m_shield) >= built;
    if (!m_introRunning)
        return;
    PlayFromStart(*m_pieces[m_introPiece]);
    ShowArmour(built);
}

void CShieldAbility::Draw()
{
    m_armour.Draw(true);
}
