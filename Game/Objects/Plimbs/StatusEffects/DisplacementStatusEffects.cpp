#include "Game/Objects/Plimbs/StatusEffects/DisplacementStatusEffects.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

// A Plimb leaves a tower at its back, this far from the centre, and is thrown into a fan behind it.
constexpr float c_chuteLength = 30.0f;
constexpr float c_shortestThrow = 60.0f;
constexpr float c_throwSpread = 40.0f;
constexpr float c_throwSideways = 5.0f;
constexpr float c_throwFanDegrees = 80.0f;

constexpr float c_vacSpeed = 50.0f;
constexpr float c_vacArrivedSquared = 5.0f;
constexpr float c_vacTimeOutFraction = 0.95f;

constexpr uint32_t c_lostInShredder = STATUS_PLIMB_CHIPPER_SUCK | STATUS_VAC | STATUS_MOVE_TO_PATH | STATUS_ICE;
constexpr int32_t c_shredderActorId = 1;
constexpr uint32_t c_airshipChunkDamage = 100;
constexpr uint32_t c_VUVAChunks = 2;
constexpr uint32_t c_biggerChunks = 6;
constexpr float c_quickAirshipTick = 0.8f; // for shredders that take less than a second a chunk
constexpr float c_chunkSlack = 0.0001f;
constexpr float c_unplayedTime = 0.001f;

CVec2 GetPlaceOnPath(const CPlimb& plimb)
{
    return plimb.path ? plimb.path->GetPositionAtDistance(plimb.distance).position : plimb.GetXY();
}

std::optional<ePlimbStage> GetDestructionStage(uint32_t type)
{
    switch (type)
    {
    case PLIMB_VUVA:
        return ePlimbStage::ShreddedVUVA;
    case PLIMB_BUVA:
        return ePlimbStage::ShreddedBUVA;
    case PLIMB_ZUVA:
        return ePlimbStage::ShreddedZUVA;
    default:
        return std::nullopt;
    }
}

} // namespace

// The knock-back.

CMoveToPathStatusEffect::CMoveToPathStatusEffect(uint32_t cancelMask, float minimumFraction, float maximumFraction)
    : CStatusEffect(STATUS_MOVE_TO_PATH, c_allLayers), m_cancelMask(cancelMask), m_minimumFraction(minimumFraction),
      m_maximumFraction(maximumFraction)
{
    holdsInPlace = true;
}

std::unique_ptr<CStatusEffect> CMoveToPathStatusEffect::Clone() const
{
    auto clone = MakeClone<CMoveToPathStatusEffect>(INHERIT_TOWER, m_cancelMask, m_minimumFraction, m_maximumFraction);
    clone->m_position = m_position;
    clone->m_target = m_target;
    clone->m_direction = m_direction;
    clone->m_started = m_started;
    return clone;
}

void CMoveToPathStatusEffect::OnApply()
{
    if (!m_started)
    {
        ChooseTarget();
        owner->RemoveStatusEffects(m_cancelMask);
    }
    owner->Displace(GetType(), PLIMB_LAYER_OVER_MIDLAY);
    owner->SetXY(m_position);
}

void CMoveToPathStatusEffect::ChooseTarget()
{
    owner->distance *= m_minimumFraction + DrawFraction() * (m_maximumFraction - m_minimumFraction);
    m_position = owner->GetXY();
    m_target = GetPlaceOnPath(*owner);
    m_direction = (m_target - m_position).Normalise();
    m_started = true;
}

void CMoveToPathStatusEffect::Update(const SGameTime& time)
{
    m_position += m_direction * SPlimbPace::Of(owner->systems).GetSpeed(*owner->info) * time.frameTime;
    const bool arrived = m_direction.Dot(m_target - m_position) <= 0.0f;
    owner->SetXY(arrived ? m_target : m_position);
    expired |= arrived;
}

// The curve flight.

CMoveOnCurveStatusEffect::CMoveOnCurveStatusEffect(float duration_)
    : CStatusEffect(STATUS_MOVE_ON_CURVE, c_allLayers, duration_)
{
}

std::unique_ptr<CStatusEffect> CMoveOnCurveStatusEffect::Clone() const
{
    auto clone = MakeClone<CMoveOnCurveStatusEffect>(INHERIT_REMAINING | INHERIT_TOWER, duration);
    clone->m_elapsed = m_elapsed;
    return clone;
}

void CMoveOnCurveStatusEffect::OnApply()
{
    m_landing = GetPlaceOnPath(*owner);
    if (GetSourceTower())
    {
        owner->RemoveStatusEffects(STATUS_PLIMB_CHIPPER_SUCK);
        AimFrom(*GetSourceTower());
    }
    PlaceOwner();
    owner->SuspendPathMovement(GetType());
    owner->Displace(GetType(), PLIMB_LAYER_AIR);
}

