#pragma once

class CGameScreen;

// In co-op the partner's half of the track turns red while the player holds a tower over it.
class CPartnerHalfFade
{
public:
    // True when x lies in that half.
    bool Update(const CGameScreen& game, float x, float frameTime);
    void Clear(const CGameScreen& game);

private:
    void Show(const CGameScreen& game) const;

    float m_coopShadeFade = 0.0f; // the shade's alpha, which changes by 1 a second
};
