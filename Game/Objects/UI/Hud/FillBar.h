#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

class CSprite;
class CTextureManager;

// A small bar that fills from the left.
class CFillBar : public CBasePositionableObject
{
public:
    explicit CFillBar(CTextureManager* textures);
    ~CFillBar() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    void SetProgress(float fraction); // 0 to 1

private:
    CSprite* m_background;
    CSprite* m_fill;
};
