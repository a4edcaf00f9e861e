/*
 * Plays the two effects that mark something gained. CPadlockOpening starts a flare, a padlock and
 * a burst of sparkles together. CLightReveal works in three steps: Add() collapses a light and
 * lists it, Start() gives the listed lights staggered growth, and Process() copies that growth
 * into their scales until the last has finished. It keeps bare pointers to the lights, so they
 * must outlive their place in the list.
 */
#include "Game/Objects/UI/Cards/CardUnlocks.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int32_t c_padlockSparkles = 20;
constexpr CRGBA c_padlockSparkleColour = {255, 204, 0, 255};
constexpr float c_unlockSparkleSpeed = 100.0f;
constexpr float c_lightToLightSeconds = 0.35f;
constexpr float c_lightGrowthSeconds = 0.25f;

} // namespace

CPadlockOpening::CPadlockOpening(const IBasePointers& services, CVec2 position, float sparkleSeconds, float speedSpread)
    : m_flare(AddNode<COneShotLayout>(*this, services, "padlock_unlock_flare.json", CVec2())),
      m_padlock(AddNode<COneShotLayout>(*this, services, "padlock_unlocking.json", CVec2())),
      m_sparkles(FindSparkleCell(services), c_padlockSparkles, {sparkleSeconds, 0.2f},
                 {c_unlockSparkleSpeed, speedSpread})
{
    SetXY(position);
    m_sparkles.particleColour = c_padlockSparkleColour;
    m_sparkles.attachParent = this;
}

CPadlockOpening::~CPadlockOpening()
{
    DeleteChildren();
}

void CPadlockOpening::Process(const SGameTime& time)
{
    m_sparkles.Process(time.frameTime);
}

void CPadlockOpening::Play()
{
    m_flare->Play();
    m_padlock->Play();
    m_sparkles.Burst();
}

CLightReveal::CLightReveal(const IBasePointers& services, int sparkles, bool keepsSparkles)
    : m_transitions(services.transitions),
      m_sparkles(FindSparkleCell(services), sparkles, {0.5f, 0.1f}, {c_unlockSparkleSpeed, 15.0f}),
      m_keepsSparkles(keepsSparkles)
{
    m_sparkles.particleColour = c_GreenText;
}

void CLightReveal::Add(CSprite& light, float collapsedScale)
{
    // A second entry for the same light would give it two growths writing one scale.
    if (std::ranges::count(m_reveals, &light, &SReveal::light))
        return;
    light.SetScale(collapsedScale, 1.0f);
    m_reveals.push_back({&light, TransitionSlot(m_transitions)});
}

void CLightReveal::Start()
{
    float wait = 0.0f;
    for (SReveal& reveal : m_reveals)
    {
        // Growth lasts 0.25 s and the waits are 0.35 s apart, so three lights finish 0.25, 0.60
        // and 0.95 s after the start.
        reveal.growth.Play(0.0f, 1.0f, c_lightGrowthSeconds, TRANSITION_LINEAR, wait);
        reveal.started = m_revealing = true;
        wait += c_lightToLightSeconds;
    }
}

// A finished light bursts in every frame until the last one has finished too.
void CLightReveal::Process(const SGameTime& time)
{
    m_sparkles.Process(time.frameTime);
    // The flag is cleared here and raised again below by any light that is still growing, so the
    // run ends by itself.
    if (!std::exchange(m_revealing, false))
        return;
    for (const SReveal& reveal : m_reveals)
    {
        // Added after Start(); it stays collapsed and listed until the next one.
        if (!reveal.started)
            continue;
        const bool finished = reveal.growth.IsFinished();
        reveal.light->SetScale(finished ? 1.0f : reveal.growth.GetValue(), 1.0f);
        m_revealing |= !finished;
        if (finished)
            BurstOn(*reveal.light);
    }
    if (!m_revealing)
        std::erase_if(m_reveals, [](const SReveal& reveal) { return reveal.started; });
}

void CLightReveal::BurstOn(CSprite& light)
{
    // Lights are visited in list order, so the sparkles left after a frame belong to the last
    // finished light in the list.
    if (!m_keepsSparkles)
        m_sparkles.RemoveAllParticles();
    m_sparkles.attachParent = &light;
    m_sparkles.BurstAt({light.GetHalfWidth(), 0.0f});
}
