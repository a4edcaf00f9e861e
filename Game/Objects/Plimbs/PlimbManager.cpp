#include "Game/Objects/Plimbs/PlimbManager.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/SpatialHashing.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Weapons/Projectile.h"

namespace
{

constexpr float c_widestChildSpacing = 20.0f;
constexpr size_t c_lookAhead = 8;

CMultiLayerDamageEffect* GetMultiLayerDamage(const CPlimb& plimb)
{
    return static_cast<CMultiLayerDamageEffect*>(plimb.GetStatusEffect(STATUS_MULTI_LAYER_DAMAGE));
}

CRegenStatusEffect* GetRegen(const CPlimb& plimb)
{
    return static_cast<CRegenStatusEffect*>(plimb.GetStatusEffect(STATUS_REGEN));
}

bool IsDestroyedWhole(const CPlimb& plimb)
{
    const CMultiLayerDamageEffect* const multiLayer = GetMultiLayerDamage(plimb);
    return multiLayer && multiLayer->kill && -plimb.health > static_cast<float>(plimb.info->rbe);
}

void TakePlaceOf(const CPlimb& old, CPlimb& heir, float distance)
{
    heir.path = old.path;
    heir.distance = distance;
    heir.MoveAlongPath(0.0f, 0.0f);
    heir.pathPosition = old.pathPosition;
    heir.age = old.age;
    heir.InheritHits(old);
}

void PassOnExcessDamage(const CPlimb& parent, CPlimb& child)
{
    CMultiLayerDamageEffect* const multiLayer = GetMultiLayerDamage(parent);
    if (!multiLayer || parent.health >= 0.0f)
        return;
    const float towerFactor = std::max(parent.cashPerPop, 0.0f) / static_cast<float>(parent.cashPerPopBase);
    child.cashPerPop = towerFactor * static_cast<float>(child.cashPerPopBase);
    child.Damage(-parent.health, parent.lastDamageType);
    if (!child.popped)
        return;
    child.creditedTowerType = parent.creditedTowerType;
    child.creditedTowerUpgrades = parent.creditedTowerUpgrades;
    multiLayer->CreditPops(1);
}

void HandOnEffects(const CPlimb& parent, CPlimb& child, bool isFirstChild)
{
    const bool keepsRegrowing = isFirstChild && !GetRegen(child);
    parent.HandOnStatusEffects(child);
    if (keepsRegrowing && GetRegen(parent) && GetRegen(child))
        GetRegen(child)->regrowTimer = GetRegen(parent)->regrowTimer;
}

bool CanHit(const CProjectile& projectile, const CPlimb& plimb)
{
    if (!plimb.IsInPlay() || plimb.IsUnderground() || plimb.HasStatusEffect(projectile.IgnoreStatusEffect))
        return false;
    if (plimb.HasStatusEffect(STATUS_CAMO) && !projectile.CanTargetCamo)
        return false;
    if (projectile.CollidesOnlyWithTarget && projectile.Target && projectile.Target.Get() != &plimb)
        return false;
    return projectile.CollisionType != COLLISION_ONCE || !plimb.HasBeenHitBy(projectile.ShotId, projectile.HitPlimbIds);
}

bool IsSpent(const CProjectile& projectile)
{
    return projectile.IsExpired || projectile.NumPersists == 0;
}

} // namespace

CPlimbManager::CPlimbManager() : m_spatialHashing(std::make_unique<CSpatialHashing>()) {}

CPlimbManager::~CPlimbManager()
{
    CPlimbManager::DeleteAll();
}

void CPlimbManager::LoadSounds()
{
    m_popSound = C_GameSFXManager::GetInstance().GetSoundID("POPS");
    m_bigPopSound = C_GameSFXManager::GetInstance().GetSoundID("VUVA_DESTROY");
}

void CPlimbManager::CreatePopEffectPool()
{
    m_popEffects.CreateSprites(GetPlimbArt(m_systems, ePlimbCell::Pop), GetPlimbArt(m_systems, ePlimbCell::Spark));
}

// Coming and going.

void CPlimbManager::Add(CPlimb* plimb)
{
    Spawn(plimb, plimb && plimb->isBoss ? bossSpawnPath : nullptr);
}

void CPlimbManager::AddOnSpecialPath(CPlimb* plimb)
{
    Spawn(plimb, specialSpawnPath);
}

