#pragma once

#include <cstdint>
#include <cstdio>
#include <vector>

class C_ZipArchive;
struct zip_source;

// One of the files that a split archive is stored in.
struct SSplitArchivePart
{
    std::FILE* handle = nullptr;
    int64_t size = 0;
};

// The parts of a split archive, read as one stream.
struct SSplitArchiveState
{
    std::vector<SSplitArchivePart> parts;
    size_t current = 0; // the part that the next read uses
};

// What the zip reader opens: the archive's file, or with a part count above 0 its parts N.0001, N.0002 and so on. Null
// when any of them is missing. The reader takes it over.
zip_source* fill_zip_filefunc(const C_ZipArchive* archive);

// The stream functions behind it. Read gives the bytes read, write writes nothing, tell gives the position in the whole
// archive, seek and tell -1 on failure; seek takes the origins of the C library.
SSplitArchiveState* split_zopen_file(const C_ZipArchive* archive, const char* fileName);
uint64_t split_zread_file(SSplitArchiveState* stream, void* buffer, uint64_t size);
int split_zwrite_file(SSplitArchiveState* stream, const void* buffer, uint64_t size);
int64_t split_ztell_file(const SSplitArchiveState* stream);
int split_zseek_file(SSplitArchiveState* stream, uint64_t offset, int origin);
int split_zclose_file(SSplitArchiveState* stream);
int split_zerror_file(const SSplitArchiveState* stream);
