/*
 * Gives the list template its JSON side: a record's key, a walk that hands each value to a
 * callback, and the digest by which RebuildCache recognises unchanged values.
 */
#include "Game/Factories/BaseDataList.h"

#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"

// An empty key is legal: AddValue then keeps the record by position only, AddFile uses the file
// name.
std::string CDataListSource::ReadKey(const JsonObject& object) const
{
    std::string key;
    ReaderOf(object).TryGetValue(key, m_keyLabel);
    return key;
}

bool CDataListSource::ParseValues(const JsonArray& values, const Parser& parse)
{
    // Values before the failing one have already been parsed and stay added.
    try
    {
        for (int i = 0; i < static_cast<int>(values.size()); ++i)
            parse(ElementAt<JsonObject>(values, i));
        return true;
    }
    catch (const JSON_PropertyException& reason)
    {
        QZLog("%s", reason.what());
        return false;
    }
}

std::string CDataListSource::GetDigest(const JsonArray& values)
{
    return MD5Hex(WriteJson(JsonValue(values)));
}
