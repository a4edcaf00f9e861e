#pragma once

#include "Framework/IO/ReadOnlyFile.h"

#include <memory>

// An entry unpacked from an archive: read only, and independent of the archive.
class CUnzippedFile : public CReadOnlyFile
{
public:
    // The block holds the bytes and 4 zero bytes behind them, which the size does not count.
    CUnzippedFile(std::unique_ptr<uint8_t[]> data, int32_t size, std::string name);

    bool Close(eWriteSyncBehaviour sync) override; // frees the data; later reads give nothing
    const std::string& GetPath() const override { return m_name; }
    uint64_t GetSize() override { return static_cast<uint64_t>(m_size); }
    void Seek(uint64_t position) override;
    uint64_t GetPosition() const override { return m_position; }
    bool ReadString(std::string& content) override;
    SFileIOResult ReadBytesWithResult(std::string& content) override;
    uint64_t ReadBytes(uint8_t* buffer, uint64_t count) override;
    SFileIOResult ReadBytesWithResult(uint8_t* buffer, uint64_t count) override;

private:
    std::unique_ptr<uint8_t[]> m_data;
    int32_t m_size;
    uint64_t m_position = 0;
    std::string m_name;
};
