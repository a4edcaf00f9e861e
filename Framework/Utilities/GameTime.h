#pragma once

#include <cstdint>
#include <ctime>

// The time of the running frame, handed to every pass. CApp::PreFrame fills the one of the program, g_GameTime.
struct SGameTime
{
    float frameTime = 0.0f; // seconds since the frame before
    double totalTime = 0.0; // seconds, the sum of all frame times
    bool flag = false;
    int64_t wallClock = std::time(nullptr); // seconds since 1970
    int64_t debugTime = 0;                  // the player's shifted clock, for trying out timed content
    int64_t serverClock = 0;                // milliseconds, kept level with the server's

    SGameTime() = default;
    explicit SGameTime(float frame) : frameTime(frame) {}

    int64_t GetServerSeconds() const { return serverClock / 1000; }
};

extern SGameTime g_GameTime;
