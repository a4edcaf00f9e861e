#pragma once

#include <cstdint>
#include <deque>
#include <optional>

// Finds the round trip to a peer whose clock has nothing to do with ours. Each side sends its clock's time now and
// then, and the receiver tells how far his own clock was from that stamp: the way there plus the offset of the clocks.
// In the other direction the offset has the other sign, so the sum of both differences is the round trip.
//
//     his clock is 97,000 ms ahead, and each way takes 30 ms
//     he reports       his clock - my stamp =  97,030
//     I measure        my clock - his stamp = -96,970
//     round trip                                   60
//
// Reports may be cut to 32 bits, so the sum is taken modulo 2^32.
class CPingMeter
{
public:
    // A sum above this many seconds is no round trip, and is ignored.
    explicit CPingMeter(float longestRoundTrip) : m_longestRoundTrip(longestRoundTrip) {}

    // This process's clock for stamps, in milliseconds.
    static uint64_t Now();

    // The peer's report on one of our stamps.
    void TakeReport(uint64_t difference) { m_report = static_cast<uint32_t>(difference); }
    // A stamp of the peer has arrived. Gives a sample once he has reported; returns the difference to report to him.
    uint64_t TakeStamp(uint64_t stamp, uint64_t now = Now());
    // For a new connection: its peer has another clock.
    void ForgetReport() { m_report.reset(); }

    bool PopSample(double& seconds);
    void ClearSamples() { m_samples.clear(); }

private:
    static constexpr size_t c_maxSamples = 10;

    float m_longestRoundTrip;
    std::optional<uint32_t> m_report;
    std::deque<double> m_samples; // seconds, the oldest first
};
