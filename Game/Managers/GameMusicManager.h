#pragma once

#include "Framework/AdServer/AdListener.h"

#include <string>

struct CGameSystemPointers;
class CMusicManager;
class CPlayerProfileV1;

// Decides which track plays, and how loud. One track at a time: a new one waits until the old has faded out. Popups
// turn the music down to a quarter; it fades away and stops when the player or the platform wants silence, and comes
// back by itself.
class C_GameMusicManager : public IAdListener
{
public:
    static C_GameMusicManager& GetInstance();

    void Init(CGameSystemPointers* systems);
    void Shutdown(); // before the application takes its music manager down
    void Update(float frameTime);

    // "main.mp3" plays the bank's entry "main".
    void PlayTrack(const std::string& name);
    void StartCurrentTrack();

    // The player's switch, kept in the profile; the caller saves that.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return m_enabled; }
    bool CanPlay() const;

    void SetMaxVolume(float volume) { m_maxVolume = volume; }
    float GetMaxVolume() const { return m_maxVolume; }

    // Any number of suspensions ends with one resumption.
    void SuspendMusic() { m_pauseCount = 1; }
    void ResumeMusic();
    void OnAdStarted() override { SuspendMusic(); }

private:
    void SwitchTrack();
    void SetCurrentTrack(const std::string& name);
    void UnloadTrack(const std::string& name);
    void ApplyVolume();

    bool m_enabled = false;
    int m_pauseCount = 0;
    std::string m_currentTrack;
    bool m_hasTrack = false;
    std::string m_requestedTrack;
    bool m_switchPending = false;
    float m_maxVolume = 1.0f;
    float m_targetVolume = 1.0f;
    float m_currentVolume = 0.5f;
    CMusicManager* m_musicManager = nullptr;
    CPlayerProfileV1* m_profile = nullptr;
};
