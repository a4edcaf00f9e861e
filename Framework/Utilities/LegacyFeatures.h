#pragma once

#include <cstdint>

// Process-wide switches between older and newer engine behaviour. The game's constructor sets them before the engine
// starts; nothing changes them afterwards.
namespace LegacyFeatures
{

extern bool LegacyNetworking;         // the older TCP path in place of CConnectionManager
extern bool TransitionalNetworkQueue; // on the newer path: a network queue over the connection manager
extern int32_t MatchmakingMode;       // which of the two matchmaking parameter sets the older path uses
extern bool RecursiveScreenFlags;     // a screen flag also counts when a descendant has it
extern bool BackButtonByDepth;        // back presses walk the screens as input does
extern bool AnimationTimelineCheck;   // log duplicate and missing timelines
extern bool LegacySpriteProcessing;   // sprites are drawn only while all their ancestors are visible
extern bool LegacyTextLayout;         // the older line splitter
extern bool LegacyAnalytics;          // parameter names lose their underscores
extern bool SpriteLookupFallback;     // a sprite missing from its texture is searched in textures of like names
extern bool FloorTextBlockOffset;     // half the height of a text block is rounded down
extern bool ReportReleasedTouches;    // input listeners are told when an ended pointer is let go

extern bool Locked;

// Whether the switches may be changed; reports when they may not.
bool LockCheck();

template <typename T> void Set(T& feature, T value)
{
    if (LockCheck())
        feature = value;
}

} // namespace LegacyFeatures
