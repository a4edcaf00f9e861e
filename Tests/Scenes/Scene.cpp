#include "Tests/Scenes/Scene.h"

namespace
{

std::map<std::string, CSceneEntry::SScene>& SceneTable()
{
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
    SceneTable().emplace(name, SScene{description, std::move(create)});
}
