#pragma once

#include "Framework/Graphics/Render/RenderBatch.h"
#include "Framework/Graphics/Render/RenderOperations.h"
#include "Framework/Graphics/Render/RenderTypes.h"

#include <array>
#include <cstdint>

// What one object is drawn with.
struct SDrawState
{
    uint32_t shaderId = 0;
    std::array<CTexture*, c_TextureUnits> textures = {};
    int textureUnits = 1;
};

eRenderMode GetObjectTypeRenderMode(eBaseObjectType type);
CTexture* GetObjectTexture(const SObjectDrawState& object);
uint32_t GetObjectShaderId(const SObjectDrawState& object);
eRenderPrimitive GetRenderModePrimitive(eRenderMode mode);
const SVertexElement* GetRenderModeVertexFormat(eRenderMode mode);

// Gathers the vertices of scene objects into as few draw calls as their order allows. An object that draws itself asks
// for a batch and appends its vertices:
//
//     STexturedVertex* out = CRenderManager::GetInstance().GetBatchForObject(*this)->Append<STexturedVertex>(6);
//
// It gets the open batch as long as shader, texture, primitive and vertex format stay the same; a change closes that
// batch into the queue and opens another. Shader and texture are queued only when they change, and once a frame.
//
// Main thread only. The returned batch is good until the next call of the manager or of RenderSystem.
class CRenderManager
{
public:
    static CRenderManager& GetInstance();

    IRenderBatch* GetBatchForObject(const IRenderable& object);
    // Closes the open batch into the queue; one without vertices is dropped.
    void FlushBatch();
    // Puts an operation behind everything drawn before it.
    void QueueOperation(const SRenderOperation& operation);
    // At the end of a frame: closes the open batch and forgets shader and textures, which the next frame sets again.
    void ResetState();

    // True when something changed and was queued.
    bool SetShader(uint32_t shaderId);
    bool SetTexture(CTexture* texture, int unit);
    bool ApplyState(const SDrawState& state);

private:
    IRenderBatch* OpenBatch(const SObjectDrawState& object);

    IRenderBatch* m_batch = nullptr;
    eBaseObjectType m_batchType = eBaseObjectType::None; // what the open batch was made for
    bool m_takesMore = false;                            // whether others of that kind may join it
    uint32_t m_shaderId = 0;
    std::array<CTexture*, c_TextureUnits> m_textures = {};
};
