// Where a tower may stand.

#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Towers/TowerManager.h"

#include <algorithm>

namespace
{
// A tower in the crucible that is nearer than this stands on the same plinth.
constexpr float c_plinthReach = 100.0f;
} // namespace

// Takes place and size from the tower once, on construction, so a later move of the tower does not
// show. It keeps a reference to the mask and must not outlive it.
class CMap::CFootprint
{
public:
    CFootprint(const CMapMask& mask, const CBaseTower& tower) : m_mask(mask), m_round(tower.UseRadiusPlacement)
    {
        // The tower's measures are divided by the content scale before they meet the mask. At a
        // scale of 2 a round tower at (480, 120) with a radius of 20 gets the centre (240, 60) and
        // a box from 230 to 250 across and 50 to 70 down.
        const float scale = CScreenSettings::GetInstance().contentScale;
        centre = tower.GetXY() / scale;
        if (m_round)
        {
            m_radius = tower.PlacementRadius / scale;
            box = {centre.x - m_radius, centre.x + m_radius, centre.y - m_radius, centre.y + m_radius};
        }
        else
        {
            const AABoundingBox2D rect = tower.GetPlacementRect();
            box = {rect.minX / scale, rect.maxX / scale, rect.minY / scale, rect.maxY / scale};
        }
    }

    bool IsAll(eMaskFlag ground, CMapMaskModifier** modifier) const
    {
        return m_round ? m_mask.AllCellsInCircle(centre, m_radius, ground, modifier)
                       : m_mask.AllCellsInRect(box, ground, modifier);
    }

    bool Touches(eMaskFlag ground, CMapMaskModifier** modifier = nullptr) const
    {
        return m_round ? m_mask.AnyCellInCircle(centre, m_radius, ground, modifier)
                       : m_mask.AnyCellInRect(box, ground, modifier);
    }

    // A rectangle keeps the modifier that an earlier question reported; a circle reports anew.
    bool IsDry(CMapMaskModifier** modifier) const
    {
        // The mask query writes null when no modifier decides, which would wipe out what IsAll
        // reported just before in TestTerrain.
        const bool keepsReport = !m_round && modifier && *modifier;
        return !Touches(MASK_WATER, keepsReport ? nullptr : modifier);
    }

    // Of what lies beyond the mask no query tells that it is blocked.
    bool LiesOnMask() const
    {
        const CVec2 origin = m_mask.origin;
        return LiesIn({origin.x, origin.x + float(m_mask.GetWidth()), origin.y, origin.y + float(m_mask.GetHeight())});
    }

    bool LiesIn(const SPlayArea& area) const
    {
        // The lower edges belong to the area and the upper ones do not, as with cells: in a mask
        // 480 wide at origin 0 the last cell is 479, and a box that ends at 480 is refused.
        return box.minX >= area.minX && box.minY >= area.minY && box.maxX < area.maxX && box.maxY < area.maxY;
    }

    CVec2 centre;
    AABoundingBox2D box;

private:
    const CMapMask& m_mask;
    bool m_round;
    float m_radius = 0.0f;
};

bool CMap::CanPlaceTower(CBaseTower* tower, CMapMaskModifier** modifier) const
{
    // The overlap test comes last, so a modifier may have been reported although the answer is
    // false.
    return m_mask && TestPlacement(CFootprint(*m_mask, *tower), *tower, modifier) &&
           !m_systems->towerManager->OverlapsAnyTower(*tower);
}

bool CMap::GetMaskFlagsUnderTower(CBaseTower* tower, CMapMaskModifier** modifier) const
{
    return m_mask && CFootprint(*m_mask, *tower).IsAll(MASK_WATER, modifier);
}

void CMap::RememberTower(CBaseTower* tower, CVec2 place)
{
    CMapMaskModifier* ground = nullptr;
    const CVec2 home = tower->GetXY();
    // The footprint reads the place from the tower, so the tower is moved there for the question
    // and then put back. Only the reported modifier counts; the result is ignored, so another
    // tower in the way does not matter.
    tower->SetXY(place);
    CanPlaceTower(tower, &ground);
    tower->SetXY(home);
    if (ground)
        ground->towers.push_back(tower);
}

bool CMap::TestPlacement(const CFootprint& footprint, const CBaseTower& tower, CMapMaskModifier** modifier) const
{
    // The first case that fits decides. A path tower needs a single path cell under it and skips
    // the other ground tests, the blocked flag of the road included.
    if (tower.CanBePlacedOnPath)
        return footprint.Touches(MASK_PATH, modifier);
    // The caller's pointer is not passed on here, so no modifier is reported for such a tower.
    if (tower.CanBePlacedOnLand && tower.CanBePlacedInWater)
        return footprint.LiesOnMask() && !footprint.Touches(MASK_BLOCKED);
    // The last question goes without the pointer, or its answer would replace the ground that
    // TestTerrain reported.
    return footprint.LiesIn(m_playArea) && TestTerrain(footprint, tower, modifier) && !footprint.Touches(MASK_BLOCKED);
}

// In the crucible a footprint has to lie wholly on a free plinth or wholly off the plinths. One
// that lies across an edge is neither all water nor dry and is refused.
bool CMap::TestTerrain(const CFootprint& footprint, const CBaseTower& tower, CMapMaskModifier** modifier) const
{
    // In the crucible, what the mask calls water is the plinths.
    if (m_systems->gameRules && m_systems->gameRules->waterToCrucible)
        return tower.CanBePlacedOnLand &&
               (footprint.IsAll(MASK_WATER, modifier) ? !IsPlinthTaken(footprint.centre) : footprint.IsDry(modifier));
    // A tower for both land and water has had its answer in TestPlacement, so one that gets here
    // is for water only.
    if (tower.CanBePlacedInWater)
        return footprint.IsAll(MASK_WATER, modifier);
    return tower.CanBePlacedOnLand && footprint.IsDry(modifier);
}

bool CMap::IsPlinthTaken(const CVec2& position) const
{
    std::vector<CBaseTower*> neighbours;
    m_systems->towerManager->GetTowersInRadius(c_plinthReach, position, neighbours);
    // Towers within reach that are not in the crucible do not count, and an empty list leaves the
    // plinth free.
    return std::ranges::any_of(neighbours, &CBaseTower::IsInCrucible);
}
