/*
 * Moves a Plimb along its path, runs its status effects, takes its damage and keeps its look up to
 * date. In a step, Update gathers the time, lets the active effects change the speed, and walks
 * the distance unless an effect holds or suspends it. Effects sit in an array by the bit number of
 * their kind, and m_activeEffects tells which of them count. Their hooks can change that set, so
 * walks go from bit to bit and removed effects are kept until the outermost call returns. Damage
 * and variants choose a look, most of which is left to RefreshLook at the next draw.
 */
#include "Game/Objects/Plimbs/Plimb.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"
#include "Game/Objects/Waves/RoundManager.h"

#include <bit>
#include <utility>

namespace
{

// The ramp rises evenly from 0 at the first of these rounds, and counts where it is above 1.
constexpr float c_rampStartRound = 85.0f;
constexpr float c_rampRounds = 115.0f;
constexpr float c_rampAtEnd = 6.6f;

constexpr uint32_t c_shrunkBosses = PLIMB_REVORIZEZU | PLIMB_DEROVEVAVUDAZO | PLIMB_ZEDIREVUVA;
constexpr float c_shrunkBossScale = 0.9f;

// A stage file shows the damage levels this far apart: first all of the plain look, then those of each variant.
constexpr float c_frameSpacing = 0.05f;
constexpr float c_loopStart = 0.001f;

int32_t NextPlimbId()
{
    // The first id is 1. 0 has to stay free, because CIdRing::Contains also compares the unused
    // places, which hold 0.
    static int32_t last = 0;
    return ++last;
}

int32_t WholeHealth(float health)
{
    // Converting a float outside the range of int32_t is undefined, and 2.0e9 lies just inside it.
    // A NaN comes out as the upper limit.
    constexpr float c_largest = 2.0e9f;
    return static_cast<int32_t>(std::fmax(-c_largest, std::fmin(health, c_largest)));
}

// The entry with the largest threshold up to the level, else the lowest. The table is not empty.
template <class Value> Value AtLevel(const std::map<int32_t, Value>& table, int32_t level)
{
    // With thresholds 0, 5 and 10, level 7 finds 10 and steps back to 5. Level -3 finds the first
    // entry, which has none before it, and takes that.
    const auto above = table.upper_bound(level);
    return (above == table.begin() ? above : std::prev(above))->second;
}

// The lowest kind of the mask that comes after the given one; 0 at the end. After 0 comes the first.
uint32_t NextKind(uint32_t mask, uint32_t after)
{
    // For mask 1101 and after 0100, the bits up to 0100 are cleared, which leaves 1000. The last
    // line keeps the lowest bit of what is left.
    const uint32_t later = after ? mask & ~(after | (after - 1)) : mask;
    return later & -later;
}

} // namespace

SPlimbPace SPlimbPace::Of(const CGameSystemPointers* systems)
{
    SPlimbPace pace;
    if (systems && systems->roundManager)
    {
        const float round = static_cast<float>(systems->roundManager->GetRoundNumber());
        // Round 102 gives 0.98 and is raised to 1, round 103 gives 1.03 and round 200 gives 6.6.
        // There is no upper limit: the ramp goes on rising after that.
        pace.ramp = std::max(1.0f, (round - c_rampStartRound) / c_rampRounds * c_rampAtEnd);
    }
    if (systems && systems->gameRules)
        pace.speedModifier = systems->gameRules->speedModifier;
    return pace;
}

float SPlimbPace::GetSpeed(const SPlimbInfo& info) const
{
    // The ramp scales only the modifier of the rules here. With ramp 2, modifier 0.1, multiplier 1
    // and base speed 50 the result is 1.2 * 50 = 60.
    return (ramp * speedModifier + info.speedMultiplier) * info.baseSpeed;
}

// Around every call into an effect.
class CPlimb::CEffectScope
{
public:
    explicit CEffectScope(CPlimb& plimb) : m_plimb(plimb) { ++m_plimb.m_effectCallDepth; }
    ~CEffectScope()
    {
        // An inner scope leaves the depth above 0 and destroys nothing, since a method of a
        // removed effect may still be running further out.
        if (--m_plimb.m_effectCallDepth == 0)
            m_plimb.m_removedEffects.clear();
    }

private:
    CPlimb& m_plimb;
};

CPlimb::CPlimb() : CCompoundSprite({}, nullptr, nullptr), m_uniqueId(NextPlimbId()) {}

