/*
 * Builds its whole widget tree once, in the constructor, and later changes just texts, cells,
 * visibility, alpha and place. The rows carry no text until Refresh hands them the counts. SetOpen
 * merely sets the direction; Process, which has to run each frame, moves m_openAmount that way and
 * derives the slide and the fade from it. Clicks come in through HandleInput and end in
 * ButtonPressed, which tells the buttons apart by pointer.
 */
#include "Game/Objects/UI/Selection/StatsPanel.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/TransitionHelper.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/ColouredButton.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr unsigned int c_textPercentTitle = 1116;
constexpr unsigned int c_textMedalsTitle = 1117;

constexpr int c_panelAboveMiddle = 102;
constexpr float c_panelTravel = 185.0f;
constexpr float c_slidesPerSecond = 4.0f;
// The layout is aligned to this corner, and Contains measures from it.
constexpr CVec2 c_panelTopRight = {236.0f, 8.0f};
constexpr CVec2 c_tabPlace = {210.0f, 33.0f};
constexpr float c_tabSize = 45.0f;
constexpr CVec2 c_leftArrowPlace = {20.0f, 30.0f};
constexpr CVec2 c_rightArrowPlace = {160.0f, 30.0f};
constexpr CVec2 c_pageTitlePlace = {90.0f, 28.0f};
constexpr CRGBA c_pageTitleColour = {167, 139, 91, 255};
constexpr CVec2 c_firstRowPlace = {15.0f, 79.0f};
constexpr float c_rowSpacing = 27.0f;
constexpr float c_jumpButtonX = 195.0f;
constexpr float c_firstMedalX = 18.0f;
constexpr float c_medalSpacing = 40.0f;

// One entry for each medal column, left to right. c_medalColumns indexes this table, so the two
// must change together. Refresh reads the count through the member pointer.
constexpr struct
{
    const char* cell;
    const char* masteryCell;
    int32_t SGroupCounts::*count;
} c_statsColumns[] = {{"stats_bronze", "stats_bronze_mastery", &SGroupCounts::bronze},
                      {"stats_silver", "stats_silver_mastery", &SGroupCounts::silver},
                      {"stats_gold", "stats_gold_mastery", &SGroupCounts::gold},
                      {"stats_dorovedidi", "stats_dorovedidi_mastery", &SGroupCounts::dorovedidi}};

} // namespace

CStatsPanel::CStatsPanel(CGameSystemPointers* systems, const CTrackList& list,
                         std::function<void(int32_t)> jumpToDifficulty)
    : m_systems(systems), m_jumpToDifficulty(std::move(jumpToDifficulty)), m_root(new CBasePositionableObject)
{
    m_root->SetY(static_cast<float>(CScreenSettings::GetInstance().height / 2 - c_panelAboveMiddle));
    m_background = NewLayout(*systems, "map_select_stats_panel.json", c_panelTopRight);
    m_background->SetAlignment(SA_RIGHT, SA_TOP);
    m_root->AddChild(m_background);
    m_statsButton =
        AddNode<CColouredButton>(*m_root, systems->input, "Stats", c_tabPlace.x, c_tabPlace.y, c_tabSize, c_tabSize);
    m_statsButton->AddDelegate({1, BE_CLICK, this});
    // The button is not drawn, yet HandleInput goes on feeding it, so it serves as the click area
    // of the tab.
    m_statsButton->SetVisible(false);

    // Background and tab hang on the root instead, so they stay visible when this part has faded
    // out.
    m_content = AddNode<CBasePositionableObject>(*m_root);
    m_leftButton = AddArrow(*m_content, "LeftButton", c_leftArrowPlace);
    // The cell points right; a negative horizontal scale mirrors it.
    m_leftButton->SetScale(-1.0f, 1.0f);
    m_rightButton = AddArrow(*m_content, "RightButton", c_rightArrowPlace);
    const auto addPage = [&](unsigned int title)
    {
        CBasePositionableObject* const page = AddNode<CBasePositionableObject>(*m_content);
        AddText(*page, "oetztype_24", c_pageTitlePlace, c_pageTitleColour, SA_CENTRE)
            ->SetText(systems->loc->GetText(title));
        return page;
    };
    m_percentPage = addPage(c_textPercentTitle);
    m_medalsPage = addPage(c_textMedalsTitle);
    m_medalsPage->SetVisible(false);
    // Comes after the pages because CreateRow hangs its widgets on them. The rows stand at y 79,
    // 106, 133 and so on.
    for (size_t group = 0; group < m_rows.size(); ++group)
        m_rows[group] = CreateRow(c_firstRowPlace.y + c_rowSpacing * static_cast<float>(group),
                                  GetTrackGroupColour(list, static_cast<int32_t>(group)));
    SetOpen(false);
    // Puts the closed panel in its place before the first frame. m_lastAlpha starts at -1, so this
    // first call is sure to apply the alpha of 0 and hide the content.
    Process(SGameTime());
}

