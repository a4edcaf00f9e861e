#pragma once

// Plimbs are the enemy. A Plimb is one layer: when its health is gone it is "popped", and in its next update the
// manager puts the children of its type in its place. A Pink hit for 1 by a dart:
//
//     step 40, weapon tasks   Damage: health 0, popped. Queries pass it over from here on.
//     step 41, Plimb manager  a Yellow is made and inherits place, effects and the darts that hit; CPlimbPoppedEvent
//     step 42, Plimb manager  the Pink is deleted
//
// So a plain pointer to a Plimb is good for the step in which it was taken. Whoever keeps one longer keeps a
// CTrackedPointer, and asks `popped` too.
//
// Thousands of Plimbs live for a few steps each, up to six steps pass between two frames, and nothing in the rules
// depends on how a Plimb looks but its bounds. So the look is only noted, and is built and animated when it is drawn.

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <span>
#include <vector>

class CStatusEffect;
struct CGameSystemPointers;
struct SPlimbInfo;

// The latest ids of something; the oldest makes room. No id is 0.
template <uint32_t Capacity> class CIdRing
{
public:
    void Add(int32_t id)
    {
        m_ids[m_next] = id;
        m_next = (m_next + 1) % Capacity;
        m_count = std::min(m_count + 1, Capacity);
    }
    std::span<const int32_t> GetIds() const { return {m_ids.data(), m_count}; }
    // Over the whole array and without a branch, so that four are compared at a time.
    bool Contains(int32_t id) const
    {
        int32_t matches = 0;
        for (const int32_t known : m_ids)
            matches += known == id;
        return matches != 0;
    }

private:
    uint32_t m_count = 0;
    uint32_t m_next = 0;
    std::array<int32_t, Capacity> m_ids = {};
};

// What the round and the rules do to the speed of every Plimb.
struct SPlimbPace
{
    static SPlimbPace Of(const CGameSystemPointers* systems);
    // Before any status effect.
    float GetSpeed(const SPlimbInfo& info) const;

    float ramp = 1.0f; // above 1 from round 103 on
    float speedModifier = 0.0f;
};

class CPlimb final : public CCompoundSprite
{
public:
    CPlimb();
    // Its effects go without their removal hooks: nothing is fired or sent from a game that is being taken down.
    ~CPlimb() override;

    // All that a definition sets on its prototype, the look and the status effects included. `info` is set before.
    void CopyFrom(const CPlimb& prototype);

    int32_t GetUniqueId() const { return m_uniqueId; }
    uint32_t GetType() const; // ePlimbType
    bool IsVUVAClass() const { return ::IsVUVAClass(GetType()); }
    // Can be found by a query and be hit.
    bool IsInPlay() const { return !popped && !captured && targetable; }
    // Out of reach in a tunnel or under cover. The golden Plimb and the big ones never are.
    bool IsUnderground() const;

    // For a walk over all Plimbs, which lie far apart in memory: asks ahead for what a step reads.
    void Prefetch() const
    {
        __builtin_prefetch(&m_position);
        __builtin_prefetch(&info);
        __builtin_prefetch(&pathPosition);
        __builtin_prefetch(&pathPosition.waypoint);
    }
    // Likewise for what a shot reads. The ring of hits ends where the ancestors begin.
    void PrefetchHits() const
    {
        __builtin_prefetch(&popped);
        __builtin_prefetch(&m_hitTasks);
        __builtin_prefetch(&m_ancestors);
    }

    // Moving.
    void Process(const SGameTime& time) override;
    // The same for the manager, which works the pace out once for all.
    void Update(const SGameTime& time, const SPlimbPace& pace);
    void MoveAlongPath(float frameTime, float speed);
    uint32_t GetPathFlags() const { return m_pathFlags; }

    // An effect takes the Plimb off its path until that effect is removed. When the last of them has gone, the Plimb
    // is back on the layer it had before the first.
    void Displace(uint32_t kind, uint32_t layer);
    void SuspendPathMovement(uint32_t kind) { m_suspendedBy |= kind; }
    bool IsPathMovementSuspended() const { return m_suspendedBy != 0; }

    // Status effects. A second of a kind is dropped, and so is one that the Plimb is immune to, unless forced.
    void AddStatusEffect(std::unique_ptr<CStatusEffect> effect, bool forced = false);
    void RemoveStatusEffects(uint32_t kinds);
    // On a pop those go that have run out of layers, else all.
    void ClearStatusEffects(bool onPop);
    // Gives the other Plimb a clone of each.
    void HandOnStatusEffects(CPlimb& heir) const;
    uint32_t GetActiveEffects() const { return m_activeEffects; }
    bool HasStatusEffect(uint32_t kinds) const { return (m_activeEffects & kinds) != 0; }
    // At any moment of this step, or of that in which it was popped: what pops a Plimb may take its effects away.
    bool HadStatusEffect(uint32_t kinds) const { return (m_effectsOfStep & kinds) != 0; }
    CStatusEffect* GetStatusEffect(eStatusKind kind) const;

