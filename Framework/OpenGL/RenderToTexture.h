#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <map>
#include <string>

class CMatrixStack;
struct SFrameBufferSetup;

// Named framebuffers that draw into textures. Render thread only.
class CRenderToTexture
{
public:
    static CRenderToTexture& GetInstance();

    uint32_t CreateFrameBuffer(const SFrameBufferSetup& setup); // its OpenGL name, 0 on failure
    void DeleteFrameBuffer(const std::string& name);
    // An empty name goes back to the window.
    void SetActiveFrameBuffer(const std::string& name, const CVec2& offset, float scale, CMatrixStack& projection);

    bool IsActive() const { return m_active != nullptr; }
    bool ActiveHasDepthAndStencil() const { return m_active && m_active->depthAndStencil; }

private:
    struct SFrameBuffer
    {
        uint32_t frameBuffer = 0;
        uint32_t renderBuffer = 0;
        uint32_t texture = 0;
        int width = 0;
        int height = 0;
        bool depthAndStencil = false;
    };

    std::map<std::string, SFrameBuffer> m_frameBuffers;
    const SFrameBuffer* m_active = nullptr;
    int m_savedViewport[4] = {};
    int m_savedFrameBuffer = -1;
};
