/*
 * Works out where a cell lies in its texture and how it is drawn around its centre.
 * SetupSpriteInfo fills two descriptions of the same rectangle: vertices with their own texture
 * coordinates, and four corners from which the triangles are built. The flips and the rotation
 * then alter a finished info in place, so the setup must come first, and each change of the
 * corners is followed by a rebuild of the triangles.
 */
#include "Framework/Graphics/Management/SpriteInfo.h"

#include "Framework/Graphics/Management/Texture.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

// The triangles hold copies of the corners and go stale when those change. The diagonal they share
// runs from bottom left to top right.
void BuildTriangles(SSpriteInfo& info)
{
    const auto& corners = info.corners;
    info.triangles = {corners[SSpriteInfo::TopLeft],    corners[SSpriteInfo::BottomLeft],
                      corners[SSpriteInfo::TopRight],   corners[SSpriteInfo::TopRight],
                      corners[SSpriteInfo::BottomLeft], corners[SSpriteInfo::BottomRight]};
}

int ScaledSide(int side, float scale)
{
    return static_cast<int>(static_cast<float>(GetGLTextureSide(side)) * scale);
}

} // namespace

void SetupSpriteInfo(SSpriteInfo& info, const SSpriteCell& cell)
{
    // At least 1, because the texture coordinates are divided by it. A height that scales to
    // nothing takes the width instead.
    const int textureWidth = std::max(1, ScaledSide(cell.textureWidth, cell.scale.x));
    const int textureHeight = ScaledSide(cell.textureHeight, cell.scale.y);
    info.textureWidth = textureWidth;
    info.textureHeight = textureHeight > 0 ? textureHeight : textureWidth;
    const CVec2 textureSize(static_cast<float>(info.textureWidth), static_cast<float>(info.textureHeight));

    const CVec2 topLeft = CVec2(cell.x, cell.y) * cell.scale;
    const CVec2 size = CVec2(cell.width, cell.height) * cell.scale;
    const CVec2 bottomRight = topLeft + size;
    // One nonzero side is enough for the frame size to count; otherwise the cell is its own frame.
    const bool trimmed = cell.frameSize.x != 0.0f || cell.frameSize.y != 0.0f;
    const CVec2 frame = trimmed ? cell.frameSize * cell.scale : size;

    info.cellX = std::abs(topLeft.x);
    info.cellY = std::abs(topLeft.y);
    info.cellWidth = std::abs(size.x);
    info.cellHeight = std::abs(size.y);
    info.trimOffset = cell.trim * cell.scale;
    info.spriteWidth = std::abs(frame.x);
    info.spriteHeight = std::abs(frame.y);
    info.spriteTexWidth = info.spriteWidth / textureSize.x;
    info.spriteTexHeight = info.spriteHeight / textureSize.y;

    info.vertices = {topLeft,     CVec2(bottomRight.x, topLeft.y), bottomRight,
                     bottomRight, CVec2(topLeft.x, bottomRight.y), topLeft};
    // The centre of the untrimmed frame, not of the cell, so that trimmed cells keep their place.
    // A cell of 30 x 40 at (10, 20) with trim (5, 6) and a frame of 50 x 60 has its centre at (30,
    // 44), and its top left vertex ends up at (-20, -24).
    const CVec2 centre = topLeft - info.trimOffset + CVec2(info.spriteWidth, info.spriteHeight) * 0.5f;
    for (size_t i = 0; i < info.vertices.size(); ++i)
    {
        // Must be taken before the centre is subtracted, while the vertex is still a position in
        // the texture.
        info.vertexTexCoords[i] = {info.vertices[i].x / textureSize.x, info.vertices[i].y / textureSize.y};
        info.vertices[i] -= centre;
    }

    info.corners[SSpriteInfo::TopLeft] = info.vertexTexCoords[0];
    info.corners[SSpriteInfo::TopRight] = info.vertexTexCoords[1];
    info.corners[SSpriteInfo::BottomRight] = info.vertexTexCoords[2];
    // The six vertices repeat two corners: 3 equals 2 and 5 equals 0, so bottom left is found at
    // 4.
    info.corners[SSpriteInfo::BottomLeft] = info.vertexTexCoords[4];
    BuildTriangles(info);
}

// Swaps top and bottom. The corners exchange their texture coordinates, while the vertices keep
// theirs and move to the other side of the centre instead; both mirror the picture once.
void TransformCellUVsFlipX(SSpriteInfo& info)
{
    std::swap(info.corners[SSpriteInfo::TopLeft], info.corners[SSpriteInfo::BottomLeft]);
    std::swap(info.corners[SSpriteInfo::TopRight], info.corners[SSpriteInfo::BottomRight]);
    BuildTriangles(info);
    for (CVec2& vertex : info.vertices)
        vertex.y = -vertex.y;
}

// Swaps left and right in the same two ways.
void TransformCellUVsFlipY(SSpriteInfo& info)
{
    std::swap(info.corners[SSpriteInfo::TopLeft], info.corners[SSpriteInfo::TopRight]);
    std::swap(info.corners[SSpriteInfo::BottomLeft], info.corners[SSpriteInfo::BottomRight]);
    BuildTriangles(info);
    for (CVec2& vertex : info.vertices)
        vertex.x = -vertex.x;
}

void TransformCellUVsRotate(SSpriteInfo& info, int quarterTurns)
{
    // Whole turns drop out: 5 turns act as 1, and 4 as none.
    for (int turn = 0; turn < quarterTurns % 4; ++turn)
    {
        auto& corners = info.corners;
        const CVec2 topLeft = corners[SSpriteInfo::TopLeft];
        // Each corner takes the coordinates of the next one clockwise, so what was at the top
        // right shows at the top left: a quarter turn anticlockwise. The old top left is kept
        // aside for the last step.
        corners[SSpriteInfo::TopLeft] = corners[SSpriteInfo::TopRight];
        corners[SSpriteInfo::TopRight] = corners[SSpriteInfo::BottomRight];
        corners[SSpriteInfo::BottomRight] = corners[SSpriteInfo::BottomLeft];
        corners[SSpriteInfo::BottomLeft] = topLeft;
        // Width and height change places with each turn, so after two turns they are back as they
        // were.
        std::swap(info.spriteWidth, info.spriteHeight);
        std::swap(info.spriteTexWidth, info.spriteTexHeight);
    }
    BuildTriangles(info);
}
