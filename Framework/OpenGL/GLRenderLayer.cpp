/*
 * Carries out a frame's recorded operations on OpenGL, in their order. Draw uploads the frame's
 * vertex blocks, then Execute passes each operation to its method. When m_matricesChanged is set,
 * PrepareShader gives the shader new matrices before a draw. m_format is the vertex format whose
 * attributes are set up for the shared blocks; code that points them elsewhere must clear it, or
 * the next batch reads the wrong memory. BeginFrame sets m_active and DrawSuspended clears it;
 * while it is false, batches, texture bindings and scissors are skipped.
 */
#include "Framework/OpenGL/GLRenderLayer.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Shaders/ShaderManager.h"
#include "Framework/OpenGL/RenderToTexture.h"
#include "Framework/Utilities/Logger.h"

#include <glbinding/Binding.h>
#include <glbinding/gl/gl.h>

#include <algorithm>
#include <cstring>

using namespace gl;

namespace
{

// Three bits of a render state's value are the index, here and in the next table, so both need
// eight entries in the order of those values.
const GLenum c_Comparisons[] = {GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
const GLenum c_StencilOperations[] = {GL_KEEP,      GL_ZERO, GL_REPLACE,   GL_INCR,
                                      GL_INCR_WRAP, GL_DECR, GL_DECR_WRAP, GL_INVERT};

void EnableState(GLenum state, bool enable)
{
    if (enable)
        glEnable(state);
    else
        glDisable(state);
}

// Render states carry integers, so a float travels in one by its bits: 0x3F800000 comes out as
// 1.0.
float FloatOfBits(int32_t bits)
{
    float value;
    std::memcpy(&value, &bits, sizeof(value));
    return value;
}

// 5 clears depth and colour and leaves the stencil.
ClearBufferMask GetBuffersToClear(int32_t bits)
{
    constexpr int32_t c_depth = 1, c_stencil = 2, c_colour = 4;
    ClearBufferMask mask = GL_NONE_BIT;
    if (bits & c_depth)
        mask |= GL_DEPTH_BUFFER_BIT;
    if (bits & c_stencil)
        mask |= GL_STENCIL_BUFFER_BIT;
    if (bits & c_colour)
        mask |= GL_COLOR_BUFFER_BIT;
    return mask;
}

} // namespace

GLRenderLayer::~GLRenderLayer() = default;

// glGetError returns one recorded error and forgets it, so others may be left for later calls.
void GLRenderLayer::CheckGlError()
{
    if (const GLenum error = glGetError(); error != GL_NO_ERROR)
        QZLog("GL error (%s:%d): %x\n", "unknown", 0, uint32_t(error));
}

void GLRenderLayer::SetAttributeMask(uint32_t mask)
{
    // From binary 0111 to 0101 only bit 1 differs: attribute 1 is switched off and the rest are
    // not touched.
    const uint32_t changed = mask ^ m_attributeMask;
    for (int attribute = 0; attribute < c_ShaderAttributes; ++attribute)
    {
        if (!(changed >> attribute & 1))
            continue;
        if (mask >> attribute & 1)
            glEnableVertexAttribArray(attribute);
        else
            glDisableVertexAttribArray(attribute);
    }
    m_attributeMask = mask;
}

void GLRenderLayer::ApplyMatrices(SShader* shader)
{
    // m_combined is brought up to date even when there is no shader to take it.
    m_combined = m_model.current * m_projection.current;
    if (shader && shader->modelViewProjection)
        shader->WriteParameter(*shader->modelViewProjection, m_combined.m, sizeof(m_combined.m));
}

void GLRenderLayer::PrepareShader()
{
    // The flag stays set, so a shader that comes later still gets the matrices.
    if (!m_shader)
        return;
    if (m_matricesChanged)
        ApplyMatrices(m_shader);
    m_matricesChanged = false;
    m_shaders->UploadParameters(*m_shader);
}

// Points the attributes into the buffer that is bound to GL_ARRAY_BUFFER at this moment, so that
// has to be bound first. The list ends at an element with a negative attribute; attributes it does
// not name are switched off.
void GLRenderLayer::UseVertexFormat(const SVertexElement* format, uint32_t firstByte)
{
    m_format = format;
    if (!format)
    {
        QZLog("No Vertex Format Supplied");
        return;
    }
    uint32_t mask = 0;
    for (const SVertexElement* element = format; element->attribute >= 0; ++element)
    {
        glVertexAttribPointer(element->attribute, element->components, GLenum(ComponentTypeToGLType(element->type)),
                              element->normalised ? GL_TRUE : GL_FALSE, element->stride,
                              reinterpret_cast<const void*>(size_t(firstByte) + size_t(element->offset)));
        mask |= 1u << element->attribute;
    }
    SetAttributeMask(mask);
}

void GLRenderLayer::BeginFrame(const SFrameGeometry& geometry)
{
    m_geometry = geometry;
    m_active = true;
    PushWholeScreen();
}

void GLRenderLayer::EndFrame()
{
    // Also drops rectangles whose pop never came, so that they don't clip the next frame.
    if (!m_scissors.empty())
    {
        m_scissors.clear();
        glDisable(GL_SCISSOR_TEST);
    }
}

// One unit more on every side than the view shows: the logical width is a whole number, the view's may lie in between.
void GLRenderLayer::PushWholeScreen()
{
    const SFrameGeometry& g = m_geometry;
    glEnable(GL_SCISSOR_TEST);
    // Pushed directly, because PushScissor would shift and scale it by the projection. A logical
    // width of 800 and a view width of 700 give x = -51 and a width of 802.
    m_scissors.push_back({float(g.logicalWidth - g.width) * -0.5f - 1.0f,
                          float(g.logicalHeight - g.height) * -0.5f - 1.0f, float(g.logicalWidth) + 2.0f,
                          float(g.logicalHeight) + 2.0f});
    ApplyScissor(m_scissors.back());
}

void GLRenderLayer::DrawSuspended(SRenderFrame& frame)
{
    // Shaders, buffers and render states are still kept up to date, which later frames may build
    // on. The flag stays false until the next BeginFrame.
    m_active = false;
    Draw(frame);
}

void GLRenderLayer::Draw(SRenderFrame& frame)
{
    if (m_active)
        UploadVertices(frame);
    // Makes the first PrepareShader write the matrices, whatever the last frame has left in the
    // shader.
    m_matricesChanged = true;
    // glbinding looks up its state for the context at every call, which thousands of small draws would feel.
    m_drawArrays = reinterpret_cast<DrawArraysFunction>(glbinding::Binding::DrawArrays.address());
    m_bindTexture = reinterpret_cast<BindTextureFunction>(glbinding::Binding::BindTexture.address());
    for (const SRenderOperation& operation : frame.operations)
        Execute(operation);
    frame.operations.clear();
}

void GLRenderLayer::UploadVertices(const SRenderFrame& frame)
{
    if (!m_vertexBuffers[0])
        glGenBuffers(GLsizei(std::size(m_vertexBuffers)), m_vertexBuffers);
    // UseVertexBlock relies on this order.
    const CVertexBlock* const blocks[] = {&frame.texturedVertices, &frame.colouredVertices, &frame.depthVertices};
    for (size_t index = 0; index < std::size(blocks); ++index)
    {
        if (!blocks[index]->Size())
            continue;
        glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffers[index]);
        // Replaces the whole store, so the driver need not wait for draws that still read the
        // former contents.
        glBufferData(GL_ARRAY_BUFFER, blocks[index]->Size(), blocks[index]->Data(), GL_STREAM_DRAW);
    }
    m_format = nullptr;
}

