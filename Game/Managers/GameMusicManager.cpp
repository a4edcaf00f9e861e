/*
 * Moves the volume towards a target frame by frame and changes tracks at the moment of silence.
 * PlayTrack normally just notes a request and sets the target to 0; Update fades, switches once
 * the volume is 0 and then lets the target return to the maximum. Update asks CanPlay anew each
 * frame, so turning the music off needs no stop call of its own: the fade ends in one. Init comes
 * first, since Update does nothing without a music manager.
 */
#include "Game/Managers/GameMusicManager.h"

#include "Framework/AdServer/AdManager.h"
#include "Framework/Audio/WinMusicManager.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>
#include <cmath>
#include <limits>

C_GameMusicManager& C_GameMusicManager::GetInstance()
{
    static C_GameMusicManager instance;
    return instance;
}

void C_GameMusicManager::Init(CGameSystemPointers* systems)
{
    m_musicManager = systems->musicManager;
    m_profile = systems->profile;
    const bool killed = systems->debugXml && systems->debugXml->GetValue("killMusic");
    m_enabled = !killed && (!m_profile || m_profile->MusicOn);
    if (systems->adManager)
        systems->adManager->AddListener(this);
}

void C_GameMusicManager::Shutdown()
{
    m_musicManager = nullptr;
    m_profile = nullptr;
    m_currentTrack.clear();
    m_hasTrack = false;
    m_switchPending = false;
    m_pauseCount = 0;
}

bool C_GameMusicManager::CanPlay() const
{
    return m_enabled && m_pauseCount == 0 && m_musicManager && !m_musicManager->IsMusicSuppressed();
}

void C_GameMusicManager::SetEnabled(bool enabled)
{
    m_enabled = enabled;
    if (m_profile)
        m_profile->MusicOn = enabled;
    if (CanPlay() && !m_musicManager->IsPlaying())
        StartCurrentTrack();
}

void C_GameMusicManager::ResumeMusic()
{
    m_pauseCount = std::max(0, m_pauseCount - 1);
}

void C_GameMusicManager::PlayTrack(const std::string& name)
{
    m_switchPending = true;
    m_targetVolume = 0.0f;
    m_requestedTrack = name;
    // While music is not allowed, the switch waits for no fade: the track is loaded now, and
    // Update starts it once CanPlay holds.
    if (!CanPlay())
        SwitchTrack();
}

void C_GameMusicManager::StartCurrentTrack()
{
    if (!CanPlay())
        return;
    m_musicManager->Play(m_currentTrack, true);
    ApplyVolume();
}

void C_GameMusicManager::SwitchTrack()
{
    SetCurrentTrack(m_requestedTrack);
    m_requestedTrack.clear();
    StartCurrentTrack();
    m_switchPending = false;
}

void C_GameMusicManager::SetCurrentTrack(const std::string& name)
{
    if (!m_musicManager)
        return;
    if (!m_currentTrack.empty())
        UnloadTrack(m_currentTrack);
    m_musicManager->LoadFile(name, name);
    m_currentTrack = name;
    m_hasTrack = true;
}

void C_GameMusicManager::UnloadTrack(const std::string& name)
{
    // The name may refer to m_currentTrack itself, so it must be used before the clear.
    m_musicManager->UnloadFile(name);
    m_currentTrack.clear();
    m_hasTrack = false;
}

void C_GameMusicManager::ApplyVolume()
{
    // Full volume reaches the music manager as 0.75.
    m_musicManager->SetVolume(m_currentVolume * 0.75f);
}

void C_GameMusicManager::Update(float frameTime)
{
    if (!m_musicManager)
        return;

    // The test for silence can rely on the fade below, which clamps to its target and so reaches 0
    // exactly.
    if (!m_switchPending)
        m_targetVolume = m_maxVolume;
    else if (std::abs(m_currentVolume) < std::numeric_limits<float>::epsilon())
        SwitchTrack();

    if (!CanPlay())
        m_targetVolume = 0.0f;
    else if (m_hasTrack && !m_musicManager->IsPlaying())
        StartCurrentTrack();

    // A long frame must not cut a fade short.
    const float step = std::min(0.05f, frameTime);
    // Frame time is in seconds, so a fade from 1 to 0 takes about a second; a frame of 2 seconds
    // moves it by 0.05 only.
    if (m_currentVolume < m_targetVolume)
        m_currentVolume = std::min(m_currentVolume + step, m_targetVolume);
    else if (m_currentVolume > m_targetVolume)
    {
        m_currentVolume -= step;
        if (m_currentVolume <= m_targetVolume)
        {
            m_currentVolume = m_targetVolume;
            // Reached once per fade, because afterwards the volume equals the target.
            if (!CanPlay())
                m_musicManager->Stop(m_currentTrack);
        }
    }
    ApplyVolume();
}
