#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class CTexture;

// One sprite cell of a texture, in drawing units. The texture manager owns the ones that it read from texture XML.
struct SSpriteInfo
{
    SSpriteInfo* redirect = nullptr; // when set, a look-up goes on to that record
    CTexture* texture = nullptr;

    int textureWidth = 0;
    int textureHeight = 0;
    float cellX = 0.0f;
    float cellY = 0.0f;
    float cellWidth = 0.0f;
    float cellHeight = 0.0f;
    float spriteWidth = 0.0f; // the untrimmed frame: what the sprite measures on the screen
    float spriteHeight = 0.0f;
    float spriteTexWidth = 0.0f; // the same as a part of the texture
    float spriteTexHeight = 0.0f;

    // Three sets of texture coordinates for three kinds of user; sprites pair the last one with the vertices.
    enum
    {
        TopLeft,
        BottomLeft,
        TopRight,
        BottomRight
    };
    std::array<CVec2, 4> corners;
    std::array<CVec2, 6> triangles;       // top left, bottom left, top right; top right, bottom left, bottom right
    std::array<CVec2, 6> vertices;        // top left, top right, bottom right; bottom right, bottom left, top left
    std::array<CVec2, 6> vertexTexCoords; // in the order of the vertices

    std::string name;
    CVec2 trimOffset;
    int uses = 0;
};

struct SAnimationFrame
{
    float length = 1.0f; // seconds
    SSpriteInfo* sprite = nullptr;
};

struct SAnimationInfo
{
    std::string name = "NoName";
    std::vector<SAnimationFrame> frames;
    bool loop = false;
};

// A cell as texture XML gives it, in pixels of the image.
struct SSpriteCell
{
    int textureWidth = 0;
    int textureHeight = 0; // 0: as wide
    float x = 0.0f;
    float y = 0.0f;
    float width = 0.0f;
    float height = 0.0f;
    CVec2 scale = {1.0f, 1.0f}; // units a pixel
    CVec2 trim;                 // where the cell lies in its untrimmed frame
    CVec2 frameSize;            // of that frame; zero: the cell itself
};

// Fills everything but name and texture. The vertices lie around the centre of the untrimmed frame.
void SetupSpriteInfo(SSpriteInfo& info, const SSpriteCell& cell);

void TransformCellUVsFlipX(SSpriteInfo& info); // exchanges top and bottom
void TransformCellUVsFlipY(SSpriteInfo& info); // exchanges left and right
void TransformCellUVsRotate(SSpriteInfo& info, int quarterTurns);
