#pragma once

#include <string>

// The OpenGL context of the window. All but the probe belong to the render thread.

enum class ProbeFailure
{
    None,
    Window,      // no window at all
    PixelFormat, // no window that OpenGL can draw into
    Context,     // no context
    Current      // a context that cannot be made current
};

// Opens a hidden window with a context and returns the text of its OpenGL version; empty on failure. Main thread,
// before the real window is opened.
std::string ProbeOpenGL(ProbeFailure* failure = nullptr);

// Creates the context of the window, makes it current on this thread and binds glbinding's functions to it: after true,
// the functions of the namespace gl can be called here.
bool CreateContext();
void DestroyContext();

void PresentFrame();
void SetSwapInterval(int interval); // while the window has the keyboard's focus, else 0; a driver may refuse
