#include "Game/Objects/Plimbs/PlimbGrid.h"

#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/TargetingFilter.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <utility>

namespace
{

// Keeps rounding from hiding a Plimb that is just within reach.
constexpr float c_reachMargin = 0.01f;

// Any value has a cell, one that is huge or not a number too.
int ClampToCell(float cell, int count)
{
    const float last = static_cast<float>(count - 1);
    const float fromFirst = cell > 0.0f ? cell : 0.0f;
    return static_cast<int>(fromFirst < last ? fromFirst : last);
}

bool IsEligible(const CPlimb* plimb, const CPlimbTargetingFilter& filter)
{
    return plimb->IsInPlay() && filter.Matches(*plimb);
}

} // namespace

bool SegmentIntersectsCircle(CVec2 start, CVec2 step, CVec2 centre, float radius)
{
    const CVec2 fromCentre = start - centre;
    const float a = step.LengthSquared();
    const float b = 2.0f * step.Dot(fromCentre);
    const float c = fromCentre.LengthSquared() - radius * radius;
    const float discriminant = b * b - 4.0f * a * c;
    if (a == 0.0f || discriminant < 0.0f)
        return false;

    const float root = std::sqrt(discriminant);
    const float enters = (-b - root) / (2.0f * a);
    const float leaves = (-b + root) / (2.0f * a);
    return leaves >= 0.0f && enters <= 1.0f && (leaves <= 1.0f || enters >= 0.0f);
}

CPlimbGrid::CPlimbGrid()
{
    MeasureCells();
}

void CPlimbGrid::MeasureCells()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    m_cellSize = {float(std::max(screen.width / c_columns, 1)), float(std::max(screen.height / c_rows, 1))};
}

int CPlimbGrid::GetColumn(float x) const
{
    return ClampToCell(x / m_cellSize.x, c_columns);
}

int CPlimbGrid::GetRow(float y) const
{
    return ClampToCell(y / m_cellSize.y, c_rows);
}

// A counting sort by cell, which keeps the order of the list.
void CPlimbGrid::Rebuild(const std::vector<CPlimb*>& plimbs)
{
    MeasureCells();
    const size_t count = plimbs.size();
    m_unfiled.resize(count);
    m_unfiledCells.resize(count);
    m_entries.resize(count);
    m_cellOf.resize(count);
    m_cellStart.fill(0);
    m_furthest.fill(0.0f);
    m_collected.resize(count);

    const float largestInCell = std::min(m_cellSize.x, m_cellSize.y);
    float largestRadius = 0.0f;
    float largestHitAddon = 0.0f;
    for (size_t i = 0; i < count; ++i)
    {
        CPlimb* const plimb = plimbs[i];
        const SPlimbInfo& info = *plimb->info;
        const CVec2 position = plimb->GetXY();
        int cell = c_bigCell;
        if (info.radius <= largestInCell)
        {
            cell = GetColumn(position.x) * c_rows + GetRow(position.y);
            largestRadius = std::max(largestRadius, info.radius);
            largestHitAddon = std::max(largestHitAddon, std::abs(info.hitAddon));
        }
        m_unfiled[i] = {position, info.radius, info.hitAddon, plimb->distance, info.rbe, plimb};
        m_unfiledCells[i] = static_cast<uint16_t>(cell);
        ++m_cellStart[cell + 1];
        m_furthest[cell] = std::max(m_furthest[cell], plimb->distance);
    }
    m_largestRadius = largestRadius;
    m_largestHitAddon = largestHitAddon;

    std::partial_sum(m_cellStart.begin(), m_cellStart.end(), m_cellStart.begin());
    auto nextPlace = m_cellStart;
    for (size_t i = 0; i < count; ++i)
    {
        const uint16_t cell = m_unfiledCells[i];
        const uint32_t place = nextPlace[cell]++;
        m_entries[place] = m_unfiled[i];
        m_cellOf[place] = cell;
    }
}

