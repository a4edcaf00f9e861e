#pragma once

#include "Framework/Graphics/Render/RenderTypes.h"
#include "Framework/Math/Matrix4.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

// Memory that grows by doubling and is kept from frame to frame.
class CVertexBlock
{
public:
    std::byte* Data() const { return m_data.get(); }
    uint32_t Size() const { return m_size; }
    void Clear() { m_size = 0; }

    // Makes the block longer and returns where the new bytes begin. They are not set to anything.
    std::byte* Append(uint32_t bytes)
    {
        if (bytes > m_capacity - m_size)
            Grow(bytes);
        std::byte* const end = m_data.get() + m_size;
        m_size += bytes;
        return end;
    }

private:
    struct SFree
    {
        void operator()(std::byte* data) const { std::free(data); }
    };

    void Grow(uint32_t bytes);

    std::unique_ptr<std::byte[], SFree> m_data;
    uint32_t m_size = 0;
    uint32_t m_capacity = 0;
};

// One draw call: vertices of one format, drawn with one shader and one set of textures.
//
// The vertices of a frame lie together, one block for each format, and a batch is a stretch of its block: the render
// thread hands each block to OpenGL once and draws its stretches. Only the batch that was opened last may grow in
// place; an older one that is appended to moves to the end first.
class IRenderBatch
{
public:
    virtual ~IRenderBatch() = default;

    // Begins an empty batch at the end of its block.
    void Start(const SVertexElement* format, CVertexBlock* block, eRenderMode mode, eRenderPrimitive primitive)
    {
        m_format = format;
        m_block = block;
        m_start = block->Size();
        m_size = 0;
        m_vertexCount = 0;
        m_mode = mode;
        m_primitive = primitive;
        m_extras.reset();
    }

    // Room for more vertices at the end of the batch. The caller writes all of them before anything else is drawn.
    template <class Vertex> Vertex* Append(uint32_t count)
    {
        return reinterpret_cast<Vertex*>(AppendBytes(count, count * uint32_t(sizeof(Vertex))));
    }

    eRenderMode Mode() const { return m_mode; }
    eRenderPrimitive Primitive() const { return m_primitive; }
    const SVertexElement* Format() const { return m_format; }
    uint32_t VertexCount() const { return m_vertexCount; }
    // Where its vertices begin in the frame's block of its format, in bytes.
    uint32_t FirstByte() const { return m_start; }
    const std::byte* Vertices() const { return m_block->Data() + m_start; }

    // What only few batches have.
    struct SExtras
    {
        CMatrix4 modelMatrix;          // where render mode "transformed" puts the vertices
        std::vector<uint16_t> indices; // into the batch's vertices; none: they are drawn in order
    };
    SExtras& Extras()
    {
        if (!m_extras)
            m_extras = std::make_unique<SExtras>();
        return *m_extras;
    }
    const SExtras* GetExtras() const { return m_extras.get(); }

protected:
    uint32_t m_vertexCount = 0;

private:
    std::byte* AppendBytes(uint32_t count, uint32_t bytes)
    {
        if (m_start + m_size != m_block->Size())
            MoveToEnd();
        m_vertexCount += count;
        m_size += bytes;
        return m_block->Append(bytes);
    }
    void MoveToEnd();

    const SVertexElement* m_format = nullptr;
    CVertexBlock* m_block = nullptr;
    uint32_t m_start = 0;
    uint32_t m_size = 0;
    std::unique_ptr<SExtras> m_extras;
    eRenderMode m_mode = eRenderMode::Unknown;
    eRenderPrimitive m_primitive = eRenderPrimitive::Triangles;
};
