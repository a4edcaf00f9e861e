#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/OpenGL/VertexBuffers.h"

#include <deque>
#include <vector>

// Textured triangles with depth that stay on the graphics card instead of being copied each frame. A mesh is drawn once
// both of its buffers are there, which events of the render thread tell. Its vertices lie in the coordinates of the
// screen: the node's own place does not move them.
class CVBOHelper : public CBasePositionableObject, private CObserver<CVBOCreatedEvent>, private CObserver<CVBODataEvent>
{
public:
    CVBOHelper(CEventManager* eventManager, CTexture* texture, uint32_t shaderId);
    ~CVBOHelper() override;

    // Three indices a triangle.
    void AddMesh(std::vector<SDepthVertex> vertices, std::vector<uint16_t> indices, bool transparent);
    // Puts the triangles of every mesh in order, the farthest first, as transparent ones need it.
    void SortTriangles();

    void Draw(bool drawChildren) override;
    SObjectDrawState GetDrawState() const override { return {m_texture, m_shaderId, GetObjectType()}; }

private:
    struct SMesh
    {
        std::vector<SDepthVertex> vertices;
        std::vector<uint16_t> indices;
        bool transparent = false;
        uint32_t vertexBuffer = 0; // OpenGL names
        uint32_t indexBuffer = 0;
        int uploads = 0; // finished ones
    };

    void HandleEvent(const CVBOCreatedEvent& event) override;
    void HandleEvent(const CVBODataEvent& event) override;

    CEventManager* m_eventManager;
    CTexture* m_texture;
    uint32_t m_shaderId;
    std::deque<SMesh> m_meshes; // they stay where they are: the render thread knows buffers by their place
};
