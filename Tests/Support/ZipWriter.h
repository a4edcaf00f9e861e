#pragma once

#include <string>
#include <utility>
#include <vector>
#include <zip.h>

// Writes an archive as other tools do; with a password its entries carry the classic cipher.
inline bool WriteZip(const std::string& path, const std::vector<std::pair<std::string, std::string>>& files,
                     const char* password = "")
{
    zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!archive)
        return false;
    for (const auto& [name, content] : files)
    {
        zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
        const zip_int64_t entry = zip_file_add(archive, name.c_str(), source, 0);
        if (entry >= 0 && *password)
            zip_file_set_encryption(archive, static_cast<zip_uint64_t>(entry), ZIP_EM_TRAD_PKWARE, password);
    }
    return zip_close(archive) == 0;
}
