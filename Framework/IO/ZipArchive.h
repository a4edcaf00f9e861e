#pragma once

#include "Framework/IO/File.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>

class CZipArchiveRegistry;
struct zip;

// A zip archive whose entries are unpacked one at a time into memory. Archives and their registry may be used from any
// thread; one lock guards them all, and nothing is inflated under it.
class C_ZipArchive
{
public:
    C_ZipArchive() = default;
    ~C_ZipArchive();
    C_ZipArchive(const C_ZipArchive&) = delete;
    C_ZipArchive& operator=(const C_ZipArchive&) = delete;

    static CZipArchiveRegistry& GetRegistry();

    // The first registered archive, in the order of their names, that has the entry; null when none does.
    static C_ZipArchive* FindArchive(const std::string& entryName);

    // Opens the archive for reading. With a part count above 0 it lies in the files <path>.0001, <path>.0002 and so on.
    bool Init(const std::string& path, int partCount, eFileOpenMode mode);
    void Close();
    bool IsOpen() const;

    bool HasFile(const std::string& entryName);

    // Null with the reason in errorText.
    std::unique_ptr<IFile> OpenFile(const std::string& entryName, std::string& errorText, const char* password);
    std::unique_ptr<IFile> OpenFileWithDefaultPassword(const std::string& entryName, std::string& errorText);

    const std::string& GetName() const { return m_name; }
    int GetPartCount() const { return m_partCount; }

private:
    struct SPackedEntry;
    bool ReadPacked(const std::string& entryName, const char* password, SPackedEntry& packed, std::string& errorText);

    // Null with code 0 for an empty entry, else with a negative one.
    static std::unique_ptr<uint8_t[]> Unpack(const SPackedEntry& packed, int& code);

    std::string m_name;
    int m_partCount = 0;
    zip* m_reader = nullptr;
    std::map<std::string, uint64_t> m_entries; // entry number by name
};

// Every archive the program has opened, by the name it was opened with.
class CZipArchiveRegistry
{
public:
    // The archive of that name, opened first if it isn't open; null when it can't be opened.
    C_ZipArchive* Open(const std::string& name);
    C_ZipArchive* Find(const std::string& name);

private:
    friend class C_ZipArchive;

    std::recursive_mutex m_mutex;
    std::map<std::string, std::unique_ptr<C_ZipArchive>> m_archives;
};
