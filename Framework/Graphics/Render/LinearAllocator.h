#pragma once

#include <cstddef>
#include <memory>

class IAllocator
{
public:
    virtual ~IAllocator() = default;
    virtual void* Allocate(size_t size, size_t alignment) = 0; // null when there is no room; a power of two aligns
    virtual void Free(void* memory) = 0;
};

// Hands out one block piece by piece and takes all of it back at once.
class CLinearAllocator : public IAllocator
{
public:
    explicit CLinearAllocator(size_t capacity)
        : m_block(std::make_unique_for_overwrite<std::byte[]>(capacity)), m_capacity(capacity)
    {
    }

    void* Allocate(size_t size, size_t alignment) override
    {
        void* place = m_block.get() + m_offset;
        size_t room = m_capacity - m_offset;
        if (!std::align(alignment, size, place, room))
            return nullptr;
        m_offset = m_capacity - room + size;
        return place;
    }
    void Free(void*) override {}
    void Reset() { m_offset = 0; }

private:
    std::unique_ptr<std::byte[]> m_block;
    size_t m_capacity;
    size_t m_offset = 0;
};
