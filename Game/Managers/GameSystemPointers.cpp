#include "Game/Managers/GameSystemPointers.h"

#include <deque>
#include <numeric>

struct CGameSystemPointers::SOwnedSystems
{
};

CGameSystemPointers::CGameSystemPointers(const IBasePointers& services) : IBasePointers(services)
{
    trackList.Load(fileIO, "tracklist.json");
    coopTrackList.Load(fileIO, "coop_tracklist.json");
}

CGameSystemPointers::~CGameSystemPointers() = default;

namespace
{
std::deque<double>& RecentLatencies()
{
    static std::deque<double> latencies;
    return latencies;
}
} // namespace

double GetAverageLatency()
{
    const std::deque<double>& latencies = RecentLatencies();
    if (latencies.empty())
        return 0.0;
    return std::accumulate(latencies.begin(), latencies.end(), 0.0) / static_cast<double>(latencies.size());
}

void AddLatencySample(double latency)
{
    constexpr size_t c_samplesKept = 5;
    std::deque<double>& latencies = RecentLatencies();
    if (latencies.size() >= c_samplesKept)
        latencies.pop_front();
    latencies.push_back(latency);
}
