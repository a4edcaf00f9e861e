/*
 * Builds, draws and animates one card of the track selection. The constructor hangs pictures,
 * frame, medals and padlock on a front layer, badges and the mastery banner on a back one, and
 * ends in SetLocked, which gives them their first state. Later calls from the screen set flags,
 * queue medals or start transitions, and Process turns these into scales, angles and alphas frame
 * by frame. A medal must be queued before StartMedalReveal, and it is taken from the set that is
 * current then.
 */
#include "Game/Objects/UI/Selection/MapSelectItem.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/TransitionHelper.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Selection/TrackBadges.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Objects/UI/SparkleBurst.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr CVec2 c_flamesPlace = {-20.0f, -30.0f};
constexpr CVec2 c_masteryBannerPlace = {0.0f, -45.0f};
constexpr CVec2 c_padlockPlace = {0.0f, -15.0f};
constexpr CVec2 c_unlockTextPlace = {0.0f, 10.0f};
constexpr float c_unlockTextMargin = 30.0f;
constexpr CRGBA c_lockedTint = {175, 175, 175, 255};

constexpr CVec2 c_firstPinPlace = {-35.0f, 40.0f};
constexpr float c_medalScale = 0.75f;
constexpr float c_widestSwing = 45.0f;
constexpr float c_revealPeak = 1.5f;

constexpr float c_wobbleSeconds = 1.0f;
constexpr float c_wobbleSpeed = 120.0f; // degrees a second
constexpr float c_wobbleAngle = 10.0f;

// Indexed by the column of CMedalRow, so it needs an entry for each column. ShowMedals tests the
// values as bits of a mask, and CreateMedals builds cell names from the strings.
constexpr struct
{
    eMedal medal;
    const char* name;
} c_cardMedals[] = {{MEDAL_REVERSE, "reverse"}, {MEDAL_BRONZE, "bronze"},         {MEDAL_SILVER, "silver"},
                    {MEDAL_GOLD, "gold"},       {MEDAL_DOROVEDIDI, "dorovedidi"}, {MEDAL_CLASSIC, "classic"}};

// Dips below 0 before it rises to 1: a card under the pointer gives way a little.
float EaseFocus(float focus)
{
    // With this value the curve is below 0 up to a focus of about 0.72. At 0.5 it gives 0.25 *
    // (1.797 - 2.595), about -0.2, which makes the card 1% smaller.
    constexpr float overshoot = 2.5949094f;
    return focus * focus * ((overshoot + 1.0f) * focus - overshoot);
}

} // namespace

CMapSelectItem::CMapSelectItem(CGameSystemPointers* systems, SSpriteInfo* placeholderInfo, SSpriteInfo* thumbInfo,
                               SMapSelectInfo info, bool coop, const std::string& borderName)
    : m_systems(systems), m_info(std::move(info)), m_coop(coop), m_frontLayer(AddNode<CBasePositionableObject>(*this)),
      m_backLayer(AddNode<CBasePositionableObject>(*this)),
      m_medalSet(systems->profile->Mastery.Enabled && !coop ? MEDALS_MASTERY : MEDALS_NORMAL),
      m_reveal(systems->transitions), m_presentFade(systems->transitions), m_wobbleTime(c_wobbleSeconds)
{
    const CVec2 size = thumbInfo ? CVec2(thumbInfo->spriteWidth, thumbInfo->spriteHeight)
                                 : (coop ? systems->coopTrackList : systems->trackList).GetSize();
    CreatePictures(placeholderInfo, thumbInfo, size);
    m_frontLayer->AddChild(NewLayout(*systems, borderName));
    m_flames = AddSprite(*m_frontLayer, "flames", "flames", c_flamesPlace);
    m_flames->SetVisible(m_info.difficulty == TRACK_GROUP_EXTREME);
    m_badges = AddNode<CTrackBadges>(*m_backLayer, systems, m_info.mapName, size);
    m_masteryBanner = AddSprite(*m_backLayer, "map_select", "mastery_banner", c_masteryBannerPlace);
    m_masteryBanner->SetVisible(false);
    CreateMedals();

    m_padlock = AddSprite(*m_frontLayer, "shared_sheet", "padlock_shared", c_padlockPlace);
    m_titleText = AddNode<CTextObject>(*m_frontLayer, c_unlockTextPlace,
                                       systems->fontManager->GetFont("oetztype_24_black_stroke"), "");
    m_titleText->SetAlignment(SA_CENTRE, SA_TOP);
    m_titleText->SetWrapWidth(size.x - c_unlockTextMargin);
    if (m_info.hideWhileLocked)
    {
        m_present = NewLayout(*systems, "map_select_present.json");
        m_frontLayer->AddChild(m_present);
    }
    // Comes last because it writes to the badges, padlock, text, pictures and present made above.
    SetLocked(false);
}

