#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

struct SJpegState;

// Reads one JPEG image from memory as rows of RGB, the header first, so that the caller can judge the size before it
// makes room for the rows.
class CJpegReader
{
public:
    // The bytes stay the caller's. The path only says in the log what was damaged.
    CJpegReader(const uint8_t* data, size_t length, const std::string& path);
    ~CJpegReader();

    // Both log what is wrong with the data and return false.
    bool ReadHeader();
    bool ReadRows(uint8_t* pixels, size_t stride);

    int width = 0;
    int height = 0;

private:
    std::unique_ptr<SJpegState> m_state;
};