void CMoveOnCurveStatusEffect::AimFrom(const CBaseTower& tower)
{
    const float behind = tower.GetAngle() + 90.0f;
    const float reach = c_shortestThrow + c_throwSpread * DrawFraction();
    const float angle = behind + (DrawFraction() - 0.5f) * c_throwFanDegrees;
    const CVec2 centre = tower.GetAbsolutePosition();
    m_curve.start = centre + UnitVector(ToRadians(behind)) * c_chuteLength;
    m_curve.firstControl = centre + UnitVector(ToRadians(angle)) * CVec2(reach, c_throwSideways).Length();
    m_curve.secondControl = m_landing;
    m_curve.end = m_landing;
}

void CMoveOnCurveStatusEffect::PlaceOwner()
{
    owner->SetXY(GetSourceTower() ? m_curve.PointAtFraction(m_elapsed / c_flightTime) : m_landing);
}

void CMoveOnCurveStatusEffect::Update(const SGameTime& time)
{
    remaining -= time.frameTime;
    m_elapsed += time.frameTime;
    expired |= remaining < 0.0f;
    PlaceOwner();
}

void CMoveOnCurveStatusEffect::OnRemove()
{
    if (expired && !owner->popped)
        owner->RemoveStatusEffects(STATUS_PLIMB_CHIPPER_SUCK);
}

// The vacuum.

CVacStatusEffect::CVacStatusEffect(float duration_, int32_t layers_) : CStatusEffect(STATUS_VAC, layers_, duration_)
{
    holdsInPlace = true;
    drawOrder = DRAW_BEHIND;
}

std::unique_ptr<CStatusEffect> CVacStatusEffect::Clone() const
{
    return MakeClone<CVacStatusEffect>(INHERIT_REMAINING | INHERIT_TOWER, duration, layers);
}

void CVacStatusEffect::OnApply()
{
    const CBaseTower* const tower = GetSourceTower();
    if (!tower)
        return;
    if (tower->IsExpired)
    {
        expired = true;
        return;
    }

    m_hoverOffset = (owner->GetXY() - tower->GetXY()).Normalise() * 2.0f * tower->PlacementRadius;
    CObserver<CPlimbPoppedEvent>::Subscribe(owner->systems->eventManager);
    CObserver<CTowerRemovedEvent>::Subscribe(owner->systems->eventManager);
    owner->RemoveStatusEffects(STATUS_MOVE_ON_CURVE);
    // All that the tower holds is let go together, at the end of its last weapon's cycle.
    if (const CWeapon* const weapon = tower->GetWeapon(int32_t(tower->WeaponSlots.size()) - 1))
        remaining = std::max(0.0f, duration - weapon->Timer);
    owner->Displace(GetType(), PLIMB_LAYER_AIR);
}

void CVacStatusEffect::Update(const SGameTime& time)
{
    if (expired || m_released)
        return;
    remaining -= time.frameTime;
    if (remaining < 0.0f)
    {
        expired = true;
        Release(c_vacTimeOutFraction);
    }
    else if (GetSourceTower())
        Pull(GetSourceTower()->GetXY() + m_hoverOffset, time.frameTime);
}

void CVacStatusEffect::Pull(CVec2 hoverPoint, float frameTime)
{
    if (m_arrived)
    {
        const float jitter = (2.0f * DrawFraction() - 1.0f) * c_vacSpeed * frameTime;
        owner->SetXY(hoverPoint + CVec2(jitter, jitter));
        return;
    }
    CVec2 way = hoverPoint - owner->GetXY();
    m_arrived = way.LengthSquared() <= c_vacArrivedSquared;
    if (!m_arrived)
        owner->SetXY(owner->GetXY() + way.Normalise() * c_vacSpeed * frameTime);
}

void CVacStatusEffect::HandleEvent(const CPlimbPoppedEvent& event)
{
    if (event.plimb == owner)
        Release(1.0f);
}

void CVacStatusEffect::HandleEvent(const CTowerRemovedEvent& event)
{
    if (event.Tower != GetSourceTower())
        return;
    expired = true;
    Release(1.0f);
}

void CVacStatusEffect::Release(float minimumFraction)
{
    if (std::exchange(m_released, true))
        return;
    auto knockBack =
        std::make_unique<CMoveToPathStatusEffect>(CMoveToPathStatusEffect::c_blownOff, minimumFraction, 1.0f);
    knockBack->SetSourceTower(GetSourceTower());
    owner->AddStatusEffect(std::move(knockBack), true);
}

// The shredder.

CShredPlimb::CShredPlimb(float duration_, float chunkInterval, uint32_t damagePerChunk, bool addsMultiLayer)
    : CStatusEffect(STATUS_SHRED_PLIMB, c_allLayers, duration_), m_chunkInterval(chunkInterval),
      m_configuredDamage(damagePerChunk), m_addsMultiLayer(addsMultiLayer), m_tickInterval(chunkInterval),
      m_damagePerChunk(damagePerChunk)
{
}

