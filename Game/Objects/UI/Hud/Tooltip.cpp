/*
 * Lays text lines out in a box made of a body and a border quad, and fades them all by one alpha
 * value. Changes to text, width or alignment end in Relayout, which measures the lines, finds the
 * box's middle, places the parts and pushes the box into its rectangle. Process repeats the moving
 * part each frame and advances the fade. Public fields such as margin, lineSpacing and borderWidth
 * are plain values, so after changing them the owner must call Relayout for the lines and quads to
 * follow.
 */
#include "Game/Objects/UI/Hud/Tooltip.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"

#include <algorithm>
#include <cmath>

namespace
{

// A full fade ends 0.3 seconds after it is asked for: 0.2 of waiting, then 0.1 of change.
constexpr float c_tooltipFadeDelay = 0.2f;
constexpr float c_tooltipFadeSeconds = 0.1f;

// Which way a box of this alignment extends from its position.
float GetExtension(SPRITE_ALIGNMENT alignment)
{
    if (alignment == SA_LEFT || alignment == SA_TOP)
        return 1.0f;
    return alignment == SA_RIGHT || alignment == SA_BOTTOM ? -1.0f : 0.0f;
}

} // namespace

CTooltip::CTooltip(CGameSystemPointers* systems)
    : borderQuad(AddNode<CColouredQuad>(*this, 0.0f, 0.0f, 160.0f, 110.0f)),
      bodyQuad(AddNode<CColouredQuad>(*this, 0.0f, 0.0f, 150.0f, 100.0f)), m_input(systems->input),
      m_fade(systems->transitions)
{
    SetWH(150.0f, 110.0f);
    SetAlpha(0);
}

CTooltip::~CTooltip()
{
    DeleteChildren();
}

void CTooltip::OnDeleteChildren()
{
    // The list holds plain pointers to child objects, so it is emptied along with the children.
    m_lines.clear();
}

// Lines

size_t CTooltip::AddLine(const std::shared_ptr<CFont>& font, const std::string& text)
{
    InsertLine(m_lines.size(), font, text);
    return m_lines.size();
}

void CTooltip::InsertLine(size_t index, const std::shared_ptr<CFont>& font, const std::string& text)
{
    const auto makeLine = [&](const std::string& words)
    {
        CTextObject* const line = AddNode<CTextObject>(*this, font, words);
        // A new line takes the box's present alpha, so one that is added during a fade does not
        // stand out.
        line->SetAlpha(m_alpha / 255.0f);
        return SLine{line, SA_LEFT};
    };
    // With two lines and index 4, two empty lines are added first, and the new text becomes the
    // fifth line.
    while (m_lines.size() < index)
        m_lines.push_back(makeLine(""));
    m_lines.insert(m_lines.begin() + static_cast<ptrdiff_t>(index), makeLine(text));
    m_defaultFont = font;
    Relayout();
}

void CTooltip::RemoveLine(size_t index)
{
    if (index >= m_lines.size())
        return;
    // The entry does not own its text, so erasing alone would leave the object among the children.
    delete m_lines[index].text;
    m_lines.erase(m_lines.begin() + static_cast<ptrdiff_t>(index));
    Relayout();
}

void CTooltip::RemoveLinesFrom(size_t index)
{
    // Going from the end backwards shifts no remaining line, and each step lays the box out again.
    while (index < m_lines.size())
        RemoveLine(m_lines.size() - 1);
}

void CTooltip::SetLineWithFont(size_t index, const std::shared_ptr<CFont>& font, const std::string& text)
{
    if (index >= m_lines.size())
    {
        InsertLine(index, font, text);
        return;
    }
    m_lines[index].text->SetFont(font);
    // SetLine ends in Relayout, which also covers the change of font.
    SetLine(index, text);
}

bool CTooltip::MakeSureOfLine(size_t index)
{
    if (index >= m_lines.size() && m_defaultFont)
        InsertLine(index, m_defaultFont, "");
    return index < m_lines.size();
}

