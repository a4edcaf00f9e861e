/*
 * Plays effects from memory: LoadSound reads a file into an SFX, and each voice of that sound is
 * handed the same wave. Play takes an idle voice from the sound's free list, or makes one when the
 * list is empty. A voice goes back to the list through Release, called by its end notification or
 * by Stop. The sound's lock covers the list and the busy flags, since both paths change them.
 */
#include "Framework/Audio/WinSoundManager.h"

#include "Framework/Audio/WaveFile.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <mutex>
#include <utility>

// One loaded sound and the voices that play it.
struct WinSoundManager::SFX
{
    // The device gets this object's address as listener and it refers to its sound, so both are
    // held by unique_ptr and stay where they are when their containers grow.
    struct SVoice : VoiceListener
    {
        SVoice(SFX& sound, uint16_t number) : sound(sound), number(number) {}

        // The notification may come late, when the voice has been stopped, or stopped and started again.
        void OnStreamEnd() override
        {
            std::lock_guard lock(sound.lock);
            // Not busy means that Stop has already released the voice, and a queued buffer means
            // that Play has started it again. Releasing it then would list a number twice or give
            // away a voice that is sounding.
            if (busy && voice->QueuedBuffers() == 0)
                Release();
        }

        void Release() // under the lock
        {
            busy = false;
            sound.freeVoices.push_back(number);
        }

        SFX& sound;
        uint16_t number;
        bool busy = false;
        std::unique_ptr<AudioVoice> voice;
    };

    s_Sound handle;
    std::shared_ptr<IWaveFile> wave;

    std::mutex lock; // guards the free voices and who is busy
    std::vector<uint16_t> freeVoices;

    // Last, and so destroyed first and without the lock: a dying voice waits for its notification, which takes it.
    std::vector<std::unique_ptr<SVoice>> voices;
};

WinSoundManager::WinSoundManager(CBaseFileIO* fileIO) : CSoundManager(fileIO) {}

WinSoundManager::~WinSoundManager()
{
    Unload();
}

bool WinSoundManager::Load()
{
    // Loading again while loaded skips Open and returns true; after a failure m_loaded stays
    // false, so a later call tries again.
    if (!m_loaded && !m_device.Open())
        QZLog("Failed to init XAudio2 engine: %#X", 0x80004005u);
    else
        m_loaded = true;
    return m_loaded;
}

void WinSoundManager::Unload()
{
    // The names point into the sounds and the sounds own voices of the device, hence this order.
    m_soundsByName.clear();
    m_sounds.clear();
    m_device.Close();
    m_loaded = false;
}

CSoundManager::s_Sound* WinSoundManager::LoadSound(const std::string& name, const std::string& file)
{
    if (!m_loaded)
        return nullptr;
    const std::string path = "Assets/Audio/" + file;
    auto wave = std::make_shared<CWaveFile>();
    if (!wave->Open(path))
    {
        QZLog("Failed reading WAV file: (%s)", path);
        return nullptr;
    }
    auto sound = std::make_unique<SFX>();
    sound->handle = {m_nextId, m_nextId};
    sound->wave = std::move(wave);
    s_Sound* handle = &sound->handle;
    m_sounds[m_nextId++] = std::move(sound);
    m_soundsByName[name] = handle;
    return handle;
}

bool WinSoundManager::UnloadSound(s_Sound* handle)
{
    const auto sound =
        std::ranges::find_if(m_sounds, [&](const auto& entry) { return &entry.second->handle == handle; });
    if (sound == m_sounds.end())
        return false;
    // The handle lies inside the sound, so the name that points to it must not outlive the erase
    // below.
    std::erase_if(m_soundsByName, [&](const auto& entry) { return entry.second == handle; });
    m_sounds.erase(sound);
    return true;
}

bool WinSoundManager::UnloadSound(const std::string& name)
{
    const auto sound = m_soundsByName.find(name);
    // The pointer is passed by value, so it survives the erasing of the name entry it came from.
    return sound != m_soundsByName.end() && UnloadSound(sound->second);
}

void WinSoundManager::Play(int32_t id)
{
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    SFX& sound = *found->second;

    std::lock_guard lock(sound.lock);
    if (sound.freeVoices.empty())
    {
        // The number is the voice's index: with two voices present the new one gets 2 and is
        // appended at index 2. When the device gives no voice, nothing has been added yet.
        auto player = std::make_unique<SFX::SVoice>(sound, static_cast<uint16_t>(sound.voices.size()));
        player->voice = m_device.CreateVoice(sound.wave->GetFormat(), player.get());
        if (!player->voice)
            return;
        sound.freeVoices.push_back(player->number);
        sound.voices.push_back(std::move(player));
    }
    SFX::SVoice& player = *sound.voices[sound.freeVoices.back()];
    sound.freeVoices.pop_back();
    player.busy = true;
    player.voice->Submit(sound.wave->GetData(), sound.wave->GetSize(), true);
    player.voice->Start();
}

void WinSoundManager::Stop(int32_t id)
{
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    SFX& sound = *found->second;
    std::lock_guard lock(sound.lock);
    for (const auto& player : sound.voices)
    {
        if (!player->busy)
            continue;
        player->voice->Stop();
        player->voice->Flush();
        player->Release();
    }
}

bool WinSoundManager::IsPlaying(int32_t id)
{
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return false;
    SFX& sound = *found->second;
    std::lock_guard lock(sound.lock);
    // A busy voice with nothing queued has finished and only awaits its notification, so it counts
    // as silent.
    return std::ranges::any_of(sound.voices,
                               [](const auto& player) { return player->busy && player->voice->QueuedBuffers() > 0; });
}

void WinSoundManager::Update()
{
    const bool heard = m_device.KeepOpen();
    // Logs only a change: m_heard starts true, so a device that works from the start logs nothing,
    // and a lost one is logged once.
    if (std::exchange(m_heard, heard) != heard)
        QZLog(heard ? "The sound output is back" : "The sound output is gone");
}
