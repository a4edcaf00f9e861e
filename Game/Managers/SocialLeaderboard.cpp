#include "Game/Managers/SocialLeaderboard.h"

#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

bool ParseSocialAnswer(const std::string& body, JsonValue& root)
{
    if (ParseJson(body, root) && root.is_object())
        return true;
    QZLog("## CSocialLeaderboard: Cannot parse JSON data");
    return false;
}

SSocialScore MakeSocialScore(const std::string& playerId, uint32_t score)
{
    return {playerId, score, static_cast<int32_t>(score) / 1000};
}

} // namespace

void CSocialLeaderboard::OnHttpRequestComplete(const SHttpRequest& request)
{
    const std::string body = request.GetResponseBody();
    if (!body.empty() && request.callbackKey == "getscore")
        ParseScoreJSON(body);
    else if (!body.empty() && request.callbackKey.find("getMapsScores") != std::string::npos)
        ParseMapsJSON(body);
    const std::lock_guard lock(m_scoreLock);
    --pending;
}

void CSocialLeaderboard::OnHttpRequestFailed(const SHttpRequest& request)
{
    QZLog("## CSocialLeaderboard: Error (%s)", request.GetErrorString());
    --pending;
    QZLog("Number of requests = %d", pending);
}

void CSocialLeaderboard::ParseScoreJSON(const std::string& body)
{
    JsonValue root;
    if (!ParseSocialAnswer(body, root))
        return;
    JSON_PropertyReader reader;
    reader.SetObjects(root.get_ptr<const JsonObject*>());
    unsigned int score = 0;
    std::string playerId;
    std::string map;
    reader.TryGetValue(score, "score");
    reader.TryGetValue(playerId, "fbid");
    reader.TryGetValue(map, "map");
    if (!playerId.empty())
        StoreScore(map, MakeSocialScore(playerId, score));
}

void CSocialLeaderboard::ParseMapsJSON(const std::string& body)
{
    JsonValue root;
    if (!ParseSocialAnswer(body, root) || !root["results"].is_object())
        return;
    for (const auto& [map, players] : root["results"].get_ref<const JsonObject&>())
    {
        if (!players.is_object())
            return;
        for (const auto& [playerId, score] : players.get_ref<const JsonObject&>())
        {
            if (!score.is_number_integer())
                return;
            if (playerId.empty())
                QZLog("SCORE FOR EMPTY PLAYER ID");
            StoreScore(map, MakeSocialScore(playerId, score.get<uint32_t>()));
        }
    }
}

void CSocialLeaderboard::StoreScore(const std::string& map, const SSocialScore& entry)
{
    const std::lock_guard lock(m_scoreLock);
    std::vector<SSocialScore>& scores = m_scores[map];
    const auto known = std::ranges::find(scores, entry.playerId, &SSocialScore::playerId);
    if (known == scores.end())
        scores.push_back(entry);
    else if (known->score < entry.score)
        *known = entry;
}

std::vector<SSocialScore> CSocialLeaderboard::GetScores(const std::string& map) const
{
    const std::lock_guard lock(m_scoreLock);
    const auto found = m_scores.find(map);
    return found == m_scores.end() ? std::vector<SSocialScore>() : found->second;
}

void CSocialLeaderboard::ResetGameScores()
{
    const std::lock_guard lock(m_gameLock);
    m_gameScores.clear();
    m_gameScoreCount = 0;
}
