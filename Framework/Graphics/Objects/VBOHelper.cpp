/*
 * Has meshes uploaded through the render queue and draws them from their buffers. AddMesh queues
 * the creation of two buffers, and events later bring back their names and report finished
 * uploads. Queue and events identify a buffer by the address of the field that holds its name, and
 * this ties all the steps together.
 */
#include "Framework/Graphics/Objects/VBOHelper.h"

#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Render/RenderSystem.h"

#include <algorithm>
#include <array>

namespace
{

// The frame keeps a copy of the data, so the mesh may change or go meanwhile.
template <class Element>
SBufferData DescribeBuffer(uint32_t* buffer, eBufferTarget target, const std::vector<Element>& elements,
                           CEventManager* eventManager)
{
    // The size is counted in bytes, not elements: six 16-bit indices make 12.
    const std::string_view bytes(reinterpret_cast<const char*>(elements.data()), elements.size() * sizeof(Element));
    const std::string_view kept = CRenderQueue::GetInstance().Store(bytes);
    // The name is copied as it is now: 0 for a new mesh, the real one when SortTriangles sends the
    // indices again.
    return {buffer, *buffer, target, uint32_t(kept.size()), kept.data(), eDataUsage::Static, eventManager};
}

} // namespace

CVBOHelper::CVBOHelper(CEventManager* eventManager, CTexture* texture, uint32_t shaderId)
    : m_eventManager(eventManager), m_texture(texture), m_shaderId(shaderId)
{
    // GetDrawState reports this type, and Draw casts the batch that it gets for this object
    // without a check.
    SetObjectType(eBaseObjectType::VertexBuffer);
    // Subscribing here, before any mesh can be queued, means that no answer is missed. The base
    // must be named because there are two of them with a Subscribe.
    CObserver<CVBOCreatedEvent>::Subscribe(eventManager);
    CObserver<CVBODataEvent>::Subscribe(eventManager);
}

CVBOHelper::~CVBOHelper()
{
    for (SMesh& mesh : m_meshes)
    {
        RenderSystem::DeleteVertexBuffer(&mesh.vertexBuffer);
        RenderSystem::DeleteVertexBuffer(&mesh.indexBuffer);
    }
}

void CVBOHelper::AddMesh(std::vector<SDepthVertex> vertices, std::vector<uint16_t> indices, bool transparent)
{
    // The mesh is created in its final place first, since the descriptions below take the
    // addresses of its fields. Filling a local one and moving it in would leave them pointing at
    // the wrong object.
    SMesh& mesh = m_meshes.emplace_back();
    mesh.vertices = std::move(vertices);
    mesh.indices = std::move(indices);
    mesh.transparent = transparent;

    CRenderManager& manager = CRenderManager::GetInstance();
    CRenderQueue& queue = CRenderQueue::GetInstance();
    manager.QueueOperation(queue.Keep(
        SCreateBuffer{DescribeBuffer(&mesh.vertexBuffer, eBufferTarget::Vertices, mesh.vertices, m_eventManager)}));
    manager.QueueOperation(queue.Keep(
        SCreateBuffer{DescribeBuffer(&mesh.indexBuffer, eBufferTarget::Indices, mesh.indices, m_eventManager)}));
}

void CVBOHelper::SortTriangles()
{
    for (SMesh& mesh : m_meshes)
    {
        // Indices beyond the last full triangle are left where they are: of eight, the first six
        // are sorted.
        std::vector<std::array<uint16_t, 3>> triangles(mesh.indices.size() / 3);
        for (size_t i = 0; i < triangles.size(); ++i)
            std::copy_n(&mesh.indices[i * 3], 3, triangles[i].begin());
        // The sum orders triangles just as the mean depth would, without a division. Smaller sums
        // come first, so -15 is drawn before -3.
        const auto depth = [&mesh](const std::array<uint16_t, 3>& triangle)
        { return mesh.vertices[triangle[0]].z + mesh.vertices[triangle[1]].z + mesh.vertices[triangle[2]].z; };
        // A stable sort keeps triangles of equal depth in their order, so repeated sorting does
        // not make them swap places.
        std::ranges::stable_sort(triangles, {}, depth);
        for (size_t i = 0; i < triangles.size(); ++i)
            std::copy_n(triangles[i].begin(), 3, &mesh.indices[i * 3]);
        if (mesh.indexBuffer)
            CRenderManager::GetInstance().QueueOperation(CRenderQueue::GetInstance().Keep(
                DescribeBuffer(&mesh.indexBuffer, eBufferTarget::Indices, mesh.indices, m_eventManager)));
    }
}

void CVBOHelper::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    for (const SMesh& mesh : m_meshes)
    {
        // A count of zero or one means that the data of at least one buffer is still on its way.
        if (mesh.uploads < 2)
            continue;
        auto* const batch = static_cast<CVBORenderBatch*>(CRenderManager::GetInstance().GetBatchForObject(*this));
        batch->SetBuffers(mesh.vertexBuffer, uint32_t(mesh.vertices.size()), mesh.indexBuffer,
                          uint32_t(mesh.indices.size()));
        batch->transparent = mesh.transparent;
    }
    if (drawChildren)
        DrawChildren();
}

void CVBOHelper::HandleEvent(const CVBOCreatedEvent& event)
{
    for (SMesh& mesh : m_meshes)
    {
        // Events may concern buffers of other objects, and those match no address here.
        if (event.buffer == &mesh.vertexBuffer)
            mesh.vertexBuffer = event.name;
        else if (event.buffer == &mesh.indexBuffer)
            mesh.indexBuffer = event.name;
    }
}

void CVBOHelper::HandleEvent(const CVBODataEvent& event)
{
    for (SMesh& mesh : m_meshes)
        if (event.buffer == &mesh.vertexBuffer || event.buffer == &mesh.indexBuffer)
            ++mesh.uploads;
}
