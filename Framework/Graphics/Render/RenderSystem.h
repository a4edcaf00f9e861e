#pragma once

#include "Framework/Graphics/Management/PixelConversion.h"

#include <cstdint>
#include <memory>
#include <string_view>

class CTexture;

// Single operations and texture commands for the render thread. Main thread only, and never between a frame's second
// meeting and the next frame's first. Each operation lands behind everything drawn before it.
namespace RenderSystem
{

void Init();

void SetViewport(int x, int y, int width, int height); // pixels, from the bottom left corner of the window
void SetSwapInterval(int interval);

// Cuts off what is drawn until the matching PopScissor. Logical units; an inner rectangle only narrows the outer one.
void PushScissor(float x, float y, float width, float height);
void PopScissor();

// Without sources the shader is read from "Assets/Shaders/".
void AddShader(std::string_view name, std::string_view vertexSource = {}, std::string_view fragmentSource = {});
// Copies the value. Call it before the object that needs it asks for its batch.
void SetShaderParameter(uint32_t shaderId, std::string_view name, const void* data, uint32_t size);

void DeleteVertexBuffer(uint32_t* buffer);

// Queues nothing: the render manager binds textures itself. Always true.
bool BindTexture(CTexture* texture);

void LoadTexture(std::string_view name);
void UnloadTexture(std::string_view name);

// Makes a texture of 32-bit RGBA pixels. The render thread uploads it after this frame, so it must live on: register it
// with the texture manager, which then owns it.
std::unique_ptr<CTexture> CreateTexture(PixelBuffer pixels, int width, int height);
// Gives a texture new pixels of the size it has.
void UpdateTexture(CTexture* texture, PixelBuffer pixels);
// Sends the changed pixels of a texture to the graphics card again.
void ReuploadTexture(CTexture* texture);

} // namespace RenderSystem