CMapSelectItem::~CMapSelectItem()
{
    DeleteChildren();
}

CSprite* CMapSelectItem::AddSprite(CBasePositionableObject& parent, const char* sheet, const std::string& cell,
                                   CVec2 place)
{
    return AddNode<CSprite>(parent, m_systems->textureManager->GetSpriteInfoPtr(sheet, cell), false, place.x, place.y);
}

void CMapSelectItem::CreatePictures(SSpriteInfo* placeholderInfo, SSpriteInfo* thumbInfo, CVec2 size)
{
    if (thumbInfo)
        m_mapImage = AddNode<CSprite>(*m_frontLayer, thumbInfo, false, 0.0f, 0.0f);
    if (!placeholderInfo)
        return;
    m_placeholder = AddNode<CSprite>(*m_frontLayer, placeholderInfo, false, 0.0f, 0.0f);
    // Each axis is stretched by itself: a preview of 100 by 80 on a card of 200 by 120 gets 2.0
    // and 1.5.
    m_placeholder->SetScale(size.x / m_placeholder->GetWidth(), size.y / m_placeholder->GetHeight());
}

void CMapSelectItem::CreateMedals()
{
    m_medalRow = AddNode<CMedalRow>(*m_frontLayer, *m_systems->textureManager, c_firstPinPlace, 1.0f);
    for (size_t column = 0; column < CMedalRow::c_columns; ++column)
    {
        const auto addMedal = [&](const std::string& cell)
        {
            CSprite* const medal = m_medalRow->AddMedal(column, cell);
            medal->SetUniformScale(c_medalScale);
            return medal;
        };
        const std::string name = c_cardMedals[column].name;
        // Column 3 gives gold_medal and mastery_gold_medal, or gold_coop_medal alone on a co-op
        // card. The mastery slot then stays null, so users of m_medals must test the pointer.
        m_medals[column][MEDALS_NORMAL] = addMedal(name + (m_coop ? "_coop_medal" : "_medal"));
        if (!m_coop)
            m_medals[column][MEDALS_MASTERY] = addMedal("mastery_" + name + "_medal");
    }
}

CTexture* CMapSelectItem::GetThumbnailTexture() const
{
    return m_mapImage ? m_mapImage->GetSpriteInfo()->texture : nullptr;
}

// What the screen tells it

void CMapSelectItem::SetLocked(bool locked, const std::string& unlockText)
{
    m_locked = locked;
    // The medal set is read at this moment, so after SetMedalSet the badges follow at the next
    // SetLocked. An event's card is in no track group and keeps full badges unless it is locked.
    m_badges->SetCompact(locked || (m_medalSet != MEDALS_NORMAL && IsTrackGroup(m_info.difficulty)));
    m_padlock->SetVisible(locked);
    m_titleText->SetVisible(locked);
    m_titleText->SetText(unlockText);
    for (CSprite* const picture : {m_placeholder, m_mapImage, m_flames})
    {
        if (picture)
            picture->SetColour(locked ? c_lockedTint : c_White);
    }
    if (!m_present)
        return;
    // Breaks off an unwrapping that is under way and restores the alpha it had lowered. The
    // present shows until the profile holds the gift's mark. Unwrap does not set that mark, so
    // without it the next SetLocked wraps the card again.
    m_unwrapping = false;
    m_present->SetVisible(locked || !m_systems->profile->IsScreenHelpViewed(GetGiftMark(m_info.mapName, m_coop)));
    m_present->SetAlphaRecursive(1.0f);
}

