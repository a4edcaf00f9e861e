#pragma once

#include "Framework/Graphics/Render/FrameGeometry.h"
#include "Framework/Graphics/Render/RenderOperations.h"
#include "Framework/Math/Matrix4.h"

#include <cstdint>
#include <memory>
#include <vector>

class CShaderManager;
struct IBasePointers;
struct SRenderFrame;
struct SShader;

class CMatrixStack
{
public:
    virtual ~CMatrixStack() = default;

    void Push() { m_saved.push_back(current); }
    void Pop(); // nothing on an empty stack

    CMatrix4 current;

private:
    std::vector<CMatrix4> m_saved;
};

// Carries out a frame's operations. The render thread creates one, and only it calls it. A layer that draws nothing can
// stand in where there is no OpenGL.
class CRenderLayer
{
public:
    CRenderLayer();
    CRenderLayer(const CRenderLayer&) = delete;
    CRenderLayer& operator=(const CRenderLayer&) = delete;
    virtual ~CRenderLayer();

    virtual void Create() {}
    virtual void Release() = 0;
    // False when there is nothing to draw on; the program cannot run then.
    virtual bool Init(const IBasePointers& services) = 0;

    // Makes a shader current and gives it the matrices and its changed parameters. False for an unknown one.
    virtual bool SetShader(uint32_t shaderId);
    virtual void SetAttributeMask(uint32_t mask) = 0;
    virtual void ApplyMatrices(SShader* shader) = 0;

    virtual void BeginFrame(const SFrameGeometry& geometry) = 0;
    virtual void EndFrame() = 0;
    virtual void Draw(SRenderFrame& frame) = 0;
    // Carries out a frame without showing it: shaders, states and parameters are processed, the rest is dropped.
    virtual void DrawSuspended(SRenderFrame& frame) = 0;
    // The texture commands that only concern OpenGL: rectangles of pixels, and framebuffers.
    virtual void RunTextureCommand(const STextureCommand&) {}

    // What a texture's sides may be. Written once, while the render thread starts.
    static bool AllowsNonPowerOfTwoTextures() { return s_nonPowerOfTwoTextures; }

protected:
    static bool s_nonPowerOfTwoTextures;

    CMatrix4 m_combined; // model x projection
    CMatrixStack m_projection;
    CMatrixStack m_model;
    std::unique_ptr<CShaderManager> m_shaders;
    SShader* m_shader = nullptr;
    uint32_t m_attributeMask = 0; // bit n: attribute n is enabled
};
