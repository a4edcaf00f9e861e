#include "Framework/Graphics/Widgets/UIList.h"

#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <cmath>

namespace
{

// The centre of the first of `count` cells in a row, for a list that lies as its alignment says.
float FirstCellCentre(SPRITE_ALIGNMENT alignment, int count, float cell)
{
    switch (alignment)
    {
    case SA_LEFT:
    case SA_TOP:
        return cell * 0.5f;
    case SA_CENTRE:
        return static_cast<float>(1 - count) * cell * 0.5f;
    case SA_RIGHT:
    case SA_BOTTOM:
        return (0.5f - static_cast<float>(count)) * cell;
    default:
        return 0.0f;
    }
}

// -1 where the list begins at its position, 1 where it ends there, 0 in the middle.
float AlignmentSide(SPRITE_ALIGNMENT alignment)
{
    if (alignment == SA_LEFT || alignment == SA_TOP)
        return -1.0f;
    return alignment == SA_RIGHT || alignment == SA_BOTTOM ? 1.0f : 0.0f;
}

} // namespace

CUIListItem::~CUIListItem()
{
    if (list)
        list->RemoveItem(this);
}

void CUIListItem::Draw(bool drawChildren)
{
    if (!list || inArea || list->DrawsOutside())
        CBasePositionableObject::Draw(drawChildren);
}

CUIList::CUIList(float x, float y, float width, float height)
{
    CBasePositionableObject::SetXY(x, y);
    CBasePositionableObject::SetWH(width, height);
}

CUIList::~CUIList()
{
    ForgetItems();
}

void CUIList::AddItem(CUIListItem* item)
{
    AddChild(item);
    item->list = this;
    m_items.push_back(item);
    Layout();
}

void CUIList::RemoveItem(CUIListItem* item)
{
    if (std::erase(m_items, item) == 0)
        return;
    item->list = nullptr;
    item->RemoveFromParent();
    Layout();
}

void CUIList::OnDeleteChildren()
{
    ForgetItems();
    Layout();
}

void CUIList::ForgetItems()
{
    for (CUIListItem* const item : m_items)
        item->list = nullptr;
    m_items.clear();
}

void CUIList::AddListener(IUIListListener* listener)
{
    m_listeners.push_back(listener);
}

void CUIList::RemoveListener(IUIListListener* listener)
{
    std::erase(m_listeners, listener);
}

void CUIList::SetGrid(int columns, int rows, bool fillByColumns)
{
    m_columns = columns;
    m_rows = rows;
    m_fillByColumns = fillByColumns;
    Layout();
}

void CUIList::SetCellSize(float width, float height)
{
    m_cellWidth = width;
    m_cellHeight = height;
    Layout();
}

void CUIList::SetWH(float width, float height)
{
    if (width == m_width && height == m_height)
        return;
    CBasePositionableObject::SetWH(width, height);
    Layout();
}

void CUIList::SetWidth(float width)
{
    SetWH(width, m_height);
}

void CUIList::SetHeight(float height)
{
    SetWH(m_width, height);
}

void CUIList::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    if (horizontal == m_horizontalAlignment && vertical == m_verticalAlignment)
        return;
    CBasePositionableObject::SetAlignment(horizontal, vertical);
    Layout();
}

void CUIList::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    SetAlignment(alignment, m_verticalAlignment);
}

void CUIList::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    SetAlignment(m_horizontalAlignment, alignment);
}

CUIList::SGridSize CUIList::GetGridSize() const
{
    // How many items a line takes, and how many lines that makes.
    const int count = static_cast<int>(m_items.size());
    const int fixed = m_fillByColumns ? m_rows : m_columns;
    const int lines = m_fillByColumns ? m_columns : m_rows;
    const int line = fixed > 0 || lines <= 0 ? fixed : (count + lines - 1) / lines;
    const int used = line <= 0 || line > count ? count : line;
    const int linesUsed = line <= 0 ? 1 : (count + line - 1) / line;
    return m_fillByColumns ? SGridSize{linesUsed, used} : SGridSize{used, linesUsed};
}

