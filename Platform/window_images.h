#pragma once

#include <array>
#include <cstdint>

// The cursors and the icon of the window, painted in code so that they exist before any asset is read. For the sources
// of this folder.

constexpr int c_windowImageSize = 32;
using WindowImage = std::array<uint8_t, c_windowImageSize * c_windowImageSize * 4>; // red, green, blue, alpha

// The arrow's tip, where it points.
constexpr int c_cursorTip = 3;

WindowImage PaintCursor(bool pressed);
WindowImage PaintIcon();
