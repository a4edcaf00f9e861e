#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"

#include <memory>

// An item that shows one object, clipped to its scroller's rectangle if wanted. Nothing else below it is drawn.
class CSpriteScrollerItem : public CBaseScrollerItem
{
public:
    // The item owns the content.
    explicit CSpriteScrollerItem(CBasePositionableObject* content = nullptr);
    ~CSpriteScrollerItem() override;

    void Draw(bool drawChildren) override;
    void OnDeleteChildren() override;

    bool clip = false;
    CVec2 clipMargin; // makes the rectangle smaller on each side

private:
    std::unique_ptr<CBasePositionableObject> m_content;
};
