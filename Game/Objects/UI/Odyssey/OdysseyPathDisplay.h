#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Objects/UI/Odyssey/OdysseyKit.h"

class CFont;
class COdysseyTrackInfoScrollerItem;
struct CGameSystemPointers;

struct CPressedMapEvent : IEvent
{
    explicit CPressedMapEvent(int32_t index) : index(index) {}
    int32_t index; // of the island
};

// One path of a trek as a row of islands about its own position. They are unseen until they pop in.
class COdysseyPathDisplay : public CBasePositionableObject, public CDynamicScrollerDelegate
{
public:
    static constexpr float c_itemSpacing = 112.0f;

    COdysseyPathDisplay(CGameSystemPointers* systems, int32_t path, const std::shared_ptr<CFont>& labelFont);
    ~COdysseyPathDisplay() override { DeleteChildren(); }

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_rows.clear(); }
    void ItemSelected(CDynamicScroller* scroller, int index) override;

    void SetCurrentMap(int32_t index, bool animateShipArrival);
    void PlayPop(CStaggeredPop::eDirection direction);
    // The medal rises, and all else darkens.
    void ShowPathComplete(bool immediate);

    bool IsAnimating() const { return m_pop.IsRunning(); }
    bool IsFinalRowAnimating() const;
    CDynamicScroller& GetScroller() const { return *m_scroller; }

private:
    void CreateScroller(size_t islands);
    void AddIsland(COdysseyTrackInfoScrollerItem* island);
    void MarkIslands(int32_t path, const std::shared_ptr<CFont>& labelFont);

    CGameSystemPointers* const m_systems;
    CDynamicScroller* m_scroller = nullptr;
    std::vector<COdysseyTrackInfoScrollerItem*> m_rows; // the medal's is the last
    CStaggeredPop m_pop;
    CColouredQuad m_overlay; // over the whole screen, so no child
    TransitionSlot m_overlayFade;
    bool m_finalRowCurrent = false;
};
