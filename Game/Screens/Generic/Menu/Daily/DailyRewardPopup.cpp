#include "Game/Screens/Generic/Menu/Daily/DailyRewardPopup.h"

#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Rewards/DailyRewardItem.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textNextChest = 40;
constexpr unsigned int c_textChestDay = 41;
constexpr unsigned int c_textNewChest = 43;
constexpr unsigned int c_textTodaysChest = 44;
constexpr unsigned int c_textDailyRewards = 45;

constexpr int c_chestDays = 5;
constexpr float c_chestBoxSpacing = 90.0f;
constexpr float c_chestLabelY = -48.0f;
constexpr CVec2 c_chestInfoPlace = {0.0f, 64.0f};
constexpr CVec2 c_chestCheckOffset = {22.0f, 18.0f}; // clear of the reward
constexpr float c_chestIntroSeconds = 0.5f;

constexpr float GetChestBoxX(int day)
{
    return (static_cast<float>(day) - (c_chestDays - 1) * 0.5f) * c_chestBoxSpacing;
}

} // namespace

void CDailyRewardPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    UseAssets(CAssetBag::ASSET_FONT, {"oetztype_20_black_stroke", "oetztype_30_black_stroke"});
    UseAssets(CAssetBag::ASSET_TEXTURE, {"special_agent_hut_avatars_icons", "basic_avatars", "quest_icons"});
}

void CDailyRewardPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    if (const auto* const chest = dynamic_cast<const SDailyRewardPopupData*>(data))
        m_chest = *chest;
    m_textFont = fontManager->GetFont("oetztype_30_black_stroke");
    m_layout.body = c_chestInfoPlace;
    CreateTitle(GetText(c_textDailyRewards));
    AddNavButton("CloseRewards");
    CreateBoxes();
    m_infoText = CreateBodyText("");
    CreateTiles();
    HangVines();
    m_intro = TransitionSlot(transitions);
    m_intro.Prepare(0.0f, 1.0f, c_chestIntroSeconds, TRANSITION_LINEAR);
    m_stamp = TransitionSlot(transitions);
    m_stamp.Prepare(1.0f, 1.0f, 0.1f, TRANSITION_LINEAR);
    if (m_chest.isNewReward)
        LogGameEvent(
            SAnalyticsEvent("ChestReward").AddValue("Day", std::to_string(m_gameSystems->profile->Chest.DaysInRow)));
}

void CDailyRewardPopup::AddStage(const std::string& file, float x)
{
    CCompoundSprite* const stage = NewLayout(*this, file, {x, 0.0f});
    stage->SetAnimationTime(0.0f);
    AddPopupObject(stage, m_main.get(), 1);
}

void CDailyRewardPopup::CreateBoxes()
{
    if (m_chest.isNewReward)
        AddStage("spinning_flare.json", GetChestBoxX(0));
    for (int day = 0; day < c_chestDays; ++day)
    {
        AddStage("daily_reward_box.json", GetChestBoxX(day));
        if (day == 0 && m_chest.isNewReward)
            AddStage("daily_reward_box_highlight.json", GetChestBoxX(day));
        CBuildingName* const label =
            AddNode<CBuildingName>(*m_main, transitions, fontManager->GetFont("oetztype_20_black_stroke"), 0.0f);
        label->SetXY(GetChestBoxX(day), c_chestLabelY);
        m_dayLabels.push_back(label);
    }
}

// Today's comes last, since it swells over its neighbour. The profile already counts on from it.
void CDailyRewardPopup::CreateTiles()
{
    for (int day = c_chestDays - 1; day >= 0; --day)
    {
        CGameRewardData paid = m_gameSystems->dailyRewardsManager->GetChestRewardAtOffset(day - 1);
        paid.ZoderiVerur = day == 0 ? GetPaidZoderiVerur(paid.ZoderiVerur) : GetEverydayZoderiVerur(paid.ZoderiVerur);
        auto* const tile = new CDailyRewardItem(*m_gameSystems, m_textFont, paid);
        tile->SetX(GetChestBoxX(day));
        AddPopupObject(tile, m_main.get(), 1);
        m_todaysTile = tile;
    }
    m_checkMark = new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "daily_challenge_complete"), false,
                              GetChestBoxX(0) + c_chestCheckOffset.x, c_chestCheckOffset.y);
    m_checkMark->SetVisible(!m_chest.isNewReward);
    AddPopupObject(m_checkMark, m_main.get(), 1);
}

void CDailyRewardPopup::Activate()
{
    CPopupScreenBase::Activate();
    m_intro.Restart();
}

void CDailyRewardPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    if (GetPopupState() != POPUP_OPEN)
        return;
    if (!m_stamp.IsPaused())
    {
        m_todaysTile->SetUniformScale(m_stamp.GetValue());
        if (m_stamp.TakeEnd())
            m_checkMark->SetVisible(true);
    }
    if (m_intro.TakeEnd())
    {
        UpdateInfoText();
        SetDayLabels();
        if (m_chest.isNewReward)
            StartStamp();
    }
}

void CDailyRewardPopup::StartStamp()
{
    m_stamp.Play(1.0f, 1.0f, 0.1f, TRANSITION_LINEAR);
    m_stamp.AddSegment(1.0f, 3.0f, 0.3f, TRANSITION_QUAD_IN);
    m_stamp.AddSegment(3.0f, 1.0f, 0.1f, TRANSITION_QUAD_IN);
    m_stamp.AddSegment(1.0f, 1.2f, 0.05f, TRANSITION_QUAD_IN);
    m_stamp.AddSegment(1.2f, 1.0f, 0.05f, TRANSITION_QUAD_IN);
    m_stamp.AddSegment(1.0f, 1.0f, 0.2f, TRANSITION_LINEAR);
}

void CDailyRewardPopup::UpdateInfoText()
{
    if (m_chest.isNewReward)
    {
        CGameRewardData paid = m_chest.reward; // as on its tile
        paid.ZoderiVerur = GetPaidZoderiVerur(paid.ZoderiVerur);
        return m_infoText->SetText(paid.GetRewardText(*m_gameSystems));
    }
    const int64_t secondsLeft = m_gameSystems->profile->Chest.NextTime - g_GameTime.GetServerSeconds();
    m_infoText->SetText(
        StringHelper::Format(GetText(c_textNextChest), loc->FormatTimeSpan(std::max<int64_t>(0, secondsLeft))));
}

void CDailyRewardPopup::SetDayLabels()
{
    const uint32_t today = m_gameSystems->profile->Chest.DaysInRow;
    for (uint32_t day = 0; day < m_dayLabels.size(); ++day)
    {
        m_dayLabels[day]->SetName(day == 0 ? GetText(m_chest.isNewReward ? c_textNewChest : c_textTodaysChest)
                                           : StringHelper::Format(GetText(c_textChestDay), today + day));
        m_dayLabels[day]->ResetLetters();
        m_dayLabels[day]->StartLetterTransitions();
    }
}

void CDailyRewardPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button != m_backButton)
        return;
    for (CBuildingName* const label : m_dayLabels)
        label->StopLetterTransitions();
    m_checkMark->SetVisible(false);
    CPopupScreenBase::ButtonPressed(button, event);
}
