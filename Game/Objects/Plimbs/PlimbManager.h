#pragma once

#include "Game/Objects/ObjectManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Plimbs/PlimbGrid.h"
#include "Game/Objects/Plimbs/PopEffectPool.h"
#include "Game/Objects/Towers/TargetingFilter.h"

#include <memory>
#include <utility>
#include <vector>

class CProjectile;
class CSpatialHashing;

// Owns the Plimbs of the running game: moves them, lets them escape, turns the popped ones into their children, and
// tells towers and weapons where they are.
class CPlimbManager : public ObjectManager<CPlimb*>
{
public:
    // While it lives, the queries ask this filter in place of the manager's own, which accepts all.
    class CFilterScope
    {
    public:
        CFilterScope(CPlimbManager& manager, const CPlimbTargetingFilter& filter)
            : m_manager(manager), m_previous(std::exchange(manager.m_filter, &filter))
        {
        }
        CFilterScope(const CFilterScope&) = delete;
        CFilterScope& operator=(const CFilterScope&) = delete;
        ~CFilterScope() { m_manager.m_filter = m_previous; }

    private:
        CPlimbManager& m_manager;
        const CPlimbTargetingFilter* m_previous;
    };

    CPlimbManager();
    ~CPlimbManager() override;

    // The Plimb keeps its distance, so one that was given a distance starts there.
    void Add(CPlimb* plimb) override;
    void AddOnSpecialPath(CPlimb* plimb);
    void Remove(CPlimb* plimb) override;
    void DeleteAll() override;
    void Update(const SGameTime& time) override;
    // Every Plimb pops with all that is inside it.
    void PopAll();
    // Those on one of the ePlimbLayer bits.
    void DrawLayer(uint32_t layers);

    void LoadSounds();
    void CreatePopEffectPool();
    CPopEffectPool& GetPopEffectPool() { return m_popEffects; }
    CPlimbArt& GetArt() { return m_art; }
    float GetLastStepTime() const { return m_lastStepTime; }

    // The queries find the Plimbs that are in play and pass the filter, where the last update left them.
    void RebuildCollisionGrid();
    void GetPlimbsInRadius(CVec2 point, float radius, std::vector<CPlimb*>& found) const; // appends
    CPlimb* GetFirstPlimb() const;
    CPlimb* GetFirstPlimbInRadius(CVec2 point, float radius) const;
    CPlimb* GetLastPlimbInRadius(CVec2 point, float radius) const;
    CPlimb* GetStrongestPlimb() const;
    CPlimb* GetStrongestPlimbInRadius(CVec2 point, float radius) const;
    CPlimb* GetClosestPlimbInRadius(CVec2 point, float radius) const;
    // Calls the projectile's HitPlimb for each Plimb that it hits.
    void CollideProjectile(CProjectile* projectile);

    // The path manager's. Where one of the last two is null, the first is taken.
    const CPath* defaultSpawnPath = nullptr;
    const CPath* specialSpawnPath = nullptr;
    const CPath* bossSpawnPath = nullptr;

private:
    using Plimbs = std::vector<std::unique_ptr<CPlimb>>;

    void Spawn(CPlimb* plimb, const CPath* path);
    void Advance(CPlimb& plimb, const SGameTime& time, const SPlimbPace& pace);
    void TakeOutOfPlay(CPlimb& plimb, bool escapes);
    void Burst(CPlimb& plimb);
    void PopPlimb(CPlimb& plimb, Plimbs& children, bool noChildren);
    void PopChainedChildren(Plimbs& children, size_t first);
    void UpgradePlimb(CPlimb& plimb);
    void Retire(CPlimb& plimb);
    void DropRetired();

    float m_lastStepTime = 0.0f;
    CPlimbTargetingFilter m_ownFilter;
    const CPlimbTargetingFilter* m_filter = &m_ownFilter;
    CPlimbGrid m_grid;
    std::unique_ptr<CSpatialHashing> m_spatialHashing;
    CPopEffectPool m_popEffects;
    CPlimbArt m_art;
    int32_t m_popSound = -1;
    int32_t m_bigPopSound = -1;

    bool m_updating = false;        // retired Plimbs stay in the list until the walk is over
    Plimbs m_newcomers;             // children and upgrades of the running update
    std::vector<CPlimb*> m_touched; // a stack: a hit may start another projectile's test
    bool m_anyRetired = false;
    Plimbs m_pendingDeletion; // until the next update
};
