/*
 * Stores what a frame draws and recycles that storage. Batches and vertex blocks are kept when a
 * frame is cleared, so later frames can reuse them without allocating. Texts and records go into
 * the linear allocator, or into the overflow list once it is full. SwapBuffers exchanges the two
 * sides and empties the one to be written next.
 */
#include "Framework/Graphics/Render/RenderQueue.h"

#include <cstring>

IRenderBatch* SRenderFrame::NewBatch(const SVertexElement* format, eRenderMode mode, eRenderPrimitive primitive)
{
    if (m_batchesUsed == m_batches.size())
        m_batches.push_back(std::make_unique<IRenderBatch>());
    // The vector may move as it grows, but the batches are held by pointer, so those already
    // handed out stay valid.
    IRenderBatch* const batch = m_batches[m_batchesUsed++].get();
    batch->Start(format, BlockOf(format), mode, primitive);
    return batch;
}

CVBORenderBatch* SRenderFrame::NextPoolBatch(const SVertexElement* format, eRenderPrimitive primitive)
{
    if (m_poolUsed == m_pool.size())
        m_pool.push_back(std::make_unique<CVBORenderBatch>());
    CVBORenderBatch* const batch = m_pool[m_poolUsed++].get();
    batch->Start(format, BlockOf(format), eRenderMode::VertexBuffer, primitive);
    // Start resets only the base class, so a reused batch would keep its old index count.
    batch->indexCount = 0;
    return batch;
}

CVertexBlock* SRenderFrame::BlockOf(const SVertexElement* format)
{
    if (format == c_TexturedFormat)
        return &texturedVertices;
    if (format == c_ColouredFormat)
        return &colouredVertices;
    return format ? &depthVertices : &strayVertices;
}

std::string_view SRenderFrame::Store(std::string_view bytes, size_t alignment)
{
    void* const place = m_allocator.Allocate(bytes.size(), alignment);
    // A deque does not move its elements when one is added at the end, so earlier views stay
    // valid.
    if (!place)
        return m_overflow.emplace_back(bytes);
    // memcpy must not get a null source, even for zero bytes.
    if (!bytes.empty())
        std::memcpy(place, bytes.data(), bytes.size());
    return {static_cast<const char*>(place), bytes.size()};
}

void SRenderFrame::Clear()
{
    operations.clear();
    textureCommands.clear();
    for (CVertexBlock* block : {&texturedVertices, &colouredVertices, &depthVertices, &strayVertices})
        block->Clear();
    m_batchesUsed = 0;
    m_poolUsed = 0;
    m_allocator.Reset();
    m_overflow.clear();
}

CRenderQueue& CRenderQueue::GetInstance()
{
    static CRenderQueue queue;
    return queue;
}

namespace
{

// The texture that a command loads or unloads by name; null for other commands.
const std::string* TextureNameOf(const STextureCommand& command)
{
    if (const auto* load = std::get_if<SLoadTexture>(&command))
        return &load->name;
    if (const auto* unload = std::get_if<SUnloadTexture>(&command))
        return &unload->name;
    return nullptr;
}

} // namespace

void CRenderQueue::AddTextureCommand(STextureCommand command)
{
    std::vector<STextureCommand>& commands = m_frames[m_write].textureCommands;
    if (const std::string* name = TextureNameOf(command))
    {
        for (auto earlier = commands.begin(); earlier != commands.end(); ++earlier)
        {
            const std::string* earlierName = TextureNameOf(*earlier);
            if (!earlierName || *earlierName != *name)
                continue;
            // The same command is already waiting, and it keeps its place.
            if (earlier->index() == command.index())
                return;
            // Load then unload leaves just the unload, at the end. One match is enough, as this
            // loop never lets two commands with the same name remain.
            commands.erase(earlier);
            break;
        }
    }
    commands.push_back(std::move(command));
}

void CRenderQueue::SwapBuffers()
{
    m_write = 1 - m_write;
    // After the flip this is the side that was just drawn.
    m_frames[m_write].Clear();
}

void CRenderQueue::Clear()
{
    for (SRenderFrame& frame : m_frames)
        frame.Clear();
}
