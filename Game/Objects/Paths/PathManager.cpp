/*
 * Turns a track file into one route for each start and points the Plimb manager at the route of
 * the chosen start. Load fills the graph, derives the spawn nodes from its flags and finds all
 * their routes before it chooses the first. From then on spawn and round events go to the
 * modifiers, which answer through SetSpawnNode. The Plimb manager gets plain pointers to routes
 * owned here, so Clear resets those pointers before it destroys the routes.
 */
#include "Game/Objects/Paths/PathManager.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathFinder.h"
#include "Game/Objects/Paths/PathModifier.h"
#include "Game/Objects/Paths/SparseGraphHelper.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Waves/RoundManager.h"

#include <algorithm>
#include <limits>

namespace
{
// Of those that link to it, the one with the lowest number.
std::optional<int> FindPredecessor(const CSparseGraph& graph, int node)
{
    for (int from = 0; from < graph.GetNodeCount(); ++from)
        if (graph.HasLinkTo(from, node))
            return from;
    return std::nullopt;
}

std::optional<int> WalkBackToStart(const CSparseGraph& graph, int end)
{
    // A walk of more steps than there are nodes goes round in a circle.
    std::optional<int> node = end;
    for (int steps = 0; node && steps < graph.GetNodeCount(); ++steps)
    {
        if (graph.GetNode(*node).flags & NODE_START)
            return node;
        node = FindPredecessor(graph, *node);
    }
    return std::nullopt;
}

// In a reversed graph there is one for each start of the file, in their order, so that spawn indices keep their
// meaning. Empty when there is none, or one of those leads to no exit.
std::vector<int> FindSpawnNodes(const CSparseGraph& graph, bool reverse)
{
    std::vector<int> spawnNodes;
    for (int node = 0; node < graph.GetNodeCount(); ++node)
    {
        // Reversing swaps the two flags, so a start of the file now carries NODE_END, and the walk
        // back from it finds where play begins. Two of them may share that node: file links 0 to 2
        // and 1 to 2, with 2 the exit, give {2, 2} when reversed. Unreversed, the walk stops at
        // once on the node itself.
        if (!(graph.GetNode(node).flags & (reverse ? NODE_END : NODE_START)))
            continue;
        const std::optional<int> start = WalkBackToStart(graph, node);
        if (!start)
            return {};
        spawnNodes.push_back(*start);
    }
    return spawnNodes;
}

std::unique_ptr<CPath> FindRoute(const CSparseGraph& graph, int startNode, int endNode)
{
    // The path keeps a pointer to the graph, so it must be a graph that outlives the route, as the
    // manager's members do for the routes it keeps.
    auto path = std::make_unique<CPath>(&graph);
    return CDepthFirstPathFinder(&graph).FindPath(startNode, endNode, path.get()) ? std::move(path) : nullptr;
}
} // namespace

CPathManager::CPathManager() = default;

// The Plimb manager may be gone by now, so this leaves its spawn paths alone.
CPathManager::~CPathManager() = default;

bool CPathManager::Load(const std::string& baseName, const CVec2& offset, bool reverse, bool loadOpposite)
{
    // The modifiers go as well, so those of the new track must be added after Load, not before.
    Clear();
    const std::string fileName = baseName + ".path";
    if (!LoadRoutes(fileName, offset, reverse) || (loadOpposite && !LoadOppositeRoute(fileName, offset, !reverse)))
    {
        QZLog("Failed to load the routes of %s", fileName);
        Clear();
        return false;
    }

    SetSpawnNode(0);
    // Null when no opposite route was asked for, since Clear has emptied m_specialPath.
    systems->plimbManager->specialSpawnPath = m_specialPath.get();
    SubscribeAll(systems->eventManager);
    return true;
}

bool CPathManager::LoadRoutes(const std::string& fileName, const CVec2& offset, bool reverse)
{
    if (!CSparseGraphHelper::Load(CJSONWrapper(systems->fileIO), fileName, m_graph, offset, reverse))
        return false;
    m_spawnNodes = FindSpawnNodes(m_graph, reverse);
    // GetPath keeps what it finds, so this check also fills m_paths. Later changes of start are
    // then mere lookups, and FindClosestPath sees the routes of all starts, not just of those used
    // so far.
    if (!m_spawnNodes.empty() &&
        std::ranges::all_of(m_spawnNodes, [this](int node) { return GetPath(node) != nullptr; }))
        return true;
    QZLog("Graph has no start, or a start without a route");
    return false;
}

