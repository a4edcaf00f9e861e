/*
 * Keeps the table of scenes by name, which the entries fill as they are constructed, and prepares
 * the game's systems for scenes that need them.
 */
#include "Tests/Scenes/Scene.h"

#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/HintsManager.h"
#include "Game/PlimbWarsGame.h"

namespace
{

std::map<std::string, CSceneEntry::SScene>& SceneTable()
{
    // Made on first use, so entries in other files can register during static initialisation in
    // whatever order they run.
    static std::map<std::string, CSceneEntry::SScene> s_scenes;
    return s_scenes;
}

} // namespace

const std::map<std::string, CSceneEntry::SScene>& CSceneEntry::GetAll()
{
    return SceneTable();
}

CSceneEntry::CSceneEntry(const char* name, const char* description, Create create)
{
    // A name already taken keeps its first scene.
    SceneTable().emplace(name, SScene{description, std::move(create)});
}

CGameSystemPointers* GetSceneSystems()
{
    CGameSystemPointers* const systems = static_cast<CPlimbWarsGame*>(CApp::sm_pApp)->GetGameSystems();
    C_GameMusicManager::GetInstance().Init(systems);
    C_GameSFXManager::GetInstance().Init(systems);
    CHintsManager::GetInstance().Load(*systems);
    return systems;
}
