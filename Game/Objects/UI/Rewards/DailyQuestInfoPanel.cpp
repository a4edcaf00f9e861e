#include "Game/Objects/UI/Rewards/DailyQuestInfoPanel.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/ScissorObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Rewards/DailyRewardItem.h"

#include <algorithm>
#include <utility>

namespace
{

// From the middle of the window.
constexpr CVec2 c_questWindowPlace = {0.0f, 10.0f};
constexpr CVec2 c_questContentPlace = {-120.0f, -26.0f};
constexpr CVec2 c_fillBarPlace = {34.0f, -33.0f};
constexpr CVec2 c_cupFlarePlace = {-160.0f, -8.0f};
constexpr CVec2 c_goldCupPlace = {-158.0f, -8.0f};
constexpr CVec2 c_silverCupPlace = {-159.0f, -8.0f};
constexpr CVec2 c_timeLeftPlace = {-155.0f, 32.0f};
// From the corner of the content.
constexpr CVec2 c_questTitlePlace = {4.0f, 5.0f};
constexpr CVec2 c_questDescriptionPlace = {6.0f, 18.0f};
constexpr float c_questRewardsY = 55.0f;
constexpr float c_firstQuestRewardX = 16.0f;
constexpr float c_questRewardSpacing = 66.0f;
constexpr CVec2 c_collectInset = {30.0f, 42.0f};

constexpr float c_questTitleScale = 0.8f;
constexpr float c_questTitleWidth = 240.0f;
constexpr float c_questTextScale = 0.9f;
constexpr float c_descriptionWidth = 210.0f;
constexpr float c_longDescriptionScale = 0.8f;
constexpr float c_longDescriptionWidth = 250.0f;
constexpr float c_timeLeftWidth = 60.0f;
constexpr float c_cupFlareScale = 0.7f;
constexpr float c_fillHeight = 14.0f;
constexpr float c_questPlateScale = 0.5f; // plate and icons are drawn for the larger rows of rewards
constexpr float c_questAmountX = 16.0f;
constexpr float c_questAmountAfterPrefix = 26.0f;
constexpr float c_collectMargin = 10.0f;
constexpr float c_padlockScale = 0.7f;
constexpr float c_notYetAlpha = 0.5f;

constexpr CRGBA c_fillColours[] = {{255, 121, 0, 255}, {255, 220, 0, 255}, {115, 255, 3, 255}};
constexpr CRGBA c_timeLeftColour = {255, 234, 1, 255};
constexpr unsigned int c_textCollected = 2858;

constexpr float c_questFadeSeconds = 0.3f;
constexpr float c_firstStampDelay = 0.1f;
constexpr float c_stampSeconds = 0.3f;
constexpr float c_stampScale = 5.0f;
constexpr float c_hidePartsBelow = 0.8f; // of the bouncing window's size
constexpr float c_nextQuestDelay = 0.3f;

CColouredQuad* AddGradient(CBasePositionableObject& parent, CVec2 place, float width, const CRGBA& left,
                           const CRGBA& right)
{
    CColouredQuad* const quad = AddNode<CColouredQuad>(parent, place.x, place.y, width, c_fillHeight);
    quad->SetAlignment(SA_LEFT, SA_TOP);
    quad->SetColour(left);
    quad->SetColour(right, 1);
    quad->SetColour(right, 2);
    return quad;
}

} // namespace

