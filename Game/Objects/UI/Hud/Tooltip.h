#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <string>
#include <vector>

class CColouredQuad;
class CFont;
class CInput;
class CTextObject;
struct CGameSystemPointers;

// A box of text lines that fades in and out after a short delay, can follow the pointer and keeps inside a rectangle.
// Its owner sets the width; the height follows from the lines.
class CTooltip : public CBasePositionableObject
{
public:
    enum eFadeState
    {
        FADING_IN,
        SHOWN,
        FADING_OUT,
        HIDDEN
    };

    explicit CTooltip(CGameSystemPointers* systems);
    ~CTooltip() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override;
    void SetWidth(float width) override;
    void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetVerticalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical) override;

    void Show();
    void Hide();
    eFadeState GetFadeState() const { return m_fadeState; }
    void SetAlpha(uint8_t alpha);
    uint8_t GetAlpha() const { return m_alpha; }

    // A line that is missing is made in the font that was used last, with empty ones before it; before any font was
    // used nothing happens.
    size_t AddLine(const std::shared_ptr<CFont>& font, const std::string& text); // answers the number of lines
    void InsertLine(size_t index, const std::shared_ptr<CFont>& font, const std::string& text);
    void RemoveLine(size_t index);
    void RemoveLinesFrom(size_t index);
    void SetLineWithFont(size_t index, const std::shared_ptr<CFont>& font, const std::string& text);
    void SetLine(size_t index, const std::string& text);
    void SetLineColour(size_t index, uint8_t red, uint8_t green, uint8_t blue);
    void CentreFirstLine();
    size_t GetLineCount() const { return m_lines.size(); }
    const CTextObject* GetLine(size_t index) const { return index < m_lines.size() ? m_lines[index].text : nullptr; }

    void Relayout();

    CColouredQuad* borderQuad;
    CColouredQuad* bodyQuad;
    bool followX = false;
    bool followY = false;
    bool autoAlign = false; // by the quarter of the screen that it is in
    float pointerOffsetX = 0.0f;
    float pointerOffsetY = 0.0f;
    float margin = 5.0f;
    float lineSpacing = 2.0f;
    float borderWidth = 0.0f;
    uint8_t maxBackgroundAlpha = 255;
    bool clampEnabled = false;
    float clampMinX = 0.0f;
    float clampMaxX = 0.0f;
    float clampMinY = 0.0f;
    float clampMaxY = 0.0f;

private:
    struct SLine
    {
        CTextObject* text;
        SPRITE_ALIGNMENT alignment;
    };

    // False when there is no such line and none can be made.
    bool MakeSureOfLine(size_t index);
    float GetLineAdvance(const CTextObject& line) const;
    void LayoutLines();
    void ComputeEdges();
    void PositionLines();
    void ClampToBounds();
    void FollowPointer();
    void AlignByScreenHalf();
    void StartFade(eFadeState state);
    void UpdateFade();

    CInput* m_input;
    std::vector<SLine> m_lines;
    std::shared_ptr<CFont> m_defaultFont;
    CVec2 m_layoutOrigin; // the middle of the box, from its position
    CVec2 m_appliedOffset;
    eFadeState m_fadeState = HIDDEN;
    uint8_t m_alpha = 0;
    uint8_t m_fadeStartAlpha = 0;
    TransitionSlot m_fade;
};
