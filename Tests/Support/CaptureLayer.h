#pragma once

#include "Framework/OpenGL/WinRenderLayer.h"
#include "Tests/Support/Picture.h"

#include <cstdint>

// Draws each frame into a picture of its own before it goes to the window: a window without a display keeps the size it
// was opened with, and what lies under other windows cannot be read back.
class CCaptureLayer : public WinRenderLayer
{
public:
    // While the target is not null, frames are copied into it. The main thread changes it between two frames only.
    // Unless the window is shown, the other frames go through OpenGL without filling a pixel.
    CCaptureLayer(SPicture* const& target, bool shown) : m_target(target), m_shown(shown) {}

    void BeginFrame(const SFrameGeometry& geometry) override;
    void EndFrame() override;
    void Release() override;

private:
    void MakeBuffer(int width, int height);
    void DeleteBuffer();

    SPicture* const& m_target;
    const bool m_shown;
    uint32_t m_frameBuffer = 0;
    uint32_t m_colour = 0;
    uint32_t m_depth = 0;
    int m_width = 0;
    int m_height = 0;
};
