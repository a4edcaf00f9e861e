/*
 * Slides a text panel out along one direction and back, by as much as its text needs. The
 * transition's value, from 0 to 1, times the extent gives the panel's offset. A new text or margin
 * lays the label out again, measures it and sets the extent. SlideIn and SlideOut only start a
 * slide; Process moves the panel, ends the slide and counts down to the automatic hiding, so it
 * has to run each frame.
 */
#include "Game/Objects/UI/Hud/TowerUpgradeInfoBox.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_infoSlideSeconds = 0.25f;
constexpr CRGBA c_infoInk = {58, 36, 20, 255};

// How far into a slide TRANSITION_QUAD_IN_OUT has covered this part of the way.
float InverseQuadInOut(float covered)
{
    // The easing covers 2t² in the first half and 1 - 2(1 - t)² in the second; this solves each
    // for t. A covered part of 0.125 gives the square root of 0.0625, which is 0.25 of the time.
    return covered < 0.5f ? std::sqrt(covered * 0.5f) : 1.0f - std::sqrt((1.0f - covered) * 0.5f);
}

} // namespace

CTowerUpgradeInfoBox::CTowerUpgradeInfoBox(float extent, CGameSystemPointers* systems, CVec2 slide, bool textAtMargin)
    : m_systems(systems), m_slide(slide), m_textAtMargin(textAtMargin), m_extent(extent),
      m_slideTransition(systems->transitions)
{
    m_panel = AddNode<CCompoundSprite>(
        *this, CVec2(), systems->textureManager->LoadCompound("Assets/JSON/UILayout/", "upgrade_panel.json", false),
        nullptr);
    m_panel->SetAlignment(SA_LEFT, SA_TOP);
    m_label = AddNode<CTextObject>(*m_panel, m_margin, systems->fontManager->GetFont("oetztype_20"), "");
    m_label->SetAlignment(SA_LEFT, SA_TOP);
    m_label->SetColour(c_infoInk);
}

void CTowerUpgradeInfoBox::SetTextKey(const std::string& key)
{
    if (key == m_textKey)
        return;
    m_textKey = key;
    m_label->SetText(m_systems->loc->GetText(key));
    Relayout();
}

void CTowerUpgradeInfoBox::SetMargins(float x, float y)
{
    m_margin = {x, y};
    m_label->SetXY(m_margin);
    Relayout();
}

// The wrap width must be set and the vertices refreshed before MeasureExtent, which reads the
// label's size.
void CTowerUpgradeInfoBox::Relayout()
{
    if (CScreenSettings::GetInstance().desktopLayout == PARADIGM_TABLET)
        m_label->SetWrapWidth(m_panel->GetWidth() - 2.0f * m_margin.x);
    else
        WrapToFitHeight();
    m_label->RefreshVertices();
    SetExtent(MeasureExtent());
}

// Ever wider lines, until the text takes no more than two thirds of the sheet's height.
void CTowerUpgradeInfoBox::WrapToFitHeight()
{
    // With a panel 300 high and a margin of 10, the room is 200 - 20 = 180, and the widths tried
    // are 360, 540, 810 and so on. If the fifth is still too narrow, the text keeps it and stays
    // higher than the room.
    constexpr int c_tries = 5;
    const float room = m_panel->GetHeight() * 2.0f / 3.0f - 2.0f * m_margin.y;
    float width = 2.0f * room;
    for (int tried = 0; tried < c_tries; ++tried, width *= 1.5f)
    {
        m_label->SetWrapWidth(width);
        m_label->RefreshVertices();
        if (m_label->GetHeight() <= room)
            return;
    }
}

float CTowerUpgradeInfoBox::MeasureExtent() const
{
    return m_slide.x != 0.0f ? m_label->GetWidth() + 2.0f * m_margin.x : m_label->GetHeight() + 2.0f * m_margin.y;
}

void CTowerUpgradeInfoBox::SetExtent(float extent)
{
    m_extent = extent;
    if (m_slide.x != 0.0f)
        m_label->SetX(m_textAtMargin ? m_margin.x : m_margin.x - extent);
    // The offset depends on the extent, so a panel in sight moves at once when its extent changes.
    m_panel->SetXY(GetPanelOffset());
}

CVec2 CTowerUpgradeInfoBox::GetPanelOffset() const
{
    return m_slide * (m_extent * m_slideTransition.GetValue());
}

void CTowerUpgradeInfoBox::SlideIn(float autoHideSeconds)
{
    // The countdown starts only when the sheet is fully shown. Zero or less, like c_never, leaves
    // it open until SlideOut.
    m_autoHideTime = autoHideSeconds;
    StartSlide(SLIDING_IN);
}

void CTowerUpgradeInfoBox::SlideOut()
{
    StartSlide(SLIDING_OUT);
}

// Plays a whole slide, then skips the part already covered. If a slide in is reversed at 0.125,
// the way out counts as 0.875 covered, which is 0.75 of its time, so 0.1875 of the 0.25 seconds
// are skipped and the panel does not jump.
void CTowerUpgradeInfoBox::StartSlide(eSlideState state)
{
    const float shown = std::clamp(m_slideTransition.GetValue(), 0.0f, 1.0f);
    const float goal = state == SLIDING_IN ? 1.0f : 0.0f;
    m_slideTransition.Play(1.0f - goal, goal, c_infoSlideSeconds, TRANSITION_QUAD_IN_OUT);
    m_slideTransition.Advance(InverseQuadInOut(1.0f - std::abs(goal - shown)) * c_infoSlideSeconds);
    m_slideState = state;
}

void CTowerUpgradeInfoBox::Process(const SGameTime& time)
{
    if (m_slideState == SHOWN && m_autoHideTime > 0.0f && (m_autoHideTime -= time.frameTime) <= 0.0f)
    {
        m_autoHideTime = c_never;
        SlideOut();
    }
    if (m_slideState == HIDDEN || m_slideState == SHOWN)
        return;
    // The panel is placed before the end is checked, so the last step reaches the final position
    // before the state comes to rest.
    m_panel->SetXY(GetPanelOffset());
    if (m_slideTransition.IsFinished())
    {
        m_slideState = m_slideState == SLIDING_IN ? SHOWN : HIDDEN;
        m_slideTransition.Pause();
    }
}
