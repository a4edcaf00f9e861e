/*
 * Holds one C stream together with the mode it was opened in and a byte position of its own. Open
 * has to succeed before a transfer can; an object can be opened again, which closes the earlier
 * file first. Close or the destructor gives the stream back.
 */
#pragma once

#include "Framework/IO/BaseFileIO.h"

#include <cstdio>

// A file in a folder. Opened for writing it can't be read, and the other way round.
class CBaseFileIO::CFile : public IFile
{
public:
    CFile() = default;
    ~CFile() override;

    bool Open(const std::string& path, eFileOpenMode mode, std::string& errorText);

    // A ":" in the name of the file becomes "_"; the one of a drive stays.
    static std::string SanitisePath(std::string path);

    bool Close(eWriteSyncBehaviour sync) override;
    const std::string& GetPath() const override { return m_path; }
    uint64_t GetSize() override;
    // Neither touches the stream nor checks the range; the next read or write goes there.
    void Seek(uint64_t position) override { m_position = position; }
    uint64_t GetPosition() const override { return m_position; }
    bool ReadString(std::string& content) override;
    SFileIOResult ReadBytesWithResult(std::string& content) override;
    uint64_t ReadBytes(uint8_t* buffer, uint64_t count) override;
    SFileIOResult ReadBytesWithResult(uint8_t* buffer, uint64_t count) override;
    bool WriteString(const std::string& content, eWriteSyncBehaviour sync) override;
    SFileIOResult WriteBytesWithResult(const std::string& content, eWriteSyncBehaviour sync) override;
    uint64_t WriteBytes(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync) override;
    SFileIOResult WriteBytesWithResult(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync) override;

private:
    bool CheckUsable(eFileOpenMode mode, std::string& errorText) const;
    bool SyncToDisk();
    bool SeekStream();
    SFileIOResult ReadBytes_Internal(uint8_t* buffer, uint64_t count);

    std::string m_path;
    // The size as last measured, still answered after Close.
    uint64_t m_size = 0;
    uint64_t m_position = 0;
    eFileOpenMode m_mode = eFileOpenMode::Read;
    // Owned; null while no file is open.
    std::FILE* m_handle = nullptr;
};
