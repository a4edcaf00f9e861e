/*
 * Packs files and whole folders into a zip archive from a list with lines of the form "name|path".
 * PackArchive opens the archive and reads the list, Add walks down the folders, and for each file
 * AddFoldersOf enters the parent folders before AddFile adds the file itself. Errors of the zip
 * library are thrown as std::runtime_error and end the run.
 */
#include "Tools/AssetPacker/ArchiveCommand.h"

#include "Framework/IO/ArchivePassword.h"

#include <filesystem>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <zip.h>

namespace
{

// Deflating these again costs time at every start and saves nothing.
bool IsCompressed(const std::string& name)
{
    for (const char* extension : {".png", ".jpg", ".jpng"})
    {
        if (name.ends_with(extension))
            return true;
    }
    return false;
}

void AddFile(zip_t* archive, const std::string& name, const std::string& path, const char* password)
{
    // The source only remembers the path; the library reads the file in zip_close, so it must
    // still exist then.
    zip_source_t* source = zip_source_file(archive, path.c_str(), 0, -1);
    const zip_int64_t entry = source ? zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (entry < 0)
    {
        // zip_file_add takes over the source only when it succeeds, so after a failure it has to
        // be freed here.
        zip_source_free(source);
        throw std::runtime_error(path + ": " + zip_strerror(archive));
    }

    const auto number = static_cast<zip_uint64_t>(entry);
    const bool prepared =
        zip_set_file_compression(archive, number, IsCompressed(name) ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0) == 0 &&
        (!*password || zip_file_set_encryption(archive, number, ZIP_EM_TRAD_PKWARE, password) == 0);
    if (!prepared)
        throw std::runtime_error(path + ": " + zip_strerror(archive));
}

// The game asks for folders too, and an archive knows only those that have an entry of their own.
void AddFoldersOf(zip_t* archive, const std::string& name)
{
    // For "a/b/c.png" these are "a/" and "a/b/"; the look-up keeps files that share a folder from
    // adding it twice.
    for (size_t slash = name.find('/'); slash != std::string::npos; slash = name.find('/', slash + 1))
    {
        const std::string folder = name.substr(0, slash + 1);
        if (zip_name_locate(archive, folder.c_str(), 0) < 0 &&
            zip_dir_add(archive, folder.c_str(), ZIP_FL_ENC_UTF_8) < 0)
            throw std::runtime_error(folder + ": " + zip_strerror(archive));
    }
}

void Add(zip_t* archive, const std::string& name, const std::filesystem::path& path)
{
    if (std::filesystem::is_directory(path))
    {
        for (const auto& entry : std::filesystem::directory_iterator(path))
            Add(archive, name + "/" + entry.path().filename().string(), entry);
        return;
    }
    AddFoldersOf(archive, name);
    AddFile(archive, name, path, GetArchivePassword());
}

} // namespace

void PackArchive(const std::string& output, const std::string& listPath)
{
    std::ifstream list(listPath);
    if (!list)
        throw std::runtime_error("can't read " + listPath);

    int code = 0;
    // zip_discard as the deleter drops the changes when an exception leaves the function, so a
    // failed run does not replace the old archive.
    std::unique_ptr<zip_t, decltype(&zip_discard)> archive(zip_open(output.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code),
                                                           zip_discard);
    if (!archive)
        throw std::runtime_error("can't write " + output);

    for (std::string line; std::getline(list, line);)
    {
        const size_t separator = line.find('|');
        if (separator == std::string::npos)
            throw std::runtime_error(listPath + ": no name in the line " + line);
        Add(archive.get(), line.substr(0, separator), line.substr(separator + 1));
    }

    // The library writes beside the old archive and renames at the end.
    if (zip_close(archive.get()) != 0)
        throw std::runtime_error(output + ": " + zip_strerror(archive.get()));
    // A successful zip_close has freed the archive already, so the pointer must let go of it;
    // after a failed one the deleter still has work to do.
    archive.release();
}
