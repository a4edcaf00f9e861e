#include "Game/Factories/Rules/ModeFileList.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Objects/Profile/GameScreenPacket.h"

namespace ModeFileList
{

namespace
{

bool IsDifficulty(eGameDifficulty difficulty)
{
    return difficulty >= eGameDifficulty::Easy && difficulty <= eGameDifficulty::Dorovedidi;
}

bool HasOwnFile(eGameMode mode)
{
    return mode == eGameMode::Zerezividi || mode == eGameMode::Deflation || mode == eGameMode::Sandbox;
}

std::string ModeFile(const std::string& name)
{
    return "Modes/" + name + ".mode";
}

std::string ChallengeFile(eGameDifficulty difficulty)
{
    return ModeFile(IsDifficulty(difficulty) ? "Challenge" + DifficultyName(difficulty) : "");
}

void AddChoices(Files& files, const SGameScreenPacket& packet)
{
    if (HasOwnFile(packet.mode))
        files.push_back(ModeFile(ModeName(packet.mode)));
    if (packet.mastery)
        files.push_back(ModeFile("Mastery" + std::to_string(packet.masteryLevel)));
    files.push_back(TrackFile(packet.mapName));
    if (packet.fastTrack)
        files.push_back(c_fastTrack);
}

Files Start(eGameDifficulty difficulty, bool coop)
{
    if (coop)
        return {c_default, c_coop, DifficultyFile(difficulty)};
    return {c_default, DifficultyFile(difficulty)};
}

} // namespace

std::string DifficultyFile(eGameDifficulty difficulty)
{
    return "Difficulty/" + DifficultyName(IsDifficulty(difficulty) ? difficulty : eGameDifficulty::Medium) + ".mode";
}

std::string TrackFile(const std::string& track)
{
    return "Maps/" + track + ".mode";
}

std::string RandomMissionFile(const std::string& id)
{
    return "missions/" + id + ".txt";
}

std::string SpecialMissionFile(const std::string& name)
{
    return "special_missions/" + name + ".mode";
}

Files ForTrack(eGameDifficulty difficulty, const std::string& track, bool coop)
{
    Files files = Start(difficulty, coop);
    files.push_back(TrackFile(track));
    return files;
}

Files ForChosenGame(const SGameScreenPacket& packet, bool coop)
{
    Files files = Start(packet.difficulty, coop);
    AddChoices(files, packet);
    return files;
}

Files ForResumedGame(const SGameScreenPacket& packet)
{
    Files files;
    if (IsDifficulty(packet.difficulty))
        files = Start(packet.difficulty, false);
    else
        QZLog("Trying to load a game with no difficulty");
    if (packet.mode != eGameMode::Standard && !HasOwnFile(packet.mode))
        QZLog("Unhandled game mode: %d.", static_cast<int>(packet.mode));
    AddChoices(files, packet);

    if (packet.gameType == eGameType::Random)
        files.push_back(RandomMissionFile(packet.missionId));
    else if (packet.gameType == eGameType::Special)
        files.push_back(SpecialMissionFile(packet.missionId));
    else if (packet.gameType == eGameType::Challenge)
        files.push_back(ChallengeFile(packet.difficulty));
    else if (packet.gameType != eGameType::Standard)
        QZLog("Unhandled game type: %d.", static_cast<int>(packet.gameType));
    return files;
}

Files ForMission(eGameDifficulty difficulty, eGameMode mode, const std::string& track, const std::string& missionFile)
{
    Files files = Start(difficulty, false);
    if (mode == eGameMode::Deflation || mode == eGameMode::Zerezividi)
        files.push_back(ModeFile(ModeName(mode)));
    files.insert(files.end(), {TrackFile(track), missionFile});
    return files;
}

Files ForDailyChallenge(eGameDifficulty difficulty, const std::string& track)
{
    return {c_default, TrackFile(track), DifficultyFile(difficulty), ChallengeFile(difficulty)};
}

Files ForBossFight(eGameDifficulty difficulty, const std::string& track)
{
    return {c_default, DifficultyFile(difficulty), TrackFile(track), ModeFile("Boss")};
}

Files ForOdyssey(eGameDifficulty difficulty, const std::string& track)
{
    return {c_default, DifficultyFile(difficulty), TrackFile(track), ModeFile("Odyssey")};
}

Files ForPlimbvasion()
{
    return {c_default, DifficultyFile(eGameDifficulty::Easy), ModeFile("Plimbvasion")};
}

Files ForTheCrucible()
{
    return {c_default, DifficultyFile(eGameDifficulty::Medium), SpecialMissionFile("the_crucible")};
}

Files ForMixNMatch()
{
    return {c_default, DifficultyFile(eGameDifficulty::Medium), SpecialMissionFile("mix_n_match")};
}

} // namespace ModeFileList
