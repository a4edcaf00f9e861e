/*
 * Answers whether all or any of the ground under a rectangle or circle carries a flag. The four
 * public queries wrap their shape in a region and share one Query, which turns it into a box of
 * cells, refuses a box that leaves the mask, asks the modifiers and only then reads the cells.
 * Regions arrive in screen coordinates: modifiers are compared with them as they are, while cells
 * are counted from the origin.
 */
#include "Game/Objects/Maps/MapMask.h"

#include "Framework/Utilities/Logger.h"

namespace
{
// The regions of a query. Each has the box of the cells it may cover: whole numbers, edges included, kept as floats
// until they are known to lie inside the mask.
struct SRectRegion
{
    AABoundingBox2D rect;

    AABoundingBox2D GetCells(const CVec2& origin) const
    {
        // The edge loses its fraction before the origin is taken off: 54.7 with the origin at 44
        // gives cell 10. An edge of 43.6 gives 43 - 44 = -1, which lies outside the mask.
        const auto cell = [](float edge, float zero) { return std::trunc(std::trunc(edge) - zero); };
        return {cell(rect.minX, origin.x), cell(rect.maxX, origin.x), cell(rect.minY, origin.y),
                cell(rect.maxY, origin.y)};
    }
    bool CoversCell(const CVec2&, const CVec2&) const { return true; }
    bool LiesIn(const CMapMaskModifier& modifier) const { return modifier.ContainsRect(rect); }
    bool Touches(const CMapMaskModifier& modifier) const { return modifier.IntersectsRect(rect); }
};

struct SCircleRegion
{
    CVec2 centre;
    float radius;

    AABoundingBox2D GetCells(const CVec2& origin) const
    {
        // The box is built around the truncated centre: 50.8 with the origin at 44 gives 6, and a
        // radius of 2.5 then gives cells 3 to 8. CoversCell measures from the exact centre, 6.8,
        // and drops the cells of the box that are too far off.
        const float x = std::trunc(centre.x - origin.x);
        const float y = std::trunc(centre.y - origin.y);
        return {std::trunc(x - radius), std::trunc(x + radius), std::trunc(y - radius), std::trunc(y + radius)};
    }
    bool CoversCell(const CVec2& cell, const CVec2& origin) const
    {
        return (cell - (centre - origin)).LengthSquared() <= radius * radius;
    }
    bool LiesIn(const CMapMaskModifier& modifier) const { return modifier.ContainsCircle(centre, radius); }
    bool Touches(const CMapMaskModifier& modifier) const { return modifier.IntersectsCircle(centre, radius); }
};

// Compared as floats because converting a negative or too large float to uint32_t is undefined.
// NaN fails the comparison and so counts as outside.
bool IsCellWithin(float cell, uint32_t count)
{
    return cell >= 0.0f && cell < float(count);
}
} // namespace

void CMapMask::InitialiseMask(uint32_t width, uint32_t height)
{
    if (width == 0 || height == 0)
    {
        QZLog("Invalid dimension size (%d, %d)", width, height);
        return;
    }
    m_width = width;
    m_height = height;
    // An odd last cell gets a byte to itself: 3 x 3 cells take (9 + 1) / 2 = 5 bytes. The product
    // is taken in 64 bits so that large sides do not overflow.
    m_cells.assign((uint64_t(width) * height + 1) / 2, 0);
}

template <class Region>
std::optional<bool> CMapMask::ConsultModifiers(eQuery query, const Region& region, uint32_t flags,
                                               CMapMaskModifier*& decider) const
{
    for (CMapMaskModifier* modifier : modifiers)
    {
        // For All, a modifier with the flag that holds the whole region answers true; any other
        // that touches the region answers false, even if the cells beside it have the flag. For
        // Any, touching one with the flag answers true, while one without it answers false only if
        // it covers the whole region. Otherwise the next is asked. A modifier that is only water
        // thus hides the road below a tower from a question about MASK_BLOCKED.
        const bool inside = region.LiesIn(*modifier);
        const bool touching = region.Touches(*modifier);
        const bool confirms = (modifier->flags & flags) && (query == eQuery::All ? inside : touching);
        const bool hidesCells = query == eQuery::All ? touching : inside;
        if (confirms || hidesCells)
        {
            decider = modifier;
            return confirms;
        }
    }
    return std::nullopt;
}

template <class Region>
bool CMapMask::Query(eQuery query, const Region& region, uint32_t flags, CMapMaskModifier** modifier) const
{
    const AABoundingBox2D cells = region.GetCells(origin);
    // This return comes before the report, so for a region off the mask *modifier keeps the value
    // the caller gave it.
    if (!IsCellWithin(cells.minX, m_width) || !IsCellWithin(cells.maxX, m_width) ||
        !IsCellWithin(cells.minY, m_height) || !IsCellWithin(cells.maxY, m_height))
        return false;

    CMapMaskModifier* decider = nullptr;
    const std::optional<bool> answer = ConsultModifiers(query, region, flags, decider);
    // Written even when no modifier decided, so null replaces an earlier report.
    if (modifier)
        *modifier = decider;
    if (answer)
        return *answer;

    // One cell with the flags settles "any", one without them "all".
    const bool settling = query == eQuery::Any;
    // If no cell settles the question the answer is the opposite one, so a circle too small to
    // cover any cell gives true for All and false for Any.
    for (uint32_t y = uint32_t(cells.minY); y <= uint32_t(cells.maxY); ++y)
        for (uint32_t x = uint32_t(cells.minX); x <= uint32_t(cells.maxX); ++x)
            if (((GetCell(x, y) & flags) != 0) == settling && region.CoversCell({float(x), float(y)}, origin))
                return settling;
    return !settling;
}

bool CMapMask::AllCellsInRect(const AABoundingBox2D& rect, uint32_t flags, CMapMaskModifier** modifier) const
{
    return Query(eQuery::All, SRectRegion{rect}, flags, modifier);
}

bool CMapMask::AnyCellInRect(const AABoundingBox2D& rect, uint32_t flags, CMapMaskModifier** modifier) const
{
    return Query(eQuery::Any, SRectRegion{rect}, flags, modifier);
}

bool CMapMask::AllCellsInCircle(const CVec2& centre, float radius, uint32_t flags, CMapMaskModifier** modifier) const
{
    return Query(eQuery::All, SCircleRegion{centre, radius}, flags, modifier);
}

bool CMapMask::AnyCellInCircle(const CVec2& centre, float radius, uint32_t flags, CMapMaskModifier** modifier) const
{
    return Query(eQuery::Any, SCircleRegion{centre, radius}, flags, modifier);
}
