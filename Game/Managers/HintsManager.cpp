/*
 * Reads the advice file into a map of hints and two lists of tips, and turns their text keys into
 * localised text on request. Load must come first, as it supplies the localiser that the lookups
 * use. Texts are looked up at each call, since only keys are stored.
 */
#include "Game/Managers/HintsManager.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"

namespace
{

constexpr const char* c_hintsFile = "Assets/JSON/hints.json";
constexpr const char* c_clickWording = "_CLICK";
constexpr const char* c_topicKey = "About";

} // namespace

CHintsManager& CHintsManager::GetInstance()
{
    static CHintsManager s_instance;
    return s_instance;
}

void CHintsManager::Load(const IBasePointers& services)
{
    *this = {};
    m_loc = services.loc;
    const JsonValue file = CJSONWrapper(services.fileIO).ReadValue(c_hintsFile, false);
    try
    {
        for (const JsonValue& row : file.at("Hints"))
        {
            // A row too short for at() throws, which ends the loading of all that follows.
            SHint hint = {row.at(1), {}, {}};
            const JsonObject wordings = row.size() > 2 ? row[2].get<JsonObject>() : JsonObject();
            for (const auto& [name, key] : wordings)
            {
                // Difficulty names are tried first, then the topic; any other name is ignored.
                if (eGameDifficulty difficulty; ParseDifficultyName(name, difficulty))
                    hint.byDifficulty[difficulty] = key;
                else if (name == c_topicKey)
                    hint.topic = key;
            }
            // A repeated id replaces the earlier hint.
            m_hints[row.at(0)] = std::move(hint);
        }
        for (const JsonValue& row : file.at("TipsOSX"))
            m_tips.push_back({row.at(0), row.at(1), row.at(2), ""});
        for (const JsonValue& row : file.at("GameOverOSX"))
            m_gameOverTips.push_back({row.at(0), row.at(1), "", row.size() > 2 ? row[2].get<std::string>() : ""});
    }
    catch (const JsonValue::exception& error)
    {
        QZLog("%s: %s", c_hintsFile, error.what());
    }
}

std::string CHintsManager::GetHintText(int32_t hint, eGameDifficulty difficulty, bool clicks) const
{
    const auto found = m_hints.find(hint);
    if (found == m_hints.end())
        return "";
    // A difficulty without its own wording falls back to the general text.
    const auto wording = found->second.byDifficulty.find(difficulty);
    return Localise(wording == found->second.byDifficulty.end() ? found->second.text : wording->second, clicks);
}

std::string CHintsManager::GetHintTopic(int32_t hint) const
{
    const auto found = m_hints.find(hint);
    return found == m_hints.end() ? "" : found->second.topic;
}

// With clicks, "LOC_HINT_3" becomes "LOC_HINT_3_CLICK" if that text exists, otherwise the plain
// key is used.
std::string CHintsManager::Localise(const std::string& key, bool clicks) const
{
    if (clicks && m_loc->HasText(key + c_clickWording))
        return m_loc->GetText(key + c_clickWording);
    return key.empty() ? "" : m_loc->GetText(key);
}
