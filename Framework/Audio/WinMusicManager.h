#pragma once

#include "Framework/Audio/MusicManager.h"
#include "Platform/audio_device.h"

#include <cstdint>
#include <map>
#include <memory>

class CWaveBankReader;

// Streams tracks from a wave bank. Each playing track has a thread that reads the bank in pieces of 64 KiB and keeps
// two of them queued at the device.
class WinMusicManager : public CMusicManager
{
public:
    explicit WinMusicManager(CBaseFileIO* fileIO);
    ~WinMusicManager() override;

    void Load() override;
    void Unload() override;
    void LoadBank(const std::string& fileName) override;
    void LoadFile(const std::string& name, const std::string& secondName) override;
    void UnloadFile(const std::string& name) override;
    void Play(const std::string& name, bool loop) override;
    void Pause(const std::string& name) override;
    void Stop(const std::string& name) override;
    void SetVolume(float volume) override;
    bool IsMusicSuppressed() override { return false; }
    void Mute() override;
    void Unmute() override;

private:
    struct StreamingVoiceContext;

    StreamingVoiceContext* FindContext(const std::string& name);
    StreamingVoiceContext* CreateContext(uint32_t entry, const std::string& track);

    bool m_loaded = false;
    bool m_muted = false;
    float m_volume = 1.0f;
    AudioDevice m_device;
    std::unique_ptr<CWaveBankReader> m_bank;
    std::string m_bankPath;
    std::map<uint32_t, std::unique_ptr<StreamingVoiceContext>> m_contexts; // by bank entry
};
