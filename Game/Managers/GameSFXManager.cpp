/*
 * Holds the sound effects of the loaded tables in one list and plays a random variant of one on
 * request. An effect's id is its place in that list; m_soundIds translates the fixed sounds of the
 * code into such places and is worked out anew at the end of a load, as erasing and adding effects
 * moves them. Init loads the global table and then the menu's; a later load first drops what is
 * not global. Shutdown empties the list and makes the ids invalid.
 */
#include "Game/Managers/GameSFXManager.h"

#include "Framework/Audio/WinSoundManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

// The loop in LoadSounds pairs these with sound numbers by position. The assertion below checks
// the count only: two swapped names would still compile and play each other's sound.
constexpr const char* c_soundNames[] = {"POPS",
                                        "EXPLOSION",
                                        "FROZEN_HIT",
                                        "CERAMIC_HIT",
                                        "METAL_HIT",
                                        "DOZE_RUR",
                                        "VUVA_DESTROY",
                                        "TOWER_PLACE",
                                        "TOWER_SELL",
                                        "TOWER_UPGRADE",
                                        "TOWER_UNLOCK",
                                        "TOWER_LEVEL_UP",
                                        "GAME_OVER",
                                        "GAME_WIN",
                                        "ANGRY_SQUIRREL",
                                        "BUY",
                                        "TAP",
                                        "CHEST",
                                        "SCHWING",
                                        "PLIMB_SCRAMBLER",
                                        "BOSS_DEATH",
                                        "SWAMP_DEATH",
                                        "SWAMP_SPAWN",
                                        "VORTEX_SPAWN",
                                        "ZEDIREVUVA_SPAWN",
                                        "ZEDIREVUVA_RECHARGE",
                                        "ZEDIREVUVA_RECHARGE_SHORT",
                                        "ZEDIREVUVA_ROCK_SHATTER",
                                        "DEROVEVAVUDAZO_ATTACK",
                                        "DEROVEVAVUDAZO_IMPACT",
                                        "DEROVEVAVUDAZO_INTRO"};
static_assert(std::size(c_soundNames) == SOUND_COUNT);

// Indexed by eTable, so the order must be the enum's.
constexpr const char* c_tableFiles[] = {"global.json", "menu_sfx.json", "game_sfx.json"};

} // namespace

C_GameSFXManager& C_GameSFXManager::GetInstance()
{
    static C_GameSFXManager instance;
    return instance;
}

void C_GameSFXManager::Init(CGameSystemPointers* systems)
{
    m_systems = systems;
    m_soundManager = systems->soundManager;
    m_enabled = !systems->profile || systems->profile->SFXOn;
    // The global table comes first: it fills the start of the list, so later unloading does not
    // shift its places.
    LoadSounds(TABLE_GLOBAL);
    LoadSounds(TABLE_MENU);
}

void C_GameSFXManager::Shutdown()
{
    m_effects.clear();
    m_soundIds.fill(-1);
    m_soundManager = nullptr;
    m_systems = nullptr;
}

void C_GameSFXManager::UnloadNonGlobalSounds()
{
    // The sounds are unloaded before their effects are erased, as the pointers are lost with the
    // entries.
    for (const SSoundEffect& effect : m_effects)
    {
        if (effect.keepLoaded)
            continue;
        for (CSoundManager::s_Sound* const sound : effect.variants)
        {
            if (sound)
                m_soundManager->UnloadSound(sound);
        }
    }
    std::erase_if(m_effects, [](const SSoundEffect& effect) { return !effect.keepLoaded; });
}

void C_GameSFXManager::LoadSounds(eTable table)
{
    if (!m_soundManager)
        return;
    UnloadNonGlobalSounds();

    const std::string fileName = std::string("Assets/JSON/Audio/") + c_tableFiles[table];
    try
    {
        const JsonObject file = CJSONWrapper(m_systems->fileIO).ReadObject(fileName, false);
        JSON_PropertyReader reader;
        reader.SetObjects(&file);
        JsonArray effects;
        reader.GetValue(effects, "SFX");
        for (const JsonValue& entry : effects)
        {
            // An entry is a name, the shortest interval and a list of files, such as ["TAP", 0.1,
            // ["a", "b"]]. One that is no array is read as an empty one.
            const JsonArray values = entry.is_array() ? entry.get<JsonArray>() : JsonArray();
            JSON_PropertyReader entryReader;
            entryReader.SetArrays(&values);
            SSoundEffect effect;
            std::vector<std::string> files;
            entryReader.GetValueAtIndex(effect.name, 0);
            entryReader.GetValueAtIndex(effect.minInterval, 1);
            entryReader.GetValueAtIndex(files, 2);
            // All three values are read before the first sound is loaded, so a fault among them
            // leaves no loaded sound without an effect that holds it.
            for (const std::string& name : files)
                effect.variants.push_back(m_soundManager->LoadSound(name, name));
            effect.keepLoaded = table == TABLE_GLOBAL;
            m_effects.push_back(std::move(effect));
        }
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("The sounds of %s end early: %s", fileName, error.what());
    }

    // Runs after a fault too, so the effects read until then can be played. Names absent from the
    // loaded tables get -1.
    for (size_t sound = 0; sound < m_soundIds.size(); sound++)
        m_soundIds[sound] = GetSoundID(c_soundNames[sound]);
}

void C_GameSFXManager::Play(int32_t id)
{
    // An id of -1, for a sound that is not loaded, is passed over quietly. The sign is tested
    // before the cast, which would make it huge.
    if (!m_enabled || id < 0 || static_cast<size_t>(id) >= m_effects.size())
        return;
    SSoundEffect& effect = m_effects[static_cast<size_t>(id)];
    // With an interval of 0.1 and a last play at 10.0, a call at 10.05 is dropped. The test for an
    // empty list guards the modulo below.
    if (effect.minInterval > g_GameTime.totalTime - effect.lastPlayed || effect.variants.empty())
        return;
    const size_t variant = static_cast<size_t>(SceneRand()) % effect.variants.size();
    // Leaves lastPlayed as it was, so the next call may try another variant at once.
    if (!effect.variants[variant])
    {
        QZLog("Playing SFX that should exist");
        return;
    }
    m_soundManager->Play(effect.variants[variant]->playId);
    effect.lastPlayed = g_GameTime.totalTime;
}

int32_t C_GameSFXManager::GetSoundID(const std::string& name) const
{
    const auto effect = std::find_if(m_effects.begin(), m_effects.end(),
                                     [&](const SSoundEffect& candidate) { return candidate.name == name; });
    return effect == m_effects.end() ? -1 : static_cast<int32_t>(effect - m_effects.begin());
}

void C_GameSFXManager::SetEnabled(bool enabled)
{
    m_enabled = enabled;
    if (m_systems && m_systems->profile)
        m_systems->profile->SFXOn = enabled;
    if (enabled)
        return;
    // Any variant may be sounding, so all are stopped. After Shutdown the list is empty, and the
    // null sound manager is not touched.
    for (const SSoundEffect& effect : m_effects)
    {
        for (const CSoundManager::s_Sound* const sound : effect.variants)
        {
            if (sound)
                m_soundManager->Stop(sound->id);
        }
    }
}
