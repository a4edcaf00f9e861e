/*
 * Turns drawings and PNG files into pictures in memory, scales them down, and encodes them for the
 * disk. The pictures hold plain colours, not multiplied by opacity, so RenderDocument converts
 * what cairo draws and MeanOfArea weighs by opacity itself. WritePicture picks an encoder by type;
 * each returns the complete file as a string, which lets EncodeJPNG join a JPEG and a PNG.
 * SpreadColours gives colour to pixels that stay transparent, which matters as soon as colours are
 * filtered or stored without their opacity.
 */
#include "Tools/AssetPacker/Picture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <stdexcept>

#include <jpeglib.h>
#include <librsvg/rsvg.h>
#include <png.h>

namespace
{

// Takes over a document that was just read, or the error that reading it gave.
SPicture RenderDocument(RsvgHandle* document, GError* error, const std::string& name, double scale)
{
    // Releases the document on every way out, including the throws below; a null pointer is left
    // alone.
    const std::unique_ptr<RsvgHandle, void (*)(void*)> svg(document, g_object_unref);
    if (!svg)
    {
        // The text belongs to the error, so it is copied before the error is freed.
        const std::string message = name + ": " + error->message;
        g_error_free(error);
        throw std::runtime_error(message);
    }
    double width = 0.0;
    double height = 0.0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(svg.get(), &width, &height))
        throw std::runtime_error(name + ": no width and height in pixels");

    // Sides are rounded to whole pixels: 10.3 at scale 2 gives 21.
    SPicture picture(static_cast<int>(std::lround(width * scale)), static_cast<int>(std::lround(height * scale)));
    const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height), cairo_surface_destroy);
    const std::unique_ptr<cairo_t, void (*)(cairo_t*)> cairo(cairo_create(surface.get()), cairo_destroy);
    // The drawing is fitted into the rounded size, not drawn at the exact scale, so it fills the
    // picture to its edges.
    const RsvgRectangle viewport{0.0, 0.0, static_cast<double>(picture.width), static_cast<double>(picture.height)};
    if (!rsvg_handle_render_document(svg.get(), cairo.get(), &viewport, &error))
    {
        const std::string message = name + ": " + error->message;
        g_error_free(error);
        throw std::runtime_error(message);
    }
    // Cairo may hold back drawing; it must be finished before the pixels are read directly.
    cairo_surface_flush(surface.get());

    const uint8_t* row = cairo_image_surface_get_data(surface.get());
    // Cairo may make rows longer than the picture is wide, so the step to the next row is its
    // stride.
    for (int y = 0; y < picture.height; ++y, row += cairo_image_surface_get_stride(surface.get()))
    {
        for (int x = 0; x < picture.width; ++x)
        {
            // Each pixel of this format is one 32-bit number in the machine's own byte order, with
            // opacity in the top bits. Reading it whole and shifting works for either order.
            const uint32_t argb = reinterpret_cast<const uint32_t*>(row)[x];
            const uint32_t alpha = argb >> 24;
            // Nothing can be divided by an opacity of 0; the pixel stays as created, all zeros.
            if (alpha == 0)
                continue;
            // Undoes cairo's multiplication by opacity, rounding to the nearest: a stored 64 at
            // opacity 128 gives (64 * 255 + 64) / 128 = 128.
            const auto plain = [&](int shift)
            { return static_cast<uint8_t>((((argb >> shift) & 255) * 255 + alpha / 2) / alpha); };
            picture.At(x, y) = {plain(16), plain(8), plain(0), static_cast<uint8_t>(alpha)};
        }
    }
    return picture;
}

// Colours weigh by their opacity: those of transparent pixels must not show.
SPixel MeanOfArea(const SPicture& picture, float left, float right, float top, float bottom)
{
    // The length of a pixel that lies inside the range: for 1.5 to 3.0, pixel 1 counts 0.5 and
    // pixel 2 counts 1.
    const auto share = [](int pixel, float from, float to)
    { return std::min(pixel + 1.0f, to) - std::max(pixel + 0.0f, from); };
    float red = 0.0f, green = 0.0f, blue = 0.0f, alpha = 0.0f;
    // The test against the height guards the last row, where rounding may put the bottom slightly
    // beyond the picture.
    for (int y = static_cast<int>(top); y < bottom && y < picture.height; ++y)
    {
        for (int x = static_cast<int>(left); x < right && x < picture.width; ++x)
        {
            const SPixel& pixel = picture.At(x, y);
            const float weight = share(x, left, right) * share(y, top, bottom) * pixel.a;
            red += weight * pixel.r;
            green += weight * pixel.g;
            blue += weight * pixel.b;
            alpha += weight;
        }
    }
    if (alpha == 0.0f)
        return {};
    const auto byte = [](float value) { return static_cast<uint8_t>(std::min(value + 0.5f, 255.0f)); };
    // Colours are divided by the summed opacity, but opacity by the whole area. An opaque red
    // pixel beside a transparent one thus gives full red at opacity 128, not a darker red.
    return {byte(red / alpha), byte(green / alpha), byte(blue / alpha),
            byte(alpha / ((right - left) * (bottom - top)))};
}

