/*
 * Decorates a track's card with event badges in its corners and with one banner at a time. The
 * badges are created when their event first applies and are then kept, popping in and out;
 * ShowEventBadge decides which apply and has to run before SetHighlighted or ShowPlimbHunt can
 * show them. The banners are torn down and rebuilt by BeginBanner under two anchors, one for the
 * full card and one for the compact card. UpdateTimers keeps the countdowns current, while Process
 * just applies the pulse of the collectible icon.
 */
#include "Game/Objects/UI/Selection/TrackBadges.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/RewardCycleManager.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/UI/Rewards/RewardDisplay.h"
#include "Game/Objects/UI/Selection/EventButton.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr unsigned int c_textTrackEndsIn = 2878;
constexpr unsigned int c_textTrackStartsIn = 2879;
constexpr unsigned int c_textBuildingBonus = 2925;
constexpr unsigned int c_textTeamCostsLess = 2928;
constexpr unsigned int c_textCycleEndsIn = 3111;
constexpr unsigned int c_textNextCycleIn = 3114;

constexpr CVec2 c_compactIconPlace = {116.0f, -74.0f};
constexpr float c_bannerTitleY = -34.0f; // its foot
constexpr float c_bannerCaptionY = 15.0f;
constexpr float c_bonusBuildingY = -7.0f;
constexpr float c_teamOfferY = 7.0f;
constexpr float c_teamMultiplierY = 18.0f;
constexpr float c_teamRowWidth = 128.0f; // at most

// The stage file of a team event's banner, and where it holds what: on the card, and then from the banner's icon.
struct SBannerLook
{
    const char* file;
    float x;
    CVec2 towers; // the middle of their row
    float spacing;
    float buildingX = 0.0f;
};

// For one or two towers, and for more.
constexpr SBannerLook c_preferredBanners[] = {
    {"Preferred Rodeva/preferred_monkey_banner_small.json", -42.0f, {68.0f, -7.0f}, 29.0f},
    {"Preferred Rodeva/preferred_monkey_banner_large.json", -72.0f, {85.0f, -7.0f}, 29.0f}};
// ShowPreferredMonkeyBadge picks the table first and the entry by the same test, so both tables
// need the same order. The last number is the building's x, which the plain banners leave at 0 and
// do not use.
constexpr SBannerLook c_preferredBonusBanners[] = {
    {"Preferred Rodeva/preferred_monkey_banner_small_bonus.json", -68.0f, {65.0f, -7.0f}, 29.0f, 135.0f},
    {"Preferred Rodeva/preferred_monkey_banner_large_bonus.json", -85.0f, {81.0f, -7.0f}, 29.0f, 168.0f}};
// For up to three, and for more.
constexpr SBannerLook c_teamBanners[] = {
    {"Challenge Rodeva/challenge_monkey_banner_small.json", -62.0f, {90.0f, -11.0f}, 32.0f},
    {"Challenge Rodeva/challenge_monkey_banner_large.json", -78.0f, {106.0f, -11.0f}, 28.0f}};
constexpr CRGBA c_cycleStripColour = {0, 0, 0, 110};

// A badge on its way in counts as in. Callers may therefore repeat the same wish at each update
// without starting the transition again.
void PopBadge(CPoppingObject& badge, bool in)
{
    const bool isIn = badge.GetState() == CPoppingObject::Shown || badge.GetState() == CPoppingObject::PoppingIn;
    if (in != isIn)
        in ? badge.PopIn() : badge.PopOut();
}

// Looks for an avatar named after the tower first, then for the icon of its type. Null when the
// name has no type or the type no icon; the type is tested before its info is read.
SSpriteInfo* FindTowerFace(const CGameSystemPointers& systems, const std::string& tower)
{
    CTextureManager& textures = *systems.textureManager;
    if (textures.SpriteInfoExists("basic_avatars", tower + "_avatar"))
        return textures.GetSpriteInfoPtr("basic_avatars", tower + "_avatar");
    const uint64_t type = systems.towerFactory->GetTypeByName(tower);
    const std::string icon = type ? systems.towerFactory->GetTowerInfo(type)->icon : "";
    return icon.empty() ? nullptr : textures.GetSpriteInfoPtr("special_agent_hut_avatars_icons", icon);
}

} // namespace

