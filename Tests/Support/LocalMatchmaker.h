#pragma once

#include "Framework/Utilities/LegacyFeatures.h"
#include "Tools/Matchmaker/Matchmaker.h"

#include <cstdlib>
#include <utility>

// While it lives, new matchmaking clients are the game's, and look for their server on this port of this machine.
class CMatchmakingPort
{
public:
    CMatchmakingPort() = default;
    explicit CMatchmakingPort(uint16_t port) { Set(port); }
    ~CMatchmakingPort()
    {
        unsetenv("PWAR_MATCHMAKING_HOST");
        LegacyFeatures::MatchmakingMode = m_formerMode;
    }

    void Set(uint16_t port) { setenv("PWAR_MATCHMAKING_HOST", ("127.0.0.1:" + std::to_string(port)).c_str(), 1); }

private:
    int32_t m_formerMode = std::exchange(LegacyFeatures::MatchmakingMode, 1);
};

// The matchmaking service on a free port, where new clients find it. The service's thread reads the mode to the last,
// so its keeper is the first base.
class CLocalMatchmaker : CMatchmakingPort, public CMatchmaker
{
public:
    explicit CLocalMatchmaker(SOptions options = {}) : CMatchmaker(ByAddress(std::move(options))) { Set(GetPort()); }

private:
    static SOptions ByAddress(SOptions options)
    {
        options.host = "127.0.0.1";
        return options;
    }
};
