#pragma once

#include "Framework/IO/File.h"

// A file whose bytes lie in memory: every write is refused.
class CReadOnlyFile : public IFile
{
public:
    bool WriteString(const std::string&, eWriteSyncBehaviour) final { return false; }
    SFileIOResult WriteBytesWithResult(const std::string&, eWriteSyncBehaviour) final { return {}; }
    uint64_t WriteBytes(const uint8_t*, uint64_t, eWriteSyncBehaviour) final { return 0; }
    SFileIOResult WriteBytesWithResult(const uint8_t*, uint64_t, eWriteSyncBehaviour) final { return {}; }
};