// What an operation points to must live until Draw has run. std::get throws if the alternative
// held is not the one that TypeOf tells.
void GLRenderLayer::Execute(const SRenderOperation& operation)
{
    switch (TypeOf(operation))
    {
    case eRenderOperation::DrawBatch:
        return DrawBatch(*std::get<SDrawBatch>(operation).batch);
    case eRenderOperation::BindTexture:
        return BindTexture(std::get<SBindTexture>(operation));
    case eRenderOperation::PushScissor:
        return PushScissor(std::get<SPushScissor>(operation));
    case eRenderOperation::PopScissor:
        return PopScissor();
    case eRenderOperation::PlatformHook:
        return PlatformHook();
    case eRenderOperation::SetViewport:
        return SetViewport(std::get<SSetViewport>(operation));
    case eRenderOperation::SetSwapInterval:
        return SetSwapInterval(std::get<SSetSwapInterval>(operation).interval);
    case eRenderOperation::SetRenderState:
    {
        const auto& state = std::get<SSetRenderState>(operation);
        return SetRenderState(state.state, state.value);
    }
    case eRenderOperation::AddShader:
        return AddShader(*std::get<const SAddShader*>(operation));
    case eRenderOperation::UseShader:
        SetShader(std::get<SUseShader>(operation).shaderId);
        return;
    case eRenderOperation::SetShaderParameter:
        return SetShaderParameter(*std::get<const SSetShaderParameter*>(operation));
    case eRenderOperation::SetProjection:
        return SetProjection(*std::get<const SSetProjection*>(operation));
    case eRenderOperation::LoadProjection:
        m_projection.current = *std::get<SLoadProjection>(operation).matrix;
        m_matricesChanged = true;
        return;
    case eRenderOperation::PushProjection:
        return m_projection.Push();
    case eRenderOperation::PopProjection:
        m_projection.Pop();
        m_matricesChanged = true;
        return;
    case eRenderOperation::ActivateFrameBuffer:
        return ActivateFrameBuffer(*std::get<const SActivateFrameBuffer*>(operation));
    case eRenderOperation::DeleteVertexBuffer:
        return DeleteVertexBuffer(std::get<SDeleteVertexBuffer>(operation));
    case eRenderOperation::BindBuffer:
    {
        // The name is read now, not at recording, so a DeleteVertexBuffer earlier in the frame can
        // have generated it.
        const auto& bind = std::get<SBindBuffer>(operation);
        glBindBuffer(GLenum(GenericToAPI_BufferTarget(bind.target)), *bind.buffer);
        m_format = nullptr;
        return;
    }
    case eRenderOperation::BufferData:
        return BufferData(*std::get<const SBufferData*>(operation));
    case eRenderOperation::CreateBuffer:
        return CreateBuffer(*std::get<const SCreateBuffer*>(operation));
    case eRenderOperation::DrawBuffers:
        return DrawBuffers(*std::get<const SDrawBuffers*>(operation));
    }
}

