#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

struct SPixel
{
    uint8_t r = 0, g = 0, b = 0, a = 0; // not premultiplied
};

struct SPicture
{
    int width = 0;
    int height = 0;
    std::vector<SPixel> pixels; // row by row

    SPicture() = default;
    SPicture(int width, int height) : width(width), height(height), pixels(static_cast<size_t>(width) * height) {}

    SPixel& At(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    const SPixel& At(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
};

// Draws an SVG file; `scale` pixels for each of its own. Throws when it cannot be read.
SPicture RenderSVG(const std::filesystem::path& file, double scale);
// The same for the text of one; an error names it by `name`.
SPicture RenderSVGText(const std::string& text, const std::string& name = "the drawing", double scale = 1.0);
SPicture ReadPNG(const std::filesystem::path& file);

// Each new pixel is the mean of what it covers.
SPicture ScaleDown(const SPicture& picture, int width, int height);

// How an image is stored; the name is also the ending of its file.
//
//     png   exactly as drawn: sheets of small cells
//     jpg   without transparency: tracks and other pictures that fill the screen
//     jpng  the colours as JPEG and the transparency as PNG, in one file: large painted pictures with soft edges
//
// Throws when the file cannot be written or there is no such type.
void WritePicture(const std::filesystem::path& file, const SPicture& picture, const std::string& type);

// Gives transparent pixels the colour of their nearest neighbours, `steps` pixels far: the filter that draws a sprite
// between its pixels mixes them in, and would darken its edges.
void SpreadColours(SPicture& picture, int steps);
