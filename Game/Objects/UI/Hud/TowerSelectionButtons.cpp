/*
 * Runs one tower's entry in a scrolling list: box, icon, badge, marks, an animated preferred
 * marker and two stock counts. The owner reports changes through SetState, which switches the
 * marks and the icon's picture and tint. UpdateTouch settles the touched flag, and Process reads
 * it together with the state to scale the icon, and refreshes the counts. Drawing takes two
 * passes: Draw for the pictures and DrawOverlay for the counts, so the owner has to call both.
 */
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Conversions.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <utility>

namespace
{

constexpr CVec2 c_preferredMarkerPlace = {8.0f, -8.0f};
constexpr float c_countInset = 8.0f; // from the box's corner
constexpr CRGBA c_tooDearTint = {255, 0, 0, 255};
constexpr float c_justBeforeTheEnd = 0.00001f; // the end itself wraps round to the start

// At most one of the two markers is left visible. Each call starts the animation afresh, so
// repeated calls would hold it at its beginning.
void PlayMarker(CCompoundSprite& shown, CCompoundSprite& hidden)
{
    hidden.SetVisible(false);
    shown.SetVisible(true);
    if (CAnimationSystem* const animation = shown.GetAnimation())
        animation->Restart();
}

} // namespace

CTowerSelectionButtons::CTowerSelectionButtons(uint64_t towerType, SSpriteInfo* iconCell, SSpriteInfo* boxCell,
                                               std::string towerName, std::string iconName,
                                               CBasePositionableObject* badge, CGameSystemPointers* systems,
                                               const std::shared_ptr<CFont>& font)
    : towerType(towerType), towerName(std::move(towerName)), iconName(std::move(iconName)), m_systems(systems),
      m_state(eTowerButtonState::Unset), m_badge(badge), m_normalIcon(iconCell), m_pop(systems->transitions)
{
    if (boxCell)
        m_box = AddNode<CSprite>(*this, boxCell, false, 0.0f, 0.0f);
    if (iconCell)
    {
        m_icon = AddNode<CSprite>(*this, iconCell, false, 0.0f, 0.0f);
        // The item takes its size from the icon, not from the box.
        SetWH(m_icon->GetScaledWidth(), m_icon->GetScaledHeight());
    }
    if (badge)
        AddChild(badge);
    m_unavailableCross = AddMark("tower_unavailable_cross");
    m_lockedMark = AddMark("tower_locked");
    m_preferredIn = AddPreferredMarker("preferred_monkey_icon_in.json");
    m_preferredOut = AddPreferredMarker("preferred_monkey_icon_out.json");
    // The counts are placed by the box's corners, so without a box they have no text objects.
    if (font && m_box)
        CreateCounts(font);

    // Each segment begins at the value where the one before ended, so the icon's scale does not
    // jump. The whole takes 0.7 seconds and ends at 1.0, the resting scale that Process uses.
    m_pop.AddSegment(0.4f, 1.2f, 0.3f, TRANSITION_QUAD_OUT);
    m_pop.AddSegment(1.2f, 1.0f, 0.2f, TRANSITION_QUAD_IN_OUT);
    m_pop.AddSegment(1.0f, 1.1f, 0.1f, TRANSITION_QUAD_IN_OUT);
    m_pop.AddSegment(1.1f, 1.0f, 0.1f, TRANSITION_QUAD_IN_OUT);
    // The pop waits here until RevealIcon restarts it.
    m_pop.Pause();
}

CTowerSelectionButtons::~CTowerSelectionButtons()
{
    DeleteChildren();
}

