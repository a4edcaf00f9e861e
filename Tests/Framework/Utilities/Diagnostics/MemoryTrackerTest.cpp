/*
 * Feeds the tracker texture and sound events and reads the sums back, split into megabytes,
 * kilobytes and bytes.
 */
#include "Framework/Utilities/Diagnostics/MemoryTracker.h"

#include "Framework/Graphics/Management/Texture.h"

#include <gtest/gtest.h>

TEST(MemoryTracker, FollowsTexturesAndSounds)
{
    CMemoryTracker tracker;
    uint8_t pixels[1] = {};
    CTexture texture;
    // 1,572,865 is 1,048,576 + 512 * 1024 + 1, which gives the 1, 512 and 1 below.
    texture.SharePixels(pixels, 1'572'865);

    tracker.TextureEvent(eTextureLoaderEvent::Ready, &texture);
    // This event comes without a texture, so the pointer must not be used.
    tracker.TextureEvent(eTextureLoaderEvent::QueueEmpty, nullptr);
    tracker.SoundMemory(IAudioListener::AUDIO_ADDED, 4096);

    const SMemoryStatistics full = tracker.GetStatistics();
    EXPECT_EQ(full.textures.megabytes, 1u);
    EXPECT_EQ(full.textures.kilobytes, 512u);
    EXPECT_EQ(full.textures.bytes, 1u);
    EXPECT_EQ(full.sounds.total, 4096u);

    for (int i = 0; i < 2; ++i) // the second time it was given up before it was loaded again
        tracker.TextureEvent(eTextureLoaderEvent::Unloaded, &texture);
    // The second unload takes nothing off again.
    EXPECT_EQ(tracker.GetStatistics().textures.total, 0u);
}