bool CPathManager::LoadOppositeRoute(const std::string& fileName, const CVec2& offset, bool reverse)
{
    if (!CSparseGraphHelper::Load(CJSONWrapper(systems->fileIO), fileName, m_oppositeGraph, offset, reverse))
        return false;
    // One route is enough here: the first spawn node of the opposite graph gives it, and any
    // others are left unused.
    if (const std::vector<int> spawnNodes = FindSpawnNodes(m_oppositeGraph, reverse); !spawnNodes.empty())
        m_specialPath = GetOppositePath(spawnNodes.front(), c_anyEnd);
    if (!m_specialPath)
        QZLog("Graph has no route in the opposite direction");
    return m_specialPath != nullptr;
}

void CPathManager::Clear()
{
    // The registry may not have set the pointers yet, hence the test for null. The Plimb manager
    // must let go of the routes before the lines below destroy them.
    if (CPlimbManager* plimbs = systems ? systems->plimbManager : nullptr)
        plimbs->defaultSpawnPath = plimbs->specialSpawnPath = plimbs->bossSpawnPath = nullptr;
    m_spawnNodes.clear();
    m_spawnIndex = -1;
    m_paths.clear();
    m_specialPath.reset();
    m_modifiers.clear();
}

CPath* CPathManager::GetPath(int startNode, int endNode)
{
    // The start alone is the key: once its route is kept, a call with a different end gets that
    // same route. MakePath searches afresh for the end it is given.
    if (const auto kept = m_paths.find(startNode); kept != m_paths.end())
        return kept->second.get();
    std::unique_ptr<CPath> path = MakePath(startNode, endNode);
    // A failed search leaves no entry, so the next call searches again. The map holds pointers, so
    // adding a route doesn't move those handed out earlier.
    return path ? (m_paths[startNode] = std::move(path)).get() : nullptr;
}

std::unique_ptr<CPath> CPathManager::MakePath(int startNode, int endNode) const
{
    return FindRoute(m_graph, startNode, endNode);
}

std::unique_ptr<CPath> CPathManager::GetOppositePath(int startNode, int endNode) const
{
    return FindRoute(m_oppositeGraph, startNode, endNode);
}

CPath* CPathManager::GetCurrentPath()
{
    return m_spawnIndex < 0 ? nullptr : GetPath(m_spawnNodes[m_spawnIndex]);
}

void CPathManager::SetSpawnNode(int spawnIndex)
{
    // A bad index leaves the earlier start in force. With two spawn nodes, 0 and 1 pass and 2 is
    // refused.
    if (spawnIndex < 0 || spawnIndex >= int(m_spawnNodes.size()))
    {
        QZLog("Node index %d is not a registered spawn node", spawnIndex);
        return;
    }
    m_spawnIndex = spawnIndex;
    systems->plimbManager->defaultSpawnPath = GetCurrentPath();
}

void CPathManager::AddModifier(std::unique_ptr<IPathModifier> modifier)
{
    // A null is ignored, so what the modifier factory returns can be passed on without a test.
    if (modifier)
        m_modifiers.push_back(std::move(modifier));
}

bool CPathManager::FindClosestPath(const CVec2& point, CPath*& path, float& pathDistance, float maximum) const
{
    path = nullptr;
    for (const auto& [startNode, candidate] : m_paths)
    {
        float gap = maximum; // stays so for a route that is hidden all along
        float along = 0.0f;
        CVec2 segment;
        candidate->GetClosestPoint(point, gap, along, segment, true);
        // The maximum shrinks to the best gap so far. With 50 asked for and gaps of 30 and 30, the
        // route with the lower start number wins, as the second is not below 30. The caller's
        // distance is written only on a hit.
        if (gap < maximum)
        {
            maximum = gap;
            path = candidate.get();
            pathDistance = along;
        }
    }
    return path != nullptr;
}

std::optional<CVec2> CPathManager::FindClosestPlace(const CVec2& point) const
{
    CPath* path = nullptr;
    float distance = 0.0f;
    if (!FindClosestPath(point, path, distance, std::numeric_limits<float>::max()))
        return std::nullopt;
    return path->GetPositionAtDistance(distance).position;
}

void CPathManager::HandleEvent(const CPlimbSpawnedEvent&)
{
    // Modifiers run in the order they were added, and each may call SetSpawnNode, so the last to
    // do so decides.
    for (const auto& modifier : m_modifiers)
        modifier->OnPlimbSpawned(*this, systems->roundManager->GetRoundNumber());
}

void CPathManager::HandleEvent(const CRoundEndedEvent& event)
{
    EndRound(event.round);
}

void CPathManager::HandleEvent(const CRoundSetEvent& event)
{
    EndRound(event.round);
}

void CPathManager::EndRound(int round)
{
    for (const auto& modifier : m_modifiers)
        modifier->OnRoundEnd(*this, round);
}
