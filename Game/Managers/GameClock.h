#pragma once

#include <cstdint>

struct SPlayerState;

// The clock of timed content: milliseconds since 1970, kept with the player's profile so that it never jumps. It
// follows the online service's clock, and the frames while that is unknown. Everybody reads it from the time record of
// the frame (SGameTime::serverClock).
class GameClock
{
public:
    GameClock(); // a new player's starts at the machine's time

    // Once, at the start of the program: no later load of the profile sets the clock back.
    void ContinueFrom(const SPlayerState& profile);
    void StoreIn(SPlayerState& profile) const;

    void Advance(float frameTime); // seconds
    int64_t GetTime() const { return m_time; }

private:
    int64_t m_time;
    bool m_seenServerTime = false;
    int64_t m_firstServerTime = 0; // what the service's clock is ahead
};
