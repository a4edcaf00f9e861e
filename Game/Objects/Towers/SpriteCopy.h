#pragma once

#include "Framework/Math/Vec2.h"

#include <memory>

class CCompoundSprite;

// A new sprite of the same definition and alignment, at the origin, with its animation at the start.
std::unique_ptr<CCompoundSprite> CopySprite(const CCompoundSprite& original);

// The parts of a tower or a weapon that move all the time.
void RewindAndLoopSubCompounds(CCompoundSprite& sprite, float startTime);

// Where shots leave the sprite; the origin when its stage file doesn't say.
CVec2 FindFirePosition(const CCompoundSprite& sprite);
