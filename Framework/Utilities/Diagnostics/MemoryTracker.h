#pragma once

#include "Framework/Graphics/Management/TextureLoaderListener.h"

#include <atomic>
#include <cstdint>
#include <unordered_map>
#include <vector>

// Hears how much memory audio data takes: one notification for short sounds, one for music.
class IAudioListener
{
public:
    enum eOperation
    {
        AUDIO_ADDED = 0,
        AUDIO_REMOVED = 1
    };

    virtual ~IAudioListener() = default;
    virtual void SoundMemory(eOperation operation, uint32_t bytes) = 0;
    virtual void MusicMemory(eOperation operation, uint32_t bytes) = 0;
};

// An amount of memory, also split for display.
struct SMemoryAmount
{
    explicit SMemoryAmount(uint32_t total);

    uint32_t total;
    uint32_t megabytes;
    uint32_t kilobytes; // within the last megabyte
    uint32_t bytes;     // within the last kilobyte
};

struct SMemoryStatistics
{
    SMemoryAmount general;
    SMemoryAmount textures;
    SMemoryAmount sounds;
    SMemoryAmount music;
};

class IMemoryTrackerListener
{
public:
    virtual ~IMemoryTrackerListener() = default;
    virtual void Report(const SMemoryStatistics& statistics) = 0;
};

// Prints the totals on the standard output.
class CMemoryTrackerTTY : public IMemoryTrackerListener
{
public:
    void Report(const SMemoryStatistics& statistics) override;
};

// Adds up the memory that textures and audio data take, from what their loaders tell on whatever thread.
class CMemoryTracker : public ITextureLoaderListener, public IAudioListener
{
public:
    void TextureEvent(eTextureLoaderEvent event, CTexture* texture) override;
    void SoundMemory(eOperation operation, uint32_t bytes) override;
    void MusicMemory(eOperation operation, uint32_t bytes) override;

    SMemoryStatistics GetStatistics() const;

    // Not owned.
    void AddListener(IMemoryTrackerListener* listener) { m_listeners.push_back(listener); }
    void Report() const;

private:
    std::vector<IMemoryTrackerListener*> m_listeners;
    // Each with its bytes: one that is given up while it waits in line is unloaded too, and was never counted.
    std::unordered_map<const CTexture*, uint32_t> m_countedTextures;
    std::atomic<uint32_t> m_textures = 0;
    std::atomic<uint32_t> m_sounds = 0;
    std::atomic<uint32_t> m_music = 0;
};
