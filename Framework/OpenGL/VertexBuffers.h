#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Graphics/Render/RenderTypes.h"

#include <cstdint>

// Tell the owner of a buffer on the graphics card what became of it. Buffers are known by the variable that holds their
// OpenGL name.

class CVBOCreatedEvent : public IEvent
{
public:
    CVBOCreatedEvent(const uint32_t* buffer_, eBufferTarget target_, uint32_t name_)
        : buffer(buffer_), target(target_), name(name_)
    {
    }

    const uint32_t* buffer;
    eBufferTarget target;
    uint32_t name;
};

class CVBODataEvent : public IEvent
{
public:
    explicit CVBODataEvent(const uint32_t* buffer_) : buffer(buffer_) {}

    const uint32_t* buffer;
};