void CPlimbManager::Spawn(CPlimb* plimb, const CPath* path)
{
    if (!plimb)
        return;
    ObjectManager::Add(plimb);
    plimb->path = path ? path : defaultSpawnPath;
    plimb->MoveAlongPath(0.0f, 0.0f);
    m_systems->eventManager->SendEvent(CPlimbSpawnedEvent(plimb));
}

void CPlimbManager::Remove(CPlimb* plimb)
{
    ObjectManager::Remove(plimb);
    RebuildCollisionGrid();
}

// The pending ones too: the abilities of a boss among them name towers that are deleted next.
void CPlimbManager::DeleteAll()
{
    m_grid.Rebuild({});
    ObjectManager::DeleteAll();
    m_pendingDeletion.clear();
    m_popEffects.ClearPops();
    m_art = {};
}

// In the live list it is passed over until DropRetired.
void CPlimbManager::Retire(CPlimb& plimb)
{
    plimb.retired = true;
    plimb.popped = true;
    m_anyRetired = true;
    plimb.ClearStatusEffects(false);
}

void CPlimbManager::DropRetired()
{
    if (!std::exchange(m_anyRetired, false))
        return;
    for (CPlimb*& plimb : m_objects)
    {
        if (plimb->retired)
            m_pendingDeletion.emplace_back(std::exchange(plimb, nullptr));
    }
    std::erase(m_objects, nullptr);
}

// The step.

void CPlimbManager::Update(const SGameTime& time)
{
    m_lastStepTime = time.frameTime;
    m_pendingDeletion.clear();

    const SPlimbPace pace = SPlimbPace::Of(m_systems);
    m_updating = true;
    for (size_t i = 0; i < m_objects.size(); ++i) // an observer may add to it
    {
        m_objects[std::min(i + c_lookAhead, m_objects.size() - 1)]->Prefetch();
        Advance(*m_objects[i], time, pace);
    }
    m_updating = false;

    DropRetired();
    for (std::unique_ptr<CPlimb>& newcomer : m_newcomers)
        m_objects.push_back(newcomer.release());
    m_newcomers.clear();

    m_popEffects.Tick(time);
    RebuildCollisionGrid();
}

inline void CPlimbManager::Advance(CPlimb& plimb, const SGameTime& time, const SPlimbPace& pace)
{
    if (plimb.retired)
        return;
    const bool escapes = plimb.path && plimb.distance >= plimb.path->GetLength();
    if (!escapes)
        plimb.Update(time, pace);
    if (!plimb.retired && (escapes || plimb.popped || plimb.upgradeType))
        TakeOutOfPlay(plimb, escapes);
}

void CPlimbManager::TakeOutOfPlay(CPlimb& plimb, bool escapes)
{
    plimb.retired = true; // before anyone hears of it, who might answer with PopAll
    if (escapes)
        m_systems->eventManager->SendEvent(CPlimbEscapedEvent(&plimb));
    else if (plimb.popped)
        Burst(plimb);
    else
        UpgradePlimb(plimb);
    Retire(plimb);
}

void CPlimbManager::Burst(CPlimb& plimb)
{
    m_popEffects.ShowPop(plimb.GetXY());
    const size_t first = m_newcomers.size();
    PopPlimb(plimb, m_newcomers, false);
    PopChainedChildren(m_newcomers, first);
    for (size_t i = first; i < m_newcomers.size(); ++i)
        m_newcomers[i]->RemoveStatusEffects(STATUS_MULTI_LAYER_DAMAGE);
    C_GameSFXManager::GetInstance().Play(plimb.IsVUVAClass() ? m_bigPopSound : m_popSound);
}

// Appends the children, spread along the path around the parent, the first furthest back.
void CPlimbManager::PopPlimb(CPlimb& plimb, Plimbs& children, bool noChildren)
{
    const bool destroyed = noChildren || IsDestroyedWhole(plimb);
    const size_t first = children.size();
    if (!destroyed)
        m_systems->plimbFactory->SpawnChildren(plimb, children);
    const size_t count = children.size() - first;
    m_systems->eventManager->SendEvent(CPlimbPoppedEvent(&plimb, count ? children[first].get() : nullptr, destroyed));
    if (count == 0)
        return;

    plimb.ClearStatusEffects(true);
    const float spacing = std::min(c_widestChildSpacing, (plimb.GetRight() - plimb.GetLeft()) * 0.5f);
    float distance = plimb.distance - static_cast<float>(count / 2) * spacing;
    for (size_t i = 0; i < count; ++i, distance += spacing)
    {
        CPlimb& child = *children[first + i];
        TakePlaceOf(plimb, child, distance);
        if (const CStatusEffect* const freeplay = plimb.GetStatusEffect(STATUS_FREEPLAY))
            child.AddStatusEffect(freeplay->Clone()); // first: it changes the health that the damage meets
        PassOnExcessDamage(plimb, child);
        HandOnEffects(plimb, child, i == 0);
    }
}

