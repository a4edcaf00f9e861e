#pragma once

#include "Game/Objects/Maps/MapMaskModifier.h"

#include <cstdint>
#include <optional>
#include <vector>

// What the ground of a track is, one cell a unit, each with its eMaskFlags.
//
// A query asks whether every cell, or any cell, of a region has one of the flags. A region that reaches past the mask's
// edge answers false. The modifiers are asked first, in their order; the one that gave the answer, or null, is reported
// to a caller who passes a place for it.
class CMapMask
{
public:
    // All cells become free land. A side of 0 is logged and changes nothing.
    void InitialiseMask(uint32_t width, uint32_t height);

    bool AllCellsInRect(const AABoundingBox2D& rect, uint32_t flags, CMapMaskModifier** modifier = nullptr) const;
    bool AnyCellInRect(const AABoundingBox2D& rect, uint32_t flags, CMapMaskModifier** modifier = nullptr) const;
    bool AllCellsInCircle(const CVec2& centre, float radius, uint32_t flags,
                          CMapMaskModifier** modifier = nullptr) const;
    bool AnyCellInCircle(const CVec2& centre, float radius, uint32_t flags,
                         CMapMaskModifier** modifier = nullptr) const;

    uint32_t GetWidth() const { return m_width; }
    uint32_t GetHeight() const { return m_height; }
    // The flags of a cell inside the mask, whatever lies over it.
    uint32_t GetCell(uint32_t x, uint32_t y) const
    {
        const uint32_t index = y * m_width + x;
        return (m_cells[index / 2] >> (index % 2 * 4)) & 0xF;
    }

    CVec2 origin;                             // where cell (0, 0) lies on the screen
    std::vector<CMapMaskModifier*> modifiers; // borrowed from those who added them

private:
    friend class CMapMaskHelper;

    enum class eQuery
    {
        All,
        Any
    };
    // A region is a rectangle or a circle.
    template <class Region>
    bool Query(eQuery query, const Region& region, uint32_t flags, CMapMaskModifier** modifier) const;
    // Nothing when the question passes on to the cells.
    template <class Region>
    std::optional<bool> ConsultModifiers(eQuery query, const Region& region, uint32_t flags,
                                         CMapMaskModifier*& decider) const;

    std::vector<uint8_t> m_cells; // two a byte, the even one in the low bits
    uint32_t m_width = 0;
    uint32_t m_height = 0;
};
