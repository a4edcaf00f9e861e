/*
 * Works out what a finished track pays, records it in the player's profile, and answers the events
 * of a won or lost game. CompleteTrack drives a win: AwardTrackRewards computes and credits the
 * rewards, with RecordCompletion adjusting them on the way, and then the win is reported and
 * CWonGameEvent sent. The old records must be read before the new ones are written, since they
 * decide between full and reduced pay.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Math/Conversions.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/RepeatedWins.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Screens.h"

#include <cstdlib>
#include <utility>

namespace
{

// By difficulty.
constexpr struct
{
    eMedal medal;
    // Names the member, not a value: RecordCompletion reads it from the rules of the game being
    // played.
    uint32_t SGameRulesInfo::*tokens;
} c_medals[c_difficultyCount] = {{MEDAL_BRONZE, &SGameRulesInfo::tokensEasy},
                                 {MEDAL_SILVER, &SGameRulesInfo::tokensMedium},
                                 {MEDAL_GOLD, &SGameRulesInfo::tokensHard},
                                 {MEDAL_DOROVEDIDI, &SGameRulesInfo::tokensDorovedidi}};

uint32_t ScaleReward(uint64_t amount, float factor)
{
    return ClampToUnsigned(static_cast<float>(amount) * factor);
}

void ReduceForRepeat(STrackRewards& rewards)
{
    rewards.zoderiVerur = ScaleReward(rewards.zoderiVerur, c_repeatedMoney);
    rewards.xp = ScaleReward(rewards.xp, c_repeatedXP);
}

void RewardSpecialMission(const CPlayerProfileV1& player, const std::string& id, uint32_t tokens,
                          STrackRewards& rewards)
{
    if (!player.IsSpecialMissionCompleted(id))
    {
        rewards.tokens = tokens;
        return;
    }
    // The mission's own sum, if it has one, replaces the reduced money; the XP stays reduced.
    ReduceForRepeat(rewards);
    rewards.zoderiVerur = GetShortMissionMoney(id).value_or(rewards.zoderiVerur);
}

void RewardDailyChallenge(CPlayerProfileV1& player, size_t difficulty, STrackRewards& rewards)
{
    SChallengeOfDay& challenge = player.DailyChallenge.ByDifficulty[difficulty];
    // Marks the challenge and learns in one step whether it was done before. A repeat loses money
    // but keeps its full XP, and does not count for the week.
    if (std::exchange(challenge.Completed, true))
    {
        rewards.zoderiVerur = ScaleReward(rewards.zoderiVerur, c_repeatedMoney);
        return;
    }
    ++challenge.ThisWeek;
    ++player.DailyChallenge.TotalEver;
}

} // namespace

// Winning

void CGameScreen::CompleteTrack()
{
    // Comes before the mission is marked as completed below; otherwise RewardSpecialMission would
    // take a first win for a repeat.
    const STrackRewards rewards = AwardTrackRewards(m_reverseTrack, m_classicMode, GetRewardMultiplier());
    if (m_packet.gameType == eGameType::Random)
        m_playerProfile->AddRandomMissionCompletion(std::atoi(m_gameProfile->MissionId.c_str()));
    else if (m_packet.gameType == eGameType::Special)
        m_playerProfile->AddCompletedSpecialMission(m_gameProfile->MissionId);
    else if (m_packet.gameType == eGameType::Odyssey)
        CompleteOdysseyTrack();

    ReportWin(rewards);
    eventManager->SendEvent(CWonGameEvent(rewards));
}

STrackRewards CGameScreen::AwardTrackRewards(bool reversed, bool classic, float multiplier)
{
    const CGameRules& rules = *m_gameRules;
    STrackRewards rewards;
    rewards.xp = ScaleReward(rules.xp, rules.modeXPMultiplier * rules.xpMultiplier);
    if (m_packet.gameType != eGameType::TheCrucible && m_packet.gameType != eGameType::MixNMatch)
        rewards.zoderiVerur = ScaleReward(rules.zoderiVerur, rules.zoderiVerurMultiplier * rules.rewardFactor *
                                                                 rules.modeZoderiVerurMultiplier);
    // When this grants a prize, RecordCompletion is skipped, and with it the medals, the tokens,
    // the track record and the cut for a repeat.
    if (!GrantEventPrize())
        RecordCompletion(reversed, classic, rewards);
    rewards.collectibles = GrantCollectibles();

    // The multiplier applies only to what is credited. With a factor of 2 and 100 XP the player
    // gets 200, while the record returned for the report still says 100.
    m_playerProfile->EarnZoderiVerur(ScaleReward(rewards.zoderiVerur, multiplier), true);
    m_playerProfile->EarnTokens(ScaleReward(rewards.tokens, multiplier));
    m_playerProfile->AddXP(static_cast<float>(rewards.xp) * multiplier);
    return rewards;
}

// Whether it is the first time decides what it pays.
void CGameScreen::RecordCompletion(bool reversed, bool classic, STrackRewards& rewards)
{
    const CGameProfile& game = *m_gameProfile;
    eventManager->SendEvent(CTrackCompletedEvent(static_cast<int32_t>(game.GameType),
                                                 static_cast<int32_t>(game.Difficulty), game.m_trackGroup));
    // A negative difficulty turns into a huge size_t, so the one comparison below keeps the table
    // index in range at both ends.
    const auto difficulty = static_cast<size_t>(game.Difficulty);
    if (game.GameType == eGameType::Special)
        RewardSpecialMission(*m_playerProfile, game.MissionId, m_gameRules->tokens, rewards);
    else if (game.GameType == eGameType::Challenge && difficulty < c_difficultyCount)
        RewardDailyChallenge(*m_playerProfile, difficulty, rewards);
    else if (IsStandardGame() && difficulty < c_difficultyCount)
    {
        const auto& [medal, tokens] = c_medals[difficulty];
        if (AwardMedal(medal))
        {
            rewards.medal = medal;
            rewards.tokens = ScaleReward((*m_gameRules).*tokens, m_gameRules->modeTokensMultiplier);
        }
        else
            ReduceForRepeat(rewards);
        // AwardMedal also stores the medal, so the mode has to be tested first. These two can
        // still be won on a track whose difficulty medal is already held.
        rewards.reverseMedal = reversed && AwardMedal(MEDAL_REVERSE);
        rewards.classicMedal = classic && AwardMedal(MEDAL_CLASSIC);
    }
    RecordTrackBest(GetRound());
}

// Mastery and co-op games have records of their own.
std::string CGameScreen::GetTrackKey() const
{
    // Mastery is tested first, so a co-op game with mastery uses the key with _mastery.
    return m_gameProfile->Level + (m_packet.mastery ? "_mastery" : m_packet.coop ? "_coop" : "");
}

bool CGameScreen::AwardMedal(int32_t medal)
{
    const std::string key = GetTrackKey();
    if (m_playerProfile->GetMapMedalMask(key) & medal)
        return false;
    m_playerProfile->SetMapMedal(key, medal);
    return true;
}

void CGameScreen::RecordTrackBest(int32_t round)
{
    if (!m_packet.plimbvasionEventId.empty())
        m_playerProfile->Plimbvasion.HighestRound = std::max(m_playerProfile->Plimbvasion.HighestRound, round);
    if (!IsStandardGame() || static_cast<size_t>(m_packet.difficulty) >= c_difficultyCount)
        return;
    const std::string key = GetTrackKey();
    const auto difficulty = static_cast<int32_t>(m_packet.difficulty);
    const SMapProgress* const best = m_playerProfile->FindMapProgress(key);
    // The first result is stored whatever it is. Later ones must reach the target round and beat
    // the best by difficulty, then by round: against a best of difficulty 1 and round 60,
    // difficulty 2 wins even in round 50 if that is the target.
    if (!best || (round >= m_gameRules->targetRound &&
                  std::pair(difficulty, round) > std::pair(best->DifficultyLevel, best->HighestRound)))
        m_playerProfile->SetMapProgress(key, round, difficulty);
}

void CGameScreen::HandleEvent(const CWonGameEvent& event)
{
    m_popUpQueue.Push(event);
    StartFireworks();
    EndEvents(true);
}

// Losing and leaving

void CGameScreen::HandleEvent(const CLostGameEvent& event)
{
    m_popUpQueue.Push(event);
    m_fastForwardRemembered = false;
    SetGameSpeed(1.0f);
    // From here on pops and pickups pay nothing, and LoseLives sends no second loss.
    m_gameLost = true;
    m_gameProfile->m_gameOver = true;
    CheckAchievements();
    StartFireworks();
    EndEvents(false);
}

void CGameScreen::QuitToTrackSelection()
{
    auto selection = std::make_shared<CTrackSelectData>();
    selection->trackName = m_packet.mapName;
    selection->goldenPlimbPopped = m_goldenPlimbPopped;
    HandOver(m_gameSystems, "TrackSelectionScreen", selection);
    DeleteSavedGame();
}
