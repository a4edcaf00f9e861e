#include "Game/Objects/UI/Odyssey/OdysseyTrackInfoScrollerItem.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/BasePointers.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Odyssey/OdysseyKit.h"
#include "Game/Objects/UI/ScissorObject.h"

#include <cmath>
#include <optional>

namespace
{

constexpr float c_islandLabelY = 30.0f;
constexpr float c_islandLabelDelay = 0.5f; // when no ship is waited for
constexpr float c_islandThumbnailAngle = -4.0f;
constexpr float c_medalIslandX = 80.0f;
constexpr float c_mooredShipX = 6.0f;

} // namespace

COdysseyTrackInfoScrollerItem::COdysseyTrackInfoScrollerItem(const IBasePointers& services, CSprite* thumbnail,
                                                             CVec2 contentOffset)
    : m_services(services), m_content(AddNode<CBasePositionableObject>(*this)), m_mainSprite(thumbnail)
{
    m_content->SetXY(contentOffset);
    m_content->AddChild(thumbnail);
}

COdysseyTrackInfoScrollerItem::COdysseyTrackInfoScrollerItem(const IBasePointers& services,
                                                             const std::string& layoutFile, CVec2 contentOffset)
    : m_services(services), m_content(AddNode<CBasePositionableObject>(*this))
{
    m_content->SetXY(contentOffset);
    m_mainSprite = m_medalCompound =
        AddOdysseyLayout(services, *m_content, layoutFile, {c_medalIslandX, -contentOffset.y});
    m_medalCompound->SetTime(0.0f);
}

void COdysseyTrackInfoScrollerItem::BuildVisuals(int islandCount)
{
    if (!m_medalCompound)
        BuildIsland(index == islandCount - 2);
    m_tick = AddNode<CSprite>(*m_content, m_services.textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_tick"),
                              false, std::trunc(0.5f * m_mainSprite->GetScaledWidth()), m_mainSprite->GetHalfHeight());
    const float sideY = std::copysign(std::trunc(0.25f * m_mainSprite->GetScaledHeight()), m_content->GetY());
    BuildShip(sideY);
    m_glow = AddLoopingOdysseyLayout(m_services, *m_content, "odyssey_map_glow.json", {0.0f, sideY});
}

// The wake is drawn leading upwards.
void COdysseyTrackInfoScrollerItem::BuildIsland(bool isLastMap)
{
    m_mainSprite->SetAngle(c_islandThumbnailAngle);
    m_islandBase = AddNode<CSprite>(*m_content,
                                    m_services.textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_map_island"),
                                    false, 0.0f, 0.0f);
    m_trail = AddOdysseyLayout(m_services, *m_content,
                               isLastMap ? "odyssey_island_trail_end.json" : "odyssey_island_trail.json");
    if (m_content->GetY() < 0.0f)
        m_trail->SetScale(1.0f, -1.0f);
}

// The ship is drawn coming from below.
void COdysseyTrackInfoScrollerItem::BuildShip(float sideY)
{
    if (index == 0)
        m_ship = AddOdysseyLayout(m_services, *m_content, "odyssey_ship_start.json",
                                  {-2.0f * m_mainSprite->GetScaledWidth(), 0.0f});
    else if (m_medalCompound)
        m_ship = AddOdysseyLayout(m_services, *m_content, "odyssey_ship_move_end.json",
                                  {c_medalIslandX - m_content->GetX(), -sideY});
    else
        m_ship = AddOdysseyLayout(m_services, *m_content, "odyssey_ship_move_2.json", {c_mooredShipX, sideY});
    if (m_content->GetY() > 0.0f)
        m_ship->SetScale(1.0f, -1.0f);
}

void COdysseyTrackInfoScrollerItem::SetUpperLabel(const std::shared_ptr<CFont>& font, const std::string& text)
{
    SetLabel(m_labels[0], -c_islandLabelY, font, text);
}

void COdysseyTrackInfoScrollerItem::SetLowerLabel(const std::shared_ptr<CFont>& font, const std::string& text)
{
    SetLabel(m_labels[1], c_islandLabelY, font, text);
}

void COdysseyTrackInfoScrollerItem::SetLabel(CBuildingName*& label, float y, const std::shared_ptr<CFont>& font,
                                             const std::string& text)
{
    delete label;
    label = AddNode<CBuildingName>(*m_content, m_services.transitions, font, 0.0f);
    label->SetY(y);
    label->SetName(text);
    label->ResetLetters();
}

void COdysseyTrackInfoScrollerItem::PlayArrival(bool animateShipArrival)
{
    float labelDelay = c_islandLabelDelay;
    if (CAnimationSystem* const voyage = m_ship->GetAnimation(); voyage && animateShipArrival)
    {
        voyage->PlayChildrenLooping();
        voyage->SetTime(m_medalCompound ? 0.5f * voyage->length : 0.0f, false);
        voyage->PlayOnce(false);
        labelDelay = voyage->length;
    }
    else
        ShowLastFrame(*m_ship);
    for (CBuildingName* const label : m_labels)
    {
        if (!label)
            continue;
        label->popInDelay = labelDelay;
        label->StartLetterTransitions();
    }
    m_arrivalStarted = true;
}

void COdysseyTrackInfoScrollerItem::FinishIslandAnimation(bool immediate)
{
    if (!m_medalCompound || !m_medalCompound->GetAnimation())
        return;
    if (immediate)
        ShowLastFrame(*m_medalCompound);
    else
        m_medalCompound->GetAnimation()->PlayOnce(false);
}

bool COdysseyTrackInfoScrollerItem::IsAnimating() const
{
    if (m_ship && IsPlaying(*m_ship))
        return true;
    if (!m_medalCompound || !IsPlaying(*m_medalCompound))
        return false;
    const CAnimationSystem& rise = *m_medalCompound->GetAnimation();
    return rise.time <= 0.5f * rise.length;
}

void COdysseyTrackInfoScrollerItem::Process(const SGameTime& time)
{
    if (!m_mainSprite || !m_ship)
        return;
    if (IsPlaying(*m_ship))
        m_ship->Process(time);
    if (Glows())
        m_glow->Process(time);
    if (m_medalCompound)
        m_medalCompound->Process(time);
    for (CBuildingName* const label : m_labels)
    {
        if (label)
            label->Process(time);
    }
}

void COdysseyTrackInfoScrollerItem::Draw(bool)
{
    if (!IsDrawn())
        return;
    m_content->UpdateTransform();
    std::optional<CClipToNode> clip;
    if (clipToScroller && owner)
        clip.emplace(*owner);
    if (!m_medalCompound && Glows())
        m_glow->Draw(true);
    m_mainSprite->Draw(true);
    if (!m_medalCompound)
    {
        m_trail->Draw(true);
        m_islandBase->Draw(true);
    }
    if (isCompleted)
        m_tick->Draw(true);
    if (isCurrent && m_arrivalStarted)
        m_ship->Draw(true);
}

void COdysseyTrackInfoScrollerItem::DrawLabels()
{
    if (!IsDrawn())
        return;
    std::optional<CClipToNode> clip;
    if (clipToScroller && owner)
        clip.emplace(*owner);
    for (CBuildingName* const label : m_labels)
    {
        if (label)
            label->Draw(true);
    }
}
