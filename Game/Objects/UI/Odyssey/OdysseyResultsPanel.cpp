/*
 * Hands out the rewards of a trek as tiles, one after the other, followed by the experience
 * gained. A tile waits for Start, then pops in and flies along a curve, counts up to its amount
 * and pulses until Dismiss shrinks it away. The panel's Process has two stages: until finished is
 * set it hands out tiles, provided that started is set, and afterwards it keeps them all moving
 * and watches for the last to go. Taps count in the second stage only, and closed tells that all
 * tiles are gone.
 */
#include "Game/Objects/UI/Odyssey/OdysseyResultsPanel.h"

#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_trekTileStep = 120.0f;
constexpr CVec2 c_trekAmountPlace = {0.0f, 40.0f};
constexpr float c_trekTileScale = 1.5f;
constexpr float c_trekTileBump = 2.3f;
constexpr float c_trekPulseLow = 1.35f;
constexpr float c_trekPulseHigh = 1.45f;
// A tile is tossed up, first a little away from its place.
constexpr CVec2 c_trekToss = {10.0f, 60.0f};
constexpr float c_trekLandingHeight = 30.0f;

constexpr float c_trekXPBelowScreenHalf = 26.0f;
constexpr float c_trekXPScale = 1.4f;
constexpr float c_trekXPDelay = 0.3f;
constexpr CRGBA c_trekXPColour = {65, 175, 248, 255};

// The nearer the amount, the slower the count.
int32_t GetCountingStep(int32_t remaining)
{
    // While anything remains, the step is no larger than that, so the count meets the amount
    // exactly. From 130 it goes in tens down to 90, in fives down to 15 and then in ones, 34 steps
    // in all.
    if (remaining >= 500)
        return 100;
    if (remaining >= 100)
        return 10;
    return remaining >= 20 ? 5 : 1;
}

} // namespace

// A tile

COdysseyRewardItem::COdysseyRewardItem(CTransitions* transitions, CSprite* icon, const std::shared_ptr<CFont>& font,
                                       int32_t amount, std::string format, SSpriteInfo* sparkle, const CRGBA& colour)
    : m_icon(icon), m_popIn(transitions), m_flight(transitions), m_pulse(transitions), m_bump(transitions),
      m_dismissal(transitions), m_sparkles(sparkle, 40, {1.0f, 0.2f}, {100.0f, 50.0f}), m_format(std::move(format)),
      m_targetAmount(std::max(amount, 0))
{
    AddChild(m_icon);
    m_icon->SetUniformScale(0.0f);
    m_text = AddNode<CTextObject>(*this, c_trekAmountPlace, font, "");
    m_text->SetVerticalAlignment(SA_TOP); // below the edge of the panel
    m_text->SetColour(colour);
    m_text->SetUniformScale(0.0f);

    // Transitions are only prepared here and wait for Resume, so a tile whose turn has not come
    // stays at scale zero.
    m_popIn.Prepare(0.0f, c_trekTileScale, 0.4f, TRANSITION_BACK_OUT);
    m_flight.Prepare(0.0f, 1.0f, 0.5f, TRANSITION_QUAD_IN_OUT);
    // Starts at the low end of the pulse, so that a pulsing icon shrinks without a marked jump.
    m_dismissal.Prepare(c_trekPulseLow, 0.0f, 0.15f, TRANSITION_LINEAR);
    m_pulse.Prepare(c_trekPulseLow, c_trekPulseHigh, 0.6f, TRANSITION_BACK_AND_FORTH);
    m_pulse.SetLooping();
}

void COdysseyRewardItem::SetFlightTarget(CVec2 target)
{
    // The toss leans away from the target: for a target at x 120 it goes to -10. A target in the
    // middle needs its own case, as copysign would lean to one side for zero too.
    const float tossX = target.x == 0.0f ? 0.0f : -std::copysign(c_trekToss.x, target.x);
    // The flight starts where the tile is now, so its position has to be set before this call.
    m_curve.start = GetXY();
    m_curve.firstControl = {tossX, GetY() - c_trekToss.y};
    // Straight above the target, so that the tile comes down onto its place from above.
    m_curve.secondControl = {target.x, target.y - c_trekLandingHeight};
    m_curve.end = target;
}

void COdysseyRewardItem::Start()
{
    // HandOutTiles calls this every frame, and only the first call may set the transitions going.
    if (std::exchange(m_started, true))
        return;
    m_popIn.Resume();
    m_flight.Resume();
}