CDailyQuestInfoPanel::CDailyQuestInfoPanel(CTransitions* transitions, CDailyQuest* quest,
                                           const std::shared_ptr<CFont>& titleFont,
                                           const std::shared_ptr<CFont>& bodyFont, IButtonDelegate* delegate,
                                           CGameSystemPointers* systems)
    : m_systems(systems), m_transitions(transitions), m_titleFont(titleFont), m_bodyFont(bodyFont), m_quest(quest),
      m_bounce(transitions), m_fade(transitions)
{
    m_window = NewLayout(*systems, "Daily Quests/daily_quest_window.json", c_questWindowPlace);
    AddChild(m_window);
    CreateTexts();
    CreateFillBar();
    CreateCup();
    CreateCollectButton(delegate);
    RefreshQuest();
    UpdateCollectButton();
    m_collectButton->SetUniformScale(0.0f);
    m_fade.Prepare(0.0f, 1.0f, c_questFadeSeconds, TRANSITION_QUAD_IN);
    m_bounce.Prepare(1.0f, 1.0f, c_questFadeSeconds, TRANSITION_LINEAR);
}

CBuildingName* CDailyQuestInfoPanel::AddText(CBasePositionableObject& parent, const std::shared_ptr<CFont>& font,
                                             CVec2 place, const CRGBA& colour)
{
    CBuildingName* const text = AddNode<CBuildingName>(parent, m_transitions, font, 0.0f);
    text->SetXY(place);
    text->SetColour(colour);
    return text;
}

void CDailyQuestInfoPanel::CreateTexts()
{
    m_contentRoot = AddNode<CBasePositionableObject>(*m_window);
    m_contentRoot->SetXY(c_questContentPlace);
    m_titleText = AddText(*m_contentRoot, m_titleFont, c_questTitlePlace, c_BlueText);
    m_titleText->SetAlignment(SA_LEFT, SA_TOP);
    m_descriptionText = AddText(*m_contentRoot, m_bodyFont, c_questDescriptionPlace, c_White);
    m_descriptionText->SetAlignment(SA_LEFT, SA_TOP);
    m_rewardRoot = AddNode<CBasePositionableObject>(*m_contentRoot);
    m_rewardRoot->SetY(c_questRewardsY);
}

void CDailyQuestInfoPanel::CreateFillBar()
{
    CCompoundSprite* const bar = NewLayout(*m_systems, "Daily Quests/fill_bar_window.json", c_fillBarPlace);
    m_window->AddChild(bar);
    m_fillWidth = bar->GetScaledWidth() - 1.0f;
    m_fillScissor = AddNode<CScissorObject>(*bar, bar->GetScaledWH() * -0.5f, bar->GetScaledWH());
    m_fillScissor->relative = true;
    m_fillRoot = AddNode<CBasePositionableObject>(*m_fillScissor);
    m_fillRoot->SetUniformScale(0.0f);

    const float half = m_fillWidth * 0.5f;
    CColouredQuad* const left =
        AddGradient(*m_fillRoot, {1.0f - half, c_fillHeight * -0.5f}, half, c_fillColours[0], c_fillColours[1]);
    AddGradient(*left, {half, 0.0f}, half, c_fillColours[1], c_fillColours[2]);
    m_progressText = AddText(*bar, m_bodyFont, {}, c_Black);
}

void CDailyQuestInfoPanel::CreateCup()
{
    m_completeFlare = NewLayout(*m_systems, "spinning_flare.json", c_cupFlarePlace);
    m_window->AddChild(m_completeFlare);
    m_cup = AddNode<CCompoundSprite>(*m_window, CVec2(), nullptr, m_systems->eventManager);
    m_timeLeftText = AddText(*m_window, m_bodyFont, c_timeLeftPlace, c_timeLeftColour);
}

void CDailyQuestInfoPanel::CreateCollectButton(IButtonDelegate* delegate)
{
    CTextureManager& textures = *m_systems->textureManager;
    m_collectButton =
        AddNode<CSpriteButton>(*m_contentRoot, m_systems->input, "Collect_" + m_quest->identifier,
                               textures.GetSpriteInfoPtr("daily_quests", "daily_quests_button"), true, 0.0f, 0.0f);
    m_collectButton->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    m_collectButton->AddDelegate({c_anyPointer, BE_PRESS, delegate});
    const float width = m_collectButton->GetWidth();
    m_collectButton->SetXY(m_window->GetScaledWidth() - width - c_collectInset.x, c_collectInset.y);
    m_collectLabel = AddNode<CTextObject>(*m_collectButton, CVec2(0.0f, -2.0f), m_titleFont, "");
    m_collectLabel->SetColour(c_GreenText);
    m_collectIcon = AddNode<CSprite>(*m_collectButton, textures.GetSpriteInfoPtr("shared_sheet", "padlock_shared"),
                                     false, width * 0.5f - c_collectMargin, c_collectMargin);
}

