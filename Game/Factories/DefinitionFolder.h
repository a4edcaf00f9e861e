#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <exception>
#include <functional>
#include <string>
#include <vector>

class CTextureManager;
struct CGameSystemPointers;

// A folder of definition files: what every factory and data list does alike, whatever its records are. It keeps JSON
// out of their headers.
class CDefinitionFolder
{
public:
    virtual ~CDefinitionFolder() = default;

    // Before the first file is read. The registry outlives the factory.
    void Bind(CGameSystemPointers* systems) { m_systems = systems; }
    CGameSystemPointers* GetSystems() const { return m_systems; }
    // Null where nothing is drawn.
    CTextureManager* GetTextureManager() const;
    const std::string& GetFolder() const { return m_folder; }

protected:
    using Parser = std::function<void(const JsonObject&)>;

    // A file that is missing or damaged is logged and parsed as an empty object. What the parser throws is logged.
    void ParseFile(const std::string& name, const Parser& parse);
    void ParseObject(const JsonObject& object, const std::string& name, const Parser& parse);
    JsonObject ReadJsonFile(const std::string& path) const;
    // The names in the folder's "CacheList.json"; none, after a log line, without one.
    std::vector<std::string> ReadCacheList();

    // Logs why the file in hand could not be read to its end, unless its absence was logged already.
    void ReportBroken(const std::exception& reason) const;
    void ReportNoInfo(const std::string& name) const;

    CGameSystemPointers* m_systems = nullptr;
    std::string m_folder; // ends with "/"

private:
    struct SReading
    {
        std::string name;
        bool isMissing = false;
    };
    void Parse(const JsonObject& object, SReading reading, const Parser& parse);

    SReading m_reading;
};
