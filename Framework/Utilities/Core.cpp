/*
 * Keeps a table from role to thread id, which a thread searches for its own id to learn its role.
 * A thread enters itself with SetThreadID and must call ClearThreadID itself, since both use the
 * id of the caller. Writers take the mutex, while lookups read the atomic slots without it.
 */
#include "Framework/Utilities/Core.h"

#include "Framework/Utilities/Assert.h"
#include "Platform/files.h"

#include <array>
#include <atomic>
#include <mutex>
#include <thread>

namespace
{

// Each slot is written by its own thread when it starts and ends, and read by any.
std::array<std::atomic<std::thread::id>, THREAD_ID_COUNT> s_threads;
std::mutex s_threadsMutex;

} // namespace

void CCore::SetThreadID(THREAD_ID id)
{
    if (!QZAssert(id >= 0 && id < THREAD_ID_COUNT, "Trying to set invalid thread ID"))
        return;
    std::lock_guard lock(s_threadsMutex);
    s_threads[static_cast<size_t>(id)] = std::this_thread::get_id();
}

void CCore::ClearThreadID()
{
    std::lock_guard lock(s_threadsMutex);
    // The lookup takes no lock, so it can be called while the mutex is held.
    const int index = GetCurrentThreadIndex();
    if (index >= 0)
        s_threads[static_cast<size_t>(index)] = std::thread::id();
}

int CCore::GetCurrentThreadIndex()
{
    const std::thread::id self = std::this_thread::get_id();
    for (size_t i = 0; i < s_threads.size(); ++i)
        if (s_threads[i] == self)
            return static_cast<int>(i);
    return -1;
}

bool CCore::IsNetworkThread()
{
    return GetCurrentThreadIndex() == THREAD_NETWORK_TRANSPORT;
}

std::string CCore::GetErrorString(int error)
{
    return ::GetErrorString(error);
}