// What it shows

void CDailyQuestInfoPanel::RefreshQuest()
{
    ShowTexts();
    ShowCup();
    ShowProgress();
    BuildRewardIcons();
    UpdateTimeLeft();
    for (CBuildingName* const text : {m_titleText, m_descriptionText, m_progressText, m_timeLeftText})
        text->ResetLetters();
}

void CDailyQuestInfoPanel::ShowTexts()
{
    const CDailyQuestManager& manager = *m_systems->dailyQuestManager;
    m_titleText->SetName(manager.GetQuestDisplayName(m_quest));
    m_titleText->SetUniformScale(std::min(c_questTitleScale, Ratio(c_questTitleWidth, m_titleText->GetWidth(), 1.0f)));

    const std::string description = manager.GetQuestDescription(m_quest);
    const auto layOut = [&](float width, float scale)
    {
        m_descriptionText->SetWrapWidth(width);
        m_descriptionText->SetUniformScale(scale);
        m_descriptionText->SetName(description);
    };
    layOut(c_descriptionWidth, c_questTextScale);
    if (m_descriptionText->GetLineCount() > 2)
        layOut(c_longDescriptionWidth, c_longDescriptionScale);
}

void CDailyQuestInfoPanel::ShowProgress()
{
    const int32_t progress = std::min(m_quest->progress, m_quest->target);
    m_fillScissor->clipSize = {m_fillWidth * Ratio(progress, m_quest->target, 1.0f),
                               static_cast<float>(CScreenSettings::GetInstance().height)};
    m_progressText->SetName(StringHelper::Format("%d / %d", progress, m_quest->target));

    const bool complete = m_quest->IsComplete();
    m_cup->SetAlpha(complete ? 1.0f : c_notYetAlpha);
    m_completeFlare->SetVisible(complete);
    for (CCompoundSprite* const part : {m_cup, m_completeFlare})
    {
        if (complete)
            part->SetAnimationTime(0.0f);
        else if (CAnimationSystem* const animation = part->GetAnimation())
            animation->Stop();
    }
}

void CDailyQuestInfoPanel::ShowCup()
{
    m_cup->CreateFromCompound(m_systems->textureManager->LoadCompound(
        "Assets/JSON/UILayout/Daily Quests/", m_quest->isLong ? "gold_cup.json" : "silver_cup.json", false));
    m_cup->SetXY(m_quest->isLong ? c_goldCupPlace : c_silverCupPlace);
    m_cup->SetUniformScale(0.0f);
    m_completeFlare->SetUniformScale(0.0f);
}

void CDailyQuestInfoPanel::BuildRewardIcons()
{
    for (CBasePositionableObject* const icon : std::exchange(m_rewardIcons, {}))
        STreeDeleter()(icon);
    const auto add = [this](const std::string& name, const std::string& text, const std::string& prefix)
    {
        CBasePositionableObject* const icon = CreateRewardIcon("daily_quests_" + name, text, prefix);
        icon->SetX(c_firstQuestRewardX + c_questRewardSpacing * static_cast<float>(m_rewardIcons.size()));
        m_rewardRoot->AddChild(icon);
        m_rewardIcons.push_back(icon);
    };

    const CGameRewardData& reward = m_quest->reward;
    if (reward.ZoderiVerur > 0)
        add("money", StringHelper::Format("$%u", GetPaidZoderiVerur(reward.ZoderiVerur)), "");
    if (reward.Tokens > 0)
        add("tokens", std::to_string(reward.Tokens), "plus_icon");
    const auto addTowers = [&](uint64_t type, uint32_t count)
    { add(StringHelper::ToLower(m_systems->towerFactory->GetTypeName(type)), std::to_string(count), "plus_icon"); };
    for (const auto& [type, count] : reward.Agents)
        addTowers(CGameRewardData::GetProAgentIfUnlocked(type, *m_systems), count);
    for (const auto& [type, count] : reward.Towers)
        addTowers(type, count);
}

