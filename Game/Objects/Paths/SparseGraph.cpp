/*
 * Stores the lines of a track and the one-way links between them, numbered in the order they are
 * added. Nodes must be added before the links that join them, because AddLink checks both numbers
 * and measures the gap between their points. Link order matters too: the path finder tries links
 * in that order.
 */
#include "Game/Objects/Paths/SparseGraph.h"

#include "Framework/Utilities/Logger.h"

#include <algorithm>

void CSparseGraph::AddNode(const SGraphNode& node)
{
    SGraphNode& added = m_nodes.emplace_back(node);
    // Both lists grow together, so one node number serves for either.
    m_links.emplace_back();

    // Distances in the given node are overwritten. Points (0, 0), (3, 4) and (3, 10) give 0, 5 and
    // 11.
    added.distances.assign(added.points.size(), 0.0f);
    for (size_t i = 1; i < added.points.size(); ++i)
        added.distances[i] = added.distances[i - 1] + (added.points[i] - added.points[i - 1]).Length();
}

void CSparseGraph::AddLink(int from, int to, int flags, int drawLayer)
{
    if (!HasNode(from))
    {
        QZLog("Start Node Index (%d) Out Of Range (%d)", from, GetNodeCount());
        return;
    }
    if (!HasNode(to))
    {
        QZLog("End Node Index (%d) Out Of Range (%d)", to, GetNodeCount());
        return;
    }

    std::vector<SGraphLink>& links = m_links[from];
    if (const auto known = std::ranges::find(links, to, &SGraphLink::to); known != links.end())
    {
        // Length, draw layer and place in the list stay those of the first link.
        known->flags = flags | LINK_USABLE;
        return;
    }

    const std::vector<CVec2>& left = m_nodes[from].points;
    const std::vector<CVec2>& entered = m_nodes[to].points;
    // The straight gap between the lines: from (200, 160) to (215, 160) it is 15.
    const float length = left.empty() || entered.empty() ? 0.0f : (entered.front() - left.back()).Length();
    links.push_back({from, to, flags | LINK_USABLE, length, drawLayer});
}

const SGraphLink* CSparseGraph::FindLink(int from, int to) const
{
    if (!HasNode(from))
        return nullptr;
    const auto link = std::ranges::find(m_links[from], to, &SGraphLink::to);
    return link == m_links[from].end() ? nullptr : &*link;
}

bool CSparseGraph::HasLinkTo(int from, int to) const
{
    if (!HasNode(from))
        QZLog("Start Node Index (%d) Out Of Range (%d)", from, GetNodeCount());
    return FindLink(from, to) != nullptr;
}

const SGraphLink& CSparseGraph::GetNodeLinkTo(int from, int to) const
{
    // Static, because the caller gets a reference that must outlast this call.
    static constexpr SGraphLink noLink;
    if (const SGraphLink* link = FindLink(from, to))
        return *link;
    QZLog("Failed to find a node link from %d to %d", from, to);
    return noLink;
}

unsigned int CSparseGraph::GetNodeLinkCount(int node) const
{
    if (HasNode(node))
        return unsigned(m_links[node].size());
    QZLog("Node Index (%d) Out Of Range (%d)", node, GetNodeCount());
    return 0;
}

void CSparseGraph::Clear()
{
    m_links.clear();
    m_nodes.clear();
}

void CSparseGraph::Reverse()
{
    constexpr int32_t bothEnds = NODE_START | NODE_END;

    CSparseGraph reversed;
    for (SGraphNode node : m_nodes)
    {
        std::ranges::reverse(node.points);
        const int32_t ends = node.flags & bothEnds;
        // Flipping both bits turns 1 into 2 and 2 into 1. A node with both flags or neither keeps
        // them, as the flip would otherwise strip or invent them.
        if (ends == NODE_START || ends == NODE_END)
            node.flags ^= bothEnds;
        // AddNode measures the distances anew from the reversed points.
        reversed.AddNode(node);
    }
    for (const std::vector<SGraphLink>& links : m_links)
        for (const SGraphLink& link : links)
            reversed.AddLink(link.to, link.from, link.flags, link.drawLayer);
    *this = std::move(reversed);
}
