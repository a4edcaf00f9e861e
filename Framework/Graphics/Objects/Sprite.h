#pragma once

#include "Framework/Graphics/Objects/RenderableTextureObject.h"

struct SSpriteInfo;

// What a CSprite is; a compound sprite is one too.
enum eSpriteKind : int32_t
{
    SPRITE_PLAIN = 1,
    SPRITE_COMPOUND = 2
};

// The corners of a sprite, for colours.
enum eSpriteCorner : int32_t
{
    CORNER_TOP_LEFT = 0,
    CORNER_TOP_RIGHT = 1,
    CORNER_BOTTOM_LEFT = 2,
    CORNER_BOTTOM_RIGHT = 3,
    CORNER_ALL = 4
};

// A picture: one cell of a texture, with a colour at each corner.
//
// Three things colour it. The corner colours are the sprite's own. The colour multiply belongs to the compound sprite
// that it is an actor of, the secondary one to the game; drawing multiplies the corners by both.
class CSprite : public CRenderableTextureObject
{
public:
    // A static sprite bakes its position, angle and scale into its vertices and moves with its parent only.
    CSprite(SSpriteInfo* info, bool isStatic, float x, float y);

    // Takes the size and the texture of the cell. Null changes nothing, nor does the cell that it shows already unless
    // forced. The colours stay.
    void SetSpriteInfo(SSpriteInfo* info, bool force = false);
    // Writes the sprite's position, angle and scale into its vertices; from then on the sprite is static.
    void BakeTransform();

    void Draw(bool drawChildren) override;
    void UpdateVerts() override;

    // Channels are floats from 0 to 1, or bytes where the name says so. CRGBA::FromFloats makes a colour of floats.
    virtual void SetRGB(float r, float g, float b, int corner = CORNER_ALL);
    virtual void SetRGBBytes(uint8_t r, uint8_t g, uint8_t b, int corner = CORNER_ALL);
    virtual void SetColour(const CRGBA& colour, int corner = CORNER_ALL);
    virtual void SetAlpha(float alpha, int corner = CORNER_ALL);
    virtual void SetAlphaByte(uint8_t alpha, int corner = CORNER_ALL);
    // These go on to the children that are sprites.
    virtual void SetColourRecursive(const CRGBA& colour, int corner = CORNER_ALL);
    virtual void SetAlphaRecursive(float alpha, int corner = CORNER_ALL);

    // The average for CORNER_ALL; white without vertices.
    virtual CRGBA GetColour(int corner = CORNER_ALL) const;
    virtual float GetAlpha(int corner = CORNER_ALL) const;
    virtual SSpriteInfo* GetSpriteInfo() const { return m_spriteInfo; }
    virtual bool BindTexture();

    virtual void SetSecondaryColourMultiply(const SColourFactors& factors);
    virtual void SetSecondaryColourMultiplyRecursive(const SColourFactors& factors);
    void SetColourMultiply(const SColourFactors& factors);
    const SColourFactors& GetColourMultiply() const { return m_colourMultiply; }

    bool IsCompound() const { return m_spriteKind == SPRITE_COMPOUND; }
    bool IsStatic() const { return m_static; }

protected:
    // Whether to draw at all: the sprite's own flag and, with the older processing, those of its ancestors.
    bool IsDrawn() const;

    SSpriteInfo* m_spriteInfo = nullptr; // the texture manager's
    eSpriteKind m_spriteKind = SPRITE_PLAIN;

private:
    // The vertices of a corner, up to two of them next to each other but for the top left one.
    template <class Change> void ForCorner(int corner, Change change);
    void UpdateEffectiveMultiply();

    bool m_static = false;
    bool m_multiplies = false; // the product of the two multipliers is not 1
    CMatrix4 m_bakedTransform; // of a static sprite
    SColourFactors m_colourMultiply;
    SColourFactors m_secondaryColourMultiply;
    SColourFactors m_effectiveMultiply;
};
