/*
 * Turns the peer's stamps and his last report into a queue of at most ten round trips.
 */
#include "Framework/Networking/Realtime/PingMeter.h"

#include "Platform/clock.h"

uint64_t CPingMeter::Now()
{
    return static_cast<uint64_t>(GetHighResolutionTime() * 1000.0);
}

uint64_t CPingMeter::TakeStamp(uint64_t stamp, uint64_t now)
{
    const uint64_t difference = now - stamp;
    if (!m_report)
        return difference;

    // The cast wraps the sum at 32 bits: -1 ms becomes about 4.29 million seconds, far above a
    // usual limit.
    const double roundTrip = static_cast<uint32_t>(difference + *m_report) / 1000.0;
    if (roundTrip <= m_longestRoundTrip)
    {
        m_samples.push_back(roundTrip);
        if (m_samples.size() > c_maxSamples)
            m_samples.pop_front();
    }
    return difference;
}

bool CPingMeter::PopSample(double& seconds)
{
    if (m_samples.empty())
        return false;
    seconds = m_samples.front();
    m_samples.pop_front();
    return true;
}