void COdysseyRewardItem::Dismiss()
{
    if (std::exchange(m_dismissed, true))
        return;
    // The pulse has to give way, as Process takes the scale from the dismissal from now on.
    m_pulse.Pause();
    m_dismissal.Resume();
}

void COdysseyRewardItem::Process(const SGameTime& time)
{
    if (!m_icon || !m_started)
        return;
    if (m_dismissed)
    {
        m_icon->SetUniformScale(m_dismissal.GetValue());
        m_text->SetUniformScale(m_dismissal.GetValue());
        return;
    }
    // The bump begins and ends at 1.5, where the pop-in has ended, so changing between them makes
    // no jump.
    m_text->SetUniformScale((m_bump.IsFinished() ? m_popIn : m_bump).GetValue());
    // Counting waits for the landing and takes one step a frame, so its length goes by frames and
    // not by seconds.
    if (m_flight.IsFinished() && !IsDone())
        CountUp();
    SetXY(m_flight.IsFinished() ? m_curve.end : m_curve.Evaluate(m_flight.GetValue()));
    m_sparkles.Process(time.frameTime);
    // The pop-in takes 0.4 seconds and the flight 0.5, so the sparkles burst just before the
    // landing. The position has been updated above, which puts them where the tile is in this
    // frame.
    if (!m_arrived && m_popIn.IsFinished())
        Arrive();
    m_icon->SetUniformScale((m_arrived ? m_pulse : m_popIn).GetValue());
}

void COdysseyRewardItem::CountUp()
{
    m_shownAmount += GetCountingStep(m_targetAmount - m_shownAmount);
    m_text->SetText(StringHelper::Format(m_format, m_shownAmount));
    if (m_shownAmount != m_targetAmount)
        return;
    // Added once, in the frame in which the count is complete: the amount swells from 1.5 to 2.3
    // and back within 0.2 seconds.
    m_bump.AddSegment(c_trekTileScale, c_trekTileBump, 0.1f, TRANSITION_LINEAR);
    m_bump.AddSegment(c_trekTileBump, c_trekTileScale, 0.1f, TRANSITION_LINEAR);
}

void COdysseyRewardItem::Arrive()
{
    m_arrived = true;
    m_pulse.Resume();
    m_sparkles.CelebrateAt(GetAbsolutePosition());
}

void COdysseyRewardItem::Draw(bool)
{
    if (!m_icon)
        return;
    // The base class does not draw here, so the transform is brought up to date by hand. That lets
    // the sparkles come between the icon and the amount.
    UpdateTransform();
    m_icon->Draw(true);
    if (!m_dismissed)
        m_sparkles.Draw();
    m_text->Draw(true);
}

// The panel

COdysseyResultsPanel::COdysseyResultsPanel(CGameSystemPointers* systems, std::shared_ptr<CFont> font, CVec2 tileOffset)
    : m_systems(systems), m_font(std::move(font)), m_tileOffset(tileOffset)
{
    CreateTiles();
    if (const uint32_t xp = systems->odysseyManager->totalXP)
        CreateXPLabel(xp);
}

void COdysseyResultsPanel::OnDeleteChildren()
{
    // These pointers refer to children, so they must not outlive them.
    m_tiles.clear();
    m_xpLabel = nullptr;
}

void COdysseyResultsPanel::CreateXPLabel(uint32_t xp)
{
    CLoc& loc = *m_systems->loc;
    m_xpLabel = AddNode<CBuildingName>(*this, m_systems->transitions, m_font, c_trekXPDelay);
    m_xpLabel->SetY(0.5f * GetLayoutSize().y + c_trekXPBelowScreenHalf);
    m_xpLabel->SetUniformScale(c_trekXPScale);
    m_xpLabel->SetName(GroupDigits(loc, xp) + " " + loc.GetText(c_textXP));
    m_xpLabel->SetColour(c_trekXPColour);
    m_xpLabel->ResetLetters();
}

