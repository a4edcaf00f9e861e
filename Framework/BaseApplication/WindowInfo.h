#pragma once

#include "Framework/Graphics/Render/FrameGeometry.h"

#include <cstdint>

class CScreenSettings;

// How the logical screen lies in the window. A window of any shape shows a part between 4:3 and 16:9 in its middle, at
// least the layout's 512 x 384 units. A 16:9 window shows up to 85 units more at each side, so that x runs from -85 to
// 597:
//
//     1920 x 1080:  all of it is drawn on, 2.8125 pixels a unit
//     2560 x 1080:  1920 x 1080 from x = 320
//     1024 x 1024:  1024 x 768 from y = 128, 2 pixels a unit
struct SWindowInfo
{
    int32_t baseWidth = 512; // the layout, in logical units
    int32_t baseHeight = 384;
    int32_t clientWidth = 0; // pixels from here on
    int32_t clientHeight = 0;
    int32_t viewportWidth = 0;
    int32_t viewportHeight = 0;
    int32_t viewportX = 0;
    int32_t viewportY = 0;
    float scale = 1.0f; // pixels a unit
};

// Fits the view into a client area of this size. A size below 1 changes nothing.
void ApplyLetterbox(int clientWidth, int clientHeight, SWindowInfo& window, CScreenSettings& settings);

// The logical position of a pixel of the client area.
void ClientToLogical(const SWindowInfo& window, int clientX, int clientY, int& x, int& y);

// What the render thread gets to know of the window with each frame.
SFrameGeometry GetFrameGeometry(const SWindowInfo& window, const CScreenSettings& settings);

// The edges by which a player drags a window to another size.
enum class eWindowEdge
{
    None,
    Left,
    Right,
    Top,
    TopLeft,
    TopRight,
    Bottom,
    BottomLeft,
    BottomRight
};

struct SWindowFrame
{
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    bool operator==(const SWindowFrame&) const = default;
};

// The client area that a dragged one should get, so that it lies between 4:3 and 16:9 again.
SWindowFrame ConstrainAspect(SWindowFrame client, eWindowEdge edge);
