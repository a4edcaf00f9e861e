#pragma once

#include "Framework/Graphics/Objects/RenderableTextureObject.h"

struct SSpriteInfo;

// A line through points, each with a width and a colour of its own, drawn as a band with filled joins: ropes and beams.
// After a change of the points call BuildMesh.
class CThickLines : public CRenderableTextureObject
{
public:
    struct SPoint
    {
        CVec2 position;
        CRGBA colour;
        float width = 0.0f; // from the middle to each edge
    };

    CThickLines(CVec2 position, const CRGBA& colour);

    // Drawn whether visible or not, as long as it has a mesh.
    void Draw(bool drawChildren) override;

    void AddPoint(CVec2 position, float width) { points.push_back({position, colour, width}); }
    void Clear();
    // Colours the present mesh; the next one takes the points' colours again.
    void SetColour(const CRGBA& newColour);
    void BuildMesh();

    CRGBA colour; // of the points that AddPoint adds
    std::vector<SPoint> points;
    SSpriteInfo* spriteInfo = nullptr; // the cell stretched over each piece of the band; set its texture too
};
