/*
 * Defines the switches with their defaults, and the check that Set makes before it writes: once
 * Locked is true, LockCheck reports through the assertion and the switch keeps its value.
 */
#include "Framework/Utilities/LegacyFeatures.h"

#include "Framework/Utilities/Assert.h"

namespace LegacyFeatures
{

bool LegacyNetworking = false;
bool TransitionalNetworkQueue = false;
int32_t MatchmakingMode = 0;
bool RecursiveScreenFlags = true;
bool BackButtonByDepth = false;
bool AnimationTimelineCheck = true;
bool LegacySpriteProcessing = false;
bool LegacyTextLayout = false;
bool LegacyAnalytics = false;
bool SpriteLookupFallback = false;
bool FloorTextBlockOffset = false;
bool ReportReleasedTouches = false;

bool Locked = false;

bool LockCheck()
{
    return QZAssert(!Locked, "Tried to change locked legacy features");
}

} // namespace LegacyFeatures
