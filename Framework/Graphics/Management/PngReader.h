#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

class IFile;
struct png_struct_def;
struct png_info_def;

// Reads one PNG image, the header first, so that the caller can judge the size before it makes room for the rows.
class CPngReader
{
public:
    enum eOutput
    {
        AsStored,
        AsRGBA // grey becomes colour, and alpha is added where there is none
    };

    CPngReader(IFile& file, const std::string& path); // the path only says in the log what was damaged
    ~CPngReader();
    CPngReader(const CPngReader&) = delete;
    CPngReader& operator=(const CPngReader&) = delete;

    // Both log what is wrong with the file and return false.
    bool ReadHeader(eOutput output);
    bool ReadRows(uint8_t* pixels); // height rows of rowBytes

    int width = 0;
    int height = 0;
    size_t rowBytes = 0;

private:
    std::string m_path;
    png_struct_def* m_png = nullptr;
    png_info_def* m_info = nullptr;
    int m_passes = 1;
};
