/*
 * Builds two kinds of reward icon and animates them. The plain one is set up once, and after that
 * its glow is all that moves. The win tile is built at scale zero with both its transitions
 * paused; Start lets the pop-in run, and Process feeds its value to the icon and the texts until
 * it ends. Arrive then hands the icon over to the looping pulse and sets off the sparkles. After
 * the children are deleted m_icon is null, and Process and Draw do nothing.
 */
#include "Game/Objects/UI/Rewards/RewardItems.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"

#include <algorithm>

namespace
{

constexpr CRGBA c_firstAmountColour = {72, 184, 255, 255};
constexpr CRGBA c_secondAmountColour = {255, 204, 0, 255};
constexpr float c_amountGap = 2.0f; // a text is only as high as its letters
constexpr float c_tileWaitSeconds = 0.3f;
constexpr float c_tilePopSeconds = 0.3f;
constexpr float c_tilePulseSeconds = 1.0f;

} // namespace

CRewardItem::CRewardItem(const CGameSystemPointers& systems, CSprite* icon, int32_t amount, const std::string& format,
                         SPRITE_ALIGNMENT textAlignment, bool glows, const std::shared_ptr<CFont>& font,
                         const CRGBA& colour)
{
    if (glows)
    {
        SCompoundSprite* const glow = systems.textureManager->LoadCompound(
            "Assets/JSON/ScreenDefinitions/MapSelectScreen/", "unlock_rotating_glow_compoundsprite.json", false);
        m_glow = AddNode<CCompoundSprite>(*this, CVec2(), glow, nullptr);
        m_glow->SetAnimationTime(0.0f);
        m_glow->SetUniformScale(0.45f);
    }
    AddChild(icon);
    icon->SetUniformScale(0.5f);
    auto* const text = AddNode<CTextObject>(*this, CVec2(0.0f, 18.0f), font, StringHelper::Format(format, amount));
    text->SetHorizontalAlignment(textAlignment);
    text->SetColour(colour);
    text->SetUniformScale(0.9f);
}

// ProcessTree is sent here too, so of the children the glow alone gets the time.
void CRewardItem::Process(const SGameTime& time)
{
    if (m_glow)
        m_glow->Process(time);
}

CWinRewardItem::CWinRewardItem(const CGameSystemPointers& systems, CSprite* icon, const std::shared_ptr<CFont>& font,
                               const std::string& firstText, const std::string& secondText, SSpriteInfo* sparkle,
                               int fadeTransition, bool alwaysFollowFade, float pulseLow, float pulseHigh)
    : m_transitions(systems.transitions), m_icon(icon), m_popIn(m_transitions), m_pulse(m_transitions),
      m_sparkles(sparkle, 40, {1.0f, 0.2f}, {100.0f, 50.0f}), m_fadeTransition(fadeTransition),
      m_alwaysFollowFade(alwaysFollowFade)
{
    AddChild(m_icon);
    m_icon->SetUniformScale(0.0f);
    m_textHolder = AddNode<CBasePositionableObject>(*this);
    m_textHolder->SetY(40.0f);
    m_textHolder->SetUniformScale(0.0f);
    m_firstText = AddNode<CTextObject>(*m_textHolder, font, firstText);
    m_firstText->SetColour(c_firstAmountColour);
    m_secondText = AddNode<CTextObject>(*m_textHolder, font, secondText);
    m_secondText->SetColour(c_secondAmountColour);
    // With a single text, or two equal ones, the first stays in the middle of the holder and gets
    // no stroke.
    m_secondText->SetVisible(!secondText.empty() && secondText != firstText);
    if (m_secondText->IsVisible())
        StrikeFirstText(systems.textureManager->GetSpriteInfoPtr("congrats_rewards_popup", "stroke_yellow"));

    // The tile waits at zero and then grows, so it arrives 0.3 + 0.3 = 0.6 seconds after Start.
    m_popIn.AddSegment(0.0f, 0.0f, c_tileWaitSeconds, TRANSITION_BOUNCE_IN);
    // The texts keep this end value, while the icon goes on to the pulse. A pulseHigh of 1.2
    // leaves them at 1, one of 0.8 at 0.8.
    m_popIn.AddSegment(0.0f, std::min(pulseHigh, 1.0f), c_tilePopSeconds, TRANSITION_BACK_OUT);
    m_popIn.Pause();
    m_pulse.Play(pulseLow, pulseHigh, c_tilePulseSeconds, TRANSITION_BACK_AND_FORTH);
    m_pulse.SetLooping();
    m_pulse.Pause();
}

// Both texts are refreshed before they are measured. With heights of 20 they go to -12 and 12. The
// stroke is stretched to the first text's width plus 4: for a text of 60 and a stroke of 32 the
// scale is 64 / 32 = 2. A stroke without width is not stretched, as that would divide by zero.
void CWinRewardItem::StrikeFirstText(SSpriteInfo* stroke)
{
    m_firstText->RefreshVertices();
    m_secondText->RefreshVertices();
    m_firstText->SetY(-0.5f * m_firstText->GetScaledHeight() - c_amountGap);
    m_secondText->SetY(0.5f * m_secondText->GetScaledHeight() + c_amountGap);
    CSprite* const strike = AddNode<CSprite>(*m_textHolder, stroke, false, 0.0f, m_firstText->GetY() + 2.0f);
    if (strike->GetWidth() > 0.0f)
        strike->SetScaleX((m_firstText->GetScaledWidth() + 4.0f) / strike->GetWidth());
}

void CWinRewardItem::Start()
{
    m_started = true;
    m_popIn.Resume();
}

void CWinRewardItem::Process(const SGameTime& time)
{
    // The text pointers are as dead as the icon once the children are gone, so this test guards
    // them as well.
    if (!m_icon)
        return;
    m_textHolder->SetUniformScale(m_popIn.GetValue());
    FollowFade();
    m_sparkles.Process(time.frameTime);
    if (!m_arrived && m_popIn.IsFinished())
        Arrive();
    m_icon->SetUniformScale((m_arrived ? m_pulse : m_popIn).GetValue());
}

// Unless the fade is followed for good, the alpha stays at the value last read when the transition
// stops.
void CWinRewardItem::FollowFade()
{
    if (m_fadeTransition <= 0 || !(m_alwaysFollowFade || m_transitions->IsTransitionRunning(m_fadeTransition)))
        return;
    const float alpha = m_transitions->GetValue(m_fadeTransition);
    m_icon->SetAlpha(alpha);
    m_firstText->SetAlpha(alpha);
    m_secondText->SetAlpha(alpha);
}

void CWinRewardItem::Arrive()
{
    m_arrived = true;
    m_pulse.Resume();
    m_sparkles.CelebrateAt(GetAbsolutePosition());
}

// The children are drawn by hand to get the sparkles over the icon and under the texts.
void CWinRewardItem::Draw(bool)
{
    if (!m_icon || !IsVisible())
        return;
    UpdateTransform();
    m_icon->Draw(true);
    m_sparkles.Draw();
    m_textHolder->Draw(true);
}