// Those that the excess damage has popped already make way for their own children, generation by generation.
void CPlimbManager::PopChainedChildren(Plimbs& children, size_t first)
{
    for (size_t i = first; i < children.size(); ++i)
    {
        if (!children[i]->popped)
            continue;
        CPlimb& child = *m_pendingDeletion.emplace_back(std::move(children[i]));
        PopPlimb(child, children, false);
        Retire(child);
    }
    children.erase(std::remove(children.begin() + first, children.end(), nullptr), children.end());
}

void CPlimbManager::UpgradePlimb(CPlimb& plimb)
{
    CPlimbFactory& factory = *m_systems->plimbFactory;
    std::unique_ptr<CPlimb> heir = factory.Instantiate(factory.GetInfoByType(plimb.upgradeType), 0);
    m_systems->eventManager->SendEvent(CPlimbUpgradedEvent(&plimb, heir.get()));
    if (!heir)
        return;

    plimb.ClearStatusEffects(true);
    TakePlaceOf(plimb, *heir, plimb.distance);
    heir->lastDamageType = plimb.lastDamageType;
    plimb.HandOnStatusEffects(*heir);
    m_newcomers.push_back(std::move(heir));
}

void CPlimbManager::PopAll()
{
    std::vector<CPlimb*> burst;
    Plimbs noChildren;
    for (size_t i = 0; i < m_objects.size(); ++i)
    {
        CPlimb* const plimb = m_objects[i];
        if (std::exchange(plimb->retired, true))
            continue;
        burst.push_back(plimb);
        m_popEffects.ShowPop(plimb->GetXY());
        PopPlimb(*plimb, noChildren, true);
    }
    for (CPlimb* const plimb : burst)
        Retire(*plimb);

    if (m_updating)
        return;
    DropRetired();
    RebuildCollisionGrid();
}

void CPlimbManager::DrawLayer(uint32_t layers)
{
    for (CPlimb* const plimb : m_objects)
    {
        if (plimb->drawLayer & layers)
            plimb->Draw();
    }
}

// Queries.

void CPlimbManager::RebuildCollisionGrid()
{
    m_grid.Rebuild(m_objects);
}

void CPlimbManager::GetPlimbsInRadius(CVec2 point, float radius, std::vector<CPlimb*>& found) const
{
    m_grid.CollectInRange({point, radius}, *m_filter, found);
}

CPlimb* CPlimbManager::GetFirstPlimb() const
{
    return m_grid.FindFirst(nullptr, *m_filter);
}

CPlimb* CPlimbManager::GetFirstPlimbInRadius(CVec2 point, float radius) const
{
    const CPlimbGrid::SRange range{point, radius};
    return m_grid.FindFirst(&range, *m_filter);
}

CPlimb* CPlimbManager::GetLastPlimbInRadius(CVec2 point, float radius) const
{
    return m_grid.FindLast({point, radius}, *m_filter);
}

CPlimb* CPlimbManager::GetStrongestPlimb() const
{
    return m_grid.FindStrongest(nullptr, *m_filter);
}

CPlimb* CPlimbManager::GetStrongestPlimbInRadius(CVec2 point, float radius) const
{
    const CPlimbGrid::SRange range{point, radius};
    return m_grid.FindStrongest(&range, *m_filter);
}

CPlimb* CPlimbManager::GetClosestPlimbInRadius(CVec2 point, float radius) const
{
    return m_grid.FindClosest({point, radius}, *m_filter);
}

void CPlimbManager::CollideProjectile(CProjectile* projectile)
{
    if (IsSpent(*projectile) || projectile->CollisionType == COLLISION_NONE)
        return;
    const CVec2 position = projectile->GetXY();
    const size_t first = m_touched.size();
    m_grid.CollectTouched(position, projectile->Radius, projectile->LastPosition - position, m_touched);

    for (size_t i = first; i < m_touched.size() && !IsSpent(*projectile); ++i)
    {
        CPlimb* const plimb = m_touched[i];
        if (!CanHit(*projectile, *plimb))
            continue;
        projectile->HitPlimb(plimb);
        if (projectile->CollisionType == COLLISION_ONCE && !plimb->IsVUVAClass())
            plimb->AddHitTask(projectile->ShotId);
    }
    m_touched.resize(first);
}
