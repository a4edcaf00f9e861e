/*
 * Decodes a JPEG from memory through libjpeg, with errors turned into a false return. The
 * constructor wires the error and source callbacks into a state object on the heap, ReadHeader
 * creates the decoder and fixes the output format, and ReadRows decodes into the caller's buffer.
 * ReadRows needs a ReadHeader that succeeded, and the input bytes must stay alive until the last
 * row is read.
 */
#include "Framework/Graphics/Management/JpegReader.h"

#include "Framework/Graphics/Management/ImageDecoders.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

// libjpeg keeps pointers to these members, and the callbacks find their way back through
// client_data, so the state must not move while the decoder lives.
struct SJpegState
{
    jpeg_decompress_struct decoder = {};
    jpeg_error_mgr errors = {};
    jpeg_source_mgr source = {};
    std::jmp_buf onError = {};
    char message[JMSG_LENGTH_MAX] = "No error";
    std::string path;
};

namespace
{

// libjpeg does not expect error_exit to return. The message is formatted before the jump, for the
// function that set onError to log.
[[noreturn]] void LeaveJpegOnError(j_common_ptr decoder)
{
    auto* state = static_cast<SJpegState*>(decoder->client_data);
    decoder->err->format_message(decoder, state->message);
    std::longjmp(state->onError, 1);
}

// Damage that libjpeg only warns about does not stop the decoding.
void IgnoreJpegWarning(j_common_ptr, int) {}

void IgnoreJpegSourceCall(j_decompress_ptr) {}

// All the data is there from the start, so asking for more means that the file is cut.
boolean RefuseMoreJpegData(j_decompress_ptr decoder)
{
    ERREXIT(decoder, JERR_INPUT_EOF);
    return FALSE;
}

void SkipJpegData(j_decompress_ptr decoder, long count)
{
    // A negative count would become a huge size_t. A skip beyond the end just empties the buffer,
    // and the next read then fails in RefuseMoreJpegData.
    if (count <= 0)
        return;
    const size_t skipped = std::min(static_cast<size_t>(count), decoder->src->bytes_in_buffer);
    decoder->src->next_input_byte += skipped;
    decoder->src->bytes_in_buffer -= skipped;
}

void LogJpegError(const SJpegState& state)
{
    QZLog("JPEG code has signaled an error: '%s'. (%s)", state.message, state.path);
}

} // namespace

CJpegReader::CJpegReader(const uint8_t* data, size_t length, const std::string& path)
    : m_state(std::make_unique<SJpegState>())
{
    m_state->path = path;
    m_state->decoder.err = jpeg_std_error(&m_state->errors);
    m_state->errors.error_exit = LeaveJpegOnError;
    m_state->errors.emit_message = IgnoreJpegWarning;
    m_state->source.next_input_byte = data;
    m_state->source.bytes_in_buffer = length;
    m_state->source.init_source = IgnoreJpegSourceCall;
    m_state->source.fill_input_buffer = RefuseMoreJpegData;
    m_state->source.skip_input_data = SkipJpegData;
    m_state->source.resync_to_restart = jpeg_resync_to_restart;
    m_state->source.term_source = IgnoreJpegSourceCall;
}

CJpegReader::~CJpegReader()
{
    // Also fine if ReadHeader never ran: the decoder is zeroed at first, and libjpeg frees nothing
    // without a memory manager.
    jpeg_destroy_decompress(&m_state->decoder);
}

// An error inside libjpeg jumps back to setjmp: nothing in these two functions may need a destructor.
bool CJpegReader::ReadHeader()
{
    jpeg_decompress_struct& decoder = m_state->decoder;
    if (setjmp(m_state->onError))
    {
        LogJpegError(*m_state);
        return false;
    }
    // Set before the decoder is created, since creation can already fail and LeaveJpegOnError
    // needs it. Creation clears the struct except for err and client_data, which is why src comes
    // after it.
    decoder.client_data = m_state.get();
    jpeg_create_decompress(&decoder);
    decoder.src = &m_state->source;
    jpeg_read_header(&decoder, TRUE);
    // Raised as a libjpeg error so that it takes the same path as damaged data: jump, log, false.
    if (decoder.image_width > c_maxImageSide || decoder.image_height > c_maxImageSide)
        ERREXIT1(&decoder, JERR_IMAGE_TOO_BIG, c_maxImageSide);
    // Grey images become colour here; what libjpeg cannot convert, such as print colours, is an error.
    decoder.out_color_space = JCS_RGB;
    width = static_cast<int>(decoder.image_width);
    height = static_cast<int>(decoder.image_height);
    return true;
}

bool CJpegReader::ReadRows(uint8_t* pixels, size_t stride)
{
    jpeg_decompress_struct& decoder = m_state->decoder;
    // Set anew, because the jump target from ReadHeader became invalid when that function
    // returned.
    if (setjmp(m_state->onError))
    {
        LogJpegError(*m_state);
        return false;
    }
    jpeg_start_decompress(&decoder);
    while (decoder.output_scanline < decoder.output_height)
    {
        // The stride may be larger than a decoded row; the bytes in between are left untouched.
        JSAMPROW row = pixels + decoder.output_scanline * stride;
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    return true;
}