void GLRenderLayer::DrawBatch(const IRenderBatch& batch)
{
    if (!m_active)
        return;
    // The mode alone vouches for the cast: a batch that reports it must be a CVBORenderBatch.
    if (batch.Mode() == eRenderMode::VertexBuffer)
        return DrawVertexBuffers(static_cast<const CVBORenderBatch&>(batch));
    if (batch.Mode() < eRenderMode::Textured || batch.Mode() > eRenderMode::VertexBuffer)
    {
        QZLog("Unhandled render mode: %d.", batch.Mode());
        return;
    }
    if (const IRenderBatch::SExtras* extras = batch.GetExtras())
        return DrawBatchWithExtras(batch, *extras);
    PrepareShader();
    // Batches of one format share a buffer and attributes that start at byte 0, so a run of them
    // needs one setup.
    if (batch.Format() != m_format)
        UseVertexBlock(batch.Format(), 0);
    // Byte 480 at a stride of 24 is vertex 20. The division drops a remainder, so a batch has to
    // start at a multiple of its stride.
    m_drawArrays(GenericToAPI_Primitive(batch.Primitive()), int(batch.FirstByte() / uint32_t(batch.Format()->stride)),
                 int(batch.VertexCount()));
}

// Binds what UploadVertices sent for a format.
void GLRenderLayer::UseVertexBlock(const SVertexElement* format, uint32_t firstByte)
{
    // Formats are told apart by address, so a copy of one would not be recognised. Whatever is
    // neither of the two gets the depth block.
    const size_t block = format == c_TexturedFormat ? 0 : format == c_ColouredFormat ? 1 : 2;
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffers[block]);
    UseVertexFormat(format, firstByte);
}

