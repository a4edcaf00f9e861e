#pragma once

#include "Game/Objects/Profile/GameEnums.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CLoc;
struct IBasePointers;

// The advice of "Assets/JSON/hints.json", which names its texts by their keys:
//
//     {"Hints": [[3, "LOC_HINT_3", {"Hard": "LOC_HINT_3_HARD",       after that round; some in other words by
//                                   "About": "NextRound"}]],         difficulty
//      "TipsOSX": [["picture", "LOC_HEADING", "LOC_BODY"]],          one for each bit of eTip
//      "GameOverOSX": [["icon", "LOC_TEXT", "TackTower"]]}           some are for who has that tower
//
// What does not exist is "". A text that speaks of dragging towers may have a second one, whose key ends in "_CLICK",
// for who places them with clicks.
class CHintsManager
{
public:
    static CHintsManager& GetInstance();

    // In place of what it held. A damaged file is logged, and what was read before the fault is kept.
    void Load(const IBasePointers& services);
    void Shutdown() { *this = {}; } // before the services go

    std::string GetHintText(int32_t hint, eGameDifficulty difficulty, bool clicks = false) const;

    // What makes it pointless: "NextRound" once that runs, "FastForward" for who uses it. Most have none.
    std::string GetHintTopic(int32_t hint) const;

    std::string GetTipPicture(uint32_t index) const { return At(m_tips, index).picture; }
    std::string GetTipText(uint32_t index) const { return Localise(At(m_tips, index).text); }
    std::string GetTipSecondText(uint32_t index, bool clicks = false) const
    {
        return Localise(At(m_tips, index).secondText, clicks);
    }

    uint32_t CountGameOverTips() const { return static_cast<uint32_t>(m_gameOverTips.size()); }
    std::string GetGameOverTipIcon(uint32_t index) const { return At(m_gameOverTips, index).picture; }
    std::string GetGameOverTipText(uint32_t index) const { return At(m_gameOverTips, index).text; } // the key
    std::string GetGameOverTipTower(uint32_t index) const { return At(m_gameOverTips, index).tower; }

private:
    struct SHint
    {
        std::string text;
        std::map<eGameDifficulty, std::string> byDifficulty;
        std::string topic;
    };
    struct STip
    {
        std::string picture;
        std::string text;
        std::string secondText;
        std::string tower;
    };

    static STip At(const std::vector<STip>& tips, uint32_t index) { return index < tips.size() ? tips[index] : STip(); }
    std::string Localise(const std::string& key, bool clicks = false) const;

    CLoc* m_loc = nullptr;
    std::map<int32_t, SHint> m_hints;
    std::vector<STip> m_tips;
    std::vector<STip> m_gameOverTips;
};
