/*
 * Turns scene objects into batches and state changes, and puts both into the render queue in
 * drawing order. GetBatchForObject hands out the open batch or has OpenBatch set shader and
 * texture and start another. The draw operation of a batch is pushed only when the batch closes,
 * so whatever queues an operation has to close it first; QueueOperation does that for shader and
 * texture changes too. The remembered shader and textures filter out repeats and last until
 * ResetState.
 */
#include "Framework/Graphics/Render/RenderManager.h"

#include "Framework/Console/ConsoleVariable.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>

namespace
{

ConsoleVariable s_noBatch("render.no_batch", "Flag if we should force a broken batch at every draw call", "0");

constexpr uint32_t c_ColouredShader = StringHelper::HashFNV1a("coloured");

bool IsObjectType(eBaseObjectType type)
{
    // The range check relies on the enum listing the drawable kinds without a gap from Textured to
    // VertexBuffer.
    if (type >= eBaseObjectType::Textured && type <= eBaseObjectType::VertexBuffer)
        return true;
    QZLog("Unknown base object type (%d)", type);
    return false;
}

bool IsTexturedType(eBaseObjectType type)
{
    return type == eBaseObjectType::Textured || type == eBaseObjectType::Transformed ||
           type == eBaseObjectType::VertexBuffer;
}

// Whether objects of this kind can share a draw call: strips and fans would run into each other, and the last two kinds
// bring their own matrix or buffers.
bool CanBeChained(eBaseObjectType type)
{
    return type == eBaseObjectType::Textured || type == eBaseObjectType::Coloured || type == eBaseObjectType::Lines ||
           type == eBaseObjectType::Points;
}

} // namespace

eRenderMode GetObjectTypeRenderMode(eBaseObjectType type)
{
    // The cast needs both enums to give the same number to the same kind.
    return IsObjectType(type) ? eRenderMode(type) : eRenderMode::Unknown;
}

CTexture* GetObjectTexture(const SObjectDrawState& object)
{
    return IsObjectType(object.type) && IsTexturedType(object.type) ? object.texture : nullptr;
}

uint32_t GetObjectShaderId(const SObjectDrawState& object)
{
    if (!IsObjectType(object.type))
        return 0;
    // Untextured kinds ignore the object's own shader id.
    return IsTexturedType(object.type) ? object.shaderId : c_ColouredShader;
}

eRenderPrimitive GetRenderModePrimitive(eRenderMode mode)
{
    switch (mode)
    {
    case eRenderMode::Textured:
    case eRenderMode::Coloured:
    case eRenderMode::Transformed:
    case eRenderMode::VertexBuffer:
        return eRenderPrimitive::Triangles;
    case eRenderMode::Lines:
        return eRenderPrimitive::Lines;
    case eRenderMode::LineStrip:
        return eRenderPrimitive::LineStrip;
    case eRenderMode::Points:
        return eRenderPrimitive::Points;
    case eRenderMode::TriangleFan:
        return eRenderPrimitive::TriangleFan;
    case eRenderMode::TriangleStrip:
        return eRenderPrimitive::TriangleStrip;
    case eRenderMode::Unknown:
        break;
    }
    QZLog("Unknown render mode (%d)", mode);
    // The caller still gets a usable primitive; the missing vertex format is what marks such a
    // batch.
    return eRenderPrimitive::Triangles;
}

// The returned pointer also serves as an identity: the frame compares it to choose the vertex
// block, and null leads to the block for stray vertices.
const SVertexElement* GetRenderModeVertexFormat(eRenderMode mode)
{
    switch (mode)
    {
    case eRenderMode::Textured:
        return c_TexturedFormat;
    case eRenderMode::Coloured:
    case eRenderMode::Lines:
    case eRenderMode::LineStrip:
    case eRenderMode::Points:
    case eRenderMode::TriangleFan:
    case eRenderMode::TriangleStrip:
        return c_ColouredFormat;
    case eRenderMode::Transformed:
    case eRenderMode::VertexBuffer:
        return c_DepthFormat;
    case eRenderMode::Unknown:
        break;
    }
    QZLog("Unknown render mode (%d)", mode);
    return nullptr;
}