CPlimb::~CPlimb()
{
    ForgetPointers();
    if (systems && systems->bossAbilities)
        systems->bossAbilities->RemoveOwnedBy(this);
}

void CPlimb::CopyFrom(const CPlimb& prototype)
{
    // The look is only noted, but the bounds are copied at once, because the rules use them before
    // the first draw.
    m_unbuiltLook = prototype.GetDefinition();
    CopyBounds(prototype);
    SetScale(prototype.GetScale());
    drawLayer = prototype.drawLayer;
    isBoss = prototype.isBoss;
    health = prototype.health;
    damageImmunity = prototype.damageImmunity;
    statusImmunity = prototype.statusImmunity;
    abilityFlags = prototype.abilityFlags;
    childEffectScale = prototype.childEffectScale;
    // Last, because AddStatusEffect checks the statusImmunity set above and OnApply may read the
    // other fields.
    prototype.HandOnStatusEffects(*this);
}

uint32_t CPlimb::GetType() const
{
    return info->type;
}

bool CPlimb::IsUnderground() const
{
    // Relies on the order of the type values: a new type with a value below PLIMB_GOLDEN can be
    // hidden by a tunnel.
    return (m_pathFlags & (POSITION_UNDERGROUND | POSITION_HIDDEN)) && info->type < PLIMB_GOLDEN;
}

// Moving.

void CPlimb::Process(const SGameTime& time)
{
    Update(time, SPlimbPace::Of(systems));
}

void CPlimb::Update(const SGameTime& time, const SPlimbPace& pace)
{
    // Starts the record of this step. Effects added later join it, and removal does not take them
    // out.
    if (!popped)
        m_effectsOfStep = m_activeEffects;
    // Counted before the test for capture, so the animation runs on while age, effects and walk
    // stand still.
    m_unseenTime += time.frameTime;
    if (isBoss && (info->type & c_shrunkBosses) && m_scale.x != c_shrunkBossScale)
        SetUniformScale(c_shrunkBossScale);
    if (captured)
    {
        m_settled = false; // its captor may hide or turn it
        return;
    }

    age += time.frameTime;
    float speed = pace.GetSpeed(*info);
    if (m_activeEffects && !UpdateStatusEffects(time, speed))
        return;
    // The ramp counts a second time: late rounds are meant to be that fast.
    if (!m_suspendedBy)
        WalkTo(pace.ramp * speed * time.frameTime + distance);
}

// Moves the Plimb even while it is captured or suspended. Speed 0 keeps the distance and only
// looks up the place again.
void CPlimb::MoveAlongPath(float frameTime, float speed)
{
    if (path)
        FindPlace(speed == 0.0f ? distance : SPlimbPace::Of(systems).ramp * speed * frameTime + distance);
    m_settled = false; // the caller may go on to give it another Plimb's record
}

inline void CPlimb::WalkTo(float newDistance)
{
    if (!path)
        return;
    // The short way, for a step that stays on its segment: layer, angle and visibility still hold,
    // so only the position changes. An unsettled Plimb needs the full look-up even if it has not
    // left the segment.
    if (!m_settled || !path->AdvanceWithinSegment(newDistance, pathPosition))
        return FindPlace(newDistance);
    distance = newDistance;
    m_position = pathPosition.position;
    SetTransformDirty();
}

void CPlimb::FindPlace(float newDistance)
{
    // Read before UpdatePosition replaces the record. It asks the record and not m_pathFlags,
    // which Displace sets to 0.
    const bool wasUnderCover =
        (pathPosition.flags & POSITION_UNDERGROUND) ||
        ((pathPosition.flags & POSITION_ON_LINK) && (pathPosition.drawLayer & PLIMB_LAYER_UNDER_COVER));
    // A Plimb pushed back past the start stands at 0. The distance is then taken from the record,
    // so both agree.
    pathPosition = path->UpdatePosition(newDistance > 0.0f ? newDistance : 0.0f, pathPosition);
    distance = pathPosition.distance;
    m_pathFlags = static_cast<uint32_t>(pathPosition.flags);
    m_position = pathPosition.position;
    m_settled = true;
    SetTransformDirty();

    if (info->canGoUnderground)
        UpdateCover(wasUnderCover);
    else
        m_visible = true;
    if (info->rotateToPathDirection)
        FacePath();
}