void CMapSelectItem::SetOverlay(CSprite* overlay)
{
    m_overlay = overlay;
    AddChild(overlay);
}

void CMapSelectItem::ShowMasteryBanner(bool shown)
{
    m_masteryBanner->SetVisible(shown);
}

void CMapSelectItem::SetMedalSet(eMedalSet set)
{
    // ShowMedals works on m_medalSet, so the old set must be cleared before the member changes.
    if (set != m_medalSet)
        ShowMedals(0);
    m_medalSet = set;
}

void CMapSelectItem::ShowMedals(int32_t medalMask)
{
    for (size_t column = 0; column < CMedalRow::c_columns; ++column)
    {
        if (CSprite* const medal = m_medals[column][m_medalSet])
            medal->SetVisible((medalMask & c_cardMedals[column].medal) != 0);
    }
}

void CMapSelectItem::HideMedals()
{
    m_medalRow->SetVisible(false);
}

void CMapSelectItem::SwingMedals(float degrees)
{
    m_medalRow->Swing(degrees, c_widestSwing);
}

// Compares for equality, unlike ShowMedals: one call queues one medal, not a mask. It changes the
// scale and not the visibility, so the medal must also be shown through ShowMedals to be seen
// popping in.
void CMapSelectItem::QueueMedalReveal(int32_t medal)
{
    for (size_t column = 0; column < CMedalRow::c_columns; ++column)
    {
        CSprite* const sprite = m_medals[column][m_medalSet];
        if (c_cardMedals[column].medal != medal || !sprite)
            continue;
        sprite->SetUniformScale(0.0f);
        m_revealMedals.push_back(sprite);
    }
}

void CMapSelectItem::StartMedalReveal()
{
    if (m_revealMedals.empty())
        return;
    // The flat first part holds the medals at scale 0 for 0.5, then they grow to 1.5 times their
    // size in 0.15. AdvanceMedalReveal starts the settling as a second run.
    m_reveal.Play(0.0f, 0.0f, 0.5f, TRANSITION_LINEAR);
    m_reveal.AddSegment(0.0f, c_revealPeak, 0.15f, TRANSITION_QUAD_IN);
    m_revealStarted = true;
    m_revealBurstDone = false;
    if (SSpriteInfo* const cell = FindSparkleCell(*m_systems); cell && !m_sparkles)
        m_sparkles = std::make_unique<CSparkleBurst>(cell, 40, SSpread{1.0f, 0.2f}, SSpread{100.0f, 50.0f});
}

bool CMapSelectItem::IsWrapped() const
{
    return m_present && m_present->IsVisible();
}

void CMapSelectItem::Unwrap()
{
    // A second call during the fade is ignored, or the fade would start anew. IsWrapped stays true
    // until FadePresent hides the present.
    if (!IsWrapped() || std::exchange(m_unwrapping, true))
        return;
    m_presentFade.Play(0.0f, 0.0f, 0.5f, TRANSITION_LINEAR);
    m_presentFade.AddSegment(0.0f, 1.0f, 1.0f, TRANSITION_QUAD_IN);
}

// The frame

void CMapSelectItem::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    UpdateTransform();
    if (inView)
    {
        const CTexture* const thumbnail = GetThumbnailTexture();
        // Tested at each draw, so the swap needs no call from the loader. Until the texture is
        // ready and has a GL name of its own, the placeholder stays.
        const bool loaded = thumbnail && thumbnail->state == eTextureState::Ready && thumbnail->GetOwnGLName() != 0;
        if (m_mapImage)
            m_mapImage->SetVisible(loaded);
        if (m_placeholder)
            m_placeholder->SetVisible(!loaded);
        m_frontLayer->Draw(drawChildren);
        // Drawn after the front layer in spite of its name, and with its children even if
        // drawChildren is false.
        m_backLayer->Draw(true);
        DrawOverlay();
    }
    if (m_sparkles)
        m_sparkles->Draw();
}