void COdysseyResultsPanel::CreateTiles()
{
    const COdysseyManager& odyssey = *m_systems->odysseyManager;
    // A copy, so that the lists can be emptied below without touching the manager's rewards.
    SOdysseyReward reward = odyssey.rewards[std::clamp(odyssey.pathIndex, 0, COdysseyManager::c_pathCount - 1)];
    if (odyssey.totalAgents == 0)
        reward.Agents.clear();
    if (odyssey.totalTowers == 0)
        reward.Towers.clear();
    // Counted before the first tile is made, because AddRewardTile needs the total to centre the
    // row. Tokens and money add one each if there are any.
    m_tileCount =
        reward.Agents.size() + reward.Towers.size() + (odyssey.totalTokens > 0) + (odyssey.totalZoderiVerur > 0);

    for (const auto& [type, count] : reward.Agents)
        AddAgentTile(odyssey.GetAgentRewardType(type), count);
    for (const auto& [type, count] : reward.Towers)
    {
        const std::string cell = m_systems->towerFactory->GetTypeName(type) + "_avatar";
        if (m_systems->towerFactory->GetTowerInfo(type))
            AddRewardTile("basic_avatars", cell, count, "x%d", c_White);
    }
    if (odyssey.totalTokens > 0)
        AddRewardTile("shared_sheet", "tokens_icon_shared", odyssey.totalTokens, "%d", c_OrangeText);
    if (odyssey.totalZoderiVerur > 0)
        AddRewardTile("shared_sheet", "monkey_money_icon_shared", GetPaidZoderiVerur(odyssey.totalZoderiVerur), "$%d",
                      c_GreenText);
}

void COdysseyResultsPanel::AddAgentTile(uint64_t type, uint32_t count)
{
    const STowerInfo* const agent = m_systems->towerFactory->GetTowerInfo(type);
    // An agent without an icon gets no tile, just a line in the log.
    if (agent && !agent->icon.empty())
        AddRewardTile("special_agent_hut_avatars_icons", agent->icon, count, "x%d", c_White);
    else
        QZLog("NO ICON FOUND FOR AGENT %s", m_systems->towerFactory->GetTypeName(type));
}

void COdysseyResultsPanel::AddRewardTile(const char* sheet, const std::string& cell, uint32_t amount,
                                         const char* format, const CRGBA& colour)
{
    CTextureManager& textures = *m_systems->textureManager;
    COdysseyRewardItem* const tile = AddNode<COdysseyRewardItem>(
        *this, m_systems->transitions, new CSprite(textures.GetSpriteInfoPtr(sheet, cell), false, 0.0f, 0.0f), m_font,
        static_cast<int32_t>(amount), format, textures.GetSpriteInfoPtr("congrats_rewards_popup", "sparkle"), colour);
    // Places are counted from the middle of the row: three tiles get -1, 0 and 1, which is -120, 0
    // and 120 beside the offset.
    const float place = static_cast<float>(m_tiles.size()) - 0.5f * static_cast<float>(m_tileCount - 1);
    // All tiles start from the same point. It has to be set first, since SetFlightTarget takes the
    // start of the curve from it.
    tile->SetXY(m_tileOffset);
    tile->SetFlightTarget(m_tileOffset + CVec2(place * c_trekTileStep, std::trunc(GetLayoutSize().y / 3.0f)));
    m_tiles.push_back(tile);
}

void COdysseyResultsPanel::Process(const SGameTime& time)
{
    // With nothing to hand out the panel does not wait for started. It goes on to the second stage
    // in the same call, where an empty list counts as gone and sets closed.
    if (m_tiles.empty() && !finished)
    {
        QZLog("Odyssey rewards list empty :/");
        finished = true;
    }
    if (!finished)
    {
        if (started)
            HandOutTiles(time);
        return;
    }
    if (m_xpLabel)
        m_xpLabel->Process(time);
    // Still needed after the handing out: the pulse and the dismissal reach the tiles through
    // here.
    for (COdysseyRewardItem* const tile : m_tiles)
        tile->Process(time);
    closed = std::ranges::all_of(m_tiles, &COdysseyRewardItem::IsGone);
}

// Each waits until the one before it has counted up.
void COdysseyResultsPanel::HandOutTiles(const SGameTime& time)
{
    for (COdysseyRewardItem* const tile : m_tiles)
    {
        // Earlier tiles are started again without effect, and processing them keeps them pulsing.
        // The first one that is not done ends the round, so those behind it stay unseen.
        tile->Start();
        tile->Process(time);
        if (!tile->IsDone())
            return;
    }
    // Reached once all tiles are done, so the experience comes last.
    if (m_xpLabel)
        m_xpLabel->StartLetterTransitions();
    finished = true;
}

void COdysseyResultsPanel::DismissOnTap()
{
    // A tap during the handing out is ignored. Later a single one dismisses all tiles together,
    // and further taps change nothing.
    if (!finished || !m_systems->input->IsPointerState(0, CInput::POINTER_BEGAN))
        return;
    for (COdysseyRewardItem* const tile : m_tiles)
        tile->Dismiss();
}
