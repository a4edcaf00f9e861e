// A tower's life: coming and going, pops, levels and its aircraft. BaseTowerWeapons.cpp aims and fires,
// BaseTowerDrawing.cpp shows it.

#include "Game/Objects/Towers/BaseTower.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Framework/Math/Angles.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

uint32_t g_lastTowerId = 0;

CVec2 GetScreenCentre()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    return CVec2(float(screen.width), float(screen.height)) * 0.5f;
}

} // namespace

CBaseTower::CBaseTower(int32_t ownerId) : UniqueId(++g_lastTowerId), OwnerId(ownerId), TargetPoint(GetScreenCentre())
{
    Modifiers.Owner = this;
}

CBaseTower::~CBaseTower()
{
    for (const auto& slot : WeaponSlots)
        slot->RetireWeapon();
    CBaseTower::RemoveChildren();
}

void CBaseTower::SetUniqueIdCounter(uint32_t last)
{
    g_lastTowerId = last;
}

void CBaseTower::SetGameSystems(CGameSystemPointers* systems)
{
    GameSystems = systems;
    for (const auto& slot : WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon())
            weapon->GameSystems = systems;
}

void CBaseTower::SetParentTower(CBaseTower* parent)
{
    ParentTower = parent;
    CObserver<CTowerRemovedEvent>::Subscribe(parent && GameSystems ? GameSystems->eventManager : nullptr);
}

CAircraft* CBaseTower::AsAircraft()
{
    return dynamic_cast<CAircraft*>(this);
}

bool CBaseTower::IsLocal() const
{
    return !GameSystems || !GameSystems->currentGame || OwnerId == GameSystems->currentGame->m_coopRole;
}

void CBaseTower::SetRandomSeed(uint32_t seed)
{
    RandomSeed = seed;
    RandomState = MinStdSeed(seed);
}

uint32_t CBaseTower::NextRandom()
{
    return RandomState = MinStdRandNext(c_MinStdMultiplier, RandomState);
}

float CBaseTower::NextRandomFraction()
{
    constexpr float c_largestBelowOne = 0x1.fffffep-1f;
    return std::min(MinStdFraction(RandomState), c_largestBelowOne);
}

void CBaseTower::OnAddedToGame()
{
    if (!GameSystems)
        return;
    // The game screen tells its dummy tower of escapes itself.
    if (!SlotsToFireOnPlimbEscape.empty() && Type != TOWER_GAME_DUMMY)
        CObserver<CPlimbEscapedEvent>::Subscribe(GameSystems->eventManager);
    if (Type == TOWER_MORTAR_TOWER)
        SecondaryPoint = GetScreenCentre();
    RefreshWeaponEnables();
    FireWeaponsNow();
    RefreshWeapons();
}

void CBaseTower::OnRemovedFromGame()
{
    CObserver<CPlimbEscapedEvent>::Subscribe(nullptr);
    CObserver<CTowerRemovedEvent>::Subscribe(nullptr);
    for (const auto& slot : WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon())
            weapon->StopObserving();
}

void CBaseTower::HandleEvent(const CPlimbEscapedEvent& event)
{
    if (!IsExpired)
        OnPlimbEscaped(event.plimb);
}

void CBaseTower::HandleEvent(const CTowerRemovedEvent& event)
{
    if (!ParentTower || event.Tower != ParentTower.Get())
        return;
    ParentTower = nullptr;
    IsExpired = true;
}

void CBaseTower::Process(const SGameTime& time)
{
    if (!IsActive)
        return;
    ProcessSprites(time);
    if (GameSystems && GameSystems->currentGame && GameSystems->currentGame->m_gameOver)
        return;

    const bool anyIndependent = FiresWeaponsInSequence ? ProcessSequences(time) : ProcessAllSlots(time);
    if (anyIndependent && RotatesToTarget)
        FaceIndependentWeapons();
    FireEveryNShotsVolley();
    ProcessLifetime(time.frameTime);
}

