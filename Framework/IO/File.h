#pragma once

#include <cstdint>
#include <string>

// How a file is opened. Bit values: a file knows which transfers its mode allows.
enum class eFileOpenMode
{
    Read = 1,
    Write = 2, // creates the file or empties it
    Append = 4,
};

// What became of one transfer.
struct SFileIOResult
{
    enum eCode
    {
        Success = 0, // also a read that stopped at the end of the file, and an empty file read as a string
        Failed = 1,
        NotUsable = 3, // no open handle, an earlier stream error, or the open mode excludes the transfer
        NothingTransferred = 5,
        PartlyTransferred = 6,
        WriteFromNull = 9,
        WriteOfNothing = 10,
        ReadIntoNull = 13,
        ReadOfNothing = 14,
    };

    int code = Failed;
    uint64_t bytesTransferred = 0;
    uint64_t bytesRequested = 0;
    std::string message;
};

// An open file: one in a folder, one unpacked from an archive, or a block of memory. It belongs to the code that opened
// it and is used by one thread at a time. Deleting it closes it.
class IFile
{
public:
    enum class eWriteSyncBehaviour
    {
        Flush = 0, // written data is on the disk when the call returns
        NoFlush = 1,
    };

    virtual ~IFile() = default;

    // False when data that was written before may not have reached the file.
    virtual bool Close(eWriteSyncBehaviour sync) = 0;

    virtual const std::string& GetPath() const = 0;
    virtual uint64_t GetSize() = 0;

    // The position of the next read or write, from the start of the file.
    virtual void Seek(uint64_t position) = 0;
    virtual uint64_t GetPosition() const = 0;

    // These two read the whole content, wherever the position is.
    virtual bool ReadString(std::string& content) = 0;
    virtual SFileIOResult ReadBytesWithResult(std::string& content) = 0;

    virtual uint64_t ReadBytes(uint8_t* buffer, uint64_t count) = 0;
    virtual SFileIOResult ReadBytesWithResult(uint8_t* buffer, uint64_t count) = 0;

    virtual bool WriteString(const std::string& content, eWriteSyncBehaviour sync) = 0;
    virtual SFileIOResult WriteBytesWithResult(const std::string& content, eWriteSyncBehaviour sync) = 0;
    virtual uint64_t WriteBytes(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync) = 0;
    virtual SFileIOResult WriteBytesWithResult(const uint8_t* buffer, uint64_t count, eWriteSyncBehaviour sync) = 0;
};