// The links into and out of a tunnel lie under its mouths: there the Plimb is still seen, but below the props.
void CPlimb::UpdateCover(bool wasUnderCover)
{
    const bool onLink = m_pathFlags & POSITION_ON_LINK;
    const bool underground = m_pathFlags & POSITION_UNDERGROUND;
    m_visible = !underground || onLink;
    drawLayer = static_cast<uint32_t>(pathPosition.drawLayer);
    // On the way out of a tunnel the link may not be marked underground, so what came before
    // decides. The mark left in the record lets the next look-up on the same link see that the
    // Plimb was under cover.
    if (onLink && (underground || wasUnderCover))
    {
        drawLayer = PLIMB_LAYER_UNDER_COVER;
        pathPosition.drawLayer |= PLIMB_LAYER_UNDER_COVER;
    }
}

// Airships are drawn pointing up, bosses pointing right.
void CPlimb::FacePath()
{
    SetAngle(isBoss ? ToDegrees(AngleOf(pathPosition.direction)) : FacingAngle(pathPosition.direction));
}

void CPlimb::Displace(uint32_t kind, uint32_t layer)
{
    // Only the first displacement saves the layer. A second one would save the layer that the
    // first had set, and the Plimb would not get back to its own.
    if (!m_displacedBy)
        m_layerBeforeDisplacement = drawLayer;
    m_displacedBy |= kind;
    drawLayer = layer;
    m_pathFlags = 0; // it may hang above a tunnel that hides those on the road
    m_visible = true;
    m_settled = false;
}

// Status effects. No walk keeps an iterator: after each call into an effect the next kind is looked up afresh.

CStatusEffect* CPlimb::GetStatusEffect(eStatusKind kind) const
{
    // Kind 8 has its bit at number 3, so it lies in slot 3. The kind must be a single bit.
    return (m_activeEffects & kind) ? m_effects[std::countr_zero<uint32_t>(kind)].get() : nullptr;
}

void CPlimb::AddStatusEffect(std::unique_ptr<CStatusEffect> effect, bool forced)
{
    if (!effect)
        return;
    const uint32_t kind = effect->GetType();
    // This one is over at once on a Plimb that survives the hit, but stays until the next step. It must not keep out
    // that of a second hit, which pops the Plimb in this one.
    const CStatusEffect* const present = GetStatusEffect(eStatusKind(kind));
    if (kind == STATUS_MULTI_LAYER_DAMAGE && present && present->expired)
        RemoveStatusEffect(kind);
    const size_t slot = std::countr_zero(kind);
    // The size is checked first, so that a kind outside the table is not used as an index. An
    // effect that is turned away is destroyed on return.
    if (slot >= m_effects.size() || m_effects[slot] || ((kind & statusImmunity) && !forced))
        return;

    const CEffectScope scope(*this);
    effect->owner = this;
    m_effects[slot] = std::move(effect);
    // While OnApply runs, the slot is taken but the kind is not active yet: a second effect of the
    // kind is refused, and GetStatusEffect still returns null.
    m_effects[slot]->OnApply();
    m_activeEffects |= kind;
    m_effectsOfStep |= kind;
}

void CPlimb::RemoveStatusEffect(uint32_t kind)
{
    // A kind whose OnRemove is running is left out, so a hook that removes its own kind does not
    // call itself again.
    if (!(m_activeEffects & ~m_leavingEffects & kind))
        return;
    std::unique_ptr<CStatusEffect>& effect = m_effects[std::countr_zero(kind)];
    {
        const CEffectScope scope(*this);
        m_leavingEffects |= kind;
        effect->OnRemove();
        m_leavingEffects &= ~kind;
    }

    m_activeEffects &= ~kind;
    m_suspendedBy &= ~kind;
    // The effect may have moved or hidden the Plimb. The next walk looks up everything again,
    // including the path flags.
    m_settled = false;
    // True only for the last displacing effect. While another one remains, the layer stays as it
    // is.
    if (m_displacedBy == kind)
        drawLayer = m_layerBeforeDisplacement;
    m_displacedBy &= ~kind;
    // Either way the slot is empty afterwards, and another effect of this kind can go in at once.
    if (m_effectCallDepth > 0)
        m_removedEffects.push_back(std::move(effect));
    else
        effect.reset();
}

