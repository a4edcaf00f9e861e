/*
 * Translates the engine's enumerations into the numbers that OpenGL calls expect. The functions
 * keep no state and do not depend on each other; apart from the log they have no effect. Most are
 * a plain switch, while blend functions are looked up by the position of their bit. Results are
 * plain uint32_t, so that the header can declare them without including the OpenGL headers;
 * callers turn them back into the OpenGL type.
 */
#include "Framework/OpenGL/GLRenderLayer.h"
#include "Framework/Utilities/Logger.h"

#include <glbinding/gl/gl.h>

#include <iterator>

using namespace gl;

// Points and values without a case share the last return, so an unknown primitive is drawn as
// points, without a log entry.
uint32_t GLRenderLayer::GenericToAPI_Primitive(eRenderPrimitive primitive)
{
    switch (primitive)
    {
    case eRenderPrimitive::Triangles:
        return uint32_t(GL_TRIANGLES);
    case eRenderPrimitive::TriangleStrip:
        return uint32_t(GL_TRIANGLE_STRIP);
    case eRenderPrimitive::TriangleFan:
        return uint32_t(GL_TRIANGLE_FAN);
    case eRenderPrimitive::Lines:
        return uint32_t(GL_LINES);
    case eRenderPrimitive::LineStrip:
        return uint32_t(GL_LINE_STRIP);
    case eRenderPrimitive::LineLoop:
        return uint32_t(GL_LINE_LOOP);
    case eRenderPrimitive::Points:
        break;
    }
    return uint32_t(GL_POINTS);
}

// The switch has no default, so a compiler that warns about unhandled enumerators will point here
// when eComponentType grows. The result must match the size of the stored components, or OpenGL
// reads the vertices wrongly.
uint32_t GLRenderLayer::ComponentTypeToGLType(eComponentType type)
{
    switch (type)
    {
    case eComponentType::Byte:
        return uint32_t(GL_BYTE);
    case eComponentType::UnsignedByte:
        return uint32_t(GL_UNSIGNED_BYTE);
    case eComponentType::Short:
        return uint32_t(GL_SHORT);
    case eComponentType::UnsignedShort:
        return uint32_t(GL_UNSIGNED_SHORT);
    case eComponentType::Int:
        return uint32_t(GL_INT);
    case eComponentType::UnsignedInt:
        return uint32_t(GL_UNSIGNED_INT);
    case eComponentType::Float:
        return uint32_t(GL_FLOAT);
    }
    QZLog("Unknown component type %lu", type);
    return 0;
}

// A value without a case is logged and then treated as a vertex buffer.
uint32_t GLRenderLayer::GenericToAPI_BufferTarget(eBufferTarget target)
{
    switch (target)
    {
    case eBufferTarget::Vertices:
        return uint32_t(GL_ARRAY_BUFFER);
    case eBufferTarget::Indices:
        return uint32_t(GL_ELEMENT_ARRAY_BUFFER);
    }
    QZLog("Unhandled buffer target: %d.", target);
    return uint32_t(GL_ARRAY_BUFFER);
}

// The usage is a hint to the driver: a poor choice can cost speed but does not change what is
// drawn. That is why a fallback does no harm to the picture.
uint32_t GLRenderLayer::GenericToAPI_DataUsage(eDataUsage usage)
{
    switch (usage)
    {
    case eDataUsage::Stream:
        return uint32_t(GL_STREAM_DRAW);
    case eDataUsage::Static:
        return uint32_t(GL_STATIC_DRAW);
    case eDataUsage::Dynamic:
        return uint32_t(GL_DYNAMIC_DRAW);
    }
    QZLog("Unhandled data usage: %d.", usage);
    return uint32_t(GL_DYNAMIC_DRAW);
}

// Names the faces that are left out, not those that are drawn. The fallback, back faces, is also
// OpenGL's initial mode and the initial value of m_cullFaceMode.
uint32_t GLRenderLayer::GenericToAPI_CullFaceMode(eCullFaceMode mode)
{
    switch (mode)
    {
    case eCullFaceMode::Front:
        return uint32_t(GL_FRONT);
    case eCullFaceMode::Back:
        return uint32_t(GL_BACK);
    case eCullFaceMode::FrontAndBack:
        return uint32_t(GL_FRONT_AND_BACK);
    }
    QZLog("Unhandled cull-face-mode: %d.", mode);
    return uint32_t(GL_BACK);
}

