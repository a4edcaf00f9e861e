/*
 * Geometry of lines given as points: rounding their corners, measuring and cutting them by
 * distance, finding how a point lies to them, and writing them as SVG path data. RoundCorners
 * builds a line twice over, as points to measure and as curves to draw, and its helpers extend
 * both together. The curves leave out the first point, so a drawing has to move there first.
 */
#include "Tools/AssetPacker/Tracks/TrackLine.h"

#include "Framework/Math/Angles.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace
{

constexpr int c_stepsABend = 12;
constexpr float c_samePoint = 0.1f;

CVec2 StepTowards(CVec2 from, CVec2 to, float distance)
{
    return from + (to - from).Normalise() * distance;
}

// Bends that meet half way share a point. Leaving out the second keeps pieces without length,
// which have no direction, out of the line.
void AddStraight(SRoundedLine& line, CVec2 to)
{
    if (!line.points.empty() && (to - line.points.back()).Length() <= c_samePoint)
        return;
    if (!line.points.empty())
        line.curves += "L" + ToText(to);
    line.points.push_back(to);
}

// The curve is exact in the path data and becomes 12 chords in the points. From 0,0 by the corner
// 10,0 to 10,10 its middle, t = 0.5, is 7.5,2.5.
void AddParabola(SRoundedLine& line, CVec2 from, CVec2 corner, CVec2 to)
{
    AddStraight(line, from);
    line.curves += "Q" + ToText(corner) + " " + ToText(to);
    for (int step = 1; step <= c_stepsABend; ++step)
    {
        const float t = float(step) / c_stepsABend;
        line.points.push_back(Lerp(Lerp(from, corner, t), Lerp(corner, to, t), t));
    }
}

} // namespace

SRoundedLine RoundCorners(const Line& corners, float bend, bool closed)
{
    const size_t count = corners.size();
    const auto isEnd = [&](size_t i) { return !closed && (i == 0 || i == count - 1); };
    // The way to an end of the line is not shared with another bend.
    const auto foot = [&](size_t corner, size_t neighbour)
    {
        // Between two bends each gets half the way, so they can't overlap. With corners 100 apart
        // and a bend of 60, the curve starts 50 before the corner, but 60 if the neighbour is an
        // end.
        const float room = (corners[neighbour] - corners[corner]).Length() / (isEnd(neighbour) ? 1.0f : 2.0f);
        return StepTowards(corners[corner], corners[neighbour], std::min(bend, room));
    };

    SRoundedLine line;
    for (size_t i = 0; i < count; ++i)
    {
        if (isEnd(i))
            AddStraight(line, corners[i]);
        else
            AddParabola(line, foot(i, (i + count - 1) % count), corners[i], foot(i, (i + 1) % count));
    }
    if (closed)
    {
        // GetGap and GetWinding go from point to point and would miss the closing side without
        // this.
        line.points.push_back(line.points.front());
        line.curves += "Z";
    }
    return line;
}

float GetLength(const Line& line)
{
    float length = 0.0f;
    for (size_t i = 1; i < line.size(); ++i)
        length += (line[i] - line[i - 1]).Length();
    return length;
}

// Needs two points. The last piece is not left, so a distance past the end runs on straight: on
// two pieces of 10, 15 lies 5 into the second and 25 lies 5 beyond it.
SPose GetPoseAt(const Line& line, float distance)
{
    size_t next = 1;
    for (; next + 1 < line.size() && distance > (line[next] - line[next - 1]).Length(); ++next)
        distance -= (line[next] - line[next - 1]).Length();
    return {StepTowards(line[next - 1], line[next], distance), ToDegrees(AngleOf(line[next] - line[next - 1]))};
}

Line Slice(const Line& line, float from, float to)
{
    Line slice = {GetPoseAt(line, from).place};
    float distance = 0.0f;
    for (size_t i = 1; i < line.size(); ++i)
    {
        distance += (line[i] - line[i - 1]).Length();
        // Points next to a cut are dropped, for the cut itself stands there.
        if (distance > from + c_samePoint && distance < to - c_samePoint)
            slice.push_back(line[i]);
    }
    slice.push_back(GetPoseAt(line, to).place);
    return slice;
}

Line Reversed(Line line)
{
    std::ranges::reverse(line);
    return line;
}

float GetGap(CVec2 point, const Line& line)
{
    float gap = std::numeric_limits<float>::max();
    for (size_t i = 1; i < line.size(); ++i)
    {
        const CVec2 way = line[i] - line[i - 1];
        // The share of the piece at which the point lies, held between its ends below: for 0,0 to
        // 10,0 and the point 13,4 it is 1.3, becomes 1, and the gap is 5. The lower bound avoids a
        // division by zero.
        const float along = (point - line[i - 1]).Dot(way) / std::max(way.LengthSquared(), c_samePoint * c_samePoint);
        gap = std::min(gap, (line[i - 1] + way * std::clamp(along, 0.0f, 1.0f) - point).Length());
    }
    return gap;
}

int GetWinding(const Line& closed, CVec2 point)
{
    int winding = 0;
    for (size_t i = 1; i < closed.size(); ++i)
    {
        const CVec2 a = closed[i - 1];
        const CVec2 b = closed[i];
        // Counts crossings to the right of the point, up or down by sign. Only one end may lie
        // below point.y, so a corner at that height isn't counted twice and level pieces, which
        // would divide by zero, drop out.
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) * (b.x - a.x) / (b.y - a.y))
            winding += b.y > a.y ? 1 : -1;
    }
    return winding;
}

std::string ToText(float number)
{
    // Room for the largest float: sign, 39 digits, point, two decimals and the final zero make 44.
    char text[48];
    std::snprintf(text, sizeof(text), "%.2f", number);
    return text;
}

std::string ToText(CVec2 point)
{
    return ToText(point.x) + " " + ToText(point.y);
}

std::string ToPathData(const Line& line)
{
    std::string data;
    for (const CVec2& point : line)
        data += (data.empty() ? "M" : "L") + ToText(point);
    return data;
}
