#pragma once

#include <cmath>

// A point, a distance or a size on the logical screen: x to the right, y down.
struct CVec2
{
    float x = 0.0f;
    float y = 0.0f;

    constexpr CVec2() = default;
    constexpr CVec2(float x_, float y_) : x(x_), y(y_) {}

    constexpr CVec2& operator+=(const CVec2& other)
    {
        x += other.x;
        y += other.y;
        return *this;
    }
    constexpr CVec2& operator-=(const CVec2& other)
    {
        x -= other.x;
        y -= other.y;
        return *this;
    }
    constexpr CVec2& operator*=(float factor)
    {
        x *= factor;
        y *= factor;
        return *this;
    }
    constexpr CVec2& operator/=(float divisor)
    {
        x /= divisor;
        y /= divisor;
        return *this;
    }

    constexpr float Dot(const CVec2& other) const { return x * other.x + y * other.y; }
    constexpr float LengthSquared() const { return x * x + y * y; }
    float Length() const { return std::sqrt(LengthSquared()); }

    // Brings the vector to length 1 and returns a copy; a zero vector stays as it is.
    CVec2 Normalise()
    {
        const float length = Length();
        if (length != 0.0f)
            *this /= length;
        return *this;
    }
};

constexpr CVec2 operator+(CVec2 a, const CVec2& b)
{
    return a += b;
}
constexpr CVec2 operator-(CVec2 a, const CVec2& b)
{
    return a -= b;
}
constexpr CVec2 operator-(const CVec2& a)
{
    return {-a.x, -a.y};
}
constexpr CVec2 operator*(CVec2 a, float factor)
{
    return a *= factor;
}
constexpr CVec2 operator*(float factor, CVec2 a)
{
    return a *= factor;
}
constexpr CVec2 operator*(const CVec2& a, const CVec2& b)
{
    return {a.x * b.x, a.y * b.y};
}
constexpr CVec2 operator/(CVec2 a, float divisor)
{
    return a /= divisor;
}
constexpr bool operator==(const CVec2& a, const CVec2& b)
{
    return a.x == b.x && a.y == b.y;
}

constexpr CVec2 Lerp(const CVec2& a, const CVec2& b, float t)
{
    return a + (b - a) * t;
}

// A node's position. z is kept and reported but moves nothing on the screen.
struct CVec3
{
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;

    constexpr CVec3() = default;
    constexpr CVec3(float x_, float y_, float z_) : x(x_), y(y_), z(z_) {}

    constexpr CVec3& operator+=(const CVec3& other)
    {
        x += other.x;
        y += other.y;
        z += other.z;
        return *this;
    }
    constexpr CVec2 XY() const { return {x, y}; }
};

constexpr CVec3 operator+(CVec3 a, const CVec3& b)
{
    return a += b;
}
constexpr bool operator==(const CVec3& a, const CVec3& b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z;
}
