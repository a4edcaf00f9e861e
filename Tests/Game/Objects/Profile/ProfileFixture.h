/*
 * Sets up a player's profile on real files for the profile tests. The constructor writes the
 * definitions and starts the game systems, and Restart() builds them again over the same files, so
 * only saved progress survives it.
 */
#pragma once

#include "Framework/Events/EventManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/ImageWriter.h"

#include <gtest/gtest.h>

// A new player in a game of four ranks, with one agent that goes Pro at 10 XP.
class CProfileFixture : public testing::Test
{
protected:
    CProfileFixture()
    {
        WriteTestFile("Assets/JSON/ProfileDefinitions/RankGateway.json", R"({"RankXP": [0, 100, 300, 600]})");
        WriteTestFile("Assets/JSON/TowerDefinitions/Pontoon.tower",
                      R"({"TypeName": "Pontoon", "IsAgent": true, "TargetingMode": "None", "TargetIsWeaponOrigin": true,
                          "DefaultWeapons": [], "Icon": "", "UpgradeGateway": [[{"Rank": 0, "XP": 10}], []]})");
        m_services.fileIO = &m_files;
        m_services.eventManager = &m_events;
        Restart();
    }
    ~CProfileFixture() override
    {
        // The specials and the clock are global and would otherwise carry over into the next test.
        CSpecialsManager::GetInstance().ClearSpecials();
        g_GameTime = {};
    }

    // As at the next start of the program.
    void Restart()
    {
        // The old systems are destroyed before the new ones are made, as with two runs of the
        // program.
        m_systems.reset();
        m_systems = std::make_unique<CGameSystemPointers>(m_services);
        m_systems->CreateGameSystems();
        // The name must be set before the profile is loaded.
        Profile().SetFileName("Profile.save");
        m_systems->LoadPlayerProfile();
    }
    CPlayerProfileV1& Profile() { return *m_systems->profile; }

    WinFileIO m_files;
    CEventManager m_events;
    IBasePointers m_services;
    // Declared last and so destroyed first, while the files and events it was given still exist.
    std::unique_ptr<CGameSystemPointers> m_systems;
};
