/*
 * Opens zip archives through libzip and unpacks single entries into files held in memory. Init
 * builds the reader and an index from entry name to number, which the lookups use. OpenFile works
 * in two steps: ReadPacked copies the decrypted but still compressed bytes under the registry's
 * lock, then Unpack inflates and checks them without it. That one lock is recursive, because
 * methods that hold it call others that take it again.
 */
#include "Framework/IO/ZipArchive.h"

#include "Framework/IO/ArchivePassword.h"
#include "Framework/IO/SplitArchive.h"
#include "Framework/IO/UnzippedFile.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <zip.h>
#include <zlib.h>

using StringHelper::Format;

// Carries all that Unpack needs, so that it touches neither the reader nor the archive once the
// lock is released.
struct C_ZipArchive::SPackedEntry
{
    std::unique_ptr<uint8_t[]> data; // without its cipher
    uint64_t length = 0;
    uint64_t size = 0; // unpacked
    uint32_t checksum = 0;
    bool stored = false;
};

namespace
{

constexpr int c_readerClosed = -102;
constexpr int c_wrongChecksum = -105;
constexpr uint64_t c_padding = 4; // zero bytes behind the data, so that a text ends
// Size and padding together must fit an int32_t, the type CUnzippedFile takes: 2147483647 - 4 =
// 2147483643.
constexpr uint64_t c_largestEntry = std::numeric_limits<int32_t>::max() - c_padding;

} // namespace

CZipArchiveRegistry& C_ZipArchive::GetRegistry()
{
    static CZipArchiveRegistry s_registry;
    return s_registry;
}

C_ZipArchive* CZipArchiveRegistry::Open(const std::string& name)
{
    std::lock_guard lock(m_mutex);
    if (C_ZipArchive* known = Find(name))
    {
        // Reopened in place, so that pointers handed out earlier still point to the same object.
        if (!known->IsOpen())
            known->Init(name, 0, eFileOpenMode::Read);
        return known;
    }

    auto archive = std::make_unique<C_ZipArchive>();
    if (!archive->Init(name, 0, eFileOpenMode::Read))
        return nullptr;
    // The registry owns the archive; its address stays the same when others are added to the map.
    return m_archives.emplace(name, std::move(archive)).first->second.get();
}

C_ZipArchive* CZipArchiveRegistry::Find(const std::string& name)
{
    std::lock_guard lock(m_mutex);
    const auto archive = m_archives.find(name);
    return archive == m_archives.end() ? nullptr : archive->second.get();
}

C_ZipArchive* C_ZipArchive::FindArchive(const std::string& entryName)
{
    CZipArchiveRegistry& registry = GetRegistry();
    std::lock_guard lock(registry.m_mutex);
    for (const auto& [name, archive] : registry.m_archives)
    {
        if (archive->HasFile(entryName))
            return archive.get();
    }
    return nullptr;
}

C_ZipArchive::~C_ZipArchive()
{
    if (m_reader)
        zip_discard(m_reader);
}

bool C_ZipArchive::Init(const std::string& path, int partCount, eFileOpenMode)
{
    std::lock_guard lock(GetRegistry().m_mutex);
    Close();
    // Name and part count must be set before fill_zip_filefunc, which reads both from this object.
    m_name = path;
    m_partCount = partCount;
    m_entries.clear();

    zip_source* source = fill_zip_filefunc(this);
    m_reader = source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr;
    if (!m_reader)
    {
        // libzip takes over the source only when opening succeeds; after a failure it still has to
        // be freed here. Null is allowed.
        zip_source_free(source);
        QZLog("ZipCpp: Couldn't load zip file at %s (unzOpen returned NULL)", path);
        return false;
    }

    const zip_int64_t count = zip_get_num_entries(m_reader, 0);
    for (zip_int64_t i = 0; i < count; ++i)
    {
        const uint64_t number = static_cast<uint64_t>(i);
        // Raw names are the bytes as stored, without conversion, so a lookup must use the same
        // bytes.
        if (const char* name = zip_get_name(m_reader, number, ZIP_FL_ENC_RAW))
            m_entries.emplace(name, number); // of two entries with one name the first counts
    }
    return true;
}

void C_ZipArchive::Close()
{
    std::lock_guard lock(GetRegistry().m_mutex);
    if (m_reader)
        zip_discard(m_reader);
    // The index stays: HasFile still knows the names, while ReadPacked reports c_readerClosed
    // until the next Init.
    m_reader = nullptr;
}

bool C_ZipArchive::IsOpen() const
{
    std::lock_guard lock(GetRegistry().m_mutex);
    return m_reader != nullptr;
}

bool C_ZipArchive::HasFile(const std::string& entryName)
{
    std::lock_guard lock(GetRegistry().m_mutex);
    return m_entries.contains(entryName);
}

