#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Pixels of a test picture, 1 to 4 channels, row by row.
struct STestImage
{
    int width = 0;
    int height = 0;
    int channels = 0;
    std::vector<uint8_t> pixels;

    uint8_t* At(int x, int y) { return &pixels[(static_cast<size_t>(y) * width + x) * channels]; }
};

// Colours that run over the picture, so that a shifted row shows.
STestImage MakeGradient(int width, int height, int channels);

std::string EncodePng(const STestImage& picture, bool interlaced = false);
std::string EncodePalettePng(int width, int height, bool transparent); // all pixels are of entry 1: 10, 20, 30
std::string EncodeJpeg(const STestImage& picture, bool progressive = false);
std::string EncodePrintColoursJpeg(int width, int height);
std::string JoinJpng(const std::string& jpeg, const std::string& png);

void WriteTestFile(const std::string& path, const std::string& content); // makes the folders
