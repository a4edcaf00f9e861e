/*
 * Fills a graph from a JSON file, nodes first and then the links between them. Each array entry is
 * turned into a plain struct by JSONToNode or JSONToLink and then handed to the graph. Bad point
 * data is thrown as a JSON_PropertyException and ends in Load, which logs it and returns false.
 */
#include "Game/Objects/Paths/SparseGraphHelper.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Objects/Paths/SparseGraph.h"

namespace
{
void ReadGraphNodes(const JsonObject& root, const CVec2& offset, CSparseGraph& graph)
{
    std::vector<JsonObject> objects;
    JSON_PropertyReader{.baseObject = &root, .missingAllowed = true}.GetValue(objects, "Nodes");
    for (const JsonObject& object : objects)
    {
        SGraphNode node;
        CSparseGraphHelper::JSONToNode(object, node);
        if (node.points.empty())
            throw JSON_PropertyException("Points", "Node " + std::to_string(graph.GetNodeCount()) + " has no points");
        // The points are already multiplied by contentScale, so the offset counts in scaled units:
        // at scale 2 a point at 20 with an offset of 10 lands at 50, not 60.
        for (CVec2& point : node.points)
            point += offset;
        graph.AddNode(node);
    }
}

void ReadGraphLinks(const JsonObject& root, CSparseGraph& graph)
{
    std::vector<JsonObject> objects;
    JSON_PropertyReader{.baseObject = &root, .missingAllowed = true}.GetValue(objects, "Links");
    for (const JsonObject& object : objects)
    {
        SGraphLink link;
        CSparseGraphHelper::JSONToLink(object, link);
        graph.AddLink(link.from, link.to, link.flags, link.drawLayer);
    }
}
} // namespace

bool CSparseGraphHelper::Load(const CJSONWrapper& reader, const std::string& fileName, CSparseGraph& graph,
                              const CVec2& offset, bool reverse)
{
    // Cleared before the file is read, so a failure does not leave the former graph in place.
    // Nodes added before a bad one do stay.
    graph.Clear();
    const JsonObject root = reader.ReadObject(fileName, false);
    if (!root.contains("Nodes"))
    {
        QZLog("Graph contains no nodes");
        return false;
    }

    try
    {
        // Links name their nodes by number, so the nodes must be in first.
        ReadGraphNodes(root, offset, graph);
        ReadGraphLinks(root, graph);
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("Failed to load graph. %s", error.what());
        return false;
    }

    if (reverse)
        graph.Reverse();
    return true;
}

void CSparseGraphHelper::JSONToNode(const JsonObject& object, SGraphNode& node)
{
    JsonArray pairs;
    GetValueFromObject(&object, pairs, "Points");
    for (int i = 0; i < int(pairs.size()); ++i)
    {
        JsonArray pair;
        CVec2 point;
        GetValueFromArray(&pairs, pair, i);
        const bool whole = GetValueFromArray(&pair, point.x, 0) && GetValueFromArray(&pair, point.y, 1);
        // One test for both coordinates: the squared length is not finite if either is infinite or
        // not a number, or so large that its square overflows.
        if (!whole || !std::isfinite(point.LengthSquared()))
            throw JSON_PropertyException("Points", "A point needs two numbers");
        node.points.push_back(point * CScreenSettings::GetInstance().contentScale);
    }
    GetValueFromObject(&object, node.flags, "Flags");
}

void CSparseGraphHelper::JSONToLink(const JsonObject& object, SGraphLink& link)
{
    // DrawLayer is not demanded here, as it may be left out. A link that fails this test keeps its
    // defaults.
    if (!object.contains("Start") || !object.contains("End") || !object.contains("Flags"))
    {
        QZLog("Link object does not contain all requirements");
        return;
    }
    GetValueFromObject(&object, link.from, "Start");
    GetValueFromObject(&object, link.to, "End");
    GetValueFromObject(&object, link.flags, "Flags");
    GetValueFromObject(&object, link.drawLayer, "DrawLayer");
}