std::unique_ptr<IFile> C_ZipArchive::OpenFileWithDefaultPassword(const std::string& entryName, std::string& errorText)
{
    return OpenFile(entryName, errorText, GetArchivePassword());
}

std::unique_ptr<IFile> C_ZipArchive::OpenFile(const std::string& entryName, std::string& errorText,
                                              const char* password)
{
    SPackedEntry packed;
    if (!ReadPacked(entryName, password, packed, errorText))
        return nullptr;

    // Inflated without the lock: the game's thread never waits for a picture that the loader unpacks.
    int code = Z_OK;
    std::unique_ptr<uint8_t[]> data = Unpack(packed, code);
    if (!data)
    {
        errorText = Format("ZipCpp: Failed to decompress file: %s (code:%d)", entryName, code);
        return nullptr;
    }
    return std::make_unique<CUnzippedFile>(std::move(data), static_cast<int32_t>(packed.size), entryName);
}

bool C_ZipArchive::ReadPacked(const std::string& entryName, const char* password, SPackedEntry& packed,
                              std::string& errorText)
{
    std::lock_guard lock(GetRegistry().m_mutex);
    const auto entry = m_entries.find(entryName);
    if (entry == m_entries.end())
    {
        errorText = "ZipCpp: cannot find file: " + entryName;
        return false;
    }

    zip_stat_t info;
    if (!m_reader || zip_stat_index(m_reader, entry->second, 0, &info) != 0)
    {
        const int code = m_reader ? zip_error_code_zip(zip_get_error(m_reader)) : c_readerClosed;
        errorText = Format("ZipCpp: cannot find file: %s (%d)", entryName, code);
        return false;
    }
    // Tested before anything is allocated. The limit also keeps the later casts to uInt and
    // int32_t free of loss.
    if (info.size > c_largestEntry || info.comp_size > c_largestEntry)
    {
        errorText = Format("ZipCpp: Failed to decompress file: %s (code:%d)", entryName, Z_MEM_ERROR);
        return false;
    }

    // ZIP_FL_COMPRESSED makes libzip remove the cipher but not inflate, which leaves the slow work
    // for Unpack.
    zip_file_t* file = zip_fopen_index_encrypted(m_reader, entry->second, ZIP_FL_COMPRESSED, password);
    if (!file)
    {
        const int code = zip_error_code_zip(zip_get_error(m_reader));
        errorText = Format("ZipCpp: Error while opening file: %s (%d)", entryName, code);
        return false;
    }
    packed.data = std::make_unique_for_overwrite<uint8_t[]>(info.comp_size);
    // Keeps the count really read, which may be below comp_size. A failed read gives -1 and counts
    // as 0, which Unpack turns down.
    packed.length = static_cast<uint64_t>(std::max<zip_int64_t>(0, zip_fread(file, packed.data.get(), info.comp_size)));
    packed.size = info.size;
    packed.checksum = info.crc;
    packed.stored = info.comp_method == ZIP_CM_STORE;
    zip_fclose(file);
    return true;
}

std::unique_ptr<uint8_t[]> C_ZipArchive::Unpack(const SPackedEntry& entry, int& code)
{
    const uint64_t size = entry.size;
    auto data = std::make_unique_for_overwrite<uint8_t[]>(size + c_padding);
    if (entry.stored)
    {
        // A stored entry needs exactly as many bytes as its size. The copy takes the smaller
        // count, so it stays inside both blocks even when they differ.
        code = entry.length == size ? Z_OK : Z_DATA_ERROR;
        std::memcpy(data.get(), entry.data.get(), std::min(entry.length, size));
    }
    else
    {
        z_stream stream{};
        stream.next_in = entry.data.get();
        stream.avail_in = static_cast<uInt>(entry.length);
        stream.next_out = data.get();
        stream.avail_out = static_cast<uInt>(size);
        code = inflateInit2(&stream, -MAX_WBITS); // entries have no zlib header
        if (code == Z_OK)
        {
            // The output has room for the whole entry, so one call must reach the end of the
            // stream. The size test catches a stream that ends early.
            code = inflate(&stream, Z_FINISH) == Z_STREAM_END && stream.total_out == size ? Z_OK : Z_DATA_ERROR;
            inflateEnd(&stream);
        }
    }
    // The checksum covers the unpacked bytes, so it is compared only after unpacking has worked.
    if (code == Z_OK && crc32(0, data.get(), static_cast<uInt>(size)) != entry.checksum)
        code = c_wrongChecksum;
    if (code != Z_OK || size == 0)
        return nullptr;
    // The block was allocated without being cleared, so the padding has to be zeroed here.
    std::memset(data.get() + size, 0, c_padding);
    return data;
}
