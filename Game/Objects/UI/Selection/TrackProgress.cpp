/*
 * Turns the medals of a player's cards into counts per group, and decides from those counts, the
 * rank, the towers and the mastery level whether a card opens. Whoever asks must first have passed
 * each card's mask through Add, because the medal groups look at the wins of the group before
 * theirs. IsTrackPlayable builds on IsCardUnlocked and then lets events in, while
 * GetTrackUnlockText uses the same missing medals to say what is left. Card names and gift marks
 * are built here too, so that a card's records are looked up by one spelling.
 */
#include "Game/Objects/UI/Selection/TrackProgress.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textOneBeginnerMedal = 1222;
constexpr unsigned int c_textBeginnerMedals = 1223;
constexpr unsigned int c_textOneIntermediateMedal = 1224;
constexpr unsigned int c_textIntermediateMedals = 1225;
constexpr unsigned int c_textExpertRank = 1226;
constexpr unsigned int c_textExtremeRank = 1227;

constexpr int32_t c_countedMedalsPerTrack = 5;

// For the two groups that open by medals.
int32_t CountMissingMedals(const SMapSelectInfo& track, const CardCounts& counts)
{
    // The index is the group before, so the difficulty must be at least 1. With 15 needed and 12
    // won the result is 3; with 17 won it is -2, so zero or less means open.
    return track.unlockRequirement - counts[static_cast<size_t>(track.difficulty - 1)].won;
}

} // namespace

void SGroupCounts::Add(int32_t medalMask)
{
    // True if the mask holds any of the given bits, and never more than 1 for a card.
    const auto has = [=](int32_t medals) { return (medalMask & medals) != 0 ? 1 : 0; };
    ++cards;
    // A card with bronze and gold adds one here, but one to each of the two medals' own counts
    // below. Reverse or classic alone is no win.
    won += has(MEDAL_BRONZE | MEDAL_SILVER | MEDAL_GOLD | MEDAL_DOROVEDIDI);
    reverse += has(MEDAL_REVERSE);
    classic += has(MEDAL_CLASSIC);
    dorovedidi += has(MEDAL_DOROVEDIDI);
    gold += has(MEDAL_GOLD);
    silver += has(MEDAL_SILVER);
    bronze += has(MEDAL_BRONZE);
}

int32_t SGroupCounts::GetPercentage() const
{
    // Ten cards can hold 50 medals, so 12 of them give 1200 / 50 = 24. The division rounds down:
    // 199 of 200 is 99, and 100 needs them all. A group without cards has no medals either, so the
    // test for zero also keeps the division from a zero divisor.
    const int32_t medals = reverse + dorovedidi + gold + silver + bronze;
    return medals == 0 ? 0 : medals * 100 / (cards * c_countedMedalsPerTrack);
}

std::string AddCoopSuffix(const std::string& name)
{
    return name + "_coop";
}

std::string AddMasterySuffix(const std::string& name)
{
    return name + "_mastery";
}

std::string GetCardName(const std::string& track, bool coop, bool mastery)
{
    // Coop goes first: with both flags set the name gets the coop suffix alone.
    if (coop)
        return AddCoopSuffix(track);
    return mastery ? AddMasterySuffix(track) : track;
}

std::string GetGiftMark(const std::string& track, bool coop)
{
    // Gives "dock_side_fade" or "dock_side_coop_fade". Mastery has no mark of its own.
    return GetCardName(track, coop, false) + "_fade";
}

CRGBA GetTrackGroupColour(const CTrackList& list, int32_t difficulty)
{
    const std::vector<uint32_t>& colours = list.GetDifficultyColours();
    // The negative case is tested before the cast, which would turn it into a huge index.
    if (difficulty < 0 || static_cast<size_t>(difficulty) >= colours.size())
        return c_White;
    const uint32_t packed = colours[static_cast<size_t>(difficulty)];
    // The lowest byte is the first channel: 0x00112233 becomes {0x33, 0x22, 0x11, 255}. The top
    // byte is dropped, so a group's colour is opaque.
    return {static_cast<uint8_t>(packed), static_cast<uint8_t>(packed >> 8), static_cast<uint8_t>(packed >> 16), 255};
}

