#pragma once

class CPath;
class CSparseGraph;

class IPathFinder
{
public:
    virtual ~IPathFinder() = default;
    // An end of -1 is any node that leads nowhere, or first to itself. False leaves the path as it was.
    virtual bool FindPath(int startNode, int endNode, CPath* path) = 0;
};

// Takes the first route it comes upon, trying the links of each node in their order.
class CDepthFirstPathFinder : public IPathFinder
{
public:
    explicit CDepthFirstPathFinder(const CSparseGraph* graph) : m_graph(graph) {}

    bool FindPath(int startNode, int endNode, CPath* path) override;

private:
    bool IsGoal(int node, int endNode) const;

    const CSparseGraph* m_graph;
};
