#pragma once

#include <string>

// Facts about the machine and this process. Any thread.

std::string GetOSVersionString();    // "unknown" when it cannot be read
std::string GetSystemLanguageCode(); // language and region ("de-AT"), or "en"
std::string GetDeviceModelString();  // "unknown" when it cannot be read
std::string GetPlatformShortName();  // "win", the name under which servers and files know the desktop
void GetPlatformNames(std::string& platform, std::string& store);

// The physical memory this process uses, in megabytes or bytes; 0 when it cannot be read.
float GetProcessWorkingSetMegabytes(bool megabytes);

// The version that this program was built as.
bool GetProductVersion(int& major, int& minor, int& build, int& revision);

// Names the calling thread for debuggers; 15 characters are kept.
void SetThreadName(const char* name);

// True when a network interface is up besides the loopback one. PWAR_ONLINE=1 says yes for a server on this machine.
// PWAR_ONLINE=0 says no.
bool IsNetworkConnected();

bool IsDebuggerAttached();

// Ends the process at once with exit code 1.
[[noreturn]] void ExitApplication();
