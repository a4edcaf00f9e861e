#pragma once

struct SDL_Window;

// For the sources of this folder: the open window, or null.
SDL_Window* GetSdlWindow();

// Starts SDL's video part once for the process. False without a display.
bool StartVideo();
