#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// A colour of four bytes, in memory as OpenGL reads them and in files as the word r + 256 g + 65536 b + 16777216 a.
struct alignas(4) CRGBA
{
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    uint8_t a = 0;

    constexpr CRGBA() = default;
    constexpr explicit CRGBA(uint32_t word)
        : r(uint8_t(word)), g(uint8_t(word >> 8)), b(uint8_t(word >> 16)), a(uint8_t(word >> 24))
    {
    }
    constexpr CRGBA(uint8_t r_, uint8_t g_, uint8_t b_, uint8_t a_) : r(r_), g(g_), b(b_), a(a_) {}

    // Channels from 0 to 1. Easing curves overshoot, so what lies outside is cut off.
    static constexpr CRGBA FromFloats(float r, float g, float b, float a)
    {
        return {ByteFromFloat(r), ByteFromFloat(g), ByteFromFloat(b), ByteFromFloat(a)};
    }
    static constexpr uint8_t ByteFromFloat(float value)
    {
        return uint8_t((value > 0.0f ? std::min(value, 1.0f) : 0.0f) * 255.0f);
    }

    constexpr uint32_t Word() const { return r | uint32_t(g) << 8 | uint32_t(b) << 16 | uint32_t(a) << 24; }

    // Each byte times the factor; a factor above 1 can wrap a byte.
    constexpr CRGBA Scaled(float factor) const
    {
        return {Wrap(r * factor), Wrap(g * factor), Wrap(b * factor), Wrap(a * factor)};
    }
    // What drawing makes of a byte and its multiplier: the low eight bits of the product.
    static constexpr uint8_t Wrap(float value) { return uint8_t(int32_t(value)); }
};

constexpr bool operator==(const CRGBA& x, const CRGBA& y)
{
    return x.Word() == y.Word();
}

// Of the four corners of a quad.
constexpr CRGBA AverageColour(const std::array<CRGBA, 4>& corners)
{
    int r = 0, g = 0, b = 0, a = 0;
    for (const CRGBA& corner : corners)
    {
        r += corner.r;
        g += corner.g;
        b += corner.b;
        a += corner.a;
    }
    return {uint8_t(r >> 2), uint8_t(g >> 2), uint8_t(b >> 2), uint8_t(a >> 2)};
}

// What colours are multiplied by when they are drawn.
struct SColourFactors
{
    float r = 1.0f;
    float g = 1.0f;
    float b = 1.0f;
    float a = 1.0f;

    constexpr SColourFactors() = default;
    constexpr SColourFactors(float r_, float g_, float b_, float a_) : r(r_), g(g_), b(b_), a(a_) {}
    constexpr explicit SColourFactors(const CRGBA& colour)
        : r(colour.r / 255.0f), g(colour.g / 255.0f), b(colour.b / 255.0f), a(colour.a / 255.0f)
    {
    }

    constexpr bool IsOne() const { return r == 1.0f && g == 1.0f && b == 1.0f && a == 1.0f; }

    // Keeps the low eight bits of each product, as screens that pass large factors expect.
    constexpr CRGBA Apply(const CRGBA& colour) const
    {
        return {CRGBA::Wrap(colour.r * r), CRGBA::Wrap(colour.g * g), CRGBA::Wrap(colour.b * b),
                CRGBA::Wrap(colour.a * a)};
    }
};

constexpr SColourFactors operator*(const SColourFactors& x, const SColourFactors& y)
{
    return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
}

constexpr CRGBA c_White{255, 255, 255, 255};
constexpr CRGBA c_Black{0, 0, 0, 255};
