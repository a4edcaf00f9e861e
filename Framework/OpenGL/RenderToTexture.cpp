/*
 * Keeps framebuffers under names and redirects drawing into their textures and back. A framebuffer
 * is created around a texture that already has an OpenGL name, then activated by its name; an
 * empty name ends this and restores the framebuffer and viewport that were in use before.
 * Activation also pushes a projection onto the caller's matrix stack, which the return pops again.
 * m_active points into the map, which works because a std::map does not move its elements when
 * others are added or removed.
 */
#include "Framework/OpenGL/RenderToTexture.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Graphics/Render/RenderOperations.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/clock.h"

#include <glbinding/gl/gl.h>

using namespace gl;

CRenderToTexture& CRenderToTexture::GetInstance()
{
    static CRenderToTexture instance;
    return instance;
}

uint32_t CRenderToTexture::CreateFrameBuffer(const SFrameBufferSetup& setup)
{
    // An existing framebuffer is left as it is; to replace it, delete it first.
    if (m_frameBuffers.count(setup.name))
    {
        QZLog("Framebuffer with key '%s' already exists.", setup.name);
        return 0;
    }
    const double started = GetHighResolutionTime();
    SFrameBuffer buffer;
    buffer.texture = setup.texture->GetOwnGLName();
    buffer.width = setup.texture->width;
    buffer.height = setup.texture->height;
    buffer.depthAndStencil = setup.depthAndStencil;

    // Creation has to bind the new framebuffer, so the current one is remembered and bound again,
    // on failure too. Otherwise later drawing would land in the new texture.
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &buffer.frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, buffer.frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, buffer.texture, 0);
    if (setup.depthAndStencil)
    {
        glGenRenderbuffers(1, &buffer.renderBuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer.renderBuffer);
        // One buffer holds both depth and stencil, hence the two attachments below. It must have
        // the size of the texture.
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, buffer.width, buffer.height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, buffer.renderBuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, buffer.renderBuffer);
    }
    const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    if (status == GL_FRAMEBUFFER_COMPLETE)
    {
        m_frameBuffers[setup.name] = buffer;
        return buffer.frameBuffer;
    }
    QZLog("Failed to create framebuffer with '%s' (%d) with texture ID (%d) in %fs. Error status: 0x%X.", setup.name,
          buffer.frameBuffer, buffer.texture, GetHighResolutionTime() - started, uint32_t(status));
    glDeleteFramebuffers(1, &buffer.frameBuffer);
    // Without depth and stencil the name is 0, which OpenGL ignores.
    glDeleteRenderbuffers(1, &buffer.renderBuffer);
    return 0;
}

void CRenderToTexture::DeleteFrameBuffer(const std::string& name)
{
    const auto found = m_frameBuffers.find(name);
    if (found == m_frameBuffers.end())
    {
        QZLog("Could not find a frame buffer with name '%s'.", name);
        return;
    }
    // The pointer would dangle after the erase below.
    if (m_active == &found->second)
        m_active = nullptr;
    glDeleteFramebuffers(1, &found->second.frameBuffer);
    glDeleteRenderbuffers(1, &found->second.renderBuffer);
    m_frameBuffers.erase(found);
}

void CRenderToTexture::SetActiveFrameBuffer(const std::string& name, const CVec2& offset, float scale,
                                            CMatrixStack& projection)
{
    if (name.empty())
    {
        if (!m_active)
        {
            QZLog("Deactivating RTT failed, no RTT currently active.");
            return;
        }
        projection.Pop();
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(m_savedFrameBuffer));
        glViewport(m_savedViewport[0], m_savedViewport[1], m_savedViewport[2], m_savedViewport[3]);
        m_active = nullptr;
        return;
    }
    const auto found = m_frameBuffers.find(name);
    if (found == m_frameBuffers.end())
    {
        QZLog("Could not find a framebuffer with name '%s'.", name);
        return;
    }
    // Switching straight from one framebuffer to another replaces the projection, so the stack is
    // just one level deeper however many follow. The saved viewport and framebuffer stay those
    // from before the first, and the empty name leads back there.
    if (m_active)
        projection.Pop();
    else
    {
        glGetIntegerv(GL_VIEWPORT, m_savedViewport);
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &m_savedFrameBuffer);
    }
    m_active = &found->second;
    glBindFramebuffer(GL_FRAMEBUFFER, m_active->frameBuffer);
    glViewport(0, 0, m_active->width, m_active->height);
    projection.Push();
    // The scale is logical units per pixel: a texture 256 wide with a scale of 2 shows 512 units
    // across. The offset then moves the content in these units.
    projection.current = CMatrix4::Orthographic(0.0f, float(m_active->width) * scale, 0.0f,
                                                float(m_active->height) * scale, 100.0f, -100.0f);
    projection.current.Translate(offset.x, offset.y);
}
