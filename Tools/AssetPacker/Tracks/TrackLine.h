#pragma once

#include "Framework/Math/Vec2.h"

#include <string>
#include <vector>

// Roads and shores as chains of points.
using Line = std::vector<CVec2>;

// A place, and the way that something there points: degrees, clockwise from the right.
struct SPose
{
    CVec2 place;
    float angle = 0.0f;
};

// One line in two forms: the points that Plimbs walk, and the curves through them that are painted.
struct SRoundedLine
{
    Line points;
    std::string curves; // SVG path data, without the move to the first point
};

// Each corner becomes a parabola that begins `bend` before it, at most half way to the next corner.
SRoundedLine RoundCorners(const Line& corners, float bend, bool closed);

float GetLength(const Line& line);
SPose GetPoseAt(const Line& line, float distance);
Line Slice(const Line& line, float from, float to);
Line Reversed(Line line);
float GetGap(CVec2 point, const Line& line);
// How often the line runs clockwise round the point: 0 outside it, -1 inside one that runs the other way.
int GetWinding(const Line& closed, CVec2 point);

// As SVG wants them.
std::string ToText(float number);
std::string ToText(CVec2 point);
std::string ToPathData(const Line& line);
