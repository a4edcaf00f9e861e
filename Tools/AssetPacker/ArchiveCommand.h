#pragma once

#include <string>

// Writes the archive anew from the files and folders of a list. With the build setting PWAR_ARCHIVE_PASSWORD each entry
// is enciphered with the classic zip cipher.
void PackArchive(const std::string& output, const std::string& listPath);
