#pragma once

#include <string>

// The threads that have a role.
enum THREAD_ID : int
{
    THREAD_RENDER = 1,
    THREAD_TEXTURE_LOADER = 2,
    THREAD_LEGACY_NETWORK = 3,
    THREAD_HTTP = 4,
    THREAD_NETWORK_TRANSPORT = 5,
    THREAD_ID_COUNT = 6
};

// Knows which thread plays which role. Every operation may be called on any thread.
class CCore
{
public:
    // Records the calling thread in its role, and takes it out again before it ends.
    static void SetThreadID(THREAD_ID id);
    static void ClearThreadID();

    // The role of the calling thread, or -1.
    static int GetCurrentThreadIndex();
    static bool IsNetworkThread();

    // The system's text for an error number of the C library.
    static std::string GetErrorString(int error);
};
