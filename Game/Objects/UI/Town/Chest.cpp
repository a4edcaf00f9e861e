/*
 * Runs the daily chest: a button that is enabled while a reward waits and disabled until the next
 * local midnight. OpenReward starts the animations, moves the time in the profile and grants the
 * reward. Refresh runs after each step and derives the rest from the profile's time and the
 * server's clock, so the chest closes and fills again without being told. The stars' pointer also
 * tells whether the children still exist.
 */
#include "Game/Objects/UI/Town/Chest.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Platform/calendar.h"

namespace
{

constexpr unsigned int c_textChestLabel = 39;
constexpr int64_t c_longestWait = 2 * 24 * 60 * 60; // seconds; a chest that waits longer was opened by a wrong clock
constexpr float c_chestFrameMargin = 0.0001f;       // seconds; the two ends of a stage are one moment
constexpr float c_chestLabelScale = 0.75f;
constexpr float c_chestLabelAngle = -10.0f;
constexpr CRGBA c_chestNameColour = {154, 212, 0, 255};

void PlayToLastFrame(const CCompoundSprite& compound)
{
    // Stops a moment before the end, so that the last frame of this stage shows and not the first
    // of the next. A compound without an animation is left alone.
    if (CAnimationSystem* const animation = compound.GetAnimation())
        animation->PlayTo(animation->length - c_chestFrameMargin);
}

} // namespace

CChest::CChest(SCompoundSprite* definition, CGameSystemPointers* systems, float textScale, float labelOffset)
    : CCompoundSpriteButton(systems->input, "Chest", false, {}, definition), m_systems(systems),
      m_assetBag(*systems, "CChest"), m_labelTransition(systems->transitions)
{
    m_stars = AddNode<CCompoundSprite>(
        *this, CVec2(0.0f, RoundHalfUp(GetScaledHeight() * -0.5f)),
        systems->textureManager->LoadCompound(GetUILayoutFolder(), "money_chest_stars.json", false), nullptr);
    m_stars->SetSubCompoundsAnimationTime(c_chestFrameMargin);
    AddLabels(textScale, labelOffset);

    // Hidden for 3 seconds while the lid opens, then 0.2 to grow, 2 to stay and 0.2 to shrink: 5.4
    // seconds in all. It stays paused until OpenReward restarts it.
    m_labelTransition.AddSegment(0.0f, 0.0f, 3.0f, TRANSITION_LINEAR);
    m_labelTransition.AddSegment(0.0f, 1.0f, 0.2f, TRANSITION_BACK_OUT);
    m_labelTransition.AddSegment(1.0f, 1.0f, 2.0f, TRANSITION_LINEAR);
    m_labelTransition.AddSegment(1.0f, 0.0f, 0.2f, TRANSITION_BACK_IN);
    m_labelTransition.Pause();
    // Has to come last, since it uses the stars, the label and the transition.
    Refresh();
}

void CChest::AddLabels(float textScale, float labelOffset)
{
    const auto useFont = [this](const char* name)
    {
        // The bag is told of the font before the font is fetched.
        m_assetBag.StartUsing(CAssetBag::ASSET_FONT, name);
        return m_systems->fontManager->GetFont(name);
    };
    const CVec2 size(GetScaledWidth(), GetScaledHeight());
    auto* const name = AddNode<CBuildingName>(*this, m_systems->transitions, useFont("oetztype_30_black_stroke"), 0.0f);
    name->SetColour(c_chestNameColour);
    name->SetXY(0.0f, RoundHalfUp(size.y * 0.1f + labelOffset));
    name->ResetLetters();
    m_nameLabel = name;

    const std::shared_ptr<CFont> font = useFont("map_name_font");
    const CVec2 amountPlace(RoundHalfUp(size.x * -0.3f), RoundHalfUp(size.y * -0.2f));
    AddNode<CTextObject>(*this, amountPlace, font, "")->SetScale(textScale, textScale);
    m_chestLabel =
        AddNode<CTextObject>(*this, CVec2(0.0f, RoundHalfUp(-size.y)), font, m_systems->loc->GetText(c_textChestLabel));
    m_chestLabel->SetAngle(c_chestLabelAngle);
    m_chestLabel->SetVisible(false);
}

void CChest::OnDeleteChildren()
{
    // Process and ProcessTree test only this pointer before they touch any of the children.
    m_stars = nullptr;
    CCompoundSprite::OnDeleteChildren();
}

// The reward is already granted when this returns, so the caller must not grant it again.
CGameRewardData CChest::OpenReward()
{
    PlayToLastFrame(*this);
    // Back to the first frame before playing, so that a later opening shows the stars again from
    // the start.
    m_stars->SetTime(c_chestFrameMargin);
    PlayToLastFrame(*m_stars);
    for (CCompoundSprite* const star : m_stars->GetSubCompounds())
    {
        star->SetTime(c_chestFrameMargin);
        PlayToLastFrame(*star);
    }
    m_chestLabel->SetVisible(true);
    m_chestLabel->SetScale(0.0f, 0.0f);
    m_labelTransition.Restart();

    CPlayerProfileV1& player = *m_systems->profile;
    // From here on the chest counts as empty, and the next Refresh disables the button.
    player.Chest.NextTime = GetNextLocalMidnight(g_GameTime.GetServerSeconds());
    ++player.Chest.DaysInRow;
    // Asked for after the day is counted but before the reward index moves on. Keep this order, as
    // both are in the profile that the rewards go by.
    const CGameRewardData reward = m_systems->dailyRewardsManager->GetTodayChestReward();
    reward.Grant(player, *m_systems);
    ++player.Chest.ChestRewardIndex;
    C_GameSFXManager::GetInstance().Play(SOUND_CHEST);
    return reward;
}

void CChest::Process(const SGameTime& time)
{
    CCompoundSprite::Process(time);
    if (!m_stars)
        return;
    m_stars->Process(time);
    m_nameLabel->Process(time);
    Refresh();
}

void CChest::ProcessTree(const SGameTime& time)
{
    CCompoundSprite::ProcessTree(time);
    if (m_stars)
        Refresh();
}

void CChest::Refresh()
{
    // The transition goes from 0 to 1, so the label rests at 0.75. The back easing carries it a
    // little past that on the way.
    const float labelScale = m_labelTransition.GetValue() * c_chestLabelScale;
    m_chestLabel->SetScale(labelScale, labelScale);
    const CAnimationSystem* const stars = m_stars->GetAnimation();
    // The stars are seen only while their animation plays.
    m_stars->SetVisible(stars && stars->IsPlaying());

    const int64_t now = g_GameTime.GetServerSeconds();
    // A reference, so the correction below changes the profile itself.
    int64_t& nextTime = m_systems->profile->Chest.NextTime;
    // A time three days ahead, for example, is pulled back to the coming midnight. Without this
    // the chest would stay shut until the clock caught up.
    if (nextTime > now + c_longestWait)
        nextTime = GetNextLocalMidnight(now);
    const bool empty = now < nextTime;
    // Set only on a change, not in every frame.
    if (empty != IsInputDisabled())
        SetInputDisabled(empty);
    // A lid at rest shows its last frame when empty and its first when full. While it plays it is
    // left alone, or the opening would be cut short as soon as the time moved.
    if (CAnimationSystem* const lid = GetAnimation(); lid && !lid->IsPlaying())
        lid->SetTime(empty ? lid->length - c_chestFrameMargin : c_chestFrameMargin, false);
}
