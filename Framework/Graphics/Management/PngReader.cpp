/*
 * Decodes a PNG from an IFile through libpng into rows of 8-bit channels. The constructor sets up
 * libpng, ReadHeader chooses the conversions and publishes the resulting size, and ReadRows fills
 * the caller's buffer. ReadRows needs a ReadHeader that succeeded, and the file must outlive the
 * reader's last read.
 */
#include "Framework/Graphics/Management/PngReader.h"

#include "Framework/Graphics/Management/ImageDecoders.h"
#include "Framework/IO/File.h"
#include "Framework/Utilities/Logger.h"

#include <png.h>

namespace
{

constexpr int c_pngSignatureBytes = 8;

// libpng ends the process when this returns.
[[noreturn]] void png_error_func(png_structp png, png_const_charp message)
{
    // The error pointer is the reader's m_path, set when the struct was created.
    QZLog("%s: %s", *static_cast<const std::string*>(png_get_error_ptr(png)), message);
    png_longjmp(png, 1);
}

void IgnorePngWarning(png_structp, png_const_charp) {}

void ReadPngBytes(png_structp png, png_bytep buffer, size_t count)
{
    // A short read becomes a libpng error, so it leaves through the same jump as damaged data.
    if (static_cast<IFile*>(png_get_io_ptr(png))->ReadBytes(buffer, count) != count)
        png_error(png, "PNG data ends too early");
}

} // namespace

CPngReader::CPngReader(IFile& file, const std::string& path) : m_path(path)
{
    // On failure both pointers stay null, and ReadHeader then returns false.
    m_png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &m_path, png_error_func, IgnorePngWarning);
    if (!m_png)
        return;
    m_info = png_create_info_struct(m_png);
    png_set_read_fn(m_png, &file, ReadPngBytes);
}

CPngReader::~CPngReader()
{
    png_destroy_read_struct(&m_png, &m_info, nullptr);
}

// An error inside libpng jumps back to setjmp: nothing in these two functions may need a destructor.
bool CPngReader::ReadHeader(eOutput output)
{
    // The null checks must come first, since the jump buffer lies inside the png struct.
    if (!m_png || !m_info || setjmp(png_jmpbuf(m_png)))
        return false;

    png_byte signature[c_pngSignatureBytes];
    ReadPngBytes(m_png, signature, sizeof signature);
    // Those bytes are gone from the file, so libpng must not look for them again.
    png_set_sig_bytes(m_png, sizeof signature);
    // Has to precede png_read_info, which checks the sides against these limits.
    png_set_user_limits(m_png, c_maxImageSide, c_maxImageSide);
    png_read_info(m_png, m_info);

    const png_byte colourType = png_get_color_type(m_png, m_info);
    const bool grey = (colourType & PNG_COLOR_MASK_COLOR) == 0;
    if (colourType == PNG_COLOR_TYPE_PALETTE)
        png_set_palette_to_rgb(m_png);
    if (grey && png_get_bit_depth(m_png, m_info) < 8)
        png_set_expand_gray_1_2_4_to_8(m_png);
    // Applies to AsStored as well: a grey image with a transparent value then takes two bytes a
    // pixel, and rowBytes shows it.
    if (png_get_valid(m_png, m_info, PNG_INFO_tRNS) != 0)
        png_set_tRNS_to_alpha(m_png);
    png_set_strip_16(m_png);
    if (output == AsRGBA)
    {
        if (grey)
            png_set_gray_to_rgb(m_png);
        png_set_add_alpha(m_png, 255, PNG_FILLER_AFTER); // where the image turns out to have none
    }
    m_passes = png_set_interlace_handling(m_png);
    // Makes the info describe the converted rows. For 16-bit grey, 100 pixels wide, rowBytes is
    // 400 with AsRGBA and 100 with AsStored.
    png_read_update_info(m_png, m_info);

    width = static_cast<int>(png_get_image_width(m_png, m_info));
    height = static_cast<int>(png_get_image_height(m_png, m_info));
    rowBytes = png_get_rowbytes(m_png, m_info);
    return true;
}

bool CPngReader::ReadRows(uint8_t* pixels)
{
    if (setjmp(png_jmpbuf(m_png)))
        return false;
    // An interlaced image needs every pass over the same buffer, as each adds pixels to what the
    // earlier ones left.
    for (int pass = 0; pass < m_passes; ++pass)
    {
        for (int row = 0; row < height; ++row)
            png_read_row(m_png, pixels + row * rowBytes, nullptr);
    }
    return true;
}
