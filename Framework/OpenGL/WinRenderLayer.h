#pragma once

#include "Framework/OpenGL/GLRenderLayer.h"

#include <string>

// Draws on the program's window: its context, its letterbox, its presentation.
class WinRenderLayer : public GLRenderLayer
{
public:
    ~WinRenderLayer() override;

    bool Init(const IBasePointers& services) override;
    void Release() override;
    void BeginFrame(const SFrameGeometry& geometry) override;
    void EndFrame() override;

    // "4.6" of "4.6.0 Some Driver"; "1.0" without a number.
    static std::string VersionText(const std::string& driverText);
    // Where a logical rectangle lies in the window, in pixels from its bottom left corner: x, y, width, height.
    struct SPixels
    {
        int x, y, width, height;
    };
    static SPixels ScissorPixels(const SFrameGeometry& geometry, const SScissorRectangle& rectangle);
    static CMatrix4 Projection(const SFrameGeometry& geometry);

protected:
    void SetViewport(const SSetViewport& viewport) override;
    void ApplyScissor(const SScissorRectangle& rectangle) override;
    void SetSwapInterval(int interval) override;
    void QueryLimits();

private:
    bool m_hasContext = false;
};