CShredPlimb::~CShredPlimb() = default;

std::unique_ptr<CStatusEffect> CShredPlimb::Clone() const
{
    return MakeClone<CShredPlimb>(INHERIT_REMAINING | INHERIT_TOWER, duration, m_chunkInterval, m_configuredDamage,
                                  m_addsMultiLayer);
}

void CShredPlimb::OnApply()
{
    owner->RemoveStatusEffects(c_lostInShredder);
    owner->SetVisible(false);
    owner->SuspendPathMovement(GetType());
    owner->captured = false;
    owner->targetable = false;
    if (CBaseTower* const tower = GetSourceTower())
    {
        BuildDestruction();
        owner->SetXY(tower->GetXY());
    }
    PlanChunks();
}

void CShredPlimb::BuildDestruction()
{
    const std::optional<ePlimbStage> stage = GetDestructionStage(owner->GetType());
    if (!stage)
        return;
    m_destruction = std::make_unique<CCompoundSprite>(CVec2(), GetPlimbArt(owner->systems, *stage), nullptr);
    if (CAnimationSystem* const animation = m_destruction->GetAnimation())
    {
        animation->playState = CAnimationSystem::STOPPED;
        animation->PlayChildrenLooping();
    }
}

// An upgrade gives the tower another sprite.
void CShredPlimb::ShowDestruction(const SGameTime& time)
{
    if (!m_destruction)
        return;
    if (const CBaseTower* const tower = GetSourceTower(); tower && tower->Sprite)
        m_destruction->SetParent(tower->Sprite->GetObjectById(c_shredderActorId));
    m_destruction->Process(time);
}

// With less time than one chunk takes, the Plimb is only held.
void CShredPlimb::PlanChunks()
{
    if (m_chunkInterval > remaining)
        return;
    m_chunksLeft = 1;
    if (owner->GetType() == PLIMB_CERAMIC)
    {
        m_chunksLeft = static_cast<uint32_t>(std::clamp(owner->health, 0.0f, 0x1p31f));
        m_damagePerChunk = 1;
    }
    else if (owner->IsVUVAClass())
    {
        m_chunksLeft = owner->GetType() == PLIMB_VUVA ? c_VUVAChunks : c_biggerChunks;
        m_damagePerChunk = c_airshipChunkDamage;
        m_tickInterval = m_chunkInterval < 1.0f ? c_quickAirshipTick : m_chunkInterval;
    }
    remaining = static_cast<float>(m_chunksLeft) * m_tickInterval;
}

void CShredPlimb::Update(const SGameTime& time)
{
    ShowDestruction(time);
    remaining -= time.frameTime;
    // With a negative interval no chunk is ever dealt, and none is waited for.
    const bool chewing = m_chunksLeft > 0 && m_tickInterval >= 0.0f;
    expired |= remaining < 0.0f && !chewing;
    if (expired || !chewing)
        return;

    m_tickTimer += time.frameTime;
    StartDestructionWhenDue();
    if (m_tickTimer >= m_tickInterval - c_chunkSlack)
        DealChunk();
}

// It is to end with the last chunk.
void CShredPlimb::StartDestructionWhenDue()
{
    CAnimationSystem* const animation = m_destruction ? m_destruction->GetAnimation() : nullptr;
    if (!animation || animation->playState != CAnimationSystem::STOPPED || animation->time > c_unplayedTime)
        return;
    if (m_tickTimer >= static_cast<float>(m_chunksLeft) * m_tickInterval - animation->length)
        animation->PlayOnce(false);
}

void CShredPlimb::DealChunk()
{
    --m_chunksLeft;
    m_tickTimer -= m_tickInterval;
    if (m_addsMultiLayer && !owner->IsVUVAClass())
    {
        auto multiLayer = std::make_unique<CMultiLayerDamageEffect>(false);
        multiLayer->SetSourceTower(GetSourceTower());
        owner->AddStatusEffect(std::move(multiLayer));
    }

    const bool wasPopped = owner->popped;
    DamageOwner(static_cast<float>(m_damagePerChunk), DAMAGE_PLASMA);
    if (!GetSourceTower() || wasPopped || !owner->popped)
        return;
    if (owner->IsVUVAClass())
    {
        m_chunksLeft = 0;
        remaining = 0.0f;
    }
    CreditOwnerPop();
}

void CShredPlimb::OnRemove()
{
    if (owner->popped)
        return;
    owner->systems->eventManager->SendEvent(CPlimbLeftStoreEvent(owner));
    owner->SetVisible(true);
    owner->captured = false;
    owner->targetable = true;
    owner->RemoveStatusEffects(STATUS_PLIMB_CHIPPER_SUCK);
    auto flight = std::make_unique<CMoveOnCurveStatusEffect>(CMoveOnCurveStatusEffect::c_flightTime);
    flight->SetSourceTower(GetSourceTower());
    owner->AddStatusEffect(std::move(flight));
}