void GLRenderLayer::BindTexture(const SBindTexture& bind)
{
    if (!m_active)
        return;
    // A binding to unit 0 does not select it first, so one to another unit has to switch back at
    // the end.
    if (bind.unit != 0)
        glActiveTexture(GL_TEXTURE0 + bind.unit);
    const uint32_t name = bind.texture ? bind.texture->GetGLName() : 0;
    m_bindTexture(uint32_t(GL_TEXTURE_2D), name ? name : GetTransparentTexture());
    if (bind.unit != 0)
        glActiveTexture(GL_TEXTURE0);
}

// Stands in for textures that failed or are still loading, which would otherwise show whatever was bound before.
uint32_t GLRenderLayer::GetTransparentTexture()
{
    if (!m_transparentTexture)
    {
        const uint8_t pixel[4] = {};
        glGenTextures(1, &m_transparentTexture);
        glBindTexture(GL_TEXTURE_2D, m_transparentTexture);
        // The default filter wants mipmaps. Without them the texture would be incomplete and read
        // as opaque black.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GLint(GL_NEAREST));
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GLint(GL_NEAREST));
        glTexImage2D(GL_TEXTURE_2D, 0, GLint(GL_RGBA), 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    }
    return m_transparentTexture;
}

void GLRenderLayer::PushScissor(const SPushScissor& scissor)
{
    if (!m_active)
        return;
    // From the projection's units to logical ones: with the offset 125 and the scale 2, x = 150
    // and a width of 50 become 50 and 100.
    SScissorRectangle pushed{(scissor.x - m_viewOffsetX) * m_viewScale, (scissor.y - m_viewOffsetY) * m_viewScale,
                             scissor.width * m_viewScale, scissor.height * m_viewScale};
    if (!m_scissors.empty())
    {
        // Clips to the enclosing rectangle: 50 to 150 within 100 to 300 leaves 100 to 150. The
        // stored rectangles are clipped already, so the top one stands for those below it.
        const SScissorRectangle& top = m_scissors.back();
        const float right = std::min(pushed.x + pushed.width, top.x + top.width);
        const float bottom = std::min(pushed.y + pushed.height, top.y + top.height);
        pushed.x = std::max(pushed.x, top.x);
        pushed.y = std::max(pushed.y, top.y);
        pushed.width = right - pushed.x;
        pushed.height = bottom - pushed.y;
    }
    // Rectangles that don't meet leave nothing to draw on. OpenGL refuses a negative size and would keep the old one.
    pushed.width = std::max(pushed.width, 0.0f);
    pushed.height = std::max(pushed.height, 0.0f);
    m_scissors.push_back(pushed);
    ApplyScissor(pushed);
}

void GLRenderLayer::PopScissor()
{
    // ActivateFrameBuffer may have emptied the stack since the push, so a pop that finds nothing
    // is ignored.
    if (!m_active || m_scissors.empty())
        return;
    m_scissors.pop_back();
    if (m_scissors.empty())
        glDisable(GL_SCISSOR_TEST);
    else
        ApplyScissor(m_scissors.back());
}