// Called by libpng for each piece of output; the pointer is the string that EncodePNG handed over
// with png_set_write_fn.
void AppendPNGBytes(png_structp encoder, png_bytep bytes, size_t length)
{
    static_cast<std::string*>(png_get_io_ptr(encoder))->append(reinterpret_cast<const char*>(bytes), length);
}

std::string EncodePNG(const SPicture& picture, bool alphaOnly)
{
    // For opacity alone, one byte a pixel is gathered here and stored as a grey image. It must
    // live until the last row is written, since the rows point into it.
    std::vector<uint8_t> alpha;
    if (alphaOnly)
        for (const SPixel& pixel : picture.pixels)
            alpha.push_back(pixel.a);
    // The four bytes of SPixel lie in the order r, g, b, a that libpng expects, so full pictures
    // are written without a copy.
    const auto* row = alphaOnly ? alpha.data() : reinterpret_cast<const uint8_t*>(picture.pixels.data());

    std::string bytes;
    // An error says what is wrong and ends the packer.
    png_structp encoder = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop header = png_create_info_struct(encoder);
    png_set_write_fn(encoder, &bytes, AppendPNGBytes, nullptr);
    png_set_IHDR(encoder, header, static_cast<png_uint_32>(picture.width), static_cast<png_uint_32>(picture.height), 8,
                 alphaOnly ? PNG_COLOR_TYPE_GRAY : PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // Flat drawings are smaller without filters, and the game decodes them in half the time.
    png_set_filter(encoder, PNG_FILTER_TYPE_DEFAULT, PNG_FILTER_NONE);
    png_write_info(encoder, header);
    // The length of a row comes from the header: four bytes a pixel in colour, one for opacity
    // alone.
    for (int y = 0; y < picture.height; ++y, row += png_get_rowbytes(encoder, header))
        png_write_row(encoder, row);
    png_write_end(encoder, nullptr);
    png_destroy_write_struct(&encoder, &header);
    return bytes;
}

// Opacity is dropped, not blended: a transparent pixel is stored with whatever colour it holds.
std::string EncodeJPEG(const SPicture& picture)
{
    constexpr int c_quality = 92;
    std::vector<uint8_t> colours;
    for (const SPixel& pixel : picture.pixels)
        colours.insert(colours.end(), {pixel.r, pixel.g, pixel.b});

    jpeg_error_mgr errors{};
    jpeg_compress_struct encoder{};
    encoder.err = jpeg_std_error(&errors); // says what is wrong and ends the packer
    jpeg_create_compress(&encoder);
    // Starting from null, the library allocates the buffer itself and enlarges it as needed. It
    // belongs to this function afterwards and is freed with free, as it came from malloc.
    unsigned char* buffer = nullptr;
    unsigned long length = 0;
    jpeg_mem_dest(&encoder, &buffer, &length);
    encoder.image_width = static_cast<JDIMENSION>(picture.width);
    encoder.image_height = static_cast<JDIMENSION>(picture.height);
    encoder.input_components = 3;
    encoder.in_color_space = JCS_RGB;
    // The defaults depend on the input colour space, so that is set before. Quality and sampling
    // come after, or the defaults would overwrite them.
    jpeg_set_defaults(&encoder);
    jpeg_set_quality(&encoder, c_quality, TRUE);
    encoder.comp_info[0].h_samp_factor = 1; // colours as fine as light: the pictures are full of coloured outlines
    encoder.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&encoder, TRUE);
    // The library moves next_scanline on with each row written, which is what ends this loop.
    while (encoder.next_scanline < encoder.image_height)
    {
        JSAMPROW row = colours.data() + static_cast<size_t>(encoder.next_scanline) * encoder.image_width * 3;
        jpeg_write_scanlines(&encoder, &row, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    // Buffer and length are final only after jpeg_finish_compress, so the bytes are copied here
    // and not earlier.
    std::string bytes(reinterpret_cast<const char*>(buffer), length);
    std::free(buffer);
    return bytes;
}

// The JPEG, the PNG, their lengths and eight bytes of nothing.
std::string EncodeJPNG(SPicture picture)
{
    // JPEG encodes squares of 8 x 8 pixels, in which each pixel affects the others. Spreading this
    // far covers the rest of a square that an edge runs through.
    constexpr int c_jpegBlock = 8;
    SpreadColours(picture, c_jpegBlock); // what nobody sees would otherwise smear over the edges
    const std::string colours = EncodeJPEG(picture);
    const std::string alpha = EncodePNG(picture, true);
    std::string bytes = colours + alpha;
    // Each length takes four bytes, the lowest first: 1000 is written as 232, 3, 0, 0. With the
    // zeros after them, the last 16 bytes have a fixed layout, from which both parts can be found.
    for (const size_t length : {colours.size(), alpha.size()})
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(static_cast<char>(length >> shift));
    return bytes + std::string(8, '\0');
}

} // namespace

SPicture RenderSVG(const std::filesystem::path& file, double scale)
{
    GError* error = nullptr;
    RsvgHandle* const document = rsvg_handle_new_from_file(file.c_str(), &error);
    return RenderDocument(document, error, file.string(), scale);
}

// Takes text already in memory; the name serves for error messages alone.
SPicture RenderSVGText(const std::string& text, const std::string& name, double scale)
{
    GError* error = nullptr;
    RsvgHandle* const document =
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
    return RenderDocument(document, error, name, scale);
}

SPicture ReadPNG(const std::filesystem::path& file)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (png_image_begin_read_from_file(&image, file.c_str()))
    {
        // Asking for this format makes libpng convert whatever the file holds, such as grey or
        // palette images, into the four bytes of SPixel.
        image.format = PNG_FORMAT_RGBA;
        SPicture picture(static_cast<int>(image.width), static_cast<int>(image.height));
        // A row stride of 0 means rows without gaps, as SPicture stores them.
        if (png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr))
            return picture;
    }
    // Both failures end here, that of opening the file and that of decoding it; libpng has left
    // its message in the image.
    throw std::runtime_error(file.string() + ": " + image.message);
}

