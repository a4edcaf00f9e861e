/*
 * Keeps the window's placement and the texture set in a JSON file in the player's data folder.
 * Loading writes over the values already in the struct, so defaults set beforehand stand where
 * loading fails early. Saving and loading must use the same keys.
 */
#include "Program/WindowConfig.h"

#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Platform/files.h"

#include <cstdio>

namespace
{

bool ReadWholeFile(const std::string& path, std::string& text)
{
    std::FILE* file = OpenRegularFile(path, "rb");
    if (!file)
        return false;
    char buffer[4096];
    // A count of 0 means the end or an error alike; ferror tells them apart afterwards.
    for (size_t count; (count = std::fread(buffer, 1, sizeof(buffer), file)) > 0;)
        text.append(buffer, count);
    const bool good = std::ferror(file) == 0;
    std::fclose(file);
    return good;
}

} // namespace

std::string SWindowConfig::GetConfigPath()
{
    const std::string folder = GetUserDataFolder();
    return folder.empty() ? folder : folder + "/Data/Docs/config.json";
}

void SWindowConfig::SetTextureResolution(const std::string& name)
{
    if (name == "high")
        textureResolution = c_highTextures;
    else if (name == "ultra")
        textureResolution = c_ultraTextures;
}

bool SWindowConfig::LoadConfig()
{
    std::string text;
    JsonValue value;
    const std::string path = GetConfigPath();
    // The order matters: each step needs the result of the one before, and nothing in the struct
    // has changed yet when one of them fails.
    if (path.empty() || !ReadWholeFile(path, text) || !ParseJson(text, value) || !value.is_object())
        return false;
    JSON_PropertyReader reader;
    reader.SetObjects(value.get_ptr<const JsonObject*>());
    reader.TryGetValue(windowed, "windowed");
    reader.TryGetValue(resx, "resx");
    reader.TryGetValue(resy, "resy");
    reader.TryGetValue(posx, "posx");
    reader.TryGetValue(posy, "posy");
    std::string textures;
    reader.TryGetValue(textures, "texture_res");
    SetTextureResolution(textures);
    return true;
}

bool SWindowConfig::SaveConfig() const
{
    const std::string path = GetConfigPath();
    // Cuts the path at its last slash, leaving ".../Data/Docs", because the folder must exist
    // before the file is written.
    if (path.empty() || !MakeFolder(path.substr(0, path.rfind('/'))))
        return false;
    const OrderedJson value = {
        {"windowed", windowed}, {"resx", resx},
        {"resy", resy},         {"posx", posx},
        {"posy", posy},         {"texture_res", textureResolution == c_highTextures ? "high" : "ultra"}};
    return ReplaceFile(path, WriteJsonPretty(value) + "\n");
}