void GLRenderLayer::SetRenderState(eRenderToggle state, int32_t value)
{
    switch (state)
    {
    case eRenderToggle::DepthTest:
        return EnableState(GL_DEPTH_TEST, value != 0);
    case eRenderToggle::DepthFunction:
        return glDepthFunc(c_Comparisons[value & 7]);
    case eRenderToggle::CullFace:
        // Culling and its mode are remembered to spare calls that change nothing. Code that set
        // them past this method would make the memory wrong.
        if (m_cullFace != (value != 0))
            EnableState(GL_CULL_FACE, value != 0);
        m_cullFace = value != 0;
        return;
    case eRenderToggle::CullFaceMode:
        if (m_cullFaceMode != eCullFaceMode(value))
            glCullFace(GLenum(GenericToAPI_CullFaceMode(eCullFaceMode(value))));
        m_cullFaceMode = eCullFaceMode(value);
        return;
    case eRenderToggle::Blend:
        return EnableState(GL_BLEND, value != 0);
    case eRenderToggle::BlendFunction:
        // The source factor is in the upper 16 bits, the destination factor in the lowest 8:
        // 0x00040005 means 4 and 5.
        return glBlendFunc(GLenum(GenericToAPI_BlendFunction(eBlendFunc(uint32_t(value) >> 16))),
                           GLenum(GenericToAPI_BlendFunction(eBlendFunc(value & 0xFF))));
    case eRenderToggle::BlendEquation:
        return glBlendEquation(GLenum(GenericToAPI_BlendEquation(eBlendEquation(value))));
    case eRenderToggle::ColourMask:
        // One byte for each channel, red the lowest: 0x00FFFFFF writes the colours and leaves
        // alpha alone.
        return glColorMask((value & 0xFF) != 0, (value >> 8 & 0xFF) != 0, (value >> 16 & 0xFF) != 0,
                           (value >> 24 & 0xFF) != 0);
    case eRenderToggle::DepthMask:
        return glDepthMask(value != 0);
    case eRenderToggle::PolygonOffset:
        return EnableState(GL_POLYGON_OFFSET_FILL, value != 0);
    case eRenderToggle::PolygonOffsetFactor:
    {
        // glPolygonOffset sets both values at once, so the other one is read back and passed
        // again. The two states can therefore come in either order.
        GLfloat units = 0.0f;
        glGetFloatv(GL_POLYGON_OFFSET_UNITS, &units);
        return glPolygonOffset(FloatOfBits(value), units);
    }
    case eRenderToggle::PolygonOffsetUnits:
    {
        GLfloat factor = 0.0f;
        glGetFloatv(GL_POLYGON_OFFSET_FACTOR, &factor);
        return glPolygonOffset(factor, FloatOfBits(value));
    }
    case eRenderToggle::Clear:
        // glClear obeys the scissor and the write masks, so clearing depth takes a DepthMask that
        // is on.
        return glClear(GetBuffersToClear(value));
    case eRenderToggle::StencilTest:
        return EnableState(GL_STENCIL_TEST, value != 0);
    case eRenderToggle::StencilFunction:
        // 0x00020001 means entry 2 of the table, GL_EQUAL, and the reference 1.
        return glStencilFunc(c_Comparisons[value >> 16 & 7], value & 0xFF, 0xFFFF);
    case eRenderToggle::StencilMask:
        return glStencilMask(GLuint(value));
    case eRenderToggle::StencilOperation:
        // The operation changes the stencil only where both the stencil and the depth test pass.
        return glStencilOp(GL_KEEP, GL_KEEP, c_StencilOperations[value & 7]);
    }
    // Each case returns, so only a state without one gets here.
    QZLog("Unhandled toggle state: %d.", state);
}

void GLRenderLayer::AddShader(const SAddShader& shader)
{
    const std::string name(shader.name);
    if (!shader.vertexSource.empty() && !shader.fragmentSource.empty())
        m_shaders->AddShader(name, std::string(shader.vertexSource), std::string(shader.fragmentSource));
    else
        m_shaders->AddShader(name);
    // The one in use may have got a new program.
    if (m_shader && m_shader->name == name)
    {
        m_shaders->UseShader(m_shader->id);
        // The new program has not been given the matrices yet.
        m_matricesChanged = true;
    }
}

void GLRenderLayer::SetShaderParameter(const SSetShaderParameter& operation)
{
    SShader* const shader = m_shaders->GetShader(operation.shaderId);
    if (!shader)
    {
        QZLog("Attempting to set shader parameter for an unknown shader id: '%lu'", operation.shaderId);
        return;
    }
    // A hash of 0 stands for none, and the search goes by name.
    SShaderParameter* const parameter =
        operation.nameHash ? shader->FindParameter(operation.nameHash) : shader->FindParameter(operation.name);
    if (!parameter)
    {
        QZLog("Attempting to set shader '%s' parameter for an unknown parameter '%s'/FNV( %d ) (has the parameter been "
              "optimised out?)",
              shader->name, operation.name, operation.nameHash);
        return;
    }
    // PrepareShader uploads the parameters at each call, so for the shader in use the value counts
    // from the next draw that calls it.
    shader->WriteParameter(*parameter, operation.data.data(), uint32_t(operation.data.size()), operation.offset);
}
