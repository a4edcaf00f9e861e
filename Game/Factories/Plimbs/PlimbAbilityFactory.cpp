/*
 * Loads the number tables of boss abilities from JSON and finds them by ability flag. The
 * constructor registers the same type and ability names as the Plimb factory: Create needs the
 * former to turn spawn names into flags, GetInfoByFlag the latter to build a file name. Records
 * are shared and looked up, not instantiated.
 */
#include "Game/Factories/Plimbs/PlimbAbilityFactory.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"

CPlimbAbilityFactory::CPlimbAbilityFactory()
{
    m_folder = "Assets/JSON/PlimbAbilities/";
    AddPlimbAndAbilityNames(*this);
}

std::unique_ptr<SPlimbAbilityInfo> CPlimbAbilityFactory::Create(const JsonObject& object)
{
    auto info = std::make_unique<SPlimbAbilityInfo>();
    try
    {
        const JSON_PropertyReader reader = ReaderOf(object);
        reader.TryGetValue(info->numSections, "NumSections");
        // A length of 0 keeps empty rows as well. Dropping one would shift the later boss levels
        // to the wrong lists.
        for (const JsonArray& names : GetRows(reader, 0, "PlimbSpawns"))
        {
            std::vector<uint64_t>& types = info->plimbSpawns.emplace_back();
            for (int i = 0; i < static_cast<int>(names.size()); ++i)
                types.push_back(StringToFlags(CPlimbFactory::CATEGORY_PLIMB_TYPE, ElementAt<std::string>(names, i)));
        }
        AppendList<double>(reader, info->slowModifiers, "SlowModifer"); // the files spell it so
        AppendList<int>(reader, info->radiusIncreases, "RadiusIncrease");
        AppendList<double>(reader, info->cooldowns, "Cooldown");
        AppendList<double>(reader, info->regenPercentages, "RegenPercentages");
    }
    catch (const JSON_PropertyException& reason)
    {
        // Lists read before the failure are kept, and the later ones stay empty.
        ReportBroken(reason);
    }
    return info;
}

std::unique_ptr<SPlimbAbilityInfo> CPlimbAbilityFactory::Instantiate(SPlimbAbilityInfo*, int)
{
    QZLog("Don't call CPlimbAbilityFactory::Instantiate() to get an SPlimbAbilityInfo! GetInfo() is better, as it "
          "doesn't need to create a copy.");
    return nullptr;
}

SPlimbAbilityInfo* CPlimbAbilityFactory::GetInfoByFlag(uint32_t ability)
{
    return GetInfo(FlagsToString(CPlimbFactory::CATEGORY_ABILITY, ability) + ".json");
}