CSpriteButton* CStatsPanel::AddArrow(CBasePositionableObject& parent, const char* name, CVec2 place)
{
    SSpriteInfo* const cell = m_systems->textureManager->GetSpriteInfoPtr("map_select", "scroll_arrow_right");
    CSpriteButton* const arrow = AddNode<CSpriteButton>(parent, m_systems->input, name, cell, true, place.x, place.y);
    arrow->AddDelegate({1, BE_CLICK, this});
    return arrow;
}

CTextObject* CStatsPanel::AddText(CBasePositionableObject& parent, const char* font, CVec2 place, const CRGBA& colour,
                                  SPRITE_ALIGNMENT alignment)
{
    CTextObject* const text = AddNode<CTextObject>(parent, place, m_systems->fontManager->GetFont(font), "");
    text->SetAlignment(alignment, SA_CENTRE);
    text->SetColour(colour);
    return text;
}

// The title goes on one page and the medals on the other, but the jump button hangs on the shared
// content, so it stays when the page is turned.
CStatsPanel::SRow CStatsPanel::CreateRow(float y, const CRGBA& colour)
{
    SRow row;
    row.title = AddText(*m_percentPage, "oetztype_24_black_stroke", {c_firstRowPlace.x, y}, colour, SA_LEFT);
    row.jumpButton = AddArrow(*m_content, "PackJump", {c_jumpButtonX, y});
    row.jumpButton->SetUniformScale(0.7f);
    for (size_t column = 0; column < c_medalColumns; ++column)
    {
        const float x = c_firstMedalX + c_medalSpacing * static_cast<float>(column);
        SSpriteInfo* const cell =
            m_systems->textureManager->GetSpriteInfoPtr("map_select", c_statsColumns[column].cell);
        row.icons[column] = AddNode<CSprite>(*m_medalsPage, cell, false, x, y);
        // Truncating keeps the text on a whole pixel: with a half width of 14.5 the first column's
        // count starts at 18 + 14 + 2 = 34.
        const CVec2 beside = {x + std::trunc(row.icons[column]->GetHalfWidth()) + 2.0f, y - 2.0f};
        row.counts[column] = AddText(*m_medalsPage, "oetztype_24", beside, colour, SA_LEFT);
    }
    return row;
}

// Needs an entry in counts for each row, in the same group order. The group names must have
// consecutive text numbers.
void CStatsPanel::Refresh(const CardCounts& counts, bool mastery)
{
    for (unsigned int group = 0; group < m_rows.size(); ++group)
    {
        const SRow& row = m_rows[group];
        row.title->SetText(StringHelper::Format("%s (%d%%)", m_systems->loc->GetText(c_textFirstGroupName + group),
                                                counts[group].GetPercentage()));
        for (size_t column = 0; column < c_medalColumns; ++column)
        {
            const auto& look = c_statsColumns[column];
            row.icons[column]->SetSpriteInfo(
                m_systems->textureManager->GetSpriteInfoPtr("map_select", mastery ? look.masteryCell : look.cell));
            // The last column also carries the number of cards, as in "3/24", where the others
            // read just "3".
            const bool last = column == c_medalColumns - 1;
            row.counts[column]->SetText(std::to_string(counts[group].*look.count) +
                                        (last ? "/" + std::to_string(counts[group].cards) : ""));
        }
    }
}

