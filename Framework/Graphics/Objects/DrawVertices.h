#pragma once

#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Math/Matrix4.h"

#include <vector>

// Copies an object's vertices into the batch it is drawn with and moves the copies by the matrix. Returns the copies,
// good until the next object draws, or null when there is nothing to draw.
template <class Vertex>
Vertex* DrawVertices(const IRenderable& object, const Vertex* vertices, size_t count, const CMatrix4& matrix)
{
    if (count == 0)
        return nullptr;
    IRenderBatch* const batch = CRenderManager::GetInstance().GetBatchForObject(object);
    if (!batch)
        return nullptr;
    Vertex* const copies = batch->Append<Vertex>(static_cast<uint32_t>(count));
    for (size_t i = 0; i < count; ++i)
    {
        const CVec2 position = matrix.TransformPoint(vertices[i].x, vertices[i].y);
        copies[i] = vertices[i];
        copies[i].x = position.x;
        copies[i].y = position.y;
    }
    return copies;
}
