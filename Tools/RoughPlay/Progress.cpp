/*
 * Writes down what the player owns and how his game stands when a sitting ends, and at the next
 * start compares that note with what is there then. Both functions describe profile and game
 * through the same helpers, so the two sides carry the same names and can be compared value by
 * value. The note is removed as soon as it is read, so it serves one comparison.
 */
#include "Tools/RoughPlay/Progress.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileFormat.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"

#include <filesystem>
#include <fstream>
#include <map>

namespace
{

// Whether they are Pros depends on the promotion of the moment.
JsonValue CountNeighbours(const CGameSystemPointers& systems)
{
    const CTowerFactory& towers = *systems.towerFactory;
    std::map<std::string, uint32_t> counts;
    // Plain and Pro are summed under the plain name: 2 plain and 1 Pro count as 3, so a promotion
    // between two sittings is no loss.
    for (const auto& [type, count] : systems.profile->TowerInventory)
        counts[towers.GetTypeName(towers.IsProTower(type) ? towers.GetNonProVersion(type) : type)] += count;
    return counts;
}

// One member a value, named by its path. What follows the clock is left out.
JsonValue DescribeProfile(CGameSystemPointers& systems)
{
    JsonValue profile = WriteProfile(*systems.profile, *systems.towerFactory);
    for (const char* const name : {"DateTime", "Timers"})
        profile.erase(name);
    profile["Items"]["TowerInventory"] = CountNeighbours(systems);
    JsonObject values = profile.flatten();
    std::erase_if(values, [](const auto& value) { return value.first.ends_with("SpinsToday"); }); // new with each load
    return values;
}

JsonValue DescribeGame(const CGameProfile& game)
{
    return {{"track", game.Level}, {"lives", game.Health}, {"cash", static_cast<int64_t>(game.Money)}};
}

} // namespace

void NoteProgress(CGameSystemPointers& systems, const std::string& path)
{
    const CGameScreen* const screen = CGameScreen::GetRunning(systems);
    const bool inRound = screen && systems.roundManager->running;
    JsonValue progress = JsonValue::object();
    // During a round the profile is left out. FindLostProgress then finds null under that name and
    // compares nothing.
    if (!inRound)
        progress["profile"] = DescribeProfile(systems);
    // A quit behind a transition saves no game: it may be about to restart.
    const bool inTransition = systems.screenManager->FindScreenByName("LoadingScreen");
    if (screen && systems.currentGame && !screen->m_gameLost && !systems.currentGame->m_gameOver && !inTransition &&
        screen->IsPlayedOn() && (inRound || !systems.towerManager->GetObjects().empty()))
    {
        // Load needs the type later. In a round only the track is noted, since lives and cash are
        // still changing.
        progress["type"] = screen->m_packet.gameType;
        progress["game"] =
            inRound ? JsonValue{{"track", systems.currentGame->Level}} : DescribeGame(*systems.currentGame);
    }
    std::ofstream(path) << progress;
}

std::vector<std::string> FindLostProgress(CGameSystemPointers& systems, const std::string& path)
{
    // A missing or broken file gives a discarded value here instead of an exception, and so no
    // losses.
    JsonValue before = JsonValue::parse(std::ifstream(path), nullptr, false);
    std::filesystem::remove(path);
    if (!before.is_object())
        return {};
    JsonValue now = {{"profile", DescribeProfile(systems)}, {"game", JsonValue::object()}};
    // When the saved game cannot be loaded, "game" stays empty and each value noted for it is
    // reported as lost.
    if (CGameProfile saved(systems, 0); before.contains("type") && saved.Load(before["type"], false))
        now["game"] = DescribeGame(saved);

    std::vector<std::string> losses;
    for (const std::string part : {"profile", "game"})
    {
        for (const auto& [name, value] : before[part].items())
        {
            const bool isPaidBack = name == "cash" && now[part][name] > value; // for what lay on the road
            // Only noted names are looked up, so new values are no loss, while a vanished one
            // reads as null and is. Cash of 650 may become 700 but not 600. Null is what an empty
            // list flattens to.
            if (!value.is_null() && now[part][name] != value && !isPaidBack)
                losses.push_back(part + " " + name + "\twas " + value.dump() + ", is " + now[part][name].dump());
        }
    }
    return losses;
}
