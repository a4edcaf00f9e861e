#pragma once

#include <cstdint>

// The measures of the screen that every layout reads. The main thread writes them when the window changes; only
// maxTextureSize comes from the render thread, once, before the game starts.
class CScreenSettings
{
public:
    static CScreenSettings& GetInstance();

    // What fills the screen from side to side is this wide: the whole units of logicalWidth leave a dark line at each
    // edge.
    float GetViewWidth() const { return static_cast<float>(viewportWidth) / pixelScale; }

    int32_t width = 480; // the layout in logical units: 512 x 384 once the window exists
    int32_t height = 320;
    int32_t viewportWidth = 480; // the letterboxed part of the window, in pixels
    int32_t viewportHeight = 320;
    int32_t maxTextureSize = 0;
    float maxAspect = 16.0f / 9.0f;
    float minAspect = 4.0f / 3.0f;
    float contentScale = 1.0f;     // the tablet test divides the width by it
    float pixelScale = 1.0f;       // pixels a logical unit
    int32_t textureResolution = 0; // the texture set: 1 High, 2 Tablet, 3 Ultra, else Low
    int32_t desktopLayout = 0;     // 1: mouse and desktop layout; 0: touch, tablet layouts by width
    int32_t logicalWidth = 0;      // how much is seen of a window wider than the layout: up to 682 units
    int32_t logicalHeight = 0;
    int32_t tabletMinWidth = 512;
    bool alternateEdgeLayout = false;

private:
    CScreenSettings() = default;
};
