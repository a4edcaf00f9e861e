/*
 * Walks the graph depth first and gives the path the first route that reaches a goal, which need
 * not be the shortest. The route being tried grows by a usable link to an unvisited node and
 * shrinks at a dead end. Nodes stay marked after that, so the search ends even in a graph with
 * circles.
 */
#include "Game/Objects/Paths/PathFinder.h"

#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Paths/SparseGraph.h"

#include <algorithm>

bool CDepthFirstPathFinder::IsGoal(int node, int endNode) const
{
    if (endNode != CPathManager::c_anyEnd)
        return node == endNode;
    // A link back to the node itself makes it an exit only in first place; with another link
    // before it, the search goes on.
    const std::vector<SGraphLink>& links = m_graph->GetLinks(node);
    return links.empty() || links.front().to == node;
}

bool CDepthFirstPathFinder::FindPath(int startNode, int endNode, CPath* path)
{
    if (!m_graph->HasNode(startNode) || (endNode != CPathManager::c_anyEnd && !m_graph->HasNode(endNode)))
        return false;

    std::vector<bool> visited(m_graph->GetNodeCount());
    const auto leadsOn = [&](const SGraphLink& link) { return (link.flags & LINK_USABLE) && !visited[link.to]; };

    // The route so far is the search's own stack, so no file can be too long for it.
    std::vector<int> route = {startNode};
    while (!route.empty())
    {
        const int node = route.back();
        visited[node] = true;
        if (IsGoal(node, endNode))
        {
            path->SetNodes(route);
            return true;
        }

        const std::vector<SGraphLink>& links = m_graph->GetLinks(node);
        if (const auto next = std::ranges::find_if(links, leadsOn); next != links.end())
            route.push_back(next->to);
        else
            route.pop_back();
    }
    return false;
}