void CTooltip::SetLine(size_t index, const std::string& text)
{
    if (!MakeSureOfLine(index))
        return;
    m_lines[index].text->SetText(text);
    Relayout();
}

void CTooltip::SetLineColour(size_t index, uint8_t red, uint8_t green, uint8_t blue)
{
    if (!MakeSureOfLine(index))
        return;
    m_lines[index].text->SetColour({red, green, blue, 255});
    // The colour above carries alpha 255, so the box's alpha is put back, or the line would stand
    // out in a half-faded box.
    m_lines[index].text->SetAlpha(m_alpha / 255.0f);
}

void CTooltip::CentreFirstLine()
{
    if (!MakeSureOfLine(0))
        return;
    // The alignment belongs to the entry and moves with it when another line is inserted before
    // it.
    m_lines.front().alignment = SA_CENTRE;
    Relayout();
}

// Layout

void CTooltip::SetWidth(float width)
{
    CBasePositionableObject::SetWidth(width);
    Relayout();
}

void CTooltip::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    SetAlignment(alignment, m_verticalAlignment);
}

void CTooltip::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    SetAlignment(m_horizontalAlignment, alignment);
}

void CTooltip::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    // AlignByScreenHalf comes through here each frame when autoAlign is set, and without this test
    // each of those frames would lay out the text again.
    if (horizontal == m_horizontalAlignment && vertical == m_verticalAlignment)
        return;
    m_horizontalAlignment = horizontal;
    m_verticalAlignment = vertical;
    Relayout();
}

void CTooltip::Relayout()
{
    // The order matters: the height from LayoutLines feeds ComputeEdges, and its origin is what
    // the last two steps build on.
    LayoutLines();
    ComputeEdges();
    PositionLines();
    ClampToBounds();
}

float CTooltip::GetLineAdvance(const CTextObject& line) const
{
    const float lineHeight = line.GetFont() ? line.GetFont()->GetLineHeight() : 0.0f;
    return lineSpacing + static_cast<float>(line.GetLineCount()) * lineHeight;
}

void CTooltip::LayoutLines()
{
    // Each line adds its spacing, so one is taken off in advance. With margin 5, spacing 2 and two
    // rows of 20, this is 8 + 22 + 22 = 52, which is 5 + 20 + 2 + 20 + 5.
    float height = 2.0f * margin - lineSpacing;
    for (const SLine& line : m_lines)
    {
        line.text->SetAlignment(line.alignment, SA_TOP);
        line.text->SetWrapWidth(m_width - 2.0f * margin);
        // The wrap width decides the number of rows, so the text is rebuilt before GetLineAdvance
        // counts them.
        line.text->RefreshVertices();
        height += GetLineAdvance(*line.text);
    }
    SetHeight(height);
    bodyQuad->SetWH(m_width, height);
    borderQuad->SetWH(m_width + 2.0f * borderWidth, height + 2.0f * borderWidth);
}

void CTooltip::ComputeEdges()
{
    const CVec2 extension = {GetExtension(m_horizontalAlignment), GetExtension(m_verticalAlignment)};
    // A left-aligned box 150 wide has its middle at x 75. The signs of the pointer offsets are
    // dropped, as the alignment picks their direction.
    m_layoutOrigin = {extension.x * GetScaledWidth() * 0.5f, extension.y * GetScaledHeight() * 0.5f};
    m_appliedOffset = {extension.x * std::abs(pointerOffsetX), -extension.y * std::abs(pointerOffsetY)};
}

void CTooltip::PositionLines()
{
    bodyQuad->SetXY(m_layoutOrigin);
    borderQuad->SetXY(m_layoutOrigin);
    float y = m_layoutOrigin.y - GetScaledHeight() * 0.5f + margin;
    for (const SLine& line : m_lines)
    {
        // In that box, with margin 5, a left-aligned line starts at 75 - 70 = 5, and a centred one
        // sits at 75.
        line.text->SetXY(m_layoutOrigin.x - GetExtension(line.alignment) * (GetScaledWidth() * 0.5f - margin), y);
        y += GetLineAdvance(*line.text);
    }
}

