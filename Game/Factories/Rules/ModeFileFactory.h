#pragma once

#include "Game/Factories/BaseFactory.h"

constexpr const char* c_GameModeFolder = "Assets/JSON/GameModeDefinitions/";

// A game is set up by a list of mode files, each laid over those before it: every new record starts as a copy of the
// base record. What a name gives therefore depends on what was read before, and a factory serves one game only:
//
//     CGameRuleFactory factory(systems);
//     factory.LoadModeFiles({"Default/Default.mode", "Difficulty/Hard.mode"});
//     factory.AdjustBaseRecord(labLevel.factoryData);
//     std::unique_ptr<CGameRules> rules = factory.Instantiate(factory.GetBaseRecord(), 0);
template <class Info, class Product> class CModeFileFactory : public CBaseFactory<Info, Product>
{
public:
    explicit CModeFileFactory(CGameSystemPointers* systems)
    {
        this->m_folder = c_GameModeFolder;
        this->Bind(systems);
    }

    // One of this factory's records, or null.
    void SetBaseRecord(Info* record) { m_baseRecord = record; }
    Info* GetBaseRecord() const { return m_baseRecord; }

    // Reads the files in order, each becoming the base record, which is returned: one of defaults without any file.
    Info* LoadModeFiles(const std::vector<std::string>& names)
    {
        for (const std::string& name : names)
            if (Info* record = this->GetInfo(name))
                m_baseRecord = record;
        if (!m_baseRecord)
            m_baseRecord = this->m_data->retired.emplace_back(std::make_unique<Info>()).get();
        return m_baseRecord;
    }

    // Adds the numbers of a fragment of a mode file to the base record itself, when there is one.
    void AdjustBaseRecord(const JsonObject& fragment)
    {
        if (m_baseRecord)
            this->ParseObject(fragment, "FactoryData",
                              [this](const JsonObject& object) { Apply(object, *m_baseRecord, true); });
    }

    // Never null.
    std::unique_ptr<Info> Create(const JsonObject& object) override
    {
        auto record = m_baseRecord ? std::make_unique<Info>(*m_baseRecord) : std::make_unique<Info>();
        Apply(object, *record, false);
        return record;
    }

    // Reads a mode file over the record. To adjust is to add its numbers instead of setting them.
    virtual void Apply(const JsonObject& object, Info& record, bool adjust) = 0;

protected:
    void OnCacheEmptied() override { m_baseRecord = nullptr; }

private:
    Info* m_baseRecord = nullptr;
};