CBasePositionableObject* CDailyQuestInfoPanel::CreateRewardIcon(const std::string& iconName, const std::string& text,
                                                                const std::string& prefixIcon) const
{
    auto* const icon = new CBasePositionableObject;
    icon->SetUniformScale(0.0f);
    CSprite* const plate = AddNode<CSprite>(
        *icon, m_systems->textureManager->GetSpriteInfoPtr("daily_quests", "daily_quests_prize"), false, 0.0f, 0.0f);
    plate->SetUniformScale(c_questPlateScale);
    AddRewardPicture(*plate, *m_systems, "quest_icons", iconName);
    if (text.empty())
        return icon;
    const bool prefixed = !prefixIcon.empty() && AddRewardPrefix(*icon, *m_systems, prefixIcon);
    AddNode<CTextObject>(*icon, CVec2(prefixed ? c_questAmountAfterPrefix : c_questAmountX, 0.0f), m_bodyFont, text)
        ->SetHorizontalAlignment(SA_LEFT);
    return icon;
}

void CDailyQuestInfoPanel::UpdateCollectButton()
{
    const bool complete = m_quest->IsComplete();
    const bool claimed = complete && m_quest->rewardClaimed;
    const bool waits = complete && !claimed;
    m_collectButton->SetInputDisabled(!waits);
    m_collectIcon->SetVisible(!waits);
    m_collectIcon->SetSpriteInfo(m_systems->textureManager->GetSpriteInfoPtr(
        "shared_sheet", claimed ? "daily_challenge_complete" : "padlock_shared"));
    m_collectIcon->SetUniformScale(claimed ? 1.0f : c_padlockScale);

    FitLabel(*m_collectLabel, m_systems->loc->GetText(claimed ? c_textCollected : c_textCollectAward), 1.0f,
             m_collectButton->GetWidth() - (waits ? 1.0f : 4.0f) * c_collectMargin);
    m_collectButton->SetAlpha(waits ? 1.0f : c_notYetAlpha);
    m_collectLabel->SetAlpha(waits ? 1.0f : c_notYetAlpha);
}

void CDailyQuestInfoPanel::UpdateTimeLeft()
{
    m_timeLeftText->SetName(m_systems->dailyQuestManager->GetQuestTimeLeftText(m_quest));
    m_timeLeftText->SetUniformScale(
        std::min(c_questTextScale, Ratio(c_timeLeftWidth, m_timeLeftText->GetWidth(), 1.0f)));
}

std::string CDailyQuestInfoPanel::GetCollectButtonName() const
{
    return m_collectButton ? m_collectButton->GetName() : "NOTFOUND";
}

// How it moves

void CDailyQuestInfoPanel::SetUniformScale(float scale, bool allowNegative)
{
    CBasePositionableObject::SetUniformScale(scale, allowNegative);
    AnimateTexts(allowNegative, scale, 0.0f);
}

void CDailyQuestInfoPanel::AnimateTexts(bool show, float scale, float delay)
{
    const bool due = show ? m_titleText->AllLettersHidden() && scale > 0.0f
                          : m_titleText->AreLetterTransitionsPaused() && scale <= 1.0f;
    if (!due)
        return;
    const std::pair<CBuildingName*, float> turns[] = {
        {m_titleText, 0.1f}, {m_descriptionText, 0.2f}, {m_timeLeftText, 0.4f}, {m_progressText, 0.4f}};
    for (const auto& [text, turn] : turns)
    {
        text->popInDelay = show ? delay + turn : 0.0f;
        if (show)
            text->StartLetterTransitions();
        else
            text->StopLetterTransitions();
    }
    m_fade.Restart();
    m_partsHiding = !show;
}

