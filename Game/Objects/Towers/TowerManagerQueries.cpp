// Finding towers: under the pointer, in an area, in the way of another.

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingCircle2D.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Towers/TowerManager.h"

#include <cmath>

namespace
{

// How far beside its footprint a tower can still be picked.
constexpr float c_pickingSlack = 20.0f;

bool IsPicked(const CBaseTower& tower, CVec2 point)
{
    // A radius of 30 can be picked up to 50 from the centre. For a rectangle the slack is a circle
    // around the pointer instead, which rounds off the corners of the picking area.
    if (tower.UseRadiusPlacement)
        return PointInCircle(point, tower.GetXY(), tower.PlacementRadius + c_pickingSlack);
    return BoxCircleOverlap(tower.GetPlacementRect(), BoundingCircle2D(point, c_pickingSlack));
}

void SetHoverScaled(CBaseTower& tower, bool scaled)
{
    if (!tower.Sprite || tower.IsHoverScaled == scaled)
        return;
    // Starts from the tower's own scale each time, so repeated hovering doesn't add up.
    tower.Sprite->SetScale(tower.GetScale() * (scaled ? tower.HoverScale : 1.0f));
    tower.IsHoverScaled = scaled;
}

} // namespace

CBaseTower* CTowerManager::GetTowerAt(CVec2 point, bool includeSelected, bool onlyLocal) const
{
    const auto distanceTo = [point](const CBaseTower& tower) { return (tower.GetXY() - point).LengthSquared(); };
    CBaseTower* nearest = nullptr;
    for (CBaseTower* tower : m_objects)
    {
        if ((tower->IsSelected && !includeSelected) || (onlyLocal && !tower->IsLocal()) || !IsPicked(*tower, point))
            continue;
        // Squared distances are enough to compare. On a tie the tower that comes first in the list
        // stays.
        if (!nearest || distanceTo(*tower) < distanceTo(*nearest))
            nearest = tower;
    }
    return nearest;
}

CBaseTower* CTowerManager::FindTowerById(uint32_t uniqueId) const
{
    const auto found = std::ranges::find(m_objects, uniqueId, &CBaseTower::UniqueId);
    return found != m_objects.end() ? *found : nullptr;
}

void CTowerManager::GetTowersInRadius(float radius, CVec2 centre, std::vector<CBaseTower*>& out) const
{
    // Only the tower's centre counts, not its footprint.
    for (CBaseTower* tower : m_objects)
        if (PointInCircle(tower->GetXY(), centre, radius) && Filter.Matches(*tower))
            out.push_back(tower);
}

void CTowerManager::GetTowersInRect(CVec2 centre, CVec2 size, std::vector<CBaseTower*>& out) const
{
    for (CBaseTower* tower : m_objects)
    {
        const CVec2 offset = tower->GetXY() - centre;
        // The size is the full width and height, hence the halves; a centre right on the edge is
        // inside.
        if (std::abs(offset.x) <= size.x / 2.0f && std::abs(offset.y) <= size.y / 2.0f && Filter.Matches(*tower))
            out.push_back(tower);
    }
}

uint32_t CTowerManager::CountTowersOfType(uint64_t type) const
{
    // Compares the whole value, not single bits, so a mask of several types would not count the
    // towers of each.
    return uint32_t(std::ranges::count(m_objects, type, &CBaseTower::Type));
}

uint32_t CTowerManager::CountTopLevelTowers() const
{
    return uint32_t(std::ranges::count_if(m_objects, [](const CBaseTower* tower) { return !tower->IsBuiltByTower(); }));
}

bool CTowerManager::TowersOverlap(const CBaseTower& a, const CBaseTower& b)
{
    if (a.UseRadiusPlacement && b.UseRadiusPlacement)
        return CirclesOverlap(a.GetXY(), b.GetXY(), a.PlacementRadius, b.PlacementRadius);
    if (a.UseRadiusPlacement)
        return BoxCircleOverlap(b.GetPlacementRect(), BoundingCircle2D(a.GetXY(), a.PlacementRadius));
    if (b.UseRadiusPlacement)
        return TowersOverlap(b, a);
    return BoxesOverlap(a.GetPlacementRect(), b.GetPlacementRect());
}

bool CTowerManager::OverlapsAnyTower(const CBaseTower& tower) const
{
    // What towers have made may stand elsewhere on the partner's machine, where he has seen free ground.
    const bool isPartnersChoice = !tower.IsLocal() && !tower.IsTaskCreated;
    const auto isInTheWay = [&](const CBaseTower* other)
    {
        return other != &tower && !other->CanBeOverlapped && !(isPartnersChoice && other->IsTaskCreated) &&
               TowersOverlap(tower, *other);
    };
    // A tower that can stand on the path is never blocked. Pending towers are in the way like
    // those in play, while previews and deferred ones aren't looked at.
    return !tower.CanBePlacedOnPath && (std::ranges::any_of(m_objects, isInTheWay) ||
                                        std::ranges::any_of(PendingTowers, isInTheWay, &SPendingTower::Tower));
}

std::optional<CVec2> CTowerManager::GetPointOnField(const CInput::SPointer& pointer) const
{
    if (!m_systems->currentMap)
        return std::nullopt;
    constexpr float c_border = 1.0f;
    const SPlayArea& area = m_systems->currentMap->GetPlayArea();
    // The field is drawn in by 1 on each side: a play area from 0 to 100 takes points from 1 to
    // 99.
    const AABoundingBox2D field(area.minX + c_border, area.maxX - c_border, area.minY + c_border, area.maxY - c_border);
    const CVec2 point = pointer.flags & CInput::POINTER_HOVERS ? pointer.hover : pointer.current;
    return field.Contains(point) ? std::optional(point) : std::nullopt;
}

void CTowerManager::HandlePointer(const CInput::SPointer& pointer)
{
    const bool hovers = pointer.flags & CInput::POINTER_HOVERS;
    if (hovers)
        HoveredTower = GetTowerAt(pointer.hover, true, true);
    // Goes through all the towers so that the one hovered before shrinks back. When the pointer
    // doesn't hover, HoveredTower keeps its value but no tower stays enlarged.
    for (CBaseTower* tower : m_objects)
        SetHoverScaled(*tower, hovers && tower == HoveredTower);

    // Local towers in this mode follow the pointer, except while it is on the tower itself; then
    // the last target stays.
    if (const std::optional<CVec2> point = GetPointOnField(pointer))
        for (CBaseTower* tower : m_objects)
            if (tower->TargetMode == TARGET_MANUAL_PASSIVE && tower->IsLocal() && !IsPicked(*tower, *point))
                tower->SetTargetPosition(*point);
}