// A query reaches one cell beyond its radius. Of those cells only the ones within `reach` can hold what it looks for.
CPlimbGrid::SCells CPlimbGrid::GetCells(const SRange& range, CVec2 reach) const
{
    const CVec2 extent = {std::min(range.radius + m_cellSize.x, reach.x + c_reachMargin),
                          std::min(range.radius + m_cellSize.y, reach.y + c_reachMargin)};
    const CVec2 low = range.centre - extent;
    const CVec2 high = range.centre + extent;
    return {GetColumn(low.x), GetColumn(high.x), GetRow(low.y), GetRow(high.y)};
}

CPlimbGrid::SCells CPlimbGrid::GetCells(const SRange& range) const
{
    const float reach = std::abs(range.radius) + m_largestHitAddon;
    return GetCells(range, {reach, reach});
}

template <class Visit> void CPlimbGrid::ForEachInCells(const SCells& cells, Visit visit) const
{
    for (int column = cells.firstColumn; column <= cells.lastColumn; ++column)
    {
        const SEntry* const end = m_entries.data() + m_cellStart[column * c_rows + cells.lastRow + 1];
        for (const SEntry* entry = m_entries.data() + m_cellStart[column * c_rows + cells.firstRow]; entry < end;
             ++entry)
            visit(*entry);
    }
}

template <class Visit> void CPlimbGrid::ForEachBig(Visit visit) const
{
    for (size_t i = m_cellStart[c_bigCell]; i < m_entries.size(); ++i)
        visit(m_entries[i]);
}

bool CPlimbGrid::IsAhead(const SEntry& a, const SEntry& b)
{
    return a.distance >= b.distance && (a.distance > b.distance || a.rbe > b.rbe);
}

bool CPlimbGrid::IsStronger(const SEntry& a, const SEntry& b)
{
    return a.rbe != b.rbe ? a.rbe > b.rbe : a.distance > b.distance;
}

bool CPlimbGrid::IsInRange(const SEntry& entry, const SRange& range)
{
    const float reach = range.radius + entry.hitAddon;
    return (entry.position - range.centre).LengthSquared() <= reach * reach;
}

bool CPlimbGrid::IsVisitedBefore(const SEntry& a, const SEntry& b) const
{
    if (m_cellOf[&a - m_entries.data()] != m_cellOf[&b - m_entries.data()])
        return &a < &b;
    return IsAhead(a, b) || (!IsAhead(b, a) && &a < &b);
}

// Those that hold anything. The bits of a float that is not negative sort as the float does.
void CPlimbGrid::ListCellsInRange(const SRange* range) const
{
    m_cellsByLead.clear();
    const auto add = [this](int cell)
    {
        if (m_cellStart[cell] != m_cellStart[cell + 1])
            m_cellsByLead.push_back(uint64_t(std::bit_cast<uint32_t>(m_furthest[cell])) << 32 | uint32_t(cell));
    };
    const SCells cells = range ? GetCells(*range) : SCells();
    for (int column = cells.firstColumn; column <= cells.lastColumn; ++column)
    {
        for (int row = cells.firstRow; row <= cells.lastRow; ++row)
            add(column * c_rows + row);
    }
    add(c_bigCell);
}

// Most towers ask this. It takes the cells by how far their leaders have come, until the rest cannot keep up.
CPlimb* CPlimbGrid::FindFirst(const SRange* range, const CPlimbTargetingFilter& filter) const
{
    ListCellsInRange(range);
    std::ranges::make_heap(m_cellsByLead);
    const SEntry* best = nullptr;
    for (auto end = m_cellsByLead.end(); end != m_cellsByLead.begin(); std::pop_heap(m_cellsByLead.begin(), end--))
    {
        const auto cell = static_cast<uint32_t>(m_cellsByLead.front());
        if (best && m_furthest[cell] < best->distance)
            break;
        for (uint32_t i = m_cellStart[cell]; i < m_cellStart[cell + 1]; ++i)
        {
            const SEntry& entry = m_entries[i];
            if (range && !IsInRange(entry, *range))
                continue;
            const bool leads = !best || (&entry < best ? !IsAhead(*best, entry) : IsAhead(entry, *best));
            if (leads && IsEligible(entry.plimb, filter))
                best = &entry;
        }
    }
    return best ? best->plimb : nullptr;
}

