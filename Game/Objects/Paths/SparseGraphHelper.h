#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <string>

class CSparseGraph;
struct CJSONWrapper;
struct SGraphLink;
struct SGraphNode;

// Reads a ".path" file, here a straight road with a tunnel in its middle:
//
//     {"Nodes": [{"Points": [[-20, 160], [200, 160]], "Flags": 1},
//                {"Points": [[215, 160], [265, 160]], "Flags": 4},
//                {"Points": [[280, 160], [500, 160]], "Flags": 2}],
//      "Links": [{"Start": 0, "End": 1, "Flags": 1}, {"Start": 1, "End": 2, "Flags": 1, "DrawLayer": 1}]}
class CSparseGraphHelper
{
public:
    // False, with a log line, for a file that is missing or damaged. A link that names no node is only left out.
    static bool Load(const CJSONWrapper& reader, const std::string& fileName, CSparseGraph& graph, const CVec2& offset,
                     bool reverse);

    // Both throw for a value of the wrong type.
    static void JSONToNode(const JsonObject& object, SGraphNode& node);
    static void JSONToLink(const JsonObject& object, SGraphLink& link);
};