void CMapSelectItem::DrawOverlay()
{
    if (m_overlay && inView)
        m_overlay->Draw(true);
}

void CMapSelectItem::Process(const SGameTime& time)
{
    ScaleByDistance();
    if (time.frameTime == 0.0f) // the scroller has only been moved
        return FadeOverlay();
    // Badges stand still out of view, while the reveal, the fade and the wobble below run on.
    if (inView)
        m_badges->ProcessTree(time);
    AdvanceMedalReveal();
    FadePresent();
    if (m_sparkles)
        m_sparkles->Process(time.frameTime);
    m_medalRow->SwingBack();
    FadeOverlay();
    AdvanceWobble(time.frameTime);
}

void CMapSelectItem::AdvanceMedalReveal()
{
    if (!m_revealStarted)
        return;
    for (CSprite* const medal : m_revealMedals)
        medal->SetUniformScale(c_medalScale * m_reveal.GetValue());
    if (!m_reveal.IsFinished())
        return;
    // Reached at the end of both runs. After the growth the exchange yields false, so the burst
    // and the settling from 1.5 to 1 follow. After the settling it yields true, and the queue is
    // emptied with the medals at 0.75.
    if (std::exchange(m_revealBurstDone, true))
    {
        m_revealMedals.clear();
        m_revealStarted = false;
        return;
    }
    m_reveal.Play(c_revealPeak, 1.0f, 0.1f, TRANSITION_QUAD_IN_OUT);
    for (CSprite* const medal : m_revealMedals)
    {
        if (m_sparkles)
            m_sparkles->BurstAt(medal->GetAbsolutePosition());
    }
}

void CMapSelectItem::FadePresent()
{
    if (!m_unwrapping)
        return;
    m_present->SetAlphaRecursive(1.0f - m_presentFade.GetValue());
    // Flag and visibility end together, so later frames leave the present alone.
    m_unwrapping = !m_presentFade.IsFinished();
    m_present->SetVisible(m_unwrapping);
}

void CMapSelectItem::ScaleByDistance()
{
    // Half a screen from the middle gives 0.75, and with full focus 0.75 * 1.05 = 0.7875. From two
    // screens on the scale is held at 0, as a negative one would mirror the card.
    const float screens = std::abs(pixelOffset) / static_cast<float>(CScreenSettings::GetInstance().width);
    const float scale = std::max(0.0f, 1.0f - 0.5f * screens) * (1.0f + 0.05f * EaseFocus(focus));
    if (scale != m_scale.x)
        SetUniformScale(scale);
}

void CMapSelectItem::FadeOverlay()
{
    const float alpha = 1.0f - focus;
    // The remembered alpha starts at -1, which no focus from 0 to 1 yields, so the first overlay
    // is sure to get its alpha. Afterwards the tree is walked only on a change.
    if (m_overlay && std::exchange(m_overlayAlpha, alpha) != alpha)
        SetTreeAlpha(m_overlay, alpha);
}

void CMapSelectItem::AdvanceWobble(float frameTime)
{
    m_wobbleTime += frameTime;
    const float angle = m_padlock->GetAngle();
    const float turn = c_wobbleSpeed * frameTime;
    // WobblePadlock sets the time to 0 and so opens this branch for a second. Afterwards the
    // padlock turns back and lands on 0 itself: from 3 degrees with a turn of 2 it goes to 1, then
    // to 0.
    if (m_wobbleTime < c_wobbleSeconds)
    {
        const float next = std::clamp(angle + (m_wobbleRising ? turn : -turn), -c_wobbleAngle, c_wobbleAngle);
        m_padlock->SetAngle(next);
        // The clamp returns the limit itself, so this comparison is exact.
        if (std::abs(next) == c_wobbleAngle)
            m_wobbleRising = next < 0.0f;
    }
    else if (angle != 0.0f)
        m_padlock->SetAngle(angle - std::clamp(angle, -turn, turn));
}
