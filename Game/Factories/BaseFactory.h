#pragma once

#include "Game/Factories/DefinitionFolder.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

// Files become records, records become objects. A factory reads a definition once (Create), keeps the record under the
// name it was asked for, and builds any number of game objects from it (Instantiate):
//
//     InstantiateByName("Red.plimb", 0)
//         GetInfo       "Assets/JSON/PlimbDefinitions/Red.plimb" -> Create -> an SPlimbInfo, the first time only
//         Instantiate   the record -> a CPlimb, which the caller owns
//
// The readers forgive: a missing required key ends a record there and costs a log line, an unknown name is worth 0.
// A record stays where it is until its factory is destroyed or ClearCache is called. Factories take no lock; see
// CWeaponCaching for the one other thread that uses them.

template <class Info> struct SFactoryData
{
    std::unordered_map<std::string, std::unique_ptr<Info>> infos;
    std::vector<std::unique_ptr<Info>> retired; // read afresh since, but objects may still point at them
};

template <class Info, class Product> class CBaseFactory : public CDefinitionFolder
{
public:
    explicit CBaseFactory(std::shared_ptr<SFactoryData<Info>> data = nullptr)
        : m_data(data ? std::move(data) : std::make_shared<SFactoryData<Info>>())
    {
    }

    // Null for an empty name and for a definition that Create refuses; that one is tried again next time.
    virtual Info* GetInfo(const std::string& name)
    {
        if (name.empty())
            return nullptr;
        if (Info* known = FindInfo(name))
            return known;
        std::unique_ptr<Info> info;
        ParseFile(name, [&](const JsonObject& object) { info = Create(object); });
        return Keep(name, std::move(info));
    }

    // The same with the object in place of the file. It is ignored when the name is known.
    virtual Info* GetInfo(const JsonObject& object, const std::string& name)
    {
        if (name.empty())
            return nullptr;
        if (Info* known = FindInfo(name))
            return known;
        std::unique_ptr<Info> info;
        ParseObject(object, name, [&](const JsonObject& given) { info = Create(given); });
        return Keep(name, std::move(info));
    }

    // Forgets every name and reads the folder's cache list afresh. Records handed out before stay valid.
    virtual void PreloadCacheList()
    {
        for (auto& [name, info] : m_data->infos)
            m_data->retired.push_back(std::move(info));
        m_data->infos.clear();
        OnCacheEmptied();
        for (const std::string& name : ReadCacheList())
            GetInfo(name);
        m_isPreloaded = true;
    }
    bool IsPreloaded() const { return m_isPreloaded; }

    virtual std::unique_ptr<Info> Create(const JsonObject& object) = 0;
    virtual std::unique_ptr<Product> Instantiate(Info* info, int context) = 0;

    std::unique_ptr<Product> InstantiateByName(const std::string& name, int context = 0)
    {
        Info* info = GetInfo(name);
        return info ? Instantiate(info, context) : nullptr;
    }

    std::unique_ptr<Product> InstantiateFromJson(int context, const JsonObject& object, const std::string& name)
    {
        Info* info = GetInfo(object, name);
        return info ? Instantiate(info, context) : nullptr;
    }

    // In no particular order.
    void GetAllInfos(std::vector<std::pair<std::string, Info*>>& out) const
    {
        out.clear();
        for (const auto& [name, info] : m_data->infos)
            out.emplace_back(name, info.get());
    }

    // Destroys every record: only for factories whose objects don't point back at theirs.
    void ClearCache()
    {
        m_data->infos.clear();
        OnCacheEmptied();
    }

protected:
    // For whoever keeps pointers to records beside the cache.
    virtual void OnCacheEmptied() {}

    std::shared_ptr<SFactoryData<Info>> m_data;

private:
    Info* FindInfo(const std::string& name) const
    {
        const auto found = m_data->infos.find(name);
        return found == m_data->infos.end() ? nullptr : found->second.get();
    }

    Info* Keep(const std::string& name, std::unique_ptr<Info> info)
    {
        if (info)
            return m_data->infos.try_emplace(name, std::move(info)).first->second.get();
        ReportNoInfo(name);
        return nullptr;
    }

    bool m_isPreloaded = false;
};
