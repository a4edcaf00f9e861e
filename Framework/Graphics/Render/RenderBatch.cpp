/*
 * Grows the shared vertex blocks and moves a batch that is no longer last to the end of its block.
 */
#include "Framework/Graphics/Render/RenderBatch.h"

#include <cstring>
#include <new>

void CVertexBlock::Grow(uint32_t bytes)
{
    constexpr uint32_t c_FirstCapacity = 1500;
    constexpr uint64_t c_Most = 1u << 31;

    // Summed in 64 bits, so it cannot wrap.
    const uint64_t needed = uint64_t(m_size) + bytes;
    uint64_t capacity = m_capacity ? m_capacity : c_FirstCapacity;
    while (capacity < needed)
        capacity *= 2;
    if (capacity > c_Most)
        throw std::bad_alloc();
    void* const grown = std::realloc(m_data.get(), capacity);
    if (!grown)
        throw std::bad_alloc();
    // realloc has already freed the old memory; reset alone would free it twice.
    static_cast<void>(m_data.release());
    m_data.reset(static_cast<std::byte*>(grown));
    m_capacity = uint32_t(capacity);
}

void IRenderBatch::MoveToEnd()
{
    const uint32_t start = m_block->Size();
    std::byte* const end = m_block->Append(m_size);
    // Append may have moved the block, so the source address is taken only now.
    std::memcpy(end, m_block->Data() + m_start, m_size);
    m_start = start;
}