float GetPlaceInRow(size_t index, size_t count, float spacing)
{
    return (static_cast<float>(index) - static_cast<float>(count - 1) * 0.5f) * spacing;
}

CSprite* AddTowerBox(CBasePositionableObject& parent, const CGameSystemPointers& systems, const std::string& tower,
                     CVec2 place)
{
    auto* const box = AddNode<CSprite>(
        parent, systems.textureManager->GetSpriteInfoPtr("newshared", "preferred_monkey_box"), false, place.x, place.y);
    // A tower without a face still gets its empty box, so the row keeps its spacing.
    if (SSpriteInfo* const cell = FindTowerFace(systems, tower))
    {
        auto* const face = AddNode<CSprite>(*box, cell, false, 0.0f, 0.0f);
        // The smaller ratio makes the face fit both ways, at most 2 larger than the box. A face of
        // 64 by 80 on a box of 30 by 30 gets min(0.5, 0.4) = 0.4.
        face->SetUniformScale(
            std::min((box->GetWidth() + 2.0f) / face->GetWidth(), (box->GetHeight() + 2.0f) / face->GetHeight()));
    }
    return box;
}

// The anchors live as long as this object. BeginBanner empties them but does not remove them.
CTrackBadges::CTrackBadges(CGameSystemPointers* systems, std::string track, CVec2 cardSize)
    : m_systems(systems), m_track(std::move(track)), m_cardSize(cardSize),
      m_fullAnchor(AddNode<CBasePositionableObject>(*this)), m_compactAnchor(AddNode<CBasePositionableObject>(*this))
{
}

void CTrackBadges::Process(const SGameTime&)
{
    // The icon exists once the badge has been created. When the pulse rests, the scale goes back
    // to 1, wherever the beat was.
    if (m_collectibleIcon)
        m_collectibleIcon->SetUniformScale(m_collectiblePulse.IsRunning() ? m_collectiblePulse.GetValue() : 1.0f);
}

void CTrackBadges::UpdateTimers()
{
    if (m_collectibleBadge)
        UpdateCollectibleTimer();
    // m_cycleText and m_cycleManager may be used only while this banner stands, because
    // BeginBanner deletes the text when another takes its place.
    if (m_banner == eBanner::Cycle)
        m_cycleText->SetText(
            StringHelper::Format(m_systems->loc->GetText(m_cycleCompleted ? c_textNextCycleIn : c_textCycleEndsIn),
                                 m_cycleManager->GetTimeLeftText("cycle")));
}

// The badges in the corners

void CTrackBadges::ShowEventBadge()
{
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    const auto* const collection = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(now);
    // The flags follow the events at each call, but a badge once created stays after its event is
    // over; the flags then keep it from being shown.
    m_hasCollectibleBadge = collection && m_systems->profile->IsCollectibleEventMap(m_track);
    if (m_hasCollectibleBadge && !m_collectibleBadge)
    {
        // With daily maps there is neither a waiting time nor a countdown; see
        // UpdateCollectibleTimer.
        m_collectibleRotates = !collection->usesDailyMaps;
        CreateCollectibleBadge(collection->texture, collection->mapIcon);
    }
    const auto* const hunt = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::PlimbHuntEvent>(now);
    m_hasPlimbHuntBadge = hunt && m_systems->profile->IsPlimbHuntEventMap(m_track);
    if (m_hasPlimbHuntBadge && !m_plimbHuntBadge)
        CreatePlimbHuntBadge(hunt->plimbType);
    if (!m_plimbHuntBadge)
        return;
    const CVec2 corner = GetCorner(*m_plimbHuntCompound);
    // The collectible badge has the right corner. The hunt's badge moves to the left one when both
    // apply, and takes the right one when it is alone.
    m_plimbHuntBadge->SetXY(m_hasCollectibleBadge ? -corner.x : corner.x, corner.y);
}

// Starts hidden, so a new badge appears only once PopBadge asks for it.
CPoppingObject* CTrackBadges::AddBadge()
{
    return AddNode<CPoppingObject>(*this, m_systems, CPoppingObject::Hidden, TRANSITION_BACK_OUT, TRANSITION_QUAD_OUT,
                                   0.2f);
}

