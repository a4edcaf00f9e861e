#pragma once

#include "Framework/Graphics/Animation/CompoundSprite.h"

class CBaseTower;
class CTextureManager;

// The mark on a point that the player aims at.
class CReticule : public CCompoundSprite
{
public:
    enum eSize
    {
        LARGE,
        SMALL
    };

    CReticule(CTextureManager& textures, eSize size);

    // Small once the tower's first upgrade has tightened its aim.
    void FitTo(const CBaseTower& tower);
    void DrawAt(CVec2 point);

private:
    static SCompoundSprite* Load(CTextureManager& textures, eSize size);

    CTextureManager& m_textures;
    eSize m_size;
};
