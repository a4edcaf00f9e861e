#pragma once

#include "Framework/BaseApplication/BaseScreen.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

struct CGameSystemPointers;

// Scenes are screens that show one thing of the engine or the game. Each registers itself by name; the viewer, picture
// tests and benchmarks open them alike (Tests/Support/SceneRunner.h).
//
//     class CSpinningPlimbScene : public CBaseScreen { ... };
//     const CSceneEntry s_spinningPlimb("SpinningPlimb", "A Plimb turning once a second",
//                                       [] { return std::make_unique<CSpinningPlimbScene>(); });
class CSceneEntry
{
public:
    using Create = std::function<std::unique_ptr<CBaseScreen>()>;
    struct SScene
    {
        std::string description;
        Create create;
    };

    CSceneEntry(const char* name, const char* description, Create create);

    static const std::map<std::string, SScene>& GetAll();
};

// The running game's, for a scene that stands in for the first screen: as that one would, it starts music and sounds
// and loads the hints.
CGameSystemPointers* GetSceneSystems();