// Top right, with a part of the badge outside.
CVec2 CTrackBadges::GetCorner(const CSprite& badge) const
{
    // Places are relative to the middle of the card, with y growing downwards. For a card of 300
    // by 200 and a badge of 60 by 60 this is (130, -80), so the badge reaches 10 beyond the edge
    // at the top and on the right.
    return {m_cardSize.x * 0.5f - badge.GetWidth() / 3.0f, badge.GetHeight() / 3.0f - m_cardSize.y * 0.5f};
}

void CTrackBadges::CreateCollectibleBadge(const std::string& sheet, const std::string& cell)
{
    m_collectibleBadge = AddBadge();
    m_collectibleFlare = AddEventFlare(*m_collectibleBadge, *m_systems);
    m_collectibleIcon = AddNode<CSprite>(*m_collectibleBadge, m_systems->textureManager->GetSpriteInfoPtr(sheet, cell),
                                         false, 0.0f, 0.0f);
    // The corner depends on the icon's size, so the icon has to exist first.
    m_collectibleBadge->SetXY(GetCorner(*m_collectibleIcon));
    // The countdown has a popping object of its own, since it can be hidden while the icon stays.
    m_collectibleTextHolder = AddBadge();
    m_collectibleTextHolder->SetY(m_collectibleBadge->GetY() + 34.0f); // below the track's name
    m_collectibleText = AddText(*m_collectibleTextHolder, "", {}, 0.9f, c_White);
    m_collectiblePulse = MakeHeartbeat(m_systems->transitions);
    m_collectiblePulse.SetLooping();
}

void CTrackBadges::CreatePlimbHuntBadge(const std::string& plimbType)
{
    m_plimbHuntBadge = AddBadge();
    m_plimbHuntEmitter =
        AddNode<CBossTrailEmitter>(*m_plimbHuntBadge, 0.1f, m_systems, CVec2(12.0f, 22.0f), 0.4f, 1.0f, 1.0f);
    for (const char* const cell : {"golden_plimb_glow", "golden_plimb_sparkle"})
        m_plimbHuntEmitter->spriteChoices.push_back(
            m_systems->textureManager->GetSpriteInfoPtr("plimbhunt_sheet", cell));
    m_plimbHuntEmitter->SetXY(-5.0f, 30.0f);
    // No sparks until ShowPlimbHunt turns them on along with the badge.
    m_plimbHuntEmitter->emitting = false;
    m_plimbHuntCompound = NewLayout(*m_systems, "collection_" + plimbType + ".json");
    m_plimbHuntCompound->SetAnimationTime(0.0f);
    m_plimbHuntBadge->AddChild(m_plimbHuntCompound);
}

void CTrackBadges::SetHighlighted(bool on)
{
    // Without a running event the highlight is refused, so that the timer update below starts
    // neither pulse nor countdown for a badge kept from earlier.
    m_highlighted = on && m_hasCollectibleBadge;
    if (!m_collectibleBadge)
        return;
    PopBadge(*m_collectibleBadge, m_highlighted);
    UpdateCollectibleTimer();
}

void CTrackBadges::ShowPlimbHunt(bool on)
{
    if (!m_plimbHuntBadge)
        return;
    // Sparks and badge share one condition. When the event is over, even a call with true makes
    // the badge pop out.
    m_plimbHuntEmitter->emitting = on && m_hasPlimbHuntBadge;
    PopBadge(*m_plimbHuntBadge, m_plimbHuntEmitter->emitting);
}

void CTrackBadges::UpdateCollectibleTimer()
{
    const SPlayerState::SCollectibles& progress = m_systems->profile->Collectibles;
    const int64_t now = g_GameTime.GetServerSeconds();
    // The player's next map has been chosen but its time has not begun. The badge is dimmed
    // meanwhile and does not beat.
    const bool waits = m_collectibleRotates && progress.currentMapStartTime > now;
    m_collectibleFlare->SetAlpha(waits ? 0.1f : 1.0f);
    m_collectibleIcon->SetAlpha(waits ? 0.5f : 1.0f);
    // This runs at each timer update, so the pulse is restarted only when it is at rest; otherwise
    // each update would throw it back to its first beat.
    if (waits || !m_highlighted)
        m_collectiblePulse.Rest();
    else if (!m_collectiblePulse.IsRunning())
        m_collectiblePulse.Restart();

    // At time 1000 with a start at 1600 the text counts down 600 seconds to the start. Once the
    // start has passed, it counts to the end instead. A time of 0 means there is nothing to count
    // to, and the text stays hidden.
    const int64_t until = waits ? progress.currentMapStartTime : progress.currentMapEndTime;
    const bool counts = m_highlighted && m_collectibleRotates && until != 0;
    PopBadge(*m_collectibleTextHolder, counts);
    CLoc& loc = *m_systems->loc;
    // The text is left alone when it is not wanted, so it keeps its last words while popping out.
    // The lower limit of 0 covers an end that has already passed.
    if (counts)
        m_collectibleText->SetText(StringHelper::Format(loc.GetText(waits ? c_textTrackStartsIn : c_textTrackEndsIn),
                                                        loc.FormatTimeSpan(std::max<int64_t>(until - now, 0))));
}

