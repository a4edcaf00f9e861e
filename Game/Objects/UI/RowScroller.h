#pragma once

#include "Framework/Graphics/Widgets/DynamicScroller.h"

#include <optional>

// A list of rows, cut off at its edges. Beside dragging and the wheel, a quick sideways swipe moves it by one row.
class CRowScroller : public CDynamicScroller
{
public:
    static constexpr float c_rowSpacing = 35.0f;

    // The least speed of a swipe, in units a second.
    CRowScroller(const IBasePointers& services, CVec2 position, CVec2 size, float swipeSpeed);

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    // A row counts in all its width.
    int NearestItemAt(float x, float y) const override;

    // Forward is down the list. Nothing while it glides.
    void GlideBy(int rows);
    void ScrollToStart();
    bool IsAtStart() const;
    bool IsAtEnd() const;

private:
    float GetEndOffset() const;
    void Glide(float frameTime);

    const float m_swipeSpeed;
    std::optional<float> m_glideTarget;
    float m_glideOffset = 0.0f; // where the glide left it: any other movement ends the glide
};
