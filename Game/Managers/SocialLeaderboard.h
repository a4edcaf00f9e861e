#pragma once

#include "Framework/Networking/HTTP/HttpCallback.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

struct CGameSystemPointers;

struct SSocialScore
{
    std::string playerId;
    uint32_t score = 0;
    int32_t scoreThousands = 0;
};

// Takes the answers of the social score server, and keeps each player's best score on each map. A request names it as
// its callback, and is counted in `pending` by whoever sends it. The request's key says what the answer holds:
//
//     "postscore"                  nothing
//     "getscore"                   {"score": 1200, "fbid": "ann", "map": "igloos"}
//     any with "getMapsScores"     {"results": {"igloos": {"ann": 1200, "bo": 900}}}
class CSocialLeaderboard : public IHttpCallback
{
public:
    void OnHttpRequestComplete(const SHttpRequest& request) override;
    void OnHttpRequestFailed(const SHttpRequest& request) override;

    void ParseScoreJSON(const std::string& body);
    void ParseMapsJSON(const std::string& body);
    void StoreScore(const std::string& map, const SSocialScore& entry);
    // In the order in which the players were first heard of.
    std::vector<SSocialScore> GetScores(const std::string& map) const;
    // Forgets what belongs to one game; the maps' scores stay.
    void ResetGameScores();

    bool active = true;  // until a game starts
    int32_t pending = 0; // requests on their way
    CGameSystemPointers* systems = nullptr;

private:
    mutable std::recursive_mutex m_scoreLock;
    std::map<std::string, std::vector<SSocialScore>> m_scores;
    std::recursive_mutex m_gameLock;
    std::map<std::string, uint64_t> m_gameScores;
    uint32_t m_gameScoreCount = 0;
};