void CBaseTower::ProcessLifetime(float frameTime)
{
    if (TowerHasLimitedTime && GameSystems && GameSystems->roundManager->running)
    {
        TowerLimitedTimeRemaining -= frameTime;
        IsExpired |= TowerLimitedTimeRemaining <= 0.0f;
    }
    if (Duration > 0.0f)
    {
        TimeAlive += frameTime;
        IsExpired |= TimeAlive >= Duration;
    }
    IsExpired |= FireWeaponAndDestroy;
}

void CBaseTower::RemoveChildren()
{
    for (CBaseTower* child : std::exchange(ChildTowers, {}))
    {
        child->IsExpired = true;
        if (!child->IsInPlay && GameSystems && GameSystems->aircraftManager)
            GameSystems->aircraftManager->DiscardTower(child);
    }
}

void CBaseTower::AddPops(uint32_t count, CPlimb* popped)
{
    if (ParentTower)
        ParentTower->AddPops(count, popped);
    else if (popped)
    {
        popped->creditedTowerType = Type;
        popped->creditedTowerUpgrades = UpgradeComboBit;
    }
    PopCount += count;

    if (IsExpired || m_popLimitReached || DestroyAfterPops <= 0 || PopCount < uint32_t(DestroyAfterPops))
        return;
    // The volley's own pops come back here. IsExpired cannot be the mark: an expired tower builds no towers.
    m_popLimitReached = true;
    for (const int32_t index : SlotsToFireOnDestroyAfterPops)
        if (CWeapon* weapon = GetWeapon(index))
            FireWithoutTarget(*weapon);
    IsExpired = true;
}

void CBaseTower::IncrementUpgradeLevel(uint32_t path)
{
    if (path == UPGRADE_PATH_A)
        ++UpgradePathA;
    else if (path == UPGRADE_PATH_B)
        ++UpgradePathB;
    UpgradeComboBit = 1u << (UpgradePathA * (c_maxUpgradeLevel + 1) + UpgradePathB) % 32;

    for (CBaseTower* child : ChildTowers)
    {
        child->IncrementUpgradeLevel(path);
        if (GameSystems)
            GameSystems->towerFactory->UpdateSpriteGraphic(child);
    }
}

void CBaseTower::SetTargetPosition(CVec2 point)
{
    TargetPoint = point;
    TargetPointChanged = true;
    if (Type != TOWER_PLIMBSDAY_DEVICE && Type != TOWER_PLIMBSDAY_DEVICE_PRO)
        TurnTo(point);
}

void CBaseTower::AppendTargetPointChange(SGameNetTick& tick)
{
    if (!std::exchange(TargetPointChanged, false))
        return;
    const CVec2 offset = TargetPoint - GetXY();
    tick.TowerTargets.push_back({UniqueId, offset.x, offset.y});
}

void CBaseTower::TurnTo(CVec2 point)
{
    SetAngle(FacingAngle(point - GetXY()));
}

CVec2 CBaseTower::GetMuzzlePosition() const
{
    return GetXY() + RotatePoint(FirePosition, ToRadians(GetAngle()), {});
}

AABoundingBox2D CBaseTower::GetPlacementRect() const
{
    const float width = Modifiers.PlacementW(PlacementW);
    const float height = Modifiers.PlacementH(PlacementH);
    return AABoundingBox2D::FromRectangle(GetX() - width / 2.0f, GetY() - height / 2.0f, width, height);
}

void CBaseTower::SetChildTowersPosition(CVec2 position)
{
    for (CBaseTower* child : ChildTowers)
        child->SetXY(position);
}

void CBaseTower::SetChildTowersRotation(float degrees)
{
    for (CBaseTower* child : ChildTowers)
        child->SetAngle(degrees);
}

void CBaseTower::ResetChildAircraft()
{
    for (size_t i = 0; i < ChildTowers.size(); ++i)
        if (CAircraft* aircraft = ChildTowers[i]->AsAircraft())
        {
            aircraft->ResetAircraft();
            aircraft->SetAnchor(GetXY());
        }
}
