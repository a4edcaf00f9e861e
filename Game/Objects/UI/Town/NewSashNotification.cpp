/*
 * Marks a menu entry as new in two stages: a star above a hidden count, then, once the star's
 * animation has run out, the count with a flare that is hidden when it stops. PlayBurst starts the
 * change, either called directly or by Process when playDelay runs down, and Process does the rest
 * by watching the animations. The dot is simpler: a sprite with a number that can be set.
 */
#include "Game/Objects/UI/Town/NewSashNotification.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr float c_sashCountScale = 1.5f; // sashes are shown small
constexpr CRGBA c_dotCountColour = {255, 0, 22, 255};

// A compound without an animation counts as at rest, so nothing waits for an end that cannot come.
bool IsAtRest(const CCompoundSprite& compound)
{
    return !compound.GetAnimation() || compound.GetAnimation()->playState == CAnimationSystem::STOPPED;
}

} // namespace

CNewSashNotification::CNewSashNotification(CTextureManager* textures, const std::shared_ptr<CFont>& font,
                                           uint32_t count)
{
    const auto addStage = [&](const char* file, CVec2 position)
    {
        return AddNode<CCompoundSprite>(*this, position, textures->LoadCompound("Assets/JSON/UILayout/", file, false),
                                        nullptr);
    };
    m_unlockFlare = addStage("padlock_unlock_flare.json", {});
    m_unlockFlare->SetVisible(false);
    AddNode<CSprite>(*this, textures->GetSpriteInfoPtr("shared_sheet", "new_sash"), false, 0.0f, 0.0f);
    m_countText = AddNode<CTextObject>(*this, CVec2(-2.0f, -1.0f), font, std::to_string(count));
    m_countText->SetScale(c_sashCountScale, c_sashCountScale);
    m_countText->SetVisible(false);
    m_starAnimation = addStage("new_sash_star_animation.json", {-1.0f, -1.0f});
}

void CNewSashNotification::OnDeleteChildren()
{
    // Process tests the star alone before it uses all three, so they have to be cleared together.
    m_unlockFlare = m_starAnimation = nullptr;
    m_countText = nullptr;
}

void CNewSashNotification::PlayBurst()
{
    if (m_starAnimation && m_starAnimation->GetAnimation())
        m_starAnimation->GetAnimation()->Restart();
}

void CNewSashNotification::Process(const SGameTime& time)
{
    if (!m_starAnimation)
        return;
    // A burst that has not begun is at rest too, but near its start.
    const CAnimationSystem* const burst = m_starAnimation->GetAnimation();
    // A star that waits and one that has burst are both stopped, and the time tells them apart:
    // with a length of 1 s, stopped at 0 still waits, stopped at 1 is done. Hiding the star keeps
    // this block from running again.
    if (m_starAnimation->IsVisible() && IsAtRest(*m_starAnimation) && (!burst || burst->time > burst->length * 0.5f))
    {
        m_starAnimation->SetVisible(false);
        m_countText->SetVisible(true);
        m_unlockFlare->SetVisible(true);
        if (CAnimationSystem* const flare = m_unlockFlare->GetAnimation())
            flare->Restart();
    }
    if (IsAtRest(*m_unlockFlare))
        m_unlockFlare->SetVisible(false);

    // The delay is lowered only while it is above 0, so it fires once: 0.02 s left and a frame of
    // 0.03 s give -0.01, which starts the burst and is set back to 0.
    if (playDelay > 0.0f && (playDelay -= time.frameTime) <= 0.0f)
    {
        playDelay = 0.0f;
        PlayBurst();
    }
}

CNotificationDot::CNotificationDot(float x, float y, SSpriteInfo* cell, const std::shared_ptr<CFont>& font)
    : CSprite(cell, false, x, y), m_countText(AddNode<CTextObject>(*this, font, "0"))
{
    m_countText->SetColour(c_dotCountColour);
}

void CNotificationDot::SetCount(int count)
{
    m_count = count;
    m_countText->SetText(std::to_string(count));
}
