#pragma once

#include "Framework/Graphics/Colour.h"

#include <cstddef>
#include <cstdint>

class CTexture;

// What a scene node is to the renderer. The render manager derives everything else from it: render mode (the same
// number), primitive and vertex format.
enum class eBaseObjectType : int32_t
{
    Textured = 0,
    Coloured = 1,
    Lines = 2,
    LineStrip = 3,
    Points = 4,
    TriangleFan = 5,
    TriangleStrip = 6,
    Transformed = 7,  // textured, with depth and a matrix of its own
    VertexBuffer = 8, // textured, with depth, from buffers that stay on the graphics card
    None = 9          // draws nothing of its own
};

enum class eRenderMode : int32_t
{
    Textured = 0,
    Coloured = 1,
    Lines = 2,
    LineStrip = 3,
    Points = 4,
    TriangleFan = 5,
    TriangleStrip = 6,
    Transformed = 7,
    VertexBuffer = 8,
    Unknown = 9
};

enum class eRenderPrimitive : int32_t
{
    Triangles = 0,
    TriangleStrip = 1,
    TriangleFan = 2,
    Lines = 3,
    LineStrip = 4,
    LineLoop = 5,
    Points = 6
};

enum class eComponentType : int32_t
{
    Byte = 0,
    UnsignedByte = 1,
    Short = 2,
    UnsignedShort = 3,
    Int = 4,
    UnsignedInt = 5,
    Float = 6
};

enum class eBufferTarget : int32_t
{
    Vertices = 0,
    Indices = 1
};

enum class eDataUsage : int32_t
{
    Stream = 0,
    Static = 3,
    Dynamic = 6
};

enum class eCullFaceMode : int32_t
{
    Front = 1,
    Back = 2,
    FrontAndBack = 3
};

enum class ePixelDataFormat : int32_t
{
    Alpha = 0,
    RGB = 1,
    RGBA = 2,
    Luminance = 3,
    LuminanceAlpha = 4
};

enum class ePixelDataType : int32_t
{
    UnsignedByte = 0,
    UnsignedShort565 = 1,
    UnsignedShort4444 = 2,
    UnsignedShort5551 = 3
};

enum class eBlendEquation : int32_t
{
    Add = 0,
    Subtract = 1,
    ReverseSubtract = 2
};

enum class eBlendFunc : int32_t
{
    Zero = 1,
    One = 2,
    SourceColour = 4,
    OneMinusSourceColour = 8,
    DestinationColour = 16,
    OneMinusDestinationColour = 32,
    SourceAlpha = 64,
    OneMinusSourceAlpha = 128,
    DestinationAlpha = 256,
    OneMinusDestinationAlpha = 512,
    SourceAlphaSaturate = 1024,
    ConstantColour = 2048,
    OneMinusConstantColour = 4096,
    ConstantAlpha = 8192,
    OneMinusConstantAlpha = 16384
};

// Index of a depth or stencil comparison.
enum class eComparison : int32_t
{
    Never = 0,
    Less = 1,
    Equal = 2,
    LessOrEqual = 3,
    Greater = 4,
    NotEqual = 5,
    GreaterOrEqual = 6,
    Always = 7
};

// The states that the operation "set render state" reaches, with what its value means.
enum class eRenderToggle : int32_t
{
    DepthTest = 1,
    DepthFunction = 2, // eComparison
    CullFace = 3,
    CullFaceMode = 4, // eCullFaceMode
    Blend = 5,
    BlendFunction = 6, // eBlendFunc: source in the upper 16 bits, destination in the lowest 8
    BlendEquation = 7, // eBlendEquation
    ColourMask = 8,    // a byte each for red, green, blue and alpha, from the lowest
    DepthMask = 9,
    PolygonOffset = 10,
    PolygonOffsetFactor = 11, // the bits of a float
    PolygonOffsetUnits = 12,  // the bits of a float
    Clear = 14,               // bit 0 depth, bit 1 stencil, bit 2 colour
    StencilTest = 15,
    StencilFunction = 16, // eComparison in the upper 16 bits, the reference in the lowest 8
    StencilMask = 17,
    StencilOperation = 18 // 0 keep, 1 zero, 2 replace, 3 up, 4 up and wrap, 5 down, 6 down and wrap, 7 invert
};

// The attribute slots that every shader shares, bound by name before it is linked.
enum class eShaderAttribute : int32_t
{
    Pos = 0,
    SrcColour = 1,
    Normal = 2,
    TexCoordIn = 3,
    TexCoord1In = 4,
    TexCoord7In = 10,
    MatrixIndices = 11,
    BoneWeights = 12
};
constexpr int c_ShaderAttributes = 13;
constexpr int c_TextureUnits = 8;

// Vertices as scene objects write them and as OpenGL reads them.
struct STexturedVertex
{
    float x, y;
    CRGBA colour;
    float u, v;
};

struct SColouredVertex
{
    float x, y;
    CRGBA colour;
};

struct SDepthVertex
{
    float x, y, z;
    CRGBA colour;
    float u, v;
};

// One attribute of a vertex format. A format is an array of them, ended by one with attribute -1.
struct SVertexElement
{
    int attribute;
    int components;
    eComponentType type;
    bool normalised;
    int stride;
    int offset;
};

inline constexpr SVertexElement c_TexturedFormat[] = {
    {int(eShaderAttribute::Pos), 2, eComponentType::Float, false, sizeof(STexturedVertex), 0},
    {int(eShaderAttribute::SrcColour), 4, eComponentType::UnsignedByte, true, sizeof(STexturedVertex), 8},
    {int(eShaderAttribute::TexCoordIn), 2, eComponentType::Float, false, sizeof(STexturedVertex), 12},
    {-1, 0, eComponentType::Float, false, 0, 0}};

inline constexpr SVertexElement c_ColouredFormat[] = {
    {int(eShaderAttribute::Pos), 2, eComponentType::Float, false, sizeof(SColouredVertex), 0},
    {int(eShaderAttribute::SrcColour), 4, eComponentType::UnsignedByte, true, sizeof(SColouredVertex), 8},
    {-1, 0, eComponentType::Float, false, 0, 0}};

inline constexpr SVertexElement c_DepthFormat[] = {
    {int(eShaderAttribute::Pos), 3, eComponentType::Float, false, sizeof(SDepthVertex), 0},
    {int(eShaderAttribute::SrcColour), 4, eComponentType::UnsignedByte, true, sizeof(SDepthVertex), 12},
    {int(eShaderAttribute::TexCoordIn), 2, eComponentType::Float, false, sizeof(SDepthVertex), 16},
    {-1, 0, eComponentType::Float, false, 0, 0}};

static_assert(sizeof(STexturedVertex) == 20 && sizeof(SColouredVertex) == 12 && sizeof(SDepthVertex) == 24);

// What the render manager must know of an object to find a batch for it.
struct SObjectDrawState
{
    CTexture* texture = nullptr; // of textured kinds
    uint32_t shaderId = 0;       // of textured kinds; the others are drawn with "coloured"
    eBaseObjectType type = eBaseObjectType::None;
};

// Anything that draws itself through the render manager. CBasePositionableObject is one: a bare node answers with its
// type alone, a textured object adds its texture and its shader. One virtual call tells all, so that neither a cast nor
// a second call is paid for each sprite.
class IRenderable
{
public:
    virtual SObjectDrawState GetDrawState() const = 0;

protected:
    ~IRenderable() = default;
};
