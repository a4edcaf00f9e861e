#pragma once

#include "Framework/Utilities/LegacyFeatures.h"
#include "Tools/Matchmaker/Matchmaker.h"

#include <cstdlib>
#include <utility>

// While it lives, new matchmaking clients are the game's, and look for their server on this port of this machine.
class CMatchmakingPort
{
public:
    explicit CMatchmakingPort(uint16_t port)
    {
        setenv("PWAR_MATCHMAKING_HOST", ("127.0.0.1:" + std::to_string(port)).c_str(), 1);
    }
    ~CMatchmakingPort()
    {
        unsetenv("PWAR_MATCHMAKING_HOST");
        LegacyFeatures::MatchmakingMode = m_formerMode;
    }

private:
    int32_t m_formerMode = std::exchange(LegacyFeatures::MatchmakingMode, 1);
};

// The matchmaking service on a free port, where new clients find it.
class CLocalMatchmaker : public CMatchmaker
{
public:
    explicit CLocalMatchmaker(SOptions options = {}) : CMatchmaker(ByAddress(std::move(options))) {}

private:
    static SOptions ByAddress(SOptions options)
    {
        options.host = "127.0.0.1";
        return options;
    }

    CMatchmakingPort m_port{GetPort()};
};