// The banners

void CTrackBadges::SetCompact(bool compact)
{
    // The team banners fill both anchors, so switching the form needs no rebuilding, and the
    // choice outlasts a change of banner.
    m_fullAnchor->SetVisible(!compact);
    m_compactAnchor->SetVisible(compact);
}

// Makes room, and says whether there is something to build.
bool CTrackBadges::BeginBanner(eBanner kind, bool wanted)
{
    // Taking back a banner that is not the current one changes nothing: a null team leaves a
    // preferred banner standing. A wanted banner replaces whatever is there, even one of its own
    // kind, so the last one wanted wins. On false the caller must return, as its pointer may be
    // null.
    if (!wanted && m_banner != kind)
        return false;
    m_fullAnchor->DeleteChildren();
    m_compactAnchor->DeleteChildren();
    m_banner = wanted ? kind : eBanner::None;
    return wanted;
}

CTextObject* CTrackBadges::AddText(CBasePositionableObject& parent, const std::string& text, CVec2 place, float scale,
                                   CRGBA colour)
{
    auto* const label =
        AddNode<CTextObject>(parent, place, m_systems->fontManager->GetFont("oetztype_22_black_stroke"), text);
    label->SetUniformScale(scale);
    label->SetColour(colour);
    return label;
}

// Answers the banner, on which everything else hangs.
CBasePositionableObject& CTrackBadges::AddTeamBanner(const char* icon, unsigned int title, const char* file, float x)
{
    // On the compact card this icon is all that remains of the banner.
    AddNode<CSprite>(*m_compactAnchor, m_systems->textureManager->GetSpriteInfoPtr("newshared", icon), false,
                     c_compactIconPlace.x, c_compactIconPlace.y);
    auto* const banner = AddNode<CBasePositionableObject>(*m_fullAnchor);
    banner->SetX(x);
    banner->AddChild(NewLayout(*m_systems, file));
    // The title hangs on the anchor, not on the shifted banner, so it stays in the middle of the
    // card.
    AddText(*m_fullAnchor, m_systems->loc->GetText(title), {0.0f, c_bannerTitleY}, 1.0f, c_EventText)
        ->SetVerticalAlignment(SA_BOTTOM);
    return *banner;
}

// The place is where the text begins; the coin stands 9 to the left of it.
void CTrackBadges::AddMultiplier(CBasePositionableObject& banner, float multiplier, CVec2 place)
{
    AddText(banner, FormatFactor(*m_systems->loc, multiplier), place, 0.85f, c_EventText)
        ->SetHorizontalAlignment(SA_LEFT);
    AddNode<CSprite>(banner,
                     m_systems->textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_small_shared"),
                     false, place.x - 9.0f, place.y)
        ->SetUniformScale(0.6f);
}

void CTrackBadges::AddBonusBuilding(CBasePositionableObject& banner, const std::string& building, float bonus, float x)
{
    CCompoundSprite* const flare = AddEventFlare(banner, *m_systems);
    flare->SetXY(x, c_bonusBuildingY);
    CCompoundSprite* const picture =
        NewLayout(*m_systems, "Specialty Buildings/" + building + ".json", {x, c_bonusBuildingY + 4.0f});
    picture->SetUniformScale(0.35f);
    banner.AddChild(picture);
    // The bonus is a fraction, shown as a percentage: 0.15 becomes 15. Rounding keeps a product
    // just under 15 from reading 14.
    AddText(banner, StringHelper::Format(m_systems->loc->GetText(c_textBuildingBonus), std::lround(bonus * 100.0f)),
            {x, c_bannerCaptionY}, 0.85f, c_White);
}