CPlimb* CPlimbGrid::FindStrongest(const SRange* range, const CPlimbTargetingFilter& filter) const
{
    const SEntry* best = nullptr;
    const auto consider = [&](const SEntry& entry)
    {
        if ((!best || IsStronger(entry, *best)) && (!range || IsInRange(entry, *range)) &&
            IsEligible(entry.plimb, filter))
            best = &entry;
    };
    ForEachBig(consider);
    ForEachInCells(range ? GetCells(*range) : SCells(), consider);
    return best ? best->plimb : nullptr;
}

CPlimb* CPlimbGrid::FindLast(const SRange& range, const CPlimbTargetingFilter& filter) const
{
    const SEntry* best = nullptr;
    const auto consider = [&](const SEntry& entry)
    {
        if ((!best || !IsAhead(entry, *best)) && IsInRange(entry, range) && IsEligible(entry.plimb, filter))
            best = &entry;
    };
    ForEachInCells(GetCells(range), consider);
    ForEachBig(consider);
    return best ? best->plimb : nullptr;
}

CPlimb* CPlimbGrid::FindClosest(const SRange& range, const CPlimbTargetingFilter& filter) const
{
    const SEntry* best = nullptr;
    float bestGap = 0.0f;
    const auto consider = [&](const SEntry& entry)
    {
        const float gap = (entry.position - range.centre).LengthSquared();
        const bool closer = !best || gap < bestGap || (gap == bestGap && IsVisitedBefore(*best, entry));
        if (closer && IsInRange(entry, range) && IsEligible(entry.plimb, filter))
        {
            best = &entry;
            bestGap = gap;
        }
    };
    ForEachInCells(GetCells(range), consider);
    ForEachBig(consider);
    return best ? best->plimb : nullptr;
}

// Which entries are near cannot be foreseen, so they are picked out without a branch; only those meet the exact test.
template <class IsNear, class Accept>
void CPlimbGrid::Collect(const SCells& cells, IsNear isNear, Accept accept, std::vector<CPlimb*>& found) const
{
    const SEntry** const first = m_collected.data();
    const SEntry** end = first;
    const auto consider = [&](const SEntry& entry)
    {
        *end = &entry;
        end += isNear(entry);
    };
    ForEachInCells(cells, consider);
    ForEachBig(consider);

    const SEntry** const near = std::exchange(end, first);
    for (const SEntry* const entry : std::span(first, near))
    {
        *end = entry;
        end += accept(*entry);
    }
    std::sort(first, end, [this](const SEntry* a, const SEntry* b) { return IsVisitedBefore(*a, *b); });
    for (const SEntry* const entry : std::span(first, end))
        found.push_back(entry->plimb);
}

void CPlimbGrid::CollectInRange(const SRange& range, const CPlimbTargetingFilter& filter,
                                std::vector<CPlimb*>& found) const
{
    const auto isNear = [range](const SEntry& entry) { return IsInRange(entry, range); };
    const auto accept = [&](const SEntry& entry) { return IsEligible(entry.plimb, filter); };
    Collect(GetCells(range), isNear, accept, found);
}

void CPlimbGrid::CollectTouched(CVec2 position, float radius, CVec2 step, std::vector<CPlimb*>& found) const
{
    const float furthest = std::max(radius, step.Length() + c_reachMargin);
    const auto isWithin = [position](const SEntry& entry, float reach)
    { return (entry.position - position).LengthSquared() <= (reach + entry.radius) * (reach + entry.radius); };
    const auto isNear = [=](const SEntry& entry) { return isWithin(entry, furthest); };
    const auto accept = [&](const SEntry& entry)
    {
        entry.plimb->PrefetchHits();
        return isWithin(entry, radius) || SegmentIntersectsCircle(position, step, entry.position, entry.radius);
    };
    const CVec2 reach = {std::max(radius, std::abs(step.x)) + m_largestRadius,
                         std::max(radius, std::abs(step.y)) + m_largestRadius};
    Collect(GetCells({position, radius}, reach), isNear, accept, found);
}
