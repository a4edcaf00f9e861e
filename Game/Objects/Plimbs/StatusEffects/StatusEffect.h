#pragma once

// A status effect is a condition that one Plimb carries: glue, a freeze, camouflage, a flight through the air. Whoever
// causes one builds it and offers it:
//
//     auto glue = std::make_unique<CGlueStatusEffect>(duration, layers, 0.5f, -1.0f, 0.0f);
//     glue->SetSourceTower(tower);
//     plimb->AddStatusEffect(std::move(glue));
//
// In each step the Plimb updates its effects in the order of their kinds and passes its speed through them. When it
// pops, each effect loses a layer, and the children get clones of those that have some left.

#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Towers/TowerReference.h"

#include <memory>

class CBaseTower;
class CPlimb;
struct SGameTime;

class CStatusEffect
{
public:
    static constexpr int32_t c_allLayers = -1;
    static constexpr float c_defaultDuration = 2.0f;

    enum eDrawOrder : int32_t
    {
        DRAW_IN_FRONT = 0,
        DRAW_BEHIND = 1
    };

    virtual ~CStatusEffect() = default;

    // What carries the effect on to another Plimb. It has no owner and has not expired.
    virtual std::unique_ptr<CStatusEffect> Clone() const = 0;
    eStatusKind GetType() const { return m_kind; }

    // Before the kind shows among the owner's active effects.
    virtual void OnApply() {}
    // Not called when the game is taken down.
    virtual void OnRemove() {}
    virtual void Update(const SGameTime&) {}
    // For what does not hang on the Plimb as a child.
    virtual void Draw() {}
    virtual float ModifySpeed(float speed) const { return speed; }

    void CreditPops(int32_t count);
    void SetSourceTower(CBaseTower* tower) { m_sourceTower = tower; }
    CBaseTower* GetSourceTower() const { return m_sourceTower.Get(); }

    CPlimb* owner = nullptr;
    bool holdsInPlace = false;
    bool expired = false; // the owner removes it in its next update
    float duration;       // seconds
    float remaining;
    int32_t layers; // 1: it ends with the first pop
    int32_t layersLeft;
    eDrawOrder drawOrder = DRAW_IN_FRONT;

protected:
    CStatusEffect(eStatusKind kind, int32_t layers_, float duration_ = c_defaultDuration);

    // What a clone takes over beside its settings and the layers.
    enum eInherit : uint32_t
    {
        INHERIT_NOTHING = 0,
        INHERIT_REMAINING = 1,
        INHERIT_TOWER = 2
    };
    template <class Effect, class... Settings>
    std::unique_ptr<Effect> MakeClone(uint32_t inherit, const Settings&... settings) const
    {
        auto clone = std::make_unique<Effect>(settings...);
        Bequeath(*clone, inherit);
        return clone;
    }

    // From the source tower's generator, in [0, 1); one half without a tower.
    float DrawFraction() const;
    // A tick of corrosion, fire or poison, which no immunity stops. True when it pops the owner.
    bool DealTick();
    // The pop pays what one by the source tower's shot does.
    void DamageOwner(float amount, uint32_t damageType);
    // One pop for the source tower, which the owner remembers as the one that popped it.
    void CreditOwnerPop();

private:
    void Bequeath(CStatusEffect& clone, uint32_t inherit) const;

    eStatusKind m_kind;
    CTowerReference m_sourceTower;
};
