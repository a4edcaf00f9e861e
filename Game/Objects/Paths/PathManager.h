#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Math/Vec2.h"
#include "Game/Objects/Paths/SparseGraph.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CPath;
class CPlimbSpawnedEvent;
class CRoundEndedEvent;
class CRoundSetEvent;
class IPathModifier;
struct CGameSystemPointers;

// Owns the routes of the loaded track, one for each start, and keeps the Plimb manager's default spawn path on the
// route of the start whose turn it is. The paths it hands out live until Clear or the next Load.
class CPathManager : public CObservers<CRoundEndedEvent, CRoundSetEvent, CPlimbSpawnedEvent>
{
public:
    static constexpr int c_anyEnd = -1;

    CPathManager();
    ~CPathManager() override;

    // `baseName` lacks the ".path". `loadOpposite` also gives the Plimb manager a route that runs the other way. A
    // track with a start that leads nowhere, or without any, is refused like a damaged one.
    bool Load(const std::string& baseName, const CVec2& offset, bool reverse, bool loadOpposite);
    // Also takes its paths away from the Plimb manager.
    void Clear();

    // The route from a node, found once and kept; null when there is none.
    CPath* GetPath(int startNode, int endNode = c_anyEnd);
    // Routes that are not kept, through the graph in the direction of play and against it.
    std::unique_ptr<CPath> MakePath(int startNode, int endNode) const;
    std::unique_ptr<CPath> GetOppositePath(int startNode, int endNode) const;
    // Null while no track is loaded.
    CPath* GetCurrentPath();

    // A place in the list of spawn nodes, not a node's number.
    void SetSpawnNode(int spawnIndex);
    int GetSpawnIndex() const { return m_spawnIndex; }
    const std::vector<int>& GetSpawnNodes() const { return m_spawnNodes; }
    void AddModifier(std::unique_ptr<IPathModifier> modifier);

    // The nearest place in the open on any kept route, when it is nearer than the maximum.
    bool FindClosestPath(const CVec2& point, CPath*& path, float& pathDistance, float maximum) const;
    // Where it lies, however far away; nothing while all routes are hidden.
    std::optional<CVec2> FindClosestPlace(const CVec2& point) const;

    void HandleEvent(const CPlimbSpawnedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CRoundSetEvent& event) override;

    CGameSystemPointers* systems = nullptr; // set by the registry

private:
    bool LoadRoutes(const std::string& fileName, const CVec2& offset, bool reverse);
    bool LoadOppositeRoute(const std::string& fileName, const CVec2& offset, bool reverse);
    void EndRound(int round);

    CSparseGraph m_graph;
    CSparseGraph m_oppositeGraph;
    std::vector<int> m_spawnNodes;
    int m_spawnIndex = -1;
    std::map<int, std::unique_ptr<CPath>> m_paths; // by start node
    std::unique_ptr<CPath> m_specialPath;
    std::vector<std::unique_ptr<IPathModifier>> m_modifiers;
};
