#pragma once

#include "Framework/Graphics/Objects/RenderableColouredObject.h"

// A flat rectangle with a colour at each corner: 0 top left, 1 top right, 2 bottom right, 3 bottom left (a sprite
// counts its corners otherwise), 4 all.
class CColouredQuad : public CRenderableColouredObject
{
public:
    static constexpr int c_allCorners = 4;

    CColouredQuad(float x, float y, float width, float height);

    void Draw(bool drawChildren) override;
    void UpdateVerts() override { SetVerts(); }

    void SetColour(const CRGBA& colour, int corner = c_allCorners);
    void SetRGBBytes(uint8_t r, uint8_t g, uint8_t b);
    void SetAlpha(float alpha);
    void SetAlphaByte(uint8_t alpha);
    // The average for any number but 0 to 3.
    CRGBA GetColour(int corner = c_allCorners) const;

    void RefreshSize();

private:
    std::array<CRGBA, 4> m_corners = {c_White, c_White, c_White, c_White};
};
