/*
 * Adds to the plain OpenGL layer what belongs to the window: the context, the built-in shaders,
 * the projection and the presenting of finished frames. Init creates the context before anything
 * else, since the other steps make OpenGL calls, and Release undoes this in reverse. For each
 * frame, BeginFrame clears and sets the projection before the base class starts, and EndFrame
 * presents after the base class is done. Projection and ScissorPixels both centre the logical
 * screen in the view, so a change to one needs the same change in the other.
 */
#include "Framework/OpenGL/WinRenderLayer.h"

#include "Framework/Graphics/Shaders/ShaderManager.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/gl_context.h"

#include <glbinding/gl/gl.h>

#include <cctype>
#include <cstdlib>

using namespace gl;

namespace
{

const char* const c_TexturedVertex = "attribute vec4 Pos; attribute vec4 SrcColour; attribute vec2 TexCoordIn;"
                                     "uniform mat4 ModelViewProj; varying vec4 DstColour; varying vec2 TexCoordOut;"
                                     "void main(void) { DstColour = SrcColour; gl_Position = ModelViewProj * Pos;"
                                     " TexCoordOut = TexCoordIn; }";
// Multiplies the vertex colour by its alpha: (1, 0.5, 0, 0.5) becomes (0.5, 0.25, 0, 0.5). The
// alpha itself stays.
const char* const c_PremultiplyingVertex =
    "attribute vec4 Pos; attribute vec4 SrcColour; attribute vec2 TexCoordIn;"
    "uniform mat4 ModelViewProj; varying vec4 DstColour; varying vec2 TexCoordOut;"
    "void main(void) { DstColour = SrcColour; DstColour.rgb *= SrcColour.a; gl_Position = ModelViewProj * Pos;"
    " TexCoordOut = TexCoordIn; }";
const char* const c_ColouredVertex = "attribute vec4 Pos; attribute vec4 SrcColour;"
                                     "uniform mat4 ModelViewProj; varying vec4 DstColour;"
                                     "void main(void) { DstColour = SrcColour; gl_Position = ModelViewProj * Pos; }";
const char* const c_TexturedFragment =
    "varying  vec4 DstColour; varying  vec2 TexCoordOut; uniform sampler2D Texture; void main(void) { gl_FragColor = "
    "DstColour * texture2D(Texture, TexCoordOut); }";
const char* const c_ColouredFragment = "varying  vec4 DstColour; void main(void) { gl_FragColor = DstColour; }";
// Paints a faint green whatever the vertex colour is. With the blending set in Init, one layer
// over black gives a green of 0.1 and a second 0.19, so places that are drawn repeatedly stand
// out.
const char* const c_OverdrawFragment =
    "varying  vec4 DstColour; void main(void) { gl_FragColor = vec4(0.1,1.0,0.0,0.1); }";

// Null for GL_NO_ERROR as well as for codes without a name here; EndFrame logs neither.
const char* NameOfGlError(GLenum error)
{
    switch (error)
    {
    case GL_INVALID_ENUM:
        return "GL_INVALID_ENUM";
    case GL_INVALID_VALUE:
        return "GL_INVALID_VALUE";
    case GL_INVALID_OPERATION:
        return "GL_INVALID_OPERATION";
    case GL_STACK_OVERFLOW:
        return "GL_STACK_OVERFLOW";
    case GL_STACK_UNDERFLOW:
        return "GL_STACK_UNDERFLOW";
    case GL_OUT_OF_MEMORY:
        return "GL_OUT_OF_MEMORY";
    default:
        return nullptr;
    }
}

} // namespace

WinRenderLayer::~WinRenderLayer()
{
    Release();
}

bool WinRenderLayer::Init(const IBasePointers& services)
{
    if (!CreateContext())
        return false;
    // Set before the steps that can still fail, so that Release destroys the context after a
    // failed Init too.
    m_hasContext = true;
    QueryLimits();

    const auto* const version = reinterpret_cast<const char*>(glGetString(GL_VERSION));
    m_shader = nullptr;
    // glGetString can return null, and a std::string must not be built from that. The empty text
    // leads to version 1.0.
    m_shaders = std::make_unique<CShaderManager>(services.fileIO, VersionText(version ? version : ""));
    m_shaders->AddShader("default", c_TexturedVertex, c_TexturedFragment);
    m_shaders->AddShader("default_premultiplyalpha", c_PremultiplyingVertex, c_TexturedFragment);
    m_shaders->AddShader("coloured", c_ColouredVertex, c_ColouredFragment);
    m_shaders->AddShader("overdraw", c_ColouredVertex, c_OverdrawFragment);
    if (!SetShader(StringHelper::HashFNV1a("default")))
        return false;

    glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
    glClear(GL_COLOR_BUFFER_BIT);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_BLEND);
    return true;
}

