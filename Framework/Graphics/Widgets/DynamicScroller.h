#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Framework/Utilities/BasePointers.h"

#include <limits>
#include <memory>
#include <vector>

class CDynamicScroller;

// Hears what happens in a scroller. Items, scroller and delegate may be destroyed from inside any of these.
class CDynamicScrollerDelegate
{
public:
    virtual ~CDynamicScrollerDelegate() = default;
    virtual void CurrentItemChanged(CDynamicScroller*, int) {} // the one nearest the middle
    virtual void ItemSelected(CDynamicScroller*, int) {}       // tapped
    virtual void ItemDoubleTapped(CDynamicScroller*, int) {}
    virtual void ItemDragged(CDynamicScroller*, int) {} // out of the scroller's direction
    virtual void ItemTouched(CDynamicScroller*, int) {} // every frame while held; -1 beside the items
    virtual void ItemShortcutPressed(CDynamicScroller*, int) {}
    virtual void ItemLongPressed(CDynamicScroller*, int) {}
};

// Decides the order in which items are drawn.
class CBaseScrollSorter
{
public:
    virtual void Sort(const std::vector<CBaseScrollerItem*>& items, std::vector<int>& order);
    virtual ~CBaseScrollSorter() = default;
};

// A strip of items that follows the finger or the mouse, keeps its momentum after a flick and comes to rest within its
// limits, on whole items if wanted.
//
// Positions are counted in items: at the offset o item i lies at (i + o) * step from the scroller's middle, so o = -3
// centres item 3. Set the step and the item length first, then the behaviour, then add the items:
//
//     scroller->step = {220, 0};
//     scroller->itemLength = 220;
//     scroller->snap = true;
//
// Its owner calls ProcessInput, Process and Draw every frame.
class CDynamicScroller : public CBasePositionableObject
{
public:
    enum eLimitMode : int32_t
    {
        LIMIT_NONE = 0,
        LIMIT_ITEMS = 1, // the first and the last item can reach the middle
        LIMIT_VIEW = 2   // they stop at the edges
    };

    CDynamicScroller(const IBasePointers& services, float x, float y, float width, float height);
    ~CDynamicScroller() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;
    void DeleteChildren() override;
    void OnDeleteChildren() override;
    virtual bool IsItemVisible(int index) const;
    virtual void Layout();
    virtual void ProcessInput(const SGameTime& time);

    // The scroller owns its items.
    void AddItem(CBaseScrollerItem* item);
    void InsertItem(CBaseScrollerItem* item, int index);
    void RemoveItem(CBaseScrollerItem* item); // gives it back
    void DeleteItem(CBaseScrollerItem* item);
    void RemoveFirstItem(); // and deletes it
    // Indices wrap round: -1 is the last item.
    CBaseScrollerItem* GetItem(int index) const;
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    const std::vector<CBaseScrollerItem*>& GetItems() const { return m_items; }

    void SetScrollOffset(float offset);
    // Keeps the same items in view, also under a drag, after others have come or gone before them. It ends a flick.
    void ShiftScrollOffset(float items);
    float GetScrollOffset() const { return m_offset; }
    float GetPixelOffset() const { return m_pixelOffset; }
    void ClampScrollOffset(bool ignoreOverscroll);
    void SetLimits(eLimitMode mode, float newMargin, float newOverscroll);
    void StartScrollTransition(float from, float to, float duration);
    void StopScrollTransition() { m_transitionActive = false; }

    void SetSorter(std::unique_ptr<CBaseScrollSorter> sorter) { m_sorter = std::move(sorter); }
    void AddDelegate(CDynamicScrollerDelegate* delegate);
    void RemoveDelegate(CDynamicScrollerDelegate* delegate);
    void SetInputEnabled(bool enabled) { m_inputEnabled = enabled; }
    void SetDragEnabled(bool enabled) { m_dragEnabled = enabled; }

    bool ContainsPoint(float x, float y) const;
    virtual int NearestItemAt(float x, float y) const; // -1 for none

    int GetCentredItem() const { return m_centredItem; } // -1 before the first layout
    int GetPreviousCentredItem() const { return m_previousCentredItem; }
    int GetActiveItem() const { return m_activeItem; } // under the pointer, else -1
    bool IsDragging() const { return m_dragging; }
    bool IsGliding() const { return m_transitionActive; }

    eLimitMode limitMode = LIMIT_NONE;
    CVec2 step;              // from one item to the next
    float itemLength = 0.0f; // the same along the axis
    float dragThreshold = 10.0f;
    float margin = 0.0f;     // items that the limits reach beyond the ends
    float overscroll = 0.0f; // items that a drag reaches beyond the limits
    bool snap = false;
    bool momentum = false;
    bool dragScrolling = true;
    bool sideDragDetection = false;
    float sideDragAngle = 45.0f; // degrees off the axis
    float velocityFactor = 1.5f;
    float flingThreshold = 200.0f;                           // units a second
    float tapReach = std::numeric_limits<float>::infinity(); // from the middle, along the axis; beyond it no tap counts
    bool doubleTapDetection = false;
    float doubleTapWindow = 0.2f; // seconds
    bool longPressDetection = false;
    float longPressPressure = 4.0f;
    float longPressTime = 0.1f;
    float wheelStep = 100.0f; // units a notch
    bool wheelByItems = false;

protected:
    // Process, for scrollers that leave their items to the pass over the tree.
    void Update(const SGameTime& time, bool processItems);
    // The running press will neither drag nor tap.
    void ForgetPress() { m_pressedInside = false; }
    // Calls one operation on every delegate; false when the scroller is gone afterwards.
    bool Notify(void (CDynamicScrollerDelegate::*operation)(CDynamicScroller*, int), int item);

    CInput* m_input;
    CTransitions* m_transitions;

private:
    struct SPendingTap
    {
        int item;
        float timeLeft;
    };

    void Renumber();
    void SetOffset(float offset);
    void FollowTransition();
    bool MoveToRest(float frameTime); // false when it rests already
    void DropEndedPress();
    bool ProcessPress(); // false when a delegate has destroyed the scroller
    CVec2 GetAxis() const;
    void FollowDrag(float frameTime);
    void ProcessWheel();
    void ProcessRelease(float frameTime);

    std::vector<CDynamicScrollerDelegate*> m_delegates;
    std::vector<CBaseScrollerItem*> m_items;
    std::unique_ptr<CBaseScrollSorter> m_sorter;
    std::vector<int> m_drawOrder;
    std::vector<SPendingTap> m_pendingTaps;
    float m_pixelOffset = 0.0f;
    float m_offset = 0.0f;
    float m_dragStartOffset = 0.0f;
    CVec2 m_dragStartPoint;
    double m_pressTime = 0.0; // tells the press from a later one
    float m_velocity = 0.0f;  // units a second
    double m_lastVelocitySample = 0.0;
    float m_sinceLastTap = 1.0e9f;
    int m_transition = -1;
    int m_centredItem = -1;
    int m_previousCentredItem = -1;
    int m_lastTappedItem = -1;
    int m_activeItem = -1;
    bool m_inputEnabled = true;
    bool m_dragEnabled = true;
    bool m_pressedInside = false;
    bool m_dragging = false;
    bool m_sideDragged = false;
    bool m_transitionActive = false;
    bool m_itemsProcessed = false; // in the running pass over the tree
};
