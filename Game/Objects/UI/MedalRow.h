#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <array>
#include <string>

class CSprite;
class CTextureManager;

// Six pins side by side, the first at the row's own place. From each hangs the shadow of a medal, and on the shadow
// whatever medals the card puts there.
class CMedalRow : public CBasePositionableObject
{
public:
    static constexpr size_t c_columns = 6;

    CMedalRow(CTextureManager& textures, CVec2 firstPin, float shadowScale);
    ~CMedalRow() override { DeleteChildren(); }

    // A cell of "medal_icons", hidden until the caller shows it.
    CSprite* AddMedal(size_t column, const std::string& cell);
    // Turns the medals that are shown further about their pins, up to the limit.
    void Swing(float degrees, float limit);
    // Once a frame.
    void SwingBack();
    float GetSwing(size_t column) const { return m_hangers[column]->GetAngle(); }

private:
    CTextureManager& m_textures;
    std::array<CBasePositionableObject*, c_columns> m_hangers = {};
    std::array<CSprite*, c_columns> m_shadows = {};
};