void CDailyQuestInfoPanel::Collect()
{
    if (m_collecting)
        return;
    C_GameSFXManager::GetInstance().Play(SOUND_TAP); // a press pays, and switches the button off before its click
    m_systems->dailyQuestManager->ClaimQuestReward(m_quest);
    m_collecting = true;

    std::vector<CBasePositionableObject*> stamped = m_rewardIcons;
    stamped.push_back(m_collectIcon);
    float wait = c_firstStampDelay;
    for (CBasePositionableObject* const object : stamped)
    {
        TransitionSlot& scale = m_stamps.emplace_back(SStamp{object, TransitionSlot(m_transitions)}).scale;
        scale.AddSegment(1.0f, 1.0f, wait, TRANSITION_LINEAR);
        scale.AddSegment(c_stampScale, 1.0f, c_stampSeconds, TRANSITION_QUAD_IN);
        wait += c_stampSeconds;
    }
}

void CDailyQuestInfoPanel::Process(const SGameTime&)
{
    if (!m_collectButton)
        return;
    if (!m_fade.IsPaused())
        AdvanceFade();
    else if (pendingQuest && !m_collecting)
    {
        m_quest = std::exchange(pendingQuest, nullptr);
        RefreshQuest();
        UpdateCollectButton();
        AnimateTexts(true, 1.0f, c_nextQuestDelay);
    }
    if (!m_stamps.empty())
        AdvanceStamps();
    if (!m_bounce.IsPaused())
        AdvanceBounce();
}

void CDailyQuestInfoPanel::AdvanceFade()
{
    const float scale = m_partsHiding ? 1.0f - m_fade.GetValue() : m_fade.GetValue();
    for (CBasePositionableObject* const part :
         std::initializer_list<CBasePositionableObject*>{m_cup, m_collectButton, m_fillRoot})
        part->SetUniformScale(scale);
    m_completeFlare->SetUniformScale(scale * c_cupFlareScale);
    for (CBasePositionableObject* const icon : m_rewardIcons)
        icon->SetUniformScale(scale);
    m_fade.TakeEnd();
}

void CDailyQuestInfoPanel::AdvanceStamps()
{
    for (const SStamp& stamp : m_stamps)
        stamp.object->SetUniformScale(stamp.scale.GetValue());
    std::erase_if(m_stamps, [](const SStamp& stamp) { return stamp.scale.IsFinished(); });
    if (!m_stamps.empty())
        return;
    if (m_quest->active && !pendingQuest)
        m_collecting = false;
    else
        StartBounce();
}

// It waits first, the longer the more there is to look at.
void CDailyQuestInfoPanel::StartBounce()
{
    m_bounce.Play(1.0f, 1.0f, 0.6f + 0.4f * static_cast<float>(m_rewardIcons.size() + 1), TRANSITION_LINEAR);
    m_bounce.AddSegment(1.0f, 0.6f, 0.3f, TRANSITION_QUAD_IN);
    m_bounce.AddSegment(0.6f, 1.1f, 0.1f, TRANSITION_QUAD_IN);
    m_bounce.AddSegment(1.1f, 1.0f, 0.05f, TRANSITION_QUAD_IN);
}

void CDailyQuestInfoPanel::AdvanceBounce()
{
    const float scale = m_bounce.GetValue();
    m_window->SetUniformScale(scale);
    const bool over = m_bounce.TakeEnd(); // a long frame may pass over the squash
    if (m_collecting && (scale < c_hidePartsBelow || over))
    {
        m_collecting = false;
        AnimateTexts(false, 1.0f, 0.0f);
    }
}
