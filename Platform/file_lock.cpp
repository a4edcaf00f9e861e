/*
 * Keeps a write lock over a whole file for as long as one descriptor stays open: the constructor
 * only opens the file, Try or Wait takes the lock, and closing in the destructor gives it up.
 */
#include "Platform/file_lock.h"

#include "Platform/clock.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace
{

// Locks of the open file, not of the process: two of one process exclude each other, and one can ask without locking.
bool CallForLock(int file, int command, struct flock& lock)
{
    // Zero start and length cover the whole file however it grows, and the open-file commands
    // demand a zero l_pid.
    lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    int result = 0;
    do
    {
        result = fcntl(file, command, &lock);
    } while (result != 0 && errno == EINTR);
    return result == 0;
}

} // namespace

FileLock::FileLock(const std::string& path) : m_file(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {}

FileLock::~FileLock()
{
    if (m_file >= 0)
        close(m_file);
}

bool FileLock::Try(double patience)
{
    const double end = GetHighResolutionTime() + patience;
    struct flock lock;
    while (!CallForLock(m_file, F_OFD_SETLK, lock) && (errno == EAGAIN || errno == EACCES))
    {
        if (GetHighResolutionTime() >= end)
            return false;
        SleepSeconds(0.05);
    }
    return true;
}

bool FileLock::Wait()
{
    struct flock lock;
    return CallForLock(m_file, F_OFD_SETLKW, lock);
}

bool FileLock::IsHeld(const std::string& path)
{
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0)
        return false;
    struct flock lock;
    const bool held = CallForLock(file, F_OFD_GETLK, lock) && lock.l_type != F_UNLCK;
    // Closing this descriptor leaves a FileLock of the same process intact, because that lock
    // belongs to another open file.
    close(file);
    return held;
}
