#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <memory>

class CSprite;
struct SGameTime;
struct SSpriteInfo;

// The flashes of pops and of shots that glance off. Each sort has 40 sprites that are used again and again; what finds
// none free is not shown.
class CPopEffectPool
{
public:
    static constexpr size_t c_slotCount = 40;

    CPopEffectPool();
    ~CPopEffectPool();

    // Until then nothing is shown.
    void CreateSprites(SSpriteInfo* pop, SSpriteInfo* spark);

    void ShowPop(CVec2 position); // for one drawn frame
    void ShowSpark(CVec2 position);
    void ShowTrailSpark(CVec2 position);
    void ClearPops();

    void Tick(const SGameTime& time);
    void Draw();

private:
    struct SSlot
    {
        std::unique_ptr<CSprite> sprite;
        float timeLeft = 0.0f;
        bool active = false;
    };
    using Slots = std::array<SSlot, c_slotCount>;

    static void Show(Slots& slots, CVec2 position, float time);

    Slots m_pops;
    Slots m_sparks;
    Slots m_trails;
};
