/*
 * Reads a JSON file and hands the objects of one of its arrays to a callback, one after another.
 */
#include "Game/Screens/Generic/ItemList.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"

void ReadItemList(CBaseFileIO* fileIO, const std::string& file,
                  const std::function<void(const JSON_PropertyReader&)>& read, const char* key)
{
    const JsonObject root = CJSONWrapper(fileIO).ReadObject(file, false);
    const JsonArray* const items = FindArray(ReaderOf(root), key);
    // The try surrounds the whole loop, so a property error stops the reading, while items handed
    // over before it stay delivered.
    try
    {
        // Without an array under the key the pointer is null and the loop never runs.
        for (int index = 0; items && index < static_cast<int>(items->size()); ++index)
        {
            const auto item = ElementAt<JsonObject>(*items, index);
            read(ReaderOf(item));
        }
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("ERROR in %s: %s", file, error.what());
    }
}