void CPlimb::RemoveStatusEffects(uint32_t kinds)
{
    // The mask is read again on each turn. An effect that a removal hook adds goes too if its kind
    // is among those asked for and has a higher bit than the current one; with a lower bit it
    // stays.
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects & kinds, kind));)
        RemoveStatusEffect(kind);
}

void CPlimb::ClearStatusEffects(bool onPop)
{
    uint32_t usedUp = 0;
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects, kind));)
    {
        CStatusEffect& effect = *m_effects[std::countr_zero(kind)];
        // An effect with two layers left has one after the first pop and goes at the second. The
        // kinds are collected first and removed afterwards, so no hook runs during the count.
        if (effect.layers != CStatusEffect::c_allLayers && --effect.layersLeft == 0)
            usedUp |= kind;
    }
    RemoveStatusEffects(onPop ? usedUp : m_activeEffects);
}

void CPlimb::HandOnStatusEffects(CPlimb& heir) const
{
    // The clones are not forced, so the heir drops those it is immune to and those of a kind it
    // already has.
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects, kind));)
        heir.AddStatusEffect(m_effects[std::countr_zero(kind)]->Clone());
}

bool CPlimb::UpdateStatusEffects(const SGameTime& time, float& speed)
{
    const CEffectScope scope(*this);
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects, kind));)
    {
        const std::unique_ptr<CStatusEffect>& slot = m_effects[std::countr_zero(kind)];
        CStatusEffect* const effect = slot.get();
        effect->Update(time);
        // Each effect gets the speed that the one before it left, from the lowest bit up. The
        // scope keeps the effect alive here even if its Update has removed it.
        speed = effect->ModifySpeed(speed);
        // The slot is compared because Update may have put another effect there, which must not be
        // removed for the old one's expiry.
        if (slot.get() == effect && effect->expired)
            RemoveStatusEffect(kind);
    }
    // Asked after the walk, which has passed the knock-back by the time a vacuum hands over to it.
    return !IsHeldInPlace();
}

bool CPlimb::IsHeldInPlace() const
{
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects, kind));)
    {
        if (m_effects[std::countr_zero(kind)]->holdsInPlace)
            return true;
    }
    return false;
}

// Damage.

void CPlimb::Damage(float amount, uint32_t damageType, bool forced)
{
    const float damage = shielded ? 0.0f : amount * damageMultiplier;
    // One shared bit is enough to block the whole hit, even if the Plimb is not immune to the
    // other types in it.
    if ((damageType & damageImmunity) && !forced)
    {
        if (isBoss)
            SendDamagedEvent(false, amount);
        return;
    }

    health -= damage;
    lastDamageType = damageType;
    // Once set, it stays: damage below 0 can raise the health again, but not undo the pop.
    popped |= health <= 0.0f;
    // A boss reports the amount before shield and multiplier. The golden Plimb reports what it
    // lost, and only while it survives.
    if (isBoss)
        SendDamagedEvent(true, amount);
    else if (info->type == PLIMB_GOLDEN && !popped && damage > 0.0f)
        SendDamagedEvent(true, damage);
    ShowDamageLevel();
    PlayHitSound(damage);
}

void CPlimb::SendDamagedEvent(bool applied, float amount)
{
    if (systems && systems->eventManager)
        systems->eventManager->SendEvent(CPlimbDamagedEvent(this, applied, amount));
}

void CPlimb::PlayHitSound(float damage) const
{
    const bool hasFrames = !info->graphicsAtDamageLevels.empty();
    if (!hasFrames && info->spritesAtDamageLevels.empty())
        return;
    // The first sound plays even for a hit that costs no health, the second needs real damage.
    if (!hasFrames && IsVUVAClass())
        C_GameSFXManager::GetInstance().Play(SOUND_DOZE_RUR);
    else if (damage > 0.0f && info->type == (hasFrames ? PLIMB_CERAMIC : PLIMB_GOLDEN))
        C_GameSFXManager::GetInstance().Play(SOUND_CERAMIC_HIT);
}

bool CPlimb::HasBeenHitBy(int32_t shotId, std::span<const int32_t> hitPlimbIds) const
{
    return m_hitTasks.Contains(shotId) || std::ranges::any_of(hitPlimbIds, [this](int32_t id)
                                                              { return id == m_uniqueId || m_ancestors.Contains(id); });
}

