/*
 * Shows short flashes from three fixed arrays of slots, one each for pops, sparks and trail
 * sparks. A slot is free while its active flag is off, and showing a flash claims the first free
 * one. Sparks end once Tick has used up their time; pops ignore the clock and last until they are
 * cleared, which Draw does after drawing them.
 */
#include "Game/Objects/Plimbs/PopEffectPool.h"

#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"

#include <algorithm>

namespace
{

constexpr float c_sparkTime = 0.05f;

} // namespace

CPopEffectPool::CPopEffectPool() = default;
CPopEffectPool::~CPopEffectPool() = default;

void CPopEffectPool::CreateSprites(SSpriteInfo* pop, SSpriteInfo* spark)
{
    for (Slots* const slots : {&m_pops, &m_sparks, &m_trails})
    {
        for (SSlot& slot : *slots)
            slot = {std::make_unique<CSprite>(slots == &m_pops ? pop : spark, false, 0.0f, 0.0f)};
    }
}

void CPopEffectPool::Show(Slots& slots, CVec2 position, float time)
{
    const auto slot = std::ranges::find(slots, false, &SSlot::active);
    // Before CreateSprites a free slot is found but has no sprite; leaving here keeps it inactive
    // and so free for later.
    if (slot == slots.end() || !slot->sprite)
        return;
    slot->active = true;
    slot->timeLeft = time;
    slot->sprite->SetXY(position);
    slot->sprite->SetAngle(static_cast<float>(SceneRand() % 360));
}

void CPopEffectPool::ShowPop(CVec2 position)
{
    Show(m_pops, position, 0.0f);
}

void CPopEffectPool::ShowSpark(CVec2 position)
{
    Show(m_sparks, position, c_sparkTime);
}

void CPopEffectPool::ShowTrailSpark(CVec2 position)
{
    Show(m_trails, position, c_sparkTime);
}

void CPopEffectPool::ClearPops()
{
    for (SSlot& slot : m_pops)
        slot.active = false;
}

void CPopEffectPool::Tick(const SGameTime& time)
{
    for (Slots* const slots : {&m_sparks, &m_trails})
    {
        for (SSlot& slot : *slots)
        {
            // With frames of 0.02 s a spark has 0.03 left, then 0.01, and the third tick frees its
            // slot.
            if (slot.active)
                slot.active = (slot.timeLeft -= time.frameTime) > 0.0f;
        }
    }
}

void CPopEffectPool::Draw()
{
    for (Slots* const slots : {&m_pops, &m_sparks, &m_trails})
    {
        for (SSlot& slot : *slots)
        {
            if (slot.active)
                slot.sprite->Draw(true);
        }
    }
    ClearPops();
}
