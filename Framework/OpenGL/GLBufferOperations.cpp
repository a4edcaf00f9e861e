// The render layer's operations that few frames have: batches with a matrix or indices, buffers that stay on the
// graphics card, projections and framebuffers.

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/OpenGL/GLRenderLayer.h"
#include "Framework/OpenGL/RenderToTexture.h"
#include "Framework/OpenGL/VertexBuffers.h"

#include <glbinding/gl/gl.h>

using namespace gl;

void GLRenderLayer::DrawBatchWithExtras(const IRenderBatch& batch, const IRenderBatch::SExtras& extras)
{
    m_model.Push();
    m_model.current = extras.modelMatrix;
    m_matricesChanged = true;
    PrepareShader();
    // The attributes start at the batch's first byte, so its indices, and the 0 given to
    // glDrawArrays, count from its own first vertex.
    UseVertexBlock(batch.Format(), batch.FirstByte());
    const auto primitive = GLenum(GenericToAPI_Primitive(batch.Primitive()));
    if (extras.indices.empty())
        glDrawArrays(primitive, 0, GLsizei(batch.VertexCount()));
    else
        glDrawElements(primitive, GLsizei(extras.indices.size()), GL_UNSIGNED_SHORT, extras.indices.data());
    // DrawBatch expects a format that is set up to start at byte 0, which these shifted attributes
    // don't.
    m_format = nullptr;
    m_model.Pop();
    // The shader still has the batch's matrix; without the flag the next draw would use it too.
    m_matricesChanged = true;
}

void GLRenderLayer::DrawVertexBuffers(const CVBORenderBatch& batch)
{
    glDepthMask(!batch.transparent);
    if (batch.transparent)
        glEnable(GL_BLEND);
    else
        glDisable(GL_BLEND);
    PrepareShader();
    glBindBuffer(GL_ARRAY_BUFFER, batch.vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, batch.indexBuffer);
    // Must follow the binding of the vertex buffer: attributes refer to the one bound when they
    // are set.
    UseVertexFormat(batch.Format());
    const auto primitive = GLenum(GenericToAPI_Primitive(batch.Primitive()));
    if (batch.indexBuffer)
        glDrawElements(primitive, GLsizei(batch.indexCount), GL_UNSIGNED_SHORT, nullptr);
    else
        glDrawArrays(primitive, 0, GLsizei(batch.VertexCount()));
    UnbindBuffers();
    // Whatever was set before, depth writing and blending are both on at the end. A batch that
    // needs another state has to set it again.
    if (batch.transparent)
        glDepthMask(GL_TRUE);
    else
        glEnable(GL_BLEND);
}

// The attributes still point into the buffer just used, so the format is forgotten and the next
// DrawBatch binds its own block.
void GLRenderLayer::UnbindBuffers()
{
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    m_format = nullptr;
}

// Works on the owner's variable, which must live until the operation runs. It ends as 0, or as a
// new name if one is asked for.
void GLRenderLayer::DeleteVertexBuffer(const SDeleteVertexBuffer& deletion)
{
    if (*deletion.buffer)
        glDeleteBuffers(1, deletion.buffer);
    *deletion.buffer = 0;
    if (deletion.generate)
        glGenBuffers(1, deletion.buffer);
}

void GLRenderLayer::BufferData(const SBufferData& data)
{
    const auto target = GLenum(GenericToAPI_BufferTarget(data.target));
    glBindBuffer(target, data.name);
    glBufferData(target, data.size, data.data, GLenum(GenericToAPI_DataUsage(data.usage)));
    UnbindBuffers();
    if (data.eventManager)
        data.eventManager->QueueEvent(std::make_unique<CVBODataEvent>(data.buffer));
}

void GLRenderLayer::CreateBuffer(const SCreateBuffer& data)
{
    SBufferData created = data;
    glGenBuffers(1, &created.name);
    // The name exists only now. Its event is queued ahead of the one that BufferData queues for
    // the contents.
    if (data.eventManager)
        data.eventManager->QueueEvent(std::make_unique<CVBOCreatedEvent>(data.buffer, data.target, created.name));
    BufferData(created);
}

