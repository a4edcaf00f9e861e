/*
 * Reads JSON definitions from one folder and hands each to a parser callback, logging property
 * errors instead of letting them out. ParseFile and ParseObject both end in Parse, which keeps the
 * name of the definition in hand so that ReportBroken can give it from deeper in the call. The
 * registry has to be bound before files are read.
 */
#include "Game/Factories/DefinitionFolder.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Managers/GameSystemPointers.h"

#include <utility>

CTextureManager* CDefinitionFolder::GetTextureManager() const
{
    return m_systems ? m_systems->textureManager : nullptr;
}

void CDefinitionFolder::ParseFile(const std::string& name, const Parser& parse)
{
    // An empty object counts as missing, so a file holding just "{}" does too, and ReportBroken
    // then stays silent about it.
    const JsonObject object = ReadJsonFile(m_folder + name);
    Parse(object, {name, object.empty()}, parse);
}

void CDefinitionFolder::ParseObject(const JsonObject& object, const std::string& name, const Parser& parse)
{
    Parse(object, {name, false}, parse);
}

JsonObject CDefinitionFolder::ReadJsonFile(const std::string& path) const
{
    return CJSONWrapper(m_systems ? m_systems->fileIO : nullptr).ReadObject(path, false);
}

void CDefinitionFolder::Parse(const JsonObject& object, SReading reading, const Parser& parse)
{
    SReading outer = std::exchange(m_reading, std::move(reading)); // one definition may ask for another
    try
    {
        parse(object);
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    // Restored after the catch block, since ReportBroken still needs this definition's name.
    m_reading = std::move(outer);
}

std::vector<std::string> CDefinitionFolder::ReadCacheList()
{
    std::vector<std::string> names;
    ParseFile("CacheList.json", [&](const JsonObject& list) { ReaderOf(list).GetValue(names, "Files"); });
    return names;
}

void CDefinitionFolder::ReportBroken(const std::exception& reason) const
{
    if (!m_reading.isMissing)
        QZLog("%s%s: %s", m_folder, m_reading.name, reason.what());
}

void CDefinitionFolder::ReportNoInfo(const std::string& name) const
{
    QZLog("CBaseFactory::Create() returned invalid Info pointer (NULL) for %s%s", m_folder, name);
}