    // Forced damage ignores the immunities.
    void Damage(float amount, uint32_t damageType, bool forced = false);

    // Whether a shot has hit this Plimb or one that it came out of. Small Plimbs remember the shots, shots remember the
    // big Plimbs.
    bool HasBeenHitBy(int32_t shotId, std::span<const int32_t> hitPlimbIds) const;
    void AddHitTask(int32_t shotId) { m_hitTasks.Add(shotId); }
    void AddAncestor(int32_t plimbId) { m_ancestors.Add(plimbId); }
    void InheritHits(const CPlimb& parent);

    // Chooses the look that goes with the health, without a sound.
    void ShowDamageLevel();
    void SetVariant(uint32_t variant); // ePlimbVariant bits
    uint32_t GetVariant() const { return m_variant; }
    float GetDamageLevelFrame(int32_t level) const;
    // Null when the type has one sprite for all levels.
    SCompoundSprite* GetDamageLevelSprite(int32_t level) const;
    // Drawn under the body, and turned along the path where the body is not.
    CBasePositionableObject& GetAttachment();

    // The body and what hangs on it.
    void Draw(bool drawChildren) override;
    // With its effects and its attachment.
    void Draw();

    // What every step reads comes first and lies together.
    const SPlimbInfo* info = nullptr;
    const CPath* path = nullptr; // the path manager's
    float distance = 0.0f;       // travelled along the path
    float age = 0.0f;            // seconds
    uint32_t upgradeType = 0;    // the manager replaces it by a Plimb of this type
    uint32_t drawLayer = PLIMB_LAYER_GROUND;
    bool popped = false;    // also once it has left play in any other way
    bool captured = false;  // a weapon holds it: time stands still for it
    bool targetable = true; // false inside a shredder
    bool isBoss = false;
    bool retired = false; // the manager has let it go

private:
    bool m_settled = false; // layer, angle and visibility are those of the segment that it is on
    uint32_t m_activeEffects = 0;
    uint32_t m_effectsOfStep = 0;
    uint32_t m_suspendedBy = 0;
    uint32_t m_pathFlags = 0;  // its own, while the record may still be its parent's
    float m_unseenTime = 0.0f; // that the animation has to catch up on

public:
    SPathPosition pathPosition;

    float health = 1.0f;
    float damageMultiplier = 1.0f;
    uint32_t damageImmunity = 0;
    uint32_t statusImmunity = 0;
    uint32_t lastDamageType = 0;
    uint32_t abilityFlags = 0;
    float childEffectScale = 1.0f; // of the sprites that effects put on it
    bool shielded = false;         // hits are told of, but cost no health
    bool earnsCash = true;
    int32_t cashPerPopBase = 1;
    float cashPerPop = 1.0f; // the base after the stats of the tower that hit it last
    uint32_t creditedTowerUpgrades = 0;
    uint64_t creditedTowerType = 0;
    CGameSystemPointers* systems = nullptr;
    // A boss's own, keyed to the health it began with. While empty, the definition's table holds.
    std::map<int32_t, SCompoundSprite*> spritesAtDamageLevels;

private:
    class CEffectScope;

    // False when one of them holds the Plimb in place.
    bool UpdateStatusEffects(const SGameTime& time, float& speed);
    bool IsHeldInPlace() const;
    void RemoveStatusEffect(uint32_t kind);
    void DrawStatusEffects(int32_t drawOrder);
    void WalkTo(float newDistance);
    void FindPlace(float newDistance);
    void UpdateCover(bool wasUnderCover);
    void FacePath();
    void SendDamagedEvent(bool applied, float amount);
    void PlayHitSound(float damage) const;
    void ShowFrame();
    void RefreshLook();
    void DrawAttachment();

    int32_t m_uniqueId;
    CIdRing<20> m_hitTasks;
    CIdRing<16> m_ancestors;

    SCompoundSprite* m_unbuiltLook = nullptr;
    float m_frame = 0.0f;
    bool m_frameChanged = false;
    uint32_t m_variant = 0;
    std::unique_ptr<CBasePositionableObject> m_attachment; // made when it is first asked for

    // An effect may add and remove effects of its own Plimb, itself too, so what is removed lives on until the
    // outermost call into an effect has returned.
    std::array<std::unique_ptr<CStatusEffect>, c_statusKindCount> m_effects; // by the number of the kind's bit
    std::vector<std::unique_ptr<CStatusEffect>> m_removedEffects;
    uint32_t m_leavingEffects = 0; // their removal hooks are running
    int32_t m_effectCallDepth = 0;
    uint32_t m_displacedBy = 0;
    uint32_t m_layerBeforeDisplacement = PLIMB_LAYER_GROUND;
};
