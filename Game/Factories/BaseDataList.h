#pragma once

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/DefinitionFolder.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

// The part of a data list that looks into JSON.
class CDataListSource : protected CDefinitionFolder
{
protected:
    std::string ReadKey(const JsonObject& object) const;
    // False, after a log line, at the first value that is no object.
    bool ParseValues(const JsonArray& values, const Parser& parse);
    static std::string GetDigest(const JsonArray& values);

    std::string m_name;              // for messages
    std::string m_keyLabel = "name"; // the property that a record is found by
};

// Definitions that are wanted as a whole and in order: all records are built at once, and found by position or by key.
template <class Info> class CBaseDataList : public CDataListSource
{
public:
    virtual Info* GetInfo(unsigned int index) const
    {
        if (!QZAssert(m_initialised,
                      "CBaseDataList::GetInfo() - DataList not initialised - RebuildCache() must be called first.") ||
            !QZAssert(index < m_records.size(),
                      StringHelper::Format("CBaseDataList::GetInfo() - _uiIndex (%u) out of bounds", index)))
            return nullptr;
        return m_records[index].get();
    }

    // `report` makes a missing key an assertion.
    virtual Info* GetInfo(const std::string& key, bool report) const
    {
        if (!QZAssert(!key.empty(), "CBaseDataList::GetInfo() called with empty item name"))
            return nullptr;
        if (const auto found = m_byKey.find(key); found != m_byKey.end())
            return found->second;
        if (report && QZAssert(m_initialised, "CBaseDataList::GetInfo() called before RebuildCache()"))
            QZAssert(false, StringHelper::Format("CBaseDataList::GetInfo() could not find key %s", key));
        return nullptr;
    }

    virtual bool HasInfo(const std::string& key) const
    {
        return QZAssert(!key.empty(), "CBaseDataList::HasInfo() called with empty item name") &&
               QZAssert(m_initialised, "CBaseDataList::HasInfo() called before RebuildCache()") &&
               m_byKey.contains(key);
    }

    unsigned int GetCount() const { return static_cast<unsigned int>(m_records.size()); }

    // The values first, then the files whose names they have not taken. True when anything changed.
    virtual bool Build(const JsonArray& values, const std::string& folder, CGameSystemPointers* systems, bool force)
    {
        const bool rebuilt = RebuildCache(values, force);
        return BuildFromFolderData(folder, systems) || rebuilt;
    }

    // Replaces all records, unless the values are those of last time. True when it did.
    virtual bool RebuildCache(const JsonArray& values, bool force)
    {
        std::string digest = GetDigest(values);
        if (digest == m_digest && !force)
            return false;
        Clear();
        if (!ParseValues(values, [this](const JsonObject& object) { AddValue(object); }))
            return false;
        m_digest = std::move(digest);
        m_initialised = true;
        return true;
    }

    // Adds the files of the folder's cache list. True when there was one to add.
    bool BuildFromFolderData(const std::string& folder, CGameSystemPointers* systems)
    {
        m_folder = folder;
        Bind(systems);
        const size_t countBefore = m_records.size();
        int position = static_cast<int>(m_byKey.size());
        for (const std::string& file : ReadCacheList())
        {
            const std::string baseName = file.substr(0, file.find('.'));
            if (!m_byKey.contains(baseName))
                ParseFile(file, [&](const JsonObject& object) { AddFile(object, baseName, position++); });
        }
        m_initialised = true;
        return m_records.size() > countBefore;
    }

    virtual void Clear()
    {
        m_byKey.clear();
        m_records.clear();
        m_initialised = false;
    }

    virtual std::unique_ptr<Info> Create(const JsonObject& object, int position) = 0;

protected:
    std::unordered_map<std::string, Info*> m_byKey;
    std::vector<std::unique_ptr<Info>> m_records;

private:
    void AddValue(const JsonObject& object)
    {
        std::unique_ptr<Info> record = Create(object, static_cast<int>(m_records.size()));
        if (!record)
            return;
        if (const std::string key = ReadKey(object); !key.empty())
        {
            QZAssert(!m_byKey.contains(key),
                     StringHelper::Format("A entry already exists in list (%s) with that name (%s)!", m_name, key));
            m_byKey[key] = record.get();
        }
        m_records.push_back(std::move(record));
    }

    void AddFile(const JsonObject& object, const std::string& baseName, int position)
    {
        std::unique_ptr<Info> record = Create(object, position);
        if (!record)
            return;
        std::string key = ReadKey(object);
        if (key.empty())
            key = baseName;
        if (QZAssert(!key.empty(), "Both key label and file name are empty!"))
            m_byKey[key] = record.get();
        m_records.push_back(std::move(record));
    }

    bool m_initialised = false;
    std::string m_digest; // of the values last given to RebuildCache
};