void CTrackBadges::ShowPreferredMonkeyBadge(const CPreferredMonkeyInfo* info)
{
    if (!BeginBanner(eBanner::Preferred, info))
        return;
    // Stays null when the event names no building, and the banner then comes from the table
    // without room for one.
    const CSpecialtyInfo* const lodge =
        info->buildingName.empty() ? nullptr : m_systems->specialtyFactory->GetInfo(info->buildingName);
    const size_t count = info->preferredTowers.size();
    const SBannerLook& look = (lodge ? c_preferredBonusBanners : c_preferredBanners)[count > 2 ? 1 : 0];
    CBasePositionableObject& banner = AddTeamBanner("preferred_monkey_icon", c_textPreferredMonkey, look.file, look.x);
    size_t index = 0;
    for (const auto& [tower, required] : info->preferredTowers)
    {
        // Two towers on the small banner without a building stand at 68 - 14.5 = 53.5 and 68 +
        // 14.5 = 82.5.
        CSprite* const box = AddTowerBox(banner, *m_systems, tower,
                                         look.towers + CVec2(GetPlaceInRow(index++, count, look.spacing), 0.0f));
        // The number appears only when more than one of the tower is required, towards the lower
        // right corner of its box.
        if (required > 1)
            AddText(*box, StringHelper::Format("x%d", required), box->GetScaledWH() * 0.35f, 0.85f, c_White);
    }
    AddMultiplier(banner, info->rewardMultiplier, {look.towers.x, c_bannerCaptionY});
    if (lodge)
        AddBonusBuilding(banner, lodge->building, info->buildingBonus, look.buildingX);
}

void CTrackBadges::ShowMonkeyTeamBadge(const CMonkeyTeamInfo* info)
{
    if (!BeginBanner(eBanner::Team, info))
        return;
    const size_t count = info->team.size();
    const SBannerLook& look = c_teamBanners[count > 3 ? 1 : 0];
    CBasePositionableObject& banner = AddTeamBanner("challenge_monkey_icon", c_textMonkeyTeam, look.file, look.x);
    // Larger teams move closer together: four keep the 28 of the large banner, five get 128 / 5 =
    // 25.6.
    const float spacing = std::min(look.spacing, c_teamRowWidth / static_cast<float>(count));
    for (size_t index = 0; index < count; ++index)
        AddTowerBox(banner, *m_systems, info->team[index],
                    look.towers + CVec2(GetPlaceInRow(index, count, spacing), 0.0f));
    AddText(banner, m_systems->loc->GetText(c_textTeamCostsLess), {look.towers.x, c_teamOfferY}, 0.75f, c_White);
    AddMultiplier(banner, info->rewardMultiplier, {look.towers.x, c_teamMultiplierY});
}

// Fills the full anchor only, so a compact card shows nothing of it. The manager is kept for later
// timer updates and has to outlive the banner.
void CTrackBadges::ShowCycleBanner(const CRewardCycleManager* manager, bool completed)
{
    if (!BeginBanner(eBanner::Cycle, manager))
        return;
    const auto addStrip = [&](float y, float height)
    { AddNode<CColouredQuad>(*m_fullAnchor, 0.0f, y, m_cardSize.x - 10.0f, height)->SetColour(c_cycleStripColour); };
    m_cycleManager = manager;
    m_cycleCompleted = completed;
    // On a card 200 high this strip lies at -50 and is 25 high, behind the countdown. The one for
    // the rewards lies at 70 and is 50 high.
    addStrip(m_cardSize.y * -0.25f, m_cardSize.y / 8.0f);
    m_cycleText = AddText(*m_fullAnchor, "", {0.0f, m_cardSize.y * -0.25f}, 1.0f, c_White);
    // Fills in the text at once instead of leaving it empty until the next update. It reads the
    // manager, the flag and the label, so those are set first.
    UpdateTimers();
    // A completed cycle shows only the time until the next one, without rewards.
    if (completed)
        return;
    addStrip(m_cardSize.y * 0.35f, m_cardSize.y * 0.25f);
    SpecialTimedEventHelper::SetupRewardsHelper(*m_fullAnchor, m_cardSize.x * 0.5f, m_cardSize.y * 0.5f, *m_systems,
                                                manager->GetCurrentCycleRewards());
}
