#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <vector>

class CUIList;

// Hears of a list's passes and layouts; a scrolling object moves the items and calls for a new look at what is inside.
class IUIListListener
{
public:
    virtual ~IUIListListener() = default;
    virtual void ProcessList(CUIList* list, bool flag) = 0;
    virtual void ListLayoutChanged(CUIList* list) = 0;
};

// An item of a CUIList. The list writes all but the size.
class CUIListItem : public CBasePositionableObject
{
public:
    ~CUIListItem() override; // leaves its list
    void Draw(bool drawChildren) override;

    int index = -1;
    CUIList* list = nullptr;
    bool inArea = true;
    CVec2 home; // where the layout put it
};

// A grid of cells of one size, filled row by row or column by column. It does not scroll by itself.
class CUIList : public CBasePositionableObject
{
public:
    struct SClipRectangle
    {
        float x = 0.0f; // from the list's corner
        float y = 0.0f;
        float width = 0.0f;
        float height = 0.0f;
    };

    CUIList(float x, float y, float width, float height);
    ~CUIList() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void SetWH(float width, float height) override;
    void SetWidth(float width) override;
    void SetHeight(float height) override;
    void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetVerticalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical) override;
    void OnDeleteChildren() override;
    virtual CVec2 GetContentSize() const;
    virtual void Layout();
    virtual void AdjustRangeForAlignment(CVec2& minimum, CVec2& maximum) const;

    void AddItem(CUIListItem* item);
    void RemoveItem(CUIListItem* item);
    const std::vector<CUIListItem*>& GetItems() const { return m_items; }
    bool ItemInListArea(int index) const;

    void SetGrid(int columns, int rows, bool fillByColumns = false); // 0: as many as it takes
    void SetCellSize(float width, float height);
    void SetClipRectangle(const SClipRectangle& rectangle) { m_clipRectangle = rectangle; }
    void SetClip(bool clip) { m_clip = clip; }
    void SetDrawOutside(bool draw) { m_drawOutside = draw; }
    bool DrawsOutside() const { return m_drawOutside; }

    void AddListener(IUIListListener* listener);
    void RemoveListener(IUIListListener* listener);

private:
    struct SGridSize
    {
        int columns = 0;
        int rows = 0;
    };
    SGridSize GetGridSize() const;
    void ForgetItems();
    void RefreshItems();

    std::vector<IUIListListener*> m_listeners;
    std::vector<CUIListItem*> m_items; // children
    bool m_fillByColumns = false;
    int m_columns = 0;
    int m_rows = 0;
    float m_cellWidth = 0.0f;
    float m_cellHeight = 0.0f;
    bool m_drawOutside = true;
    bool m_clip = false;
    SClipRectangle m_clipRectangle;
};