void WinRenderLayer::Release()
{
    if (!m_hasContext)
        return;
    // Shaders go while the context still exists, as OpenGL objects cannot be deleted without one.
    m_shader = nullptr;
    m_shaders.reset();
    DestroyContext();
    m_hasContext = false;
}

void WinRenderLayer::QueryLimits()
{
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    CScreenSettings::GetInstance().maxTextureSize = largest;
    s_nonPowerOfTwoTextures = true;
}

std::string WinRenderLayer::VersionText(const std::string& driverText)
{
    int major = 1;
    int minor = 0;
    if (const size_t digit = driverText.find_first_of("0123456789"); digit != std::string::npos)
    {
        char* end = nullptr;
        major = int(std::strtol(driverText.c_str() + digit, &end, 10));
        // end[1] is read just when end[0] is a dot, so the test stays within the text. The cast is
        // needed because isdigit is undefined for negative characters.
        if (end[0] == '.' && std::isdigit(static_cast<unsigned char>(end[1])))
            minor = int(std::strtol(end + 1, nullptr, 10));
    }
    return StringHelper::Format("%d.%d", major, minor);
}

CMatrix4 WinRenderLayer::Projection(const SFrameGeometry& g)
{
    CMatrix4 result;
    // Keeps the divisions below from dividing by zero, for example while the window has no area.
    if (g.viewWidth < 1 || g.viewHeight < 1 || g.height < 1)
        return result;
    // The logical width at the view's aspect; the logical screen lies in its middle.
    const float width = float(g.viewWidth) * float(g.height) / float(g.viewHeight);
    // For a view of 2000 by 1000 and a logical screen of 800 by 500, width is 1000. Then x = 0
    // lands at -0.8 and x = 800 at 0.8, which leaves equal strips at both sides. The negative y
    // factor puts y = 0 at the top, 1, and y = 500 at the bottom, -1.
    result.m[0][0] = 2.0f / width;
    result.m[1][1] = -2.0f / float(g.height);
    result.m[2][2] = -0.1f;
    result.m[3][0] = -1.0f + (width - float(g.width)) / width;
    result.m[3][1] = 1.0f;
    return result;
}

void WinRenderLayer::BeginFrame(const SFrameGeometry& geometry)
{
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    m_projection.current = Projection(geometry);
    GLRenderLayer::BeginFrame(geometry);
}

void WinRenderLayer::EndFrame()
{
    GLRenderLayer::EndFrame();
    glFlush();
    PresentFrame();
    // Reads one error and clears it, so what is logged can stem from an earlier call anywhere in
    // the frame.
    const GLenum error = glGetError();
    if (const char* name = NameOfGlError(error))
        QZLog("OpenGL error %x, '%s'.", uint32_t(error), name);
}

void WinRenderLayer::SetViewport(const SSetViewport& v)
{
    // OpenGL wants the lower left corner and a size, not four edges: left 10 and right 110 become
    // a width of 100.
    glViewport(int(v.left), int(v.bottom), int(v.right - v.left), int(v.top - v.bottom));
}

WinRenderLayer::SPixels WinRenderLayer::ScissorPixels(const SFrameGeometry& g, const SScissorRectangle& r)
{
    const float beside = 0.5f * (float(g.viewWidth) - float(g.width) * g.scale); // the pixels at each side
    // OpenGL counts scissor rows from the bottom, the rectangle from the top. In the same view,
    // with a scale of 2, beside is 200; a rectangle at (10, 100) of 30 by 50 starts at x = 220 and
    // y = (500 - 100 - 50) * 2 = 700, before the view's own offset, and measures 60 by 100.
    // Fractions are cut off.
    return {int(r.x * g.scale + beside + float(g.viewX)),
            int((float(g.height) - r.y - r.height) * g.scale + float(g.viewY)), int(r.width * g.scale),
            int(r.height * g.scale)};
}

void WinRenderLayer::ApplyScissor(const SScissorRectangle& rectangle)
{
    if (!m_active)
        return;
    const SPixels pixels = ScissorPixels(m_geometry, rectangle);
    glEnable(GL_SCISSOR_TEST);
    glScissor(pixels.x, pixels.y, pixels.width, pixels.height);
}

// The leading colons pick the global function; without them the method would call itself
// endlessly.
void WinRenderLayer::SetSwapInterval(int interval)
{
    ::SetSwapInterval(interval);
}