void GLRenderLayer::DrawBuffers(const SDrawBuffers& draw)
{
    glBindBuffer(GL_ARRAY_BUFFER, draw.vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, draw.indexBuffer);
    UseVertexFormat(draw.format);
    // With an index buffer bound, the pointer is an offset in bytes: the seventh 16-bit index is
    // at 12.
    glDrawElements(GLenum(GenericToAPI_Primitive(draw.primitive)), GLsizei(draw.indexCount), GL_UNSIGNED_SHORT,
                   reinterpret_cast<const void*>(size_t(draw.indexOffset)));
    UnbindBuffers();
}

void GLRenderLayer::SetProjection(const SSetProjection& p)
{
    // Pops what the matching set has pushed. Offset and scale go back to 0 and 1, not to the
    // values of an outer projection.
    if (p.reset)
    {
        m_viewOffsetX = 0.0f;
        m_viewOffsetY = 0.0f;
        m_viewScale = 1.0f;
        m_projection.Pop();
    }
    else
    {
        const bool toTexture = CRenderToTexture::GetInstance().IsActive();
        m_projection.Push();
        // Swapping top and bottom turns the picture over when it goes to a texture.
        m_projection.current = CMatrix4::Orthographic(p.left, p.right, toTexture ? p.bottom : p.top,
                                                      toTexture ? p.top : p.bottom, 10.0f, -10.0f);
        const SFrameGeometry& g = m_geometry;
        // For PushScissor. With a logical width of 800, a view width of 700 and a projection from
        // 100 to 500, the scale is 2 and the offset 100 + 50 / 2 = 125. So x = 100 becomes (100 -
        // 125) * 2 = -50, the view's left edge.
        m_viewScale = float(g.logicalWidth) / (p.right - p.left);
        m_viewOffsetX = p.left + float(g.logicalWidth - g.width) * 0.5f / m_viewScale;
        m_viewOffsetY = p.bottom + float(g.logicalHeight - g.height) * 0.5f / m_viewScale;
    }
    ApplyMatrices(m_shader);
}

void GLRenderLayer::ActivateFrameBuffer(const SActivateFrameBuffer& activation)
{
    CRenderToTexture& target = CRenderToTexture::GetInstance();
    target.SetActiveFrameBuffer(std::string(activation.name), {activation.x, activation.y}, activation.scale,
                                m_projection);
    m_matricesChanged = true;
    PrepareShader();
    if (activation.clear)
    {
        ClearBufferMask mask = GL_COLOR_BUFFER_BIT;
        if (target.ActiveHasDepthAndStencil())
            mask |= GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
        glClear(mask);
    }
    // The rectangles belong to the former target. A texture is drawn without a scissor; the screen
    // starts again with its full rectangle.
    m_scissors.clear();
    if (target.IsActive())
        glDisable(GL_SCISSOR_TEST);
    else if (m_active)
        PushWholeScreen();
}

void GLRenderLayer::RunTextureCommand(const STextureCommand& command)
{
    if (const auto* update = std::get_if<SUpdateTextureRectangle>(&command))
    {
        glBindTexture(GL_TEXTURE_2D, update->texture->GetOwnGLName());
        glTexSubImage2D(GL_TEXTURE_2D, 0, update->x, update->y, update->width, update->height,
                        GLenum(GenericToAPI_PixelDataFormat(update->format)),
                        GLenum(GenericToAPI_PixelDataType(update->type)), update->pixels);
        // OpenGL has copied the pixels by now. With the flag set they belong to the command, and
        // must come from malloc.
        if (update->freePixels)
            std::free(update->pixels);
    }
    else if (const auto* setup = std::get_if<SFrameBufferSetup>(&command))
        CRenderToTexture::GetInstance().CreateFrameBuffer(*setup);
    else if (const auto* deletion = std::get_if<SDeleteFrameBuffer>(&command))
        CRenderToTexture::GetInstance().DeleteFrameBuffer(deletion->name);
}
