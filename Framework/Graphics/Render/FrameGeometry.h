#pragma once

// The window as the render thread sees it while it draws one frame. The main thread copies the window's values into the
// frame at its end, so that a resize never changes a frame half drawn. Pixels are counted from the bottom left corner
// of the client area, units from the top left corner of the logical screen.
struct SFrameGeometry
{
    int clientWidth = 0; // the whole client area, in pixels; 0 while the window is minimised
    int clientHeight = 0;
    int viewWidth = 0; // the letterboxed part that is drawn on
    int viewHeight = 0;
    int viewX = 0; // its margins at the left and at the bottom
    int viewY = 0;
    float scale = 1.0f; // pixels a unit

    int width = 0; // the logical screen: what the layout is made for
    int height = 0;
    int logicalWidth = 0; // the part of the world that the view shows: as high, and as wide or wider
    int logicalHeight = 0;
};
