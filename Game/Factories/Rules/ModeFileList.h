#pragma once

#include "Game/Objects/Profile/GameEnums.h"

#include <string>
#include <vector>

struct SGameScreenPacket;

// The mode files of every kind of game, as paths below "Assets/JSON/GameModeDefinitions/". Each file is laid over those
// before it, so their order is part of the rules; all orders stand here.
namespace ModeFileList
{

using Files = std::vector<std::string>;

constexpr const char* c_default = "Default/Default.mode";
constexpr const char* c_coop = "Modes/Coop.mode";
constexpr const char* c_fastTrack = "Modes/FastTrack.mode";

std::string DifficultyFile(eGameDifficulty difficulty); // Medium's for a value that is none of the four
std::string TrackFile(const std::string& track);
std::string RandomMissionFile(const std::string& id);
std::string SpecialMissionFile(const std::string& name);

// Quick play, and with `coop` a game that was matched or joined over the network.
Files ForTrack(eGameDifficulty difficulty, const std::string& track, bool coop = false);
// A game chosen on the selection screens: by the packet's difficulty, mode, mastery, track and fast track.
Files ForChosenGame(const SGameScreenPacket& packet, bool coop);
// A saved game: by the packet's difficulty, mode, mastery, track, game type and mission. A value that can't be is
// logged, and its file left out.
Files ForResumedGame(const SGameScreenPacket& packet);
Files ForMission(eGameDifficulty difficulty, eGameMode mode, const std::string& track, const std::string& missionFile);
Files ForDailyChallenge(eGameDifficulty difficulty, const std::string& track);
Files ForBossFight(eGameDifficulty difficulty, const std::string& track);
Files ForOdyssey(eGameDifficulty difficulty, const std::string& track);
// These three have no track file.
Files ForPlimbvasion();
Files ForTheCrucible();
Files ForMixNMatch();

} // namespace ModeFileList
