#pragma once

#include "Framework/Graphics/Render/RenderBatch.h"
#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Graphics/Render/RenderOperations.h"

#include <cstdint>
#include <vector>

class CVBORenderBatch;

struct SScissorRectangle
{
    float x = 0.0f; // logical units, from the top left corner
    float y = 0.0f;
    float width = 0.0f;
    float height = 0.0f;
};

// This folder is the render thread's side of drawing. The main thread only queues operations (see RenderQueue.h); here
// each becomes OpenGL calls, a frame later. WinRenderLayer adds the window, GLTextureLoader the textures.

// Everything about drawing a frame that is plain OpenGL. State that costs is kept here and set only when it changes.
class GLRenderLayer : public CRenderLayer
{
public:
    ~GLRenderLayer() override;

    void SetAttributeMask(uint32_t mask) override;
    void ApplyMatrices(SShader* shader) override;
    void BeginFrame(const SFrameGeometry& geometry) override;
    void EndFrame() override;
    void Draw(SRenderFrame& frame) override;
    void DrawSuspended(SRenderFrame& frame) override;
    void RunTextureCommand(const STextureCommand& command) override;

    // The engine's numbers in OpenGL's terms. An unknown one is logged and gives a usable value.
    static uint32_t GenericToAPI_Primitive(eRenderPrimitive primitive);
    static uint32_t ComponentTypeToGLType(eComponentType type);
    virtual uint32_t GenericToAPI_BufferTarget(eBufferTarget target);
    virtual uint32_t GenericToAPI_DataUsage(eDataUsage usage);
    virtual uint32_t GenericToAPI_CullFaceMode(eCullFaceMode mode);
    virtual uint32_t GenericToAPI_PixelDataFormat(ePixelDataFormat format);
    virtual uint32_t GenericToAPI_PixelDataType(ePixelDataType type);
    virtual uint32_t GenericToAPI_BlendEquation(eBlendEquation equation);
    virtual uint32_t GenericToAPI_BlendFunction(eBlendFunc function);
    virtual void CheckGlError();

    // The logical screen that the frame is drawn for.
    CVec2 GetScreenSize() const { return {float(m_geometry.width), float(m_geometry.height)}; }

protected:
    virtual void PlatformHook() {}
    virtual void SetViewport(const SSetViewport&) {}
    virtual void ApplyScissor(const SScissorRectangle& rectangle) = 0;
    virtual void SetSwapInterval(int) {}

    SFrameGeometry m_geometry; // of the frame that is drawn
    bool m_active = false;     // false: batches, binds and scissors are dropped
    bool m_matricesChanged = true;

private:
    using DrawArraysFunction = void (*)(uint32_t primitive, int first, int count);
    using BindTextureFunction = void (*)(uint32_t target, uint32_t texture);

    void UploadVertices(const SRenderFrame& frame);
    void Execute(const SRenderOperation& operation);
    void DrawBatch(const IRenderBatch& batch);
    void DrawBatchWithExtras(const IRenderBatch& batch, const IRenderBatch::SExtras& extras);
    void DrawVertexBuffers(const CVBORenderBatch& batch);
    void BindTexture(const SBindTexture& bind);
    uint32_t GetTransparentTexture();
    void PushScissor(const SPushScissor& scissor);
    void PopScissor();
    void PushWholeScreen();
    void SetRenderState(eRenderToggle state, int32_t value);
    void AddShader(const SAddShader& shader);
    void SetShaderParameter(const SSetShaderParameter& operation);
    void SetProjection(const SSetProjection& projection);
    void ActivateFrameBuffer(const SActivateFrameBuffer& activation);
    void DeleteVertexBuffer(const SDeleteVertexBuffer& deletion);
    void BufferData(const SBufferData& data);
    void CreateBuffer(const SCreateBuffer& data);
    void DrawBuffers(const SDrawBuffers& draw);
    void UnbindBuffers();
    void UseVertexFormat(const SVertexElement* format, uint32_t firstByte = 0);
    void UseVertexBlock(const SVertexElement* format, uint32_t firstByte);
    void PrepareShader();

    uint32_t m_vertexBuffers[3] = {};         // one for each vertex format; filled anew each frame
    const SVertexElement* m_format = nullptr; // what the attribute arrays are set to
    uint32_t m_transparentTexture = 0;
    DrawArraysFunction m_drawArrays = nullptr;
    BindTextureFunction m_bindTexture = nullptr;
    std::vector<SScissorRectangle> m_scissors;
    eCullFaceMode m_cullFaceMode = eCullFaceMode::Back;
    bool m_cullFace = false;
    float m_viewOffsetX = 0.0f; // what scissor rectangles are moved and scaled by
    float m_viewOffsetY = 0.0f;
    float m_viewScale = 1.0f;
};
