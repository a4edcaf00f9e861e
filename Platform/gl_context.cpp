#include "Platform/gl_context.h"

#include "Platform/sdl_window.h"

#include <SDL2/SDL.h>
#include <glbinding/Binding.h>

#include <utility>

namespace
{

SDL_GLContext s_context = nullptr;
int s_swapInterval = 1;  // while the player is at the window
int s_toldInterval = -1; // what SDL was last told for this context; -1: nothing yet

constexpr unsigned c_glVersion = 0x1F02;

std::string FailProbe(ProbeFailure* failure, ProbeFailure reason)
{
    if (failure)
        *failure = reason;
    return {};
}

using Function = void (*)();

[[maybe_unused]] Function FindFunction(const char* name)
{
    return reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
}

// Version 2 of glbinding looks the functions up itself; version 3 wants to be told how.
template <typename Binding> void BindFunctions(glbinding::ContextHandle context)
{
    if constexpr (requires { Binding::initialize(context, FindFunction, true, false); })
        Binding::initialize(context, FindFunction, true, false);
    else
        Binding::initialize(context, true, false);
}

} // namespace

std::string ProbeOpenGL(ProbeFailure* failure)
{
    FailProbe(failure, ProbeFailure::None);
    if (!StartVideo())
        return FailProbe(failure, ProbeFailure::Window);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 1, 1, SDL_WINDOW_HIDDEN | SDL_WINDOW_OPENGL);
    if (!window)
    {
        // With a plain window, it is the pixel format that is missing.
        window = SDL_CreateWindow("", 0, 0, 1, 1, SDL_WINDOW_HIDDEN);
        const ProbeFailure reason = window ? ProbeFailure::PixelFormat : ProbeFailure::Window;
        SDL_DestroyWindow(window);
        return FailProbe(failure, reason);
    }
    std::string version;
    if (SDL_GLContext context = SDL_GL_CreateContext(window); !context)
    {
        FailProbe(failure, ProbeFailure::Context);
    }
    else
    {
        using GetStringFunction = const unsigned char* (*)(unsigned);
        const auto getString = reinterpret_cast<GetStringFunction>(SDL_GL_GetProcAddress("glGetString"));
        if (SDL_GL_MakeCurrent(window, context) != 0 || !getString)
            FailProbe(failure, ProbeFailure::Current);
        else if (const unsigned char* text = getString(c_glVersion))
            version = reinterpret_cast<const char*>(text);
        SDL_GL_MakeCurrent(window, nullptr);
        SDL_GL_DeleteContext(context);
    }
    SDL_DestroyWindow(window);
    return version;
}

bool CreateContext()
{
    SDL_Window* window = GetSdlWindow();
    s_context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!s_context)
        return false;
    SDL_GL_MakeCurrent(window, s_context);
    s_toldInterval = -1;
    // With the context's own handle: asked for the current one, glbinding looks for an X context, which there may not
    // be. Each function is looked up when it is first called, since all together take a tenth of a second.
    BindFunctions<glbinding::Binding>(reinterpret_cast<glbinding::ContextHandle>(s_context));
    return true;
}

void DestroyContext()
{
    if (s_context)
    {
        glbinding::Binding::releaseContext(reinterpret_cast<glbinding::ContextHandle>(s_context));
        SDL_GL_MakeCurrent(GetSdlWindow(), nullptr);
        SDL_GL_DeleteContext(s_context);
        s_context = nullptr;
    }
}

// Drivers show a covered window once a second: a game that waited for that would hold a co-op partner up.
void PresentFrame()
{
    SDL_Window* window = GetSdlWindow();
    const int interval = SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS ? s_swapInterval : 0;
    if (std::exchange(s_toldInterval, interval) != interval)
        SDL_GL_SetSwapInterval(interval);
    SDL_GL_SwapWindow(window);
}

void SetSwapInterval(int interval)
{
    s_swapInterval = interval;
}
