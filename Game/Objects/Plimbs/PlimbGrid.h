#pragma once

// Where the Plimbs were at the end of the manager's last update, for those who look for them. The screen is cut into
// 24 x 16 cells; Plimbs too large for one share an extra cell that every query visits.
//
// All entries lie in one array, cell after cell and column after column, so that a query reads one run of memory for
// each column and touches a Plimb only when it is in range. Nothing is sorted beforehand: a query for one Plimb keeps
// the best it has seen, a query for several sorts what it found.

#include "Framework/Math/Vec2.h"

#include <array>
#include <cstdint>
#include <vector>

class CPlimb;
class CPlimbTargetingFilter;

// Whether a point that moves from the start by the step crosses or touches the circle's edge.
bool SegmentIntersectsCircle(CVec2 start, CVec2 step, CVec2 centre, float radius);

class CPlimbGrid
{
public:
    static constexpr int c_columns = 24;
    static constexpr int c_rows = 16;

    // A Plimb is in range when it is no further away than the radius and its own "HitAddon".
    struct SRange
    {
        CVec2 centre;
        float radius;
    };

    CPlimbGrid();

    void Rebuild(const std::vector<CPlimb*>& plimbs);

    // Without a range the whole screen is searched.
    CPlimb* FindFirst(const SRange* range, const CPlimbTargetingFilter& filter) const;
    CPlimb* FindStrongest(const SRange* range, const CPlimbTargetingFilter& filter) const;
    CPlimb* FindLast(const SRange& range, const CPlimbTargetingFilter& filter) const;
    CPlimb* FindClosest(const SRange& range, const CPlimbTargetingFilter& filter) const;

    // These append cell by cell, in each cell the Plimb furthest along first.
    void CollectInRange(const SRange& range, const CPlimbTargetingFilter& filter, std::vector<CPlimb*>& found) const;
    // What a shot touches where it is, or passed through on its way from position + step. In play or not.
    void CollectTouched(CVec2 position, float radius, CVec2 step, std::vector<CPlimb*>& found) const;

private:
    static constexpr int c_bigCell = c_columns * c_rows;

    struct SEntry
    {
        CVec2 position;
        float radius;
        float hitAddon;
        float distance;
        uint32_t rbe;
        CPlimb* plimb;
    };
    struct SCells
    {
        int firstColumn = 0;
        int lastColumn = c_columns - 1;
        int firstRow = 0;
        int lastRow = c_rows - 1;
    };

    static bool IsAhead(const SEntry& a, const SEntry& b);
    static bool IsStronger(const SEntry& a, const SEntry& b);
    static bool IsInRange(const SEntry& entry, const SRange& range);

    void MeasureCells();
    int GetColumn(float x) const;
    int GetRow(float y) const;
    SCells GetCells(const SRange& range, CVec2 reach) const;
    SCells GetCells(const SRange& range) const;
    bool IsVisitedBefore(const SEntry& a, const SEntry& b) const;
    template <class Visit> void ForEachInCells(const SCells& cells, Visit visit) const;
    template <class Visit> void ForEachBig(Visit visit) const;
    void ListCellsInRange(const SRange* range) const;
    template <class IsNear, class Accept>
    void Collect(const SCells& cells, IsNear isNear, Accept accept, std::vector<CPlimb*>& found) const;

    std::vector<SEntry> m_entries;  // within a cell in the order of the manager's list
    std::vector<uint16_t> m_cellOf; // of each entry
    std::array<uint32_t, c_bigCell + 2> m_cellStart = {};
    std::array<float, c_bigCell + 1> m_furthest = {}; // the largest distance in each cell
    CVec2 m_cellSize;
    float m_largestRadius = 0.0f; // of the Plimbs that fit a cell
    float m_largestHitAddon = 0.0f;

    // Room that is used again and again.
    std::vector<SEntry> m_unfiled;
    std::vector<uint16_t> m_unfiledCells;
    mutable std::vector<const SEntry*> m_collected;
    mutable std::vector<uint64_t> m_cellsByLead; // the bits of m_furthest above the cell's number
};
