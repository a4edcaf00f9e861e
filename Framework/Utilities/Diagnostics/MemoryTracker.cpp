/*
 * Keeps running totals of texture, sound and music bytes, raised and lowered by loader events.
 * Texture sizes are remembered per texture, while audio events bring their own byte counts. Report
 * takes one snapshot and hands it to each listener, so they all see the same numbers.
 */
#include "Framework/Utilities/Diagnostics/MemoryTracker.h"

#include "Framework/Graphics/Management/Texture.h"

#include <cstdio>

namespace
{

void AddAudioMemory(std::atomic<uint32_t>& total, IAudioListener::eOperation operation, uint32_t bytes)
{
    if (operation == IAudioListener::AUDIO_ADDED)
        total += bytes;
    else
        total -= bytes;
}

} // namespace

// 5000000 bytes split into 4 MB, 786 KB and 832 bytes.
SMemoryAmount::SMemoryAmount(uint32_t amount)
    : total(amount), megabytes(amount >> 20), kilobytes((amount >> 10) & 1023), bytes(amount & 1023)
{
}

void CMemoryTrackerTTY::Report(const SMemoryStatistics& statistics)
{
    const SMemoryAmount& general = statistics.general;
    const SMemoryAmount& textures = statistics.textures;
    std::printf("MemoryTracker: RAM (%uMB %uKB %uB) TEX (%uMB %uKB %uB)\n", general.megabytes, general.kilobytes,
                general.bytes, textures.megabytes, textures.kilobytes, textures.bytes);
}

void CMemoryTracker::TextureEvent(eTextureLoaderEvent event, CTexture* texture)
{
    if (event != eTextureLoaderEvent::Ready && event != eTextureLoaderEvent::Unloaded)
        return;
    // Taking out the old entry first lets a texture that becomes ready twice replace its size
    // instead of adding to it. An unload subtracts the remembered size and doesn't touch the
    // texture.
    if (const auto counted = m_countedTextures.extract(texture))
        m_textures -= counted.mapped();
    if (event == eTextureLoaderEvent::Ready)
        m_textures += m_countedTextures[texture] = static_cast<uint32_t>(texture->GetDataLength());
}

void CMemoryTracker::SoundMemory(eOperation operation, uint32_t bytes)
{
    AddAudioMemory(m_sounds, operation, bytes);
}

void CMemoryTracker::MusicMemory(eOperation operation, uint32_t bytes)
{
    AddAudioMemory(m_music, operation, bytes);
}

SMemoryStatistics CMemoryTracker::GetStatistics() const
{
    return {SMemoryAmount(0), SMemoryAmount(m_textures), SMemoryAmount(m_sounds), SMemoryAmount(m_music)};
}

void CMemoryTracker::Report() const
{
    const SMemoryStatistics statistics = GetStatistics();
    for (IMemoryTrackerListener* listener : m_listeners)
        listener->Report(statistics);
}