// A box larger than the rectangle gets both corrections.
void CTooltip::ClampToBounds()
{
    if (!clampEnabled)
        return;
    // The box is measured without its border, which lies outside this size.
    const CVec2 minimum = m_position + m_layoutOrigin - GetScaledWH() * 0.5f;
    const CVec2 maximum = minimum + GetScaledWH();
    // A left edge at -12 with clampMinX 0 moves the box by 12, and a right edge at 810 with
    // clampMaxX 800 moves it by -10.
    MoveXY(std::max(0.0f, clampMinX - minimum.x) - std::max(0.0f, maximum.x - clampMaxX),
           std::max(0.0f, clampMinY - minimum.y) - std::max(0.0f, maximum.y - clampMaxY));
}

void CTooltip::FollowPointer()
{
    if (!m_input)
        return;
    const CVec2 target = GetPointerPlace(*m_input) + m_appliedOffset;
    // An axis that is not followed keeps its position, including earlier corrections by
    // ClampToBounds.
    SetXY(followX ? target.x : m_position.x, followY ? target.y : m_position.y);
}

void CTooltip::AlignByScreenHalf()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    SetAlignment(m_position.x < static_cast<float>(screen.width) * 0.5f ? SA_LEFT : SA_RIGHT,
                 m_position.y < static_cast<float>(screen.height) * 0.5f ? SA_BOTTOM : SA_TOP);
}

// Fading

void CTooltip::Show()
{
    if (m_fadeState != FADING_IN && m_fadeState != SHOWN)
        StartFade(FADING_IN);
}

void CTooltip::Hide()
{
    if (m_fadeState != FADING_OUT && m_fadeState != HIDDEN)
        StartFade(FADING_OUT);
}

void CTooltip::StartFade(eFadeState state)
{
    m_fadeState = state;
    // Starting from the present alpha avoids a jump on reversal: a Hide at alpha 128 fades from
    // 128, not from 255.
    m_fadeStartAlpha = m_alpha;
    m_fade.Play(0.0f, 1.0f, c_tooltipFadeSeconds, TRANSITION_LINEAR, c_tooltipFadeDelay);
}

void CTooltip::UpdateFade()
{
    if (m_fadeState != FADING_IN && m_fadeState != FADING_OUT)
        return;
    const bool fadesIn = m_fadeState == FADING_IN;
    // From 128 towards 255, a transition value of 0.5 gives 191.5, stored as 191.
    SetAlpha(static_cast<uint8_t>(std::lerp(float(m_fadeStartAlpha), fadesIn ? 255.0f : 0.0f, m_fade.GetValue())));
    if (m_fade.IsFinished())
        m_fadeState = fadesIn ? SHOWN : HIDDEN;
}

void CTooltip::SetAlpha(uint8_t alpha)
{
    m_alpha = alpha;
    // With a maximum of 180 the quads follow the fade up to 180 and stay there, while the text
    // goes on to 255.
    bodyQuad->SetAlphaByte(std::min(alpha, maxBackgroundAlpha));
    borderQuad->SetAlphaByte(std::min(alpha, maxBackgroundAlpha));
    for (const SLine& line : m_lines)
        line.text->SetAlpha(alpha / 255.0f);
}

// The frame

void CTooltip::Process(const SGameTime&)
{
    // Following comes before clamping, since it would overwrite the correction. It uses the offset
    // from the last ComputeEdges, so a changed pointer offset shows one frame later.
    FollowPointer();
    ComputeEdges();
    ClampToBounds();
    if (autoAlign)
        AlignByScreenHalf();
    UpdateFade();
}

void CTooltip::Draw(bool drawChildren)
{
    if (m_alpha > 0)
        CBasePositionableObject::Draw(drawChildren);
}