SMapSelectInfo DescribeTrack(const STrack& track, const CTrackList& list, CLoc& loc)
{
    SMapSelectInfo info;
    info.thumbName = info.previewName = track.ID + "_thumb";
    info.mapName = track.ID;
    info.displayName = loc.GetText(track.NAME_LOC_ID);
    info.colour = GetTrackGroupColour(list, track.DIFFICULTY);
    info.difficulty = track.DIFFICULTY;
    info.unlockRequirement = track.UNLOCK_REQUIREMENT;
    info.hideWhileLocked = track.HIDE_WHEN_LOCKED;
    info.requiredTowers = track.REQUIRED_TOWERS;
    info.rankRequirement = track.RANK_REQUIREMENT;
    return info;
}

bool IsCardUnlocked(const CGameSystemPointers& systems, const SMapSelectInfo& track, const CardCounts& counts,
                    bool mastery)
{
    const CPlayerProfileV1& player = *systems.profile;
    // Level 2 opens difficulties 0 and 1. Towers, medals and rank don't count here, and the cast
    // keeps the comparison signed.
    if (mastery)
        return track.difficulty < static_cast<int32_t>(player.Mastery.UnlockedLevel);
    const auto isUnlocked = [&](const std::string& tower)
    { return player.IsTowerUnlocked(systems.towerFactory->GetTypeByName(tower)); };
    // This comes before the group's own rule, so a missing tower closes a track of any group. An
    // empty list passes.
    if (!std::ranges::all_of(track.requiredTowers, isUnlocked))
        return false;
    switch (track.difficulty)
    {
    case TRACK_GROUP_INTERMEDIATE:
    case TRACK_GROUP_ADVANCED:
        return CountMissingMedals(track, counts) <= 0;
    case TRACK_GROUP_EXPERT:
    case TRACK_GROUP_EXTREME:
        return player.Rank >= static_cast<uint32_t>(track.rankRequirement);
    default:
        return true;
    }
}

bool IsTrackPlayable(const CGameSystemPointers& systems, const SMapSelectInfo& track, const CardCounts& counts,
                     bool mastery)
{
    if (IsCardUnlocked(systems, track, counts, mastery))
        return true;
    // Events open tracks outside mastery only.
    if (mastery)
        return false;
    const CPlayerProfileV1& player = *systems.profile;
    // An event also passes over missing towers, medals and rank. The hunt's map has to wait for
    // the start time by the server's clock; the collectible's has no such test here.
    return player.IsCollectibleEventMap(track.mapName) ||
           (player.IsPlimbHuntEventMap(track.mapName) && g_GameTime.GetServerSeconds() >= player.PlimbHunt.StartTime);
}

std::string GetTrackUnlockText(CLoc& loc, const SMapSelectInfo& track, const CardCounts& counts, bool mastery)
{
    if (track.hideWhileLocked)
        return {};
    // Texts count from 1, so group 0 asks for LOC_TRACK_UNLOCKMASTERY_1, which is also the level
    // that opens it. A card without a place goes on to the texts below.
    if (mastery && track.difficulty >= 0 && track.indexInDifficulty >= 0)
        return loc.GetText(StringHelper::Format("LOC_TRACK_UNLOCKMASTERY_%d", track.difficulty + 1));

    const auto medals = [&](unsigned int one, unsigned int several)
    {
        // The number is passed to both texts; one missing medal picks the singular.
        const int32_t missing = CountMissingMedals(track, counts);
        return StringHelper::Format(loc.GetText(missing <= 1 ? one : several), missing);
    };
    switch (track.difficulty)
    {
    case TRACK_GROUP_INTERMEDIATE:
        return medals(c_textOneBeginnerMedal, c_textBeginnerMedals);
    case TRACK_GROUP_ADVANCED:
        return medals(c_textOneIntermediateMedal, c_textIntermediateMedals);
    case TRACK_GROUP_EXPERT:
        return StringHelper::Format(loc.GetText(c_textExpertRank), track.rankRequirement);
    case TRACK_GROUP_EXTREME:
        return StringHelper::Format(loc.GetText(c_textExtremeRank), track.rankRequirement);
    default:
        // Groups that open without medals or rank end here, with a log entry and an empty text.
        QZLog("Found no unlock text for pack: %d, index: %d", track.difficulty, track.indexInDifficulty);
        return {};
    }
}
