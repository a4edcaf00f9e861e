#pragma once

#include "Framework/Audio/SoundManager.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

struct CGameSystemPointers;

// The effects that the code itself plays, in the order of their names in the manager's source.
enum eGameSound : int32_t
{
    SOUND_POPS,
    SOUND_EXPLOSION,
    SOUND_FROZEN_HIT,
    SOUND_CERAMIC_HIT,
    SOUND_METAL_HIT,
    SOUND_DOZE_RUR,
    SOUND_VUVA_DESTROY,
    SOUND_TOWER_PLACE,
    SOUND_TOWER_SELL,
    SOUND_TOWER_UPGRADE,
    SOUND_TOWER_UNLOCK,
    SOUND_TOWER_LEVEL_UP,
    SOUND_GAME_OVER,
    SOUND_GAME_WIN,
    SOUND_ANGRY_SQUIRREL,
    SOUND_BUY,
    SOUND_TAP,
    SOUND_CHEST,
    SOUND_SCHWING,
    SOUND_PLIMB_SCRAMBLER,
    SOUND_BOSS_DEATH,
    SOUND_SWAMP_DEATH,
    SOUND_SWAMP_SPAWN,
    SOUND_VORTEX_SPAWN,
    SOUND_ZEDIREVUVA_SPAWN,
    SOUND_ZEDIREVUVA_RECHARGE,
    SOUND_ZEDIREVUVA_RECHARGE_SHORT,
    SOUND_ZEDIREVUVA_ROCK_SHATTER,
    SOUND_DEROVEVAVUDAZO_ATTACK,
    SOUND_DEROVEVAVUDAZO_IMPACT,
    SOUND_DEROVEVAVUDAZO_INTRO,
    SOUND_COUNT
};

// Plays the game's named effects. Each has one or more recordings, of which a random one is heard, and a shortest time
// between two plays, so that a hundred pops of one moment don't add up to a bang. The global table stays loaded; those
// of the menus and of the game take turns. A table is a file in "Assets/JSON/Audio/":
//
//     {"SFX": [["POPS", 0.05, ["pop1.wav", "pop2.wav"]]]}
class C_GameSFXManager
{
public:
    enum eTable
    {
        TABLE_GLOBAL = 0,
        TABLE_MENU = 1,
        TABLE_GAME = 2
    };

    static C_GameSFXManager& GetInstance();

    void Init(CGameSystemPointers* systems);
    void Shutdown(); // before the application takes its sound manager down, and the sounds with it

    // The new table takes the place of the last one, the global table excepted. Ids change with it.
    void LoadSounds(eTable table);

    void Play(int32_t id);
    void Play(eGameSound sound) { Play(m_soundIds[static_cast<size_t>(sound)]); }
    int32_t GetSoundID(const std::string& name) const; // -1 when no loaded effect has the name

    // The player's switch. Off silences what is playing.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return m_enabled; }

private:
    struct SSoundEffect
    {
        std::vector<CSoundManager::s_Sound*> variants; // null for one that did not load
        std::string name;
        float minInterval = 0.0f;
        double lastPlayed = 0.0;
        bool keepLoaded = false;
    };

    C_GameSFXManager() { m_soundIds.fill(-1); }
    void UnloadNonGlobalSounds();

    bool m_enabled = false;
    CGameSystemPointers* m_systems = nullptr;
    CSoundManager* m_soundManager = nullptr;
    std::vector<SSoundEffect> m_effects; // an effect's id is its position
    std::array<int32_t, SOUND_COUNT> m_soundIds;
};
