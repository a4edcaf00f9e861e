#pragma once

#include <csignal>
#include <sys/resource.h>

// While it lives no file of the process can grow past the limit, as on a full disk.
class CTightDisk
{
public:
    explicit CTightDisk(rlim_t largestFile)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit tight = {largestFile, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &tight);
    }
    ~CTightDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};
