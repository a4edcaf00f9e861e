#include "Tests/Support/ImageWriter.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <jpeglib.h>
#include <png.h>

STestImage MakeGradient(int width, int height, int channels)
{
    STestImage picture{width, height, channels, std::vector<uint8_t>(static_cast<size_t>(width) * height * channels)};
    for (int y = 0; y < height; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            const uint8_t colours[] = {static_cast<uint8_t>(x * 255 / width), static_cast<uint8_t>(y * 255 / height),
                                       static_cast<uint8_t>(128), static_cast<uint8_t>(255 - x * 255 / width)};
            for (int channel = 0; channel < channels; ++channel)
                picture.At(x, y)[channel] = colours[channel];
        }
    }
    return picture;
}

namespace
{

void AppendPngBytes(png_structp png, png_bytep data, size_t length)
{
    static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<char*>(data), length);
}

std::string EncodePngOfType(const STestImage& picture, int colourType, bool interlaced, bool transparentEntry)
{
    std::string file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(png, &file, AppendPngBytes, nullptr);
    png_set_IHDR(png, info, picture.width, picture.height, 8, colourType,
                 interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    if (colourType == PNG_COLOR_TYPE_PALETTE)
    {
        const png_color palette[] = {{0, 0, 0}, {10, 20, 30}};
        png_set_PLTE(png, info, palette, 2);
        const png_byte alpha[] = {0, 77};
        if (transparentEntry)
            png_set_tRNS(png, info, alpha, 2, nullptr);
    }
    std::vector<png_bytep> rows;
    for (int y = 0; y < picture.height; ++y)
        rows.push_back(const_cast<STestImage&>(picture).At(0, y));
    png_set_rows(png, info, rows.data());
    png_write_png(png, info, PNG_TRANSFORM_IDENTITY, nullptr);
    png_destroy_write_struct(&png, &info);
    return file;
}

std::string EncodeJpegOfSpace(const STestImage& picture, J_COLOR_SPACE space, bool progressive)
{
    jpeg_compress_struct encoder = {};
    jpeg_error_mgr errors = {};
    encoder.err = jpeg_std_error(&errors);
    jpeg_create_compress(&encoder);
    unsigned char* buffer = nullptr;
    unsigned long length = 0;
    jpeg_mem_dest(&encoder, &buffer, &length);
    encoder.image_width = picture.width;
    encoder.image_height = picture.height;
    encoder.input_components = picture.channels;
    encoder.in_color_space = space;
    jpeg_set_defaults(&encoder);
    jpeg_set_quality(&encoder, 95, TRUE);
    if (progressive)
        jpeg_simple_progression(&encoder);
    jpeg_start_compress(&encoder, TRUE);
    while (encoder.next_scanline < encoder.image_height)
    {
        JSAMPROW row = const_cast<STestImage&>(picture).At(0, static_cast<int>(encoder.next_scanline));
        jpeg_write_scanlines(&encoder, &row, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    std::string file(reinterpret_cast<char*>(buffer), length);
    std::free(buffer);
    return file;
}

} // namespace

std::string EncodePng(const STestImage& picture, bool interlaced)
{
    constexpr int types[] = {PNG_COLOR_TYPE_GRAY, PNG_COLOR_TYPE_GRAY_ALPHA, PNG_COLOR_TYPE_RGB,
                             PNG_COLOR_TYPE_RGB_ALPHA};
    return EncodePngOfType(picture, types[picture.channels - 1], interlaced, false);
}

std::string EncodePalettePng(int width, int height, bool transparent)
{
    const STestImage picture{width, height, 1, std::vector<uint8_t>(static_cast<size_t>(width) * height, 1)};
    return EncodePngOfType(picture, PNG_COLOR_TYPE_PALETTE, false, transparent);
}

std::string EncodeJpeg(const STestImage& picture, bool progressive)
{
    return EncodeJpegOfSpace(picture, picture.channels == 1 ? JCS_GRAYSCALE : JCS_RGB, progressive);
}

std::string EncodePrintColoursJpeg(int width, int height)
{
    return EncodeJpegOfSpace(MakeGradient(width, height, 4), JCS_CMYK, false);
}

std::string JoinJpng(const std::string& jpeg, const std::string& png)
{
    std::string file = jpeg + png;
    for (const size_t length : {jpeg.size(), png.size()})
    {
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(static_cast<char>(length >> shift));
    }
    return file + std::string(8, '\0');
}

void WriteTestFile(const std::string& path, const std::string& content)
{
    std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
    std::ofstream(path, std::ios::binary) << content;
}