CSprite* CTowerSelectionButtons::AddMark(const char* cell)
{
    CSprite* const mark =
        AddNode<CSprite>(*this, m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", cell), false, 0.0f, 0.0f);
    mark->SetVisible(false);
    return mark;
}

CCompoundSprite* CTowerSelectionButtons::AddPreferredMarker(const char* file)
{
    SCompoundSprite* const stage =
        m_systems->textureManager->LoadCompound("Assets/JSON/UILayout/Preferred Rodeva/", file, true);
    CCompoundSprite* const marker = AddNode<CCompoundSprite>(*this, c_preferredMarkerPlace, stage, nullptr);
    marker->SetVisible(false);
    return marker;
}

void CTowerSelectionButtons::CreateCounts(const std::shared_ptr<CFont>& font)
{
    // A half width of 40 puts the profile's count at x 32 and the game's at -32, both in the lower
    // corners.
    const float x = m_box->GetHalfWidth() - c_countInset;
    const float y = RoundHalfUp(m_box->GetHalfHeight() - c_countInset);
    m_profileCount.text = AddNode<CTextObject>(*this, CVec2(RoundHalfUp(x), y), font, "");
    m_gameCount.text = AddNode<CTextObject>(*this, CVec2(RoundHalfUp(-x), y), font, "");
    m_gameCount.text->SetColour(c_GoldText);
}

// The frame

void CTowerSelectionButtons::Draw(bool drawChildren)
{
    if (!inView)
        return;
    // The parts draw relative to this item, so its transform must be current first.
    UpdateTransform();
    // The order is back to front: the cross covers the icon, and the lock covers the badge. Absent
    // parts are null and are skipped.
    const std::initializer_list<CBasePositionableObject*> parts = {showBox ? m_box : nullptr, m_icon,
                                                                   m_unavailableCross, m_badge, m_lockedMark};
    for (CBasePositionableObject* const part : parts)
        if (part)
            part->Draw(drawChildren);
    for (CCompoundSprite* const marker : {m_preferredIn, m_preferredOut})
        if (marker)
            marker->Draw(true);
}

void CTowerSelectionButtons::DrawOverlay()
{
    for (const SCount* const count : {&m_profileCount, &m_gameCount})
        if (inView && count->shown != 0)
            count->text->Draw(true);
}

void CTowerSelectionButtons::SCount::Show(uint32_t count)
{
    // Without a text the stored count stays as it was, since the exchange is not reached.
    // Otherwise the text is rebuilt only when the number differs from the last one.
    if (text && std::exchange(shown, count) != count)
        text->SetText(std::to_string(count));
}

void CTowerSelectionButtons::Process(const SGameTime& time)
{
    if (!m_systems)
        return;
    m_profileCount.Show(GetProfileInventoryCount());
    m_gameCount.Show(GetGameInventoryCount());

    const bool offered = m_state == eTowerButtonState::Available || m_state == eTowerButtonState::CannotAfford;
    // A running pop wins over the touch scale. After it, a touched icon grows only when the tower
    // is on offer, even if it is too dear, and other icons rest at 1.
    const float scale = m_pop.IsRunning() ? m_pop.GetValue() : touched && offered ? touchScale : 1.0f;
    if (m_icon && m_icon->GetScale().x != scale)
        m_icon->SetScale(scale, scale);
    for (CCompoundSprite* const marker : {m_preferredIn, m_preferredOut})
        if (marker->IsVisible())
            marker->Process(time);
}

// A list also clips its items: what shows beyond its ends is not under the pointer.
void CTowerSelectionButtons::UpdateTouch(const SGameTime& time, const CVec2& point)
{
    // The hit test needs the item's present place, and scrolling may have moved it since the last
    // draw.
    UpdateTransform();
    CBaseScrollerItem::UpdateTouch(time, point);
    if (touched && owner)
    {
        // With a list 100 wide, a point 60 from its middle does not touch the item, even if the
        // item reaches that far.
        const CVec2 offset = point - owner->GetAbsolutePosition();
        touched = std::abs(offset.x) <= owner->GetHalfWidth() && std::abs(offset.y) <= owner->GetHalfHeight();
    }
}

// State

SSpriteInfo* CTowerSelectionButtons::GetGreyedIcon()
{
    // Looked up on first need and then kept, but a null result is looked up again at the next
    // call.
    if (!m_greyedIcon)
        m_greyedIcon = m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", iconName + "_greyed");
    return m_greyedIcon;
}

void CTowerSelectionButtons::SetState(eTowerButtonState state)
{
    // Calls that repeat the state end here, so the owner may report it as often as it likes.
    // Without systems the stored state does not change either.
    if (!m_systems || std::exchange(m_state, state) == state)
        return;
    m_unavailableCross->SetVisible(state == eTowerButtonState::NotAllowed);
    m_lockedMark->SetVisible(state == eTowerButtonState::Locked);
    if (!m_icon)
        return;
    const bool tooDear = state == eTowerButtonState::CannotAfford;
    // A tower that is too dear is greyed and tinted red, a locked one is only greyed, and one that
    // is not allowed keeps its normal picture under the cross.
    m_icon->SetSpriteInfo(tooDear || state == eTowerButtonState::Locked ? GetGreyedIcon() : m_normalIcon);
    m_icon->SetColour(tooDear ? c_tooDearTint : c_White);
}

void CTowerSelectionButtons::HideIcon()
{
    if (m_icon)
        m_icon->SetVisible(false);
}

void CTowerSelectionButtons::RevealIcon(bool popIn)
{
    // An icon that already shows is left alone, so repeated calls do not start the pop again.
    if (!m_icon || m_icon->IsVisible())
        return;
    m_icon->SetVisible(true);
    if (!popIn)
        return;
    m_pop.Restart();
    // Applies the first scale, 0.4, at once, or the icon could be drawn at its old size before the
    // next Process.
    m_icon->SetScale(m_pop.GetValue(), m_pop.GetValue());
}

bool CTowerSelectionButtons::IsIconShown() const
{
    return m_icon && m_icon->IsVisible();
}

bool CTowerSelectionButtons::HasInventories() const
{
    // In a challenge both counts come out as 0, so DrawOverlay leaves them out.
    return m_systems && m_systems->currentGame && m_systems->currentGame->GameType != eGameType::Challenge;
}

uint32_t CTowerSelectionButtons::GetProfileInventoryCount() const
{
    return HasInventories() && m_systems->profile ? m_systems->profile->GetTowerInventoryAmount(towerType) : 0;
}

uint32_t CTowerSelectionButtons::GetGameInventoryCount() const
{
    return HasInventories() ? Truncate<uint32_t>(m_systems->currentGame->GetInventoryAmount(towerType)) : 0;
}

void CTowerSelectionButtons::PlayPreferredIn()
{
    PlayMarker(*m_preferredIn, *m_preferredOut);
}

void CTowerSelectionButtons::PlayPreferredOut()
{
    PlayMarker(*m_preferredOut, *m_preferredIn);
}

void CTowerSelectionButtons::ShowPreferredIn()
{
    // Goes straight to the finished look: this call makes the marker visible and hides the other
    // one, then the animation is stopped and set close to its end. A length of 0.5 gives time
    // 0.49999.
    PlayPreferredIn();
    if (CAnimationSystem* const animation = m_preferredIn->GetAnimation())
    {
        animation->Stop();
        m_preferredIn->SetTime(animation->length - c_justBeforeTheEnd);
    }
}

bool CTowerSelectionButtons::IsPreferredShown() const
{
    return m_preferredIn && m_preferredIn->IsVisible();
}
