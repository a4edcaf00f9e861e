#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <memory>

class CDebugLines;
class CFont;
class CTextObject;

// A help for whoever lays out a screen: shows how wide and high a rectangle is, or a grid over the whole screen.
class CRuler : public CBasePositionableObject
{
public:
    explicit CRuler(const std::shared_ptr<CFont>& font);
    ~CRuler() override;

    // Measures the rectangle from the ruler's position to (width, height); both may be negative.
    void SetWH(float width, float height) override;
    void ShowScreenGrid();
    void OnDeleteChildren() override;

    const CDebugLines* GetLines() const { return m_lines; }
    const CTextObject* GetWidthLabel() const { return m_widthLabel; }
    const CTextObject* GetHeightLabel() const { return m_heightLabel; }

private:
    void AddLine(CVec2 from, CVec2 to);

    CDebugLines* m_lines; // these three are children
    CTextObject* m_widthLabel;
    CTextObject* m_heightLabel;
};