// Says which channels a pixel has; GenericToAPI_PixelDataType says how they are stored. OpenGL
// takes the two as a pair and rejects some combinations: the 5_6_5 type goes with RGB, the 4_4_4_4
// and 5_5_5_1 types with four channels.
uint32_t GLRenderLayer::GenericToAPI_PixelDataFormat(ePixelDataFormat format)
{
    switch (format)
    {
    case ePixelDataFormat::Alpha:
        return uint32_t(GL_ALPHA);
    case ePixelDataFormat::RGB:
        return uint32_t(GL_RGB);
    case ePixelDataFormat::RGBA:
        return uint32_t(GL_RGBA);
    case ePixelDataFormat::Luminance:
        return uint32_t(GL_LUMINANCE);
    case ePixelDataFormat::LuminanceAlpha:
        return uint32_t(GL_LUMINANCE_ALPHA);
    }
    QZLog("Unhandled pixel data format: %d.", format);
    return uint32_t(GL_RGBA);
}

uint32_t GLRenderLayer::GenericToAPI_PixelDataType(ePixelDataType type)
{
    switch (type)
    {
    case ePixelDataType::UnsignedByte:
        return uint32_t(GL_UNSIGNED_BYTE);
    case ePixelDataType::UnsignedShort565:
        return uint32_t(GL_UNSIGNED_SHORT_5_6_5);
    case ePixelDataType::UnsignedShort4444:
        return uint32_t(GL_UNSIGNED_SHORT_4_4_4_4);
    case ePixelDataType::UnsignedShort5551:
        return uint32_t(GL_UNSIGNED_SHORT_5_5_5_1);
    }
    QZLog("Unhandled pixel data type: %d.", type);
    // Forms a valid pair with GL_RGBA, the fallback for the format.
    return uint32_t(GL_UNSIGNED_SHORT_4_4_4_4);
}

// With weighted colours of 0.7 from the source and 0.2 from the target, Add gives 0.9, Subtract
// 0.5 and ReverseSubtract -0.5, which an ordinary colour buffer stores as 0.
uint32_t GLRenderLayer::GenericToAPI_BlendEquation(eBlendEquation equation)
{
    switch (equation)
    {
    case eBlendEquation::Add:
        return uint32_t(GL_FUNC_ADD);
    case eBlendEquation::Subtract:
        return uint32_t(GL_FUNC_SUBTRACT);
    case eBlendEquation::ReverseSubtract:
        return uint32_t(GL_FUNC_REVERSE_SUBTRACT);
    }
    QZLog("Unhandled blend equation: %d.", equation);
    return 0;
}

uint32_t GLRenderLayer::GenericToAPI_BlendFunction(eBlendFunc function)
{
    // In the order of their bits.
    const GLenum functions[] = {GL_ZERO,
                                GL_ONE,
                                GL_SRC_COLOR,
                                GL_ONE_MINUS_SRC_COLOR,
                                GL_DST_COLOR,
                                GL_ONE_MINUS_DST_COLOR,
                                GL_SRC_ALPHA,
                                GL_ONE_MINUS_SRC_ALPHA,
                                GL_DST_ALPHA,
                                GL_ONE_MINUS_DST_ALPHA,
                                GL_SRC_ALPHA_SATURATE,
                                GL_CONSTANT_COLOR,
                                GL_ONE_MINUS_CONSTANT_COLOR,
                                GL_CONSTANT_ALPHA,
                                GL_ONE_MINUS_CONSTANT_ALPHA};
    // The place in the table is the number of the bit: GL_SRC_ALPHA stands at index 6 and so
    // belongs to the value 1 << 6, or 64. Inserting an entry in the middle would shift the meaning
    // of those after it.
    for (size_t bit = 0; bit < std::size(functions); ++bit)
        if (function == eBlendFunc(1 << bit))
            return uint32_t(functions[bit]);
    // Reached by 0 and by values with several bits set, since the comparison is for equality and
    // not for a contained bit.
    QZLog("Unhandled blend func: %d.", function);
    return uint32_t(GL_ONE);
}
