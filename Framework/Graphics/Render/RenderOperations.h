#pragma once

#include "Framework/Graphics/Render/RenderTypes.h"
#include "Framework/Math/Matrix4.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

class CEventManager;
class IRenderBatch;

// What the main thread asks of OpenGL, in drawing order. The render thread carries the operations out one frame later.
// A frame can have thousands of them, so they are small: what takes more than two words is kept by the frame, and the
// operation points to it. See CRenderQueue::Keep and Store.

struct SDrawBatch
{
    const IRenderBatch* batch;
};

struct SBindTexture
{
    CTexture* texture;
    int unit;
};

// Units of the logical screen, from its top left corner.
struct SPushScissor
{
    float x, y, width, height;
};

struct SPopScissor
{
};

struct SPlatformHook
{
};

// Pixels of the window, from its bottom left corner.
struct SSetViewport
{
    float left, right, bottom, top;
};

struct SSetSwapInterval
{
    uint8_t interval; // 1 waits for the screen, 0 does not
};

struct SSetRenderState
{
    eRenderToggle state;
    int32_t value;
};

// Without sources the shader is read from its files.
struct SAddShader
{
    std::string_view name, vertexSource, fragmentSource;
};

struct SUseShader
{
    uint32_t shaderId;
};

struct SSetShaderParameter
{
    uint32_t shaderId;
    std::string_view name;
    uint32_t nameHash; // 0: look it up by its name
    std::string_view data;
    uint32_t offset; // into the parameter, in bytes
};

struct SSetProjection
{
    float left, right, bottom, top;
    bool reset; // back to the projection before
};

struct SLoadProjection
{
    const CMatrix4* matrix;
};

struct SPushProjection
{
};

struct SPopProjection
{
};

struct SActivateFrameBuffer
{
    std::string_view name; // empty: back to the window
    float x, y;
    float scale;
    bool clear;
};

// Buffers are known by a pointer to the variable that holds their OpenGL name.
struct SDeleteVertexBuffer
{
    uint32_t* buffer;
    bool generate; // a new one in its place
};

struct SBindBuffer
{
    const uint32_t* buffer;
    eBufferTarget target;
};

struct SBufferData
{
    const uint32_t* buffer; // as its owner knows it; only that thread reads and writes what it points to
    uint32_t name;
    eBufferTarget target;
    uint32_t size;
    const void* data;
    eDataUsage usage;
    CEventManager* eventManager; // told when it is done; may be null
};

// The owner learns the new name from an event.
struct SCreateBuffer : SBufferData
{
};

struct SDrawBuffers
{
    eRenderPrimitive primitive;
    const SVertexElement* format;
    uint32_t vertexBuffer;
    uint32_t indexBuffer;
    uint32_t indexCount;
    uint32_t indexOffset;
};

// The place of a kind in this list is its number (eRenderOperation). All of them are plain values, so that a frame's
// thousands of operations are written and dropped without a step for each.
using SRenderOperation =
    std::variant<SDrawBatch, SBindTexture, SPushScissor, SPopScissor, SPlatformHook, SSetViewport, SSetSwapInterval,
                 SSetRenderState, const SAddShader*, SUseShader, const SSetShaderParameter*, const SSetProjection*,
                 SLoadProjection, SPushProjection, SPopProjection, const SActivateFrameBuffer*, SDeleteVertexBuffer,
                 SBindBuffer, const SBufferData*, const SCreateBuffer*, const SDrawBuffers*>;

static_assert(std::is_trivially_copyable_v<SRenderOperation> && sizeof(SRenderOperation) <= 24);

enum class eRenderOperation : size_t
{
    DrawBatch = 0,
    BindTexture = 1,
    PushScissor = 2,
    PopScissor = 3,
    PlatformHook = 4,
    SetViewport = 5,
    SetSwapInterval = 6,
    SetRenderState = 7,
    AddShader = 8,
    UseShader = 9,
    SetShaderParameter = 10,
    SetProjection = 11,
    LoadProjection = 12,
    PushProjection = 13,
    PopProjection = 14,
    ActivateFrameBuffer = 15,
    DeleteVertexBuffer = 16,
    BindBuffer = 17,
    BufferData = 18,
    CreateBuffer = 19,
    DrawBuffers = 20
};

inline eRenderOperation TypeOf(const SRenderOperation& operation)
{
    return eRenderOperation(operation.index());
}

// Commands that move textures to and from the graphics card. They run between two frames, with the texture manager
// locked, before the frame that they were queued in is drawn.

struct SLoadTexture
{
    std::string name;
};

struct SUnloadTexture
{
    std::string name; // asked again every frame while the texture is still being loaded
};

struct SUploadTexture
{
    CTexture* texture;
};

struct SReuploadTexture
{
    CTexture* texture;
};

struct SUpdateTextureRectangle
{
    CTexture* texture;
    int x, y, width, height;
    ePixelDataFormat format;
    ePixelDataType type;
    void* pixels;
    bool freePixels; // with free(), afterwards
};

struct SFrameBufferSetup
{
    std::string name;
    CTexture* texture = nullptr;
    bool depthAndStencil = false;
};

struct SDeleteFrameBuffer
{
    std::string name;
};

// Here too the place is the number (eTextureCommand).
using STextureCommand = std::variant<SLoadTexture, SUnloadTexture, SUploadTexture, SReuploadTexture,
                                     SUpdateTextureRectangle, SFrameBufferSetup, SDeleteFrameBuffer>;
