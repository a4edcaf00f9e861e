#pragma once

#include "Framework/IO/ReadOnlyFile.h"

// A block of memory that the PNG reader takes for a file. The block stays its creator's. Only Seek and ReadBytes work.
class PNG_In_Memory : public CReadOnlyFile
{
public:
    PNG_In_Memory(const uint8_t* data, uint64_t length);

    bool Close(eWriteSyncBehaviour sync) override;
    const std::string& GetPath() const override;
    uint64_t GetSize() override { return 0; }
    void Seek(uint64_t position) override { m_position = position; }
    uint64_t GetPosition() const override { return m_position; }

    // Never reads past the block: fewer bytes than asked for mean that the image is cut.
    uint64_t ReadBytes(uint8_t* buffer, uint64_t count) override;

    bool ReadString(std::string& content) override;
    SFileIOResult ReadBytesWithResult(std::string& content) override;
    SFileIOResult ReadBytesWithResult(uint8_t* buffer, uint64_t count) override;

private:
    const uint8_t* m_data;
    uint64_t m_length;
    uint64_t m_position = 0;
};
