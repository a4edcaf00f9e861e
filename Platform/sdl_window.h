#pragma once

struct SDL_Window;
union SDL_Event;

// For the sources of this folder: the open window, or null.
SDL_Window* GetSdlWindow();

// Starts SDL's video part once for the process. False without a display.
bool StartVideo();

// Whether SDL 2 is only a layer on top of SDL 3. That counts its patches from 50, where SDL 2 itself never came.
bool IsOnTopOfSdl3();

// Puts what the event means to the game in line for NextEvent.
void TranslateEvent(const SDL_Event& event);
