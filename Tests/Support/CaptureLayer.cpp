/*
 * Renders frames into an offscreen buffer, copies them into a picture on request and passes them
 * on to the window if it is shown. BeginFrame keeps the buffer at the client size and binds it,
 * and EndFrame reads it back before it unbinds it.
 */
#include "Tests/Support/CaptureLayer.h"

#include <glbinding/gl/gl.h>

#include <algorithm>

using namespace gl;

void CCaptureLayer::BeginFrame(const SFrameGeometry& geometry)
{
    if (geometry.clientWidth != m_width || geometry.clientHeight != m_height)
    {
        DeleteBuffer();
        if (geometry.clientWidth > 0 && geometry.clientHeight > 0)
            MakeBuffer(geometry.clientWidth, geometry.clientHeight);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    (m_target || m_shown ? glDisable : glEnable)(GL_RASTERIZER_DISCARD);
    WinRenderLayer::BeginFrame(geometry);
}

void CCaptureLayer::EndFrame()
{
    // A scissor box left on by the frame would also clip the blit below.
    glDisable(GL_SCISSOR_TEST);
    if (m_target)
    {
        m_target->width = m_width;
        m_target->height = m_height;
        m_target->pixels.resize(static_cast<size_t>(m_width) * static_cast<size_t>(m_height));
        glPixelStorei(GL_PACK_ALIGNMENT, 4);
        glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, m_target->pixels.data());
        auto top = m_target->pixels.begin(); // OpenGL counts rows from the bottom
        // Swaps rows from the outside in. Of five rows 0 and 4 change places, then 1 and 3, and
        // row 2 stays.
        for (auto bottom = m_target->pixels.end() - m_width; top < bottom; top += m_width, bottom -= m_width)
            std::swap_ranges(top, top + m_width, bottom);
        for (CRGBA& pixel : m_target->pixels)
            pixel.a = 255; // a window has none
    }
    // Unbinds for drawing alone, so that the blit still reads from the frame buffer.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    if (m_shown)
        glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    WinRenderLayer::EndFrame();
}

void CCaptureLayer::Release()
{
    // The buffers go first, while the base class has not yet been released.
    if (m_frameBuffer)
        DeleteBuffer();
    WinRenderLayer::Release();
}

void CCaptureLayer::MakeBuffer(int width, int height)
{
    m_width = width;
    m_height = height;
    glGenRenderbuffers(1, &m_colour);
    glBindRenderbuffer(GL_RENDERBUFFER, m_colour);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glGenRenderbuffers(1, &m_depth);
    glBindRenderbuffer(GL_RENDERBUFFER, m_depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);

    glGenFramebuffers(1, &m_frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_colour);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_depth);
}

void CCaptureLayer::DeleteBuffer()
{
    glDeleteFramebuffers(1, &m_frameBuffer);
    glDeleteRenderbuffers(1, &m_colour);
    glDeleteRenderbuffers(1, &m_depth);
    m_frameBuffer = m_colour = m_depth = 0;
    // With the size at zero, the next BeginFrame with a real size makes new buffers.
    m_width = m_height = 0;
}
