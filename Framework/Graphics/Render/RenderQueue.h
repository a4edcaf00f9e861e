#pragma once

#include "Framework/Graphics/Render/FrameGeometry.h"
#include "Framework/Graphics/Render/LinearAllocator.h"
#include "Framework/Graphics/Render/RenderBatch.h"
#include "Framework/Graphics/Render/RenderOperations.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// How a frame gets from the main thread to the render thread.
//
// The queue has two sides. While the main thread writes frame 8 into one, the render thread draws frame 7 from the
// other; then both meet, the render thread calls SwapBuffers, and the main thread writes frame 9 where frame 7 was.
// Nothing in the queue is locked: only the meetings keep the two apart, so nothing may be queued between the frame's
// second meeting and the next frame's first one. What a frame holds (vertices, batches, names, values) lives until its
// side is written again, that is, until it has been drawn.

// Batches that stay in buffers on the graphics card.
class CVBORenderBatch : public IRenderBatch
{
public:
    void SetBuffers(uint32_t vertices, uint32_t vertexCount, uint32_t indices, uint32_t count)
    {
        vertexBuffer = vertices;
        m_vertexCount = vertexCount;
        indexBuffer = indices;
        indexCount = count;
    }

    uint32_t vertexBuffer = 0;
    uint32_t indexBuffer = 0;
    uint32_t indexCount = 0;
    bool transparent = false;
};

// One side of the queue: everything that one frame draws.
struct SRenderFrame
{
    std::vector<SRenderOperation> operations;
    std::vector<STextureCommand> textureCommands;
    SFrameGeometry geometry;

    CVertexBlock texturedVertices; // one block for each vertex format
    CVertexBlock colouredVertices;
    CVertexBlock depthVertices;
    CVertexBlock strayVertices; // of batches without a format, which nobody draws

private:
    friend class CRenderQueue;

    IRenderBatch* NewBatch(const SVertexElement* format, eRenderMode mode, eRenderPrimitive primitive);
    CVBORenderBatch* NextPoolBatch(const SVertexElement* format, eRenderPrimitive primitive);
    CVertexBlock* BlockOf(const SVertexElement* format);
    std::string_view Store(std::string_view bytes, size_t alignment);
    void Clear();

    std::vector<std::unique_ptr<IRenderBatch>> m_batches; // used again each frame
    size_t m_batchesUsed = 0;
    std::vector<std::unique_ptr<CVBORenderBatch>> m_pool;
    size_t m_poolUsed = 0;
    CLinearAllocator m_allocator{2u << 20}; // what the operations name
    std::deque<std::string> m_overflow;     // and what did not fit
};

class CRenderQueue
{
public:
    static CRenderQueue& GetInstance();

    CRenderQueue() = default;
    CRenderQueue(const CRenderQueue&) = delete;
    CRenderQueue& operator=(const CRenderQueue&) = delete;
    virtual ~CRenderQueue() = default;

    // The main thread, between a frame's two meetings.

    // Called by the render manager, which first closes its open batch; everybody else goes through it.
    void PushOperation(const SRenderOperation& operation) { m_frames[m_write].operations.push_back(operation); }
    // Keeps a copy of a text or of other bytes for an operation of this frame.
    std::string_view Store(std::string_view bytes) { return m_frames[m_write].Store(bytes, 1); }
    // The same for a record.
    template <class Record> const Record* Keep(const Record& record)
    {
        static_assert(std::is_trivially_copyable_v<Record>);
        const std::string_view bytes(reinterpret_cast<const char*>(&record), sizeof(record));
        return reinterpret_cast<const Record*>(m_frames[m_write].Store(bytes, alignof(Record)).data());
    }
    // A load and an unload of one texture in one frame leave the later of the two; repeats are dropped.
    void AddTextureCommand(STextureCommand command);
    IRenderBatch* NewBatch(const SVertexElement* format, eRenderMode mode, eRenderPrimitive primitive)
    {
        return m_frames[m_write].NewBatch(format, mode, primitive);
    }
    CVBORenderBatch* NextPoolBatch(const SVertexElement* format, eRenderPrimitive primitive)
    {
        return m_frames[m_write].NextPoolBatch(format, primitive);
    }
    // The window as this frame is to be drawn for it.
    void SetGeometry(const SFrameGeometry& geometry) { m_frames[m_write].geometry = geometry; }

    // The render thread.

    // After the second meeting: what was written becomes what is read, and the other side is emptied.
    void SwapBuffers();
    SRenderFrame& ReadFrame() { return m_frames[1 - m_write]; }

    // Forgets both frames. Only while no render thread runs.
    void Clear();

private:
    SRenderFrame m_frames[2];
    int m_write = 0;
};
