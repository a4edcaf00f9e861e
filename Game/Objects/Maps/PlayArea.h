#pragma once

#include "Framework/Math/Vec2.h"

// The part of the screen in which a game is played, or a player's share of it.
struct SPlayArea
{
    float minX = 0.0f;
    float maxX = 0.0f;
    float minY = 0.0f;
    float maxY = 0.0f;

    float GetWidth() const { return maxX - minX; }
    float GetHeight() const { return maxY - minY; }
    CVec2 GetCentre() const { return {(minX + maxX) * 0.5f, (minY + maxY) * 0.5f}; }
    bool HasRoomAround(CVec2 point, float margin) const
    {
        return minX <= point.x - margin && minY <= point.y - margin && point.x + margin < maxX &&
               point.y + margin < maxY;
    }
};
