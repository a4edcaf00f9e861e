#pragma once

#include <string>

// Locks a file against everybody else, other locks of this process included, until it is destroyed or the process is
// gone, however that ended.
class FileLock
{
public:
    // Makes the file where there is none.
    explicit FileLock(const std::string& path);
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    ~FileLock();

    // False only when somebody has it for so many seconds: a file that cannot be locked at all keeps nobody out.
    bool Try(double patience = 0.0);
    bool Wait(); // false when the file cannot be locked at all

    static bool IsHeld(const std::string& path);

private:
    int m_file;
};