CRenderManager& CRenderManager::GetInstance()
{
    static CRenderManager manager;
    return manager;
}

IRenderBatch* CRenderManager::GetBatchForObject(const IRenderable& object)
{
    // A textured object without a texture may join as well, because OpenBatch would leave the
    // texture on unit 0 unchanged for it.
    const SObjectDrawState state = object.GetDrawState();
    // Every change of shader or texture closes the open batch, so untextured kinds need no look at them.
    if (m_batch && m_takesMore && state.type == m_batchType &&
        (state.type != eBaseObjectType::Textured ||
         (state.shaderId == m_shaderId && (!state.texture || state.texture == m_textures[0]))) &&
        s_noBatch.GetInt() == 0)
        return m_batch;
    return OpenBatch(state);
}

IRenderBatch* CRenderManager::OpenBatch(const SObjectDrawState& object)
{
    const eRenderMode mode = GetObjectTypeRenderMode(object.type);
    const eRenderPrimitive primitive = GetRenderModePrimitive(mode);
    const SVertexElement* const format = GetRenderModeVertexFormat(mode);

    // Shader and texture come before the new batch: if one changes, queueing it closes the old
    // batch first, which is therefore still drawn with the old state.
    SetShader(GetObjectShaderId(object));
    if (CTexture* texture = GetObjectTexture(object))
        SetTexture(texture, 0);
    // When neither changed, the old batch is still open here, for example with two line strips in
    // a row. Without this call its vertices would never be drawn, as m_batch is overwritten below.
    FlushBatch();

    CRenderQueue& queue = CRenderQueue::GetInstance();
    m_batch = mode == eRenderMode::VertexBuffer ? queue.NextPoolBatch(format, primitive)
                                                : queue.NewBatch(format, mode, primitive);
    m_batchType = object.type;
    m_takesMore = CanBeChained(object.type);
    return m_batch;
}

void CRenderManager::FlushBatch()
{
    // Goes straight to the queue, since QueueOperation would call back into this method while
    // m_batch is still set.
    if (m_batch && m_batch->VertexCount())
        CRenderQueue::GetInstance().PushOperation(SDrawBatch{m_batch});
    m_batch = nullptr;
}

void CRenderManager::QueueOperation(const SRenderOperation& operation)
{
    // Otherwise vertices gathered before this operation would be drawn after it.
    FlushBatch();
    CRenderQueue::GetInstance().PushOperation(operation);
}

void CRenderManager::ResetState()
{
    // Null and 0 stand for nothing set yet, so the first real shader and texture of the next frame
    // differ from them and are queued.
    m_textures = {};
    m_shaderId = 0;
    FlushBatch();
}

bool CRenderManager::SetShader(uint32_t shaderId)
{
    if (shaderId == m_shaderId)
        return false;
    m_shaderId = shaderId;
    QueueOperation(SUseShader{shaderId});
    return true;
}

bool CRenderManager::SetTexture(CTexture* texture, int unit)
{
    // A unit out of range is reported just like an unchanged texture.
    if (unit < 0 || unit >= c_TextureUnits || m_textures[unit] == texture)
        return false;
    m_textures[unit] = texture;
    QueueOperation(SBindTexture{texture, unit});
    return true;
}

bool CRenderManager::ApplyState(const SDrawState& state)
{
    bool changed = SetShader(state.shaderId);
    // A null entry leaves its unit as it was, and units beyond the array are cut off.
    for (int unit = 0; unit < std::min(state.textureUnits, c_TextureUnits); ++unit)
        if (state.textures[unit])
            changed |= SetTexture(state.textures[unit], unit);
    return changed;
}
