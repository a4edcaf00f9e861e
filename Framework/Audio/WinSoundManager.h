#pragma once

#include "Framework/Audio/SoundManager.h"
#include "Platform/audio_device.h"

// Plays effects on the sound device. Each sound keeps the voices it once needed and uses them again when they are
// silent, so that a play costs neither a file nor an allocation.
class WinSoundManager : public CSoundManager
{
public:
    explicit WinSoundManager(CBaseFileIO* fileIO);
    ~WinSoundManager() override;

    bool Load() override;
    void Unload() override;
    s_Sound* LoadSound(const std::string& name, const std::string& file) override;
    bool UnloadSound(s_Sound* sound) override;
    bool UnloadSound(const std::string& name) override;
    void Play(int32_t id) override;
    void Stop(int32_t id) override;
    bool IsPlaying(int32_t id) override;
    void ResumeAll() override {}
    void PauseAll() override {}
    void Update() override;

private:
    struct SFX;

    bool m_loaded = false;
    bool m_heard = true;
    AudioDevice m_device;
    int32_t m_nextId = 0; // never used twice
    std::map<int32_t, std::unique_ptr<SFX>> m_sounds;
};
