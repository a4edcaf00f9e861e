#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <vector>

enum eGraphNodeFlag : int32_t
{
    NODE_START = 1,
    NODE_END = 2,
    NODE_UNDERGROUND = 4, // Plimbs are out of sight and out of reach
    NODE_COVERED = 8,     // they are seen, but out of reach
    NODE_HIDDEN = NODE_UNDERGROUND | NODE_COVERED
};

enum eGraphLinkFlag : int32_t
{
    LINK_USABLE = 1, // set on every stored link
    LINK_JUMP = 4    // crossed without travelling
};

// One stretch of a route.
struct SGraphNode
{
    std::vector<CVec2> points;
    std::vector<float> distances; // from the first point to each point; filled by AddNode
    int32_t flags = 0;            // eGraphNodeFlag
};

// Joins the last point of one node to the first point of another.
struct SGraphLink
{
    int32_t from = -1;
    int32_t to = -1;
    int32_t flags = 0; // eGraphLinkFlag
    float length = 0.0f;
    int32_t drawLayer = 1; // of Plimbs on the link and on the node it enters
};

// The routes of a track, or the shapes an aircraft patrols: lines, and one-way links between them. A node whose first
// link leads back to itself is circled for ever.
class CSparseGraph
{
public:
    void AddNode(const SGraphNode& node);
    // A second link between the same two nodes only replaces the flags of the first.
    void AddLink(int from, int to, int flags, int drawLayer);

    bool HasLinkTo(int from, int to) const;
    // A link that isn't there is logged and reads as an empty one.
    const SGraphLink& GetNodeLinkTo(int from, int to) const;
    unsigned int GetNodeLinkCount(int node) const;

    void Clear();
    // Every line and link runs the other way; starts become ends.
    void Reverse();

    int GetNodeCount() const { return int(m_nodes.size()); }
    bool HasNode(int node) const { return node >= 0 && node < GetNodeCount(); }
    const SGraphNode& GetNode(int node) const { return m_nodes[node]; }
    // Those that leave the node, in the order they were added.
    const std::vector<SGraphLink>& GetLinks(int node) const { return m_links[node]; }

private:
    const SGraphLink* FindLink(int from, int to) const;

    std::vector<SGraphNode> m_nodes;
    std::vector<std::vector<SGraphLink>> m_links; // one list a node
};
