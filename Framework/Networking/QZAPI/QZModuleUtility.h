#pragma once

#include "Framework/Networking/QZAPI/QZModule.h"

// Asks the online service for its clock.
class QZModuleUtility : public QZModule
{
public:
    // Milliseconds since 1970.
    int32_t RequestTime(std::function<void(const QZError*, uint64_t)> handler);

    // Whether the time service is asked or the API. The live settings decide.
    static void SetFastTime(bool fast);
};