CVec2 CUIList::GetContentSize() const
{
    const SGridSize grid = GetGridSize();
    return {static_cast<float>(grid.columns) * m_cellWidth, static_cast<float>(grid.rows) * m_cellHeight};
}

void CUIList::Layout()
{
    const SGridSize grid = GetGridSize();
    const CVec2 first = {FirstCellCentre(m_horizontalAlignment, grid.columns, m_cellWidth),
                         FirstCellCentre(m_verticalAlignment, grid.rows, m_cellHeight)};
    for (int index = 0; index < static_cast<int>(m_items.size()); ++index)
    {
        const int column = m_fillByColumns ? index / grid.rows : index % grid.columns;
        const int row = m_fillByColumns ? index % grid.rows : index / grid.columns;
        CUIListItem& item = *m_items[static_cast<size_t>(index)];
        item.home = first + CVec2(static_cast<float>(column) * m_cellWidth, static_cast<float>(row) * m_cellHeight);
        item.SetXY(item.home);
    }
    for (size_t index = 0; index < m_listeners.size(); ++index)
        m_listeners[index]->ListLayoutChanged(this);
    RefreshItems();
}

void CUIList::AdjustRangeForAlignment(CVec2& minimum, CVec2& maximum) const
{
    const CVec2 surplus = (GetContentSize() - CVec2(m_width, m_height)) * 0.5f;
    const CVec2 shift = surplus * CVec2(AlignmentSide(m_horizontalAlignment), AlignmentSide(m_verticalAlignment));
    minimum += shift;
    maximum += shift;
}

bool CUIList::ItemInListArea(int index) const
{
    const CUIListItem* const item =
        index >= 0 && index < static_cast<int>(m_items.size()) ? m_items[static_cast<size_t>(index)] : nullptr;
    QZAssert(item, StringHelper::Format("List item at %i is NULL", index));
    if (!item)
        return false;
    const CVec2 itemHalf = {std::max(m_cellWidth, item->GetWidth()) * 0.5f,
                            std::max(m_cellHeight, item->GetHeight()) * 0.5f};
    const CVec2 centre = {-AlignmentSide(m_horizontalAlignment) * m_halfWidth,
                          -AlignmentSide(m_verticalAlignment) * m_halfHeight};
    const CVec2 distance = item->GetXY() - centre;
    return std::abs(distance.x) <= itemHalf.x + m_scale.x * m_halfWidth &&
           std::abs(distance.y) <= itemHalf.y + m_scale.y * m_halfHeight;
}

void CUIList::RefreshItems()
{
    for (int index = 0; index < static_cast<int>(m_items.size()); ++index)
    {
        m_items[static_cast<size_t>(index)]->index = index;
        m_items[static_cast<size_t>(index)]->inArea = ItemInListArea(index);
    }
}

void CUIList::Process(const SGameTime&)
{
    for (size_t index = 0; index < m_listeners.size(); ++index)
        m_listeners[index]->ProcessList(this, false);
    for (size_t index = 0; index < m_listeners.size(); ++index)
        m_listeners[index]->ListLayoutChanged(this);
    RefreshItems();
}

void CUIList::Draw(bool drawChildren)
{
    if (m_clip)
    {
        const CVec2 corner =
            GetAbsolutePosition() - CVec2((AlignmentSide(m_horizontalAlignment) + 1.0f) * 0.5f * GetScaledWidth(),
                                          (AlignmentSide(m_verticalAlignment) + 1.0f) * 0.5f * GetScaledHeight());
        RenderSystem::PushScissor(corner.x + m_clipRectangle.x, corner.y + m_clipRectangle.y, m_clipRectangle.width,
                                  m_clipRectangle.height);
    }
    CBasePositionableObject::Draw(drawChildren);
    if (m_clip)
        RenderSystem::PopScissor();
}