void CPlimb::InheritHits(const CPlimb& parent)
{
    // The id of a small parent is not passed on. Its hits come along as shot ids below.
    if (parent.IsVUVAClass())
        AddAncestor(parent.m_uniqueId);
    for (const int32_t id : parent.m_ancestors.GetIds())
        AddAncestor(id);
    for (const int32_t id : parent.m_hitTasks.GetIds())
        AddHitTask(id);
}

// The look.

float CPlimb::GetDamageLevelFrame(int32_t level) const
{
    return info->graphicsAtDamageLevels.empty() ? 0.0f : AtLevel(info->graphicsAtDamageLevels, level);
}

SCompoundSprite* CPlimb::GetDamageLevelSprite(int32_t level) const
{
    const auto& table = isBoss && !spritesAtDamageLevels.empty() ? spritesAtDamageLevels : info->spritesAtDamageLevels;
    return table.empty() ? nullptr : AtLevel(table, level);
}

void CPlimb::ShowDamageLevel()
{
    if (!info->graphicsAtDamageLevels.empty())
        return ShowFrame();
    // Another stage file has other bounds, and those count for the rules: it cannot wait.
    SCompoundSprite* const look = GetDamageLevelSprite(WholeHealth(health));
    // Building the same look again would restart its animation on every hit.
    if (!look || look == GetDefinition())
        return;
    // A look still waiting would otherwise be built over this one at the next draw, and the
    // gathered time belongs to the old animation.
    m_unbuiltLook = nullptr;
    m_unseenTime = 0.0f;
    CreateFromCompound(look);
    SetAnimationTime(c_loopStart);
}

void CPlimb::SetVariant(uint32_t variant)
{
    m_variant = variant;
    // Types with a sprite for each damage level do not show variants by frame. Without an info the
    // variant is only noted.
    if (info && info->spritesAtDamageLevels.empty())
        ShowFrame();
}

void CPlimb::ShowFrame()
{
    const size_t levels = std::max<size_t>(info->graphicsAtDamageLevels.size(), 1);
    // With 5 levels, variant 2 starts at 10 * 0.05 = 0.5, and the frame of the level is added to
    // that. A type without levels counts as having one, so its variant 2 is at 0.1.
    m_frame = static_cast<float>(levels * m_variant) * c_frameSpacing + GetDamageLevelFrame(WholeHealth(health));
    m_frameChanged = true;
}

void CPlimb::RefreshLook()
{
    // The sprite has to exist before a frame is set or time passes on it. Each exchange clears its
    // note, so the work is done once however often the Plimb is drawn.
    if (m_unbuiltLook)
        CreateFromCompound(std::exchange(m_unbuiltLook, nullptr), false);
    if (std::exchange(m_frameChanged, false))
        SetTime(m_frame);
    if (m_unseenTime > 0.0f)
    {
        SGameTime time = g_GameTime; // a new record would read the clock
        time.frameTime = std::exchange(m_unseenTime, 0.0f);
        CCompoundSprite::Process(time);
    }
}

CBasePositionableObject& CPlimb::GetAttachment()
{
    if (!m_attachment)
        m_attachment = std::make_unique<CBasePositionableObject>();
    return *m_attachment;
}

void CPlimb::DrawAttachment()
{
    if (path && !info->rotateToPathDirection)
    {
        m_attachment->SetXY(pathPosition.position);
        m_attachment->SetAngle(ToDegrees(AngleOf(pathPosition.direction)));
    }
    m_attachment->Draw(true);
}

void CPlimb::DrawStatusEffects(int32_t drawOrder)
{
    for (uint32_t kind = 0; (kind = NextKind(m_activeEffects, kind));)
    {
        CStatusEffect& effect = *m_effects[std::countr_zero(kind)];
        if (effect.drawOrder == drawOrder)
            effect.Draw();
    }
}

// The order of the calls is the order of the layers, back to front. A hidden Plimb leaves out only
// its body here.
void CPlimb::Draw()
{
    DrawStatusEffects(CStatusEffect::DRAW_BEHIND);
    if (m_attachment)
        DrawAttachment();
    Draw(true);
    DrawStatusEffects(CStatusEffect::DRAW_IN_FRONT);
}

void CPlimb::Draw(bool drawChildren)
{
    // What is noted stays noted while the Plimb is hidden, and the animation catches up in one go
    // when it is seen again.
    if (!m_visible)
        return;
    RefreshLook();
    CCompoundSprite::Draw(drawChildren);
}