void CStatsPanel::SetOpen(bool open)
{
    m_open = open;
    for (const SRow& row : m_rows)
        row.jumpButton->SetInputDisabled(!open);
}

void CStatsPanel::TogglePage()
{
    // The order matters: the second line reads what the first has just set, so exactly one page is
    // visible afterwards.
    m_medalsPage->SetVisible(m_percentPage->IsVisible());
    m_percentPage->SetVisible(!m_medalsPage->IsVisible());
}

bool CStatsPanel::Contains(CVec2 screenPoint) const
{
    // Measured from the top right corner, a point inside has a negative x: 50 to the left and 10
    // below gives (-50, 10). Points on the border count as inside.
    const CVec2 fromCorner = screenPoint - m_background->GetAbsolutePosition();
    return fromCorner.x <= 0.0f && fromCorner.x >= -m_background->GetScaledWidth() && fromCorner.y >= 0.0f &&
           fromCorner.y <= m_background->GetScaledHeight();
}

void CStatsPanel::HandleInput(const SGameTime& time)
{
    m_statsButton->ProcessInput(time);
    m_leftButton->ProcessInput(time);
    m_rightButton->ProcessInput(time);
    for (const SRow& row : m_rows)
        row.jumpButton->ProcessInput(time);
}

void CStatsPanel::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // The place of a row in m_rows is also the difficulty handed to the callback. What is neither
    // the tab nor a jump button is one of the two arrows, and with two pages both do the same.
    const auto row = std::ranges::find_if(m_rows, [=](const SRow& each) { return each.jumpButton == button; });
    if (button == m_statsButton)
        SetOpen(!m_open);
    else if (row != m_rows.end())
        m_jumpToDifficulty(static_cast<int32_t>(row - m_rows.begin()));
    else
        TogglePage();
    m_systems->input->Reset();
}

void CStatsPanel::Process(const SGameTime& time)
{
    // A full slide takes a quarter of a second: a frame of 0.05 s moves the amount by 0.2.
    m_openAmount = std::clamp(m_openAmount + (m_open ? 1.0f : -1.0f) * c_slidesPerSecond * time.frameTime, 0.0f, 1.0f);

    // Either way it starts slowly. The bias is how far out it is at half time.
    const float bias = m_open ? 0.3f : 0.7f;
    // Both curves pass through 0 and 1. When closing, the amount runs down from 1, so after a
    // quarter of the time it is 0.75 and the result 0.75 / 0.857 = 0.875: just an eighth of the
    // way is done.
    const float eased = m_openAmount / ((1.0f / bias - 2.0f) * (1.0f - m_openAmount) + 1.0f);
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // What the view shows beyond the screen's width is split between both sides. With 100 extra,
    // the open panel sits at -50 and the closed one at -235.
    const float beyond = screen.alternateEdgeLayout ? 0.0f : screen.GetViewWidth() - static_cast<float>(screen.width);
    const float x = c_panelTravel * (eased - 1.0f) - 0.5f * beyond;
    if (x != m_root->GetX())
        m_root->SetX(x);

    // The content is fully opaque from the middle of the slide on.
    const float alpha = std::min(1.0f, 2.0f * m_openAmount);
    // Stores the new alpha and compares the old one, so that a panel at rest does not walk its
    // tree each frame.
    if (std::exchange(m_lastAlpha, alpha) == alpha)
        return;
    SetTreeAlpha(m_content, alpha);
    m_content->SetVisible(alpha > 0.0f);
}