// Sides need not divide evenly: from 5 pixels to 2, each new one covers 2.5, and the middle pixel
// counts half for both. Width and height must be above 0.
SPicture ScaleDown(const SPicture& picture, int width, int height)
{
    const float stepX = static_cast<float>(picture.width) / static_cast<float>(width);
    const float stepY = static_cast<float>(picture.height) / static_cast<float>(height);
    SPicture scaled(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            scaled.At(x, y) = MeanOfArea(picture, x * stepX, (x + 1) * stepX, y * stepY, (y + 1) * stepY);
    return scaled;
}

// Encodes in memory first, so an unknown type throws before the file is opened and an old file is
// kept.
void WritePicture(const std::filesystem::path& file, const SPicture& picture, const std::string& type)
{
    std::string bytes;
    if (type == "png")
        bytes = EncodePNG(picture, false);
    else if (type == "jpg")
        bytes = EncodeJPEG(picture);
    else if (type == "jpng")
        bytes = EncodeJPNG(picture);
    else
        throw std::runtime_error("there is no image type " + type);
    std::ofstream stream(file, std::ios::binary);
    // Flushing here brings out errors that would otherwise appear when the stream closes, where
    // nobody would see them.
    if (!stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size())).flush())
        throw std::runtime_error("cannot write " + file.string());
}

// Works in rounds, each of which widens the coloured area by one pixel, diagonals included. A
// pixel takes the plain mean of its coloured neighbours.
void SpreadColours(SPicture& picture, int steps)
{
    // Kept apart from the opacity, because filled pixels stay at opacity 0 and would otherwise
    // look unfilled in the next round.
    std::vector<bool> coloured(picture.pixels.size());
    for (size_t i = 0; i < coloured.size(); ++i)
        coloured[i] = picture.pixels[i].a != 0;
    for (int step = 0; step < steps; ++step)
    {
        // A round looks just at what was coloured before it. Without the copy, colour would run
        // right and down through the whole picture in one round, as the loops go that way.
        const std::vector<bool> before = coloured;
        for (int y = 0; y < picture.height; ++y)
        {
            for (int x = 0; x < picture.width; ++x)
            {
                const size_t here = static_cast<size_t>(y) * picture.width + x;
                if (before[here])
                    continue;
                int sum[3] = {};
                int count = 0;
                for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, picture.height - 1); ++ny)
                {
                    for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, picture.width - 1); ++nx)
                    {
                        if (!before[static_cast<size_t>(ny) * picture.width + nx])
                            continue;
                        const SPixel& neighbour = picture.At(nx, ny);
                        sum[0] += neighbour.r;
                        sum[1] += neighbour.g;
                        sum[2] += neighbour.b;
                        ++count;
                    }
                }
                // Too far from any colour for now; a later round may reach it.
                if (count == 0)
                    continue;
                picture.pixels[here] = {static_cast<uint8_t>(sum[0] / count), static_cast<uint8_t>(sum[1] / count),
                                        static_cast<uint8_t>(sum[2] / count), 0};
                coloured[here] = true;
            }
        }
    }
}
