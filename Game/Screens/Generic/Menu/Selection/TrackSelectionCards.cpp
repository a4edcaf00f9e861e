#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Objects/UI/Selection/StatsPanel.h"
#include "Game/Objects/UI/Selection/TrackThumbnail.h"

#include <algorithm>

namespace
{

constexpr float c_nameBarBelowTop = 18.0f;
constexpr float c_nameBarMargin = 20.0f;
constexpr CVec2 c_nameOnBar = {0.0f, -3.0f};
constexpr float c_loadWhileMovingSeconds = 0.5f; // on one card

bool IsThumbnailUnloaded(const CTexture& texture)
{
    return texture.state == eTextureState::Registered || texture.state == eTextureState::Cancelled;
}

// By the assets of another screen.
bool IsThumbnailHeld(const CTexture& texture)
{
    return texture.referenceCount > 0 && texture.referenceCount != CReferenceCounted::c_NeverReferenced;
}

} // namespace

const CTrackList& CTrackSelectionScreen::GetTrackList() const
{
    return m_isCoop ? m_gameSystems->coopTrackList : m_gameSystems->trackList;
}

CMapSelectItem* CTrackSelectionScreen::GetCentredCard() const
{
    const int index = m_trackScroller->GetCentredItem();
    return index < 0 ? nullptr : m_cards[static_cast<size_t>(index)];
}

int CTrackSelectionScreen::FindCard(const std::string& track) const
{
    const auto card = std::ranges::find_if(m_cards, [&](const auto* each)
                                           { return each != m_eventCard && each->GetInfo().mapName == track; });
    return card == m_cards.end() ? -1 : static_cast<int>(card - m_cards.begin());
}

// No medals are counted yet: a gift among the groups that open by medals must ask for none.
void CTrackSelectionScreen::LoadJsonTrackList()
{
    std::array<int32_t, c_trackGroupCount> cardsInGroup = {};
    const bool mastery = IsMasteryDisplayActive();
    for (const STrack& track : GetTrackList().GetAllTracks())
    {
        if (!IsTrackGroup(track.DIFFICULTY))
        {
            QZLog("The track %s is in no group (%d) and is left out", track.ID, track.DIFFICULTY);
            continue;
        }
        SMapSelectInfo info = DescribeTrack(track, GetTrackList(), *loc);
        if (info.hideWhileLocked && !IsCardUnlocked(*m_gameSystems, info, CardCounts(), false))
            continue;
        info.indexInDifficulty = cardsInGroup[static_cast<size_t>(track.DIFFICULTY)]++;

        CMapSelectItem* const card = m_cards.emplace_back(CreateCard(info));
        const SMapProgress* const progress = m_profile.FindMapProgress(GetCardName(track.ID, m_isCoop, mastery));
        card->isNew = track.IS_NEW && (!progress || progress->HighestRound == 0);
        if (track.ID != m_entry.trackName)
            continue;
        for (const int32_t medal : m_entry.medals)
            card->QueueMedalReveal(medal);
    }
}

CMapSelectItem* CTrackSelectionScreen::CreateCard(const SMapSelectInfo& info, const char* border)
{
    SSpriteInfo* const thumbnail = GetTrackThumbnailCell(*textureManager, info.thumbName, GetTrackList().GetSize());
    SSpriteInfo* const preview =
        thumbnail ? textureManager->GetSpriteInfoPtr("map_preview_thumbs", "preview_" + info.previewName) : nullptr;
    auto* const card = new CMapSelectItem(m_gameSystems, preview, thumbnail, info, m_isCoop, border);
    if (IsTrackGroup(info.difficulty))
        card->SetOverlay(CreateNameBar(info));
    return card;
}

CSprite* CTrackSelectionScreen::CreateNameBar(const SMapSelectInfo& info)
{
    CSprite* const bar = new CSprite(textureManager->GetSpriteInfoPtr("map_select", "difficulty_bar"), false, 0.0f,
                                     c_nameBarBelowTop - GetTrackList().GetSize().y * 0.5f);
    auto* const name = AddNode<CTextObject>(*bar, c_nameOnBar, fontManager->GetFont("oetztype_36"), info.displayName);
    name->SetColour(info.colour);
    name->ScaleToFitWidth(bar->GetWidth() - c_nameBarMargin, 0.0f);
    return bar;
}

void CTrackSelectionScreen::RefreshCards()
{
    const bool mastery = IsMasteryDisplayActive();
    m_cardCounts = {};
    for (CMapSelectItem* const card : m_cards)
    {
        const SMapSelectInfo& track = card->GetInfo();
        const int32_t medals = m_profile.GetMapMedalMask(GetCardName(track.mapName, m_isCoop, mastery));
        card->SetMedalSet(mastery ? CMapSelectItem::MEDALS_MASTERY : CMapSelectItem::MEDALS_NORMAL);
        card->ShowMedals(medals);
        card->ShowMasteryBanner(mastery && IsTrackGroup(track.difficulty));
        if (IsTrackGroup(track.difficulty))
            m_cardCounts[static_cast<size_t>(track.difficulty)].Add(medals);
    }
    for (CMapSelectItem* const card : m_cards)
    {
        if (card == m_eventCard)
            continue;
        if (IsTrackPlayable(*m_gameSystems, card->GetInfo(), m_cardCounts, mastery))
            card->SetLocked(false);
        else
            card->SetLocked(true, GetTrackUnlockText(*loc, card->GetInfo(), m_cardCounts, mastery));
    }
    m_statsPanel->Refresh(m_cardCounts, mastery);
    RefreshEventBadges();
}

// Not behind a popup, where nobody would see it.
void CTrackSelectionScreen::RevealNewMedals()
{
    if (m_entry.medals.empty() || !m_unlockPopupChecked || !m_children.empty())
        return;
    m_entry.medals.clear();
    for (CMapSelectItem* const card : m_cards) // an event may show another track first than that of the medals
        card->StartMedalReveal();
}

// Only the cards in view keep their thumbnails, and a card that flies past loads none.
void CTrackSelectionScreen::StreamThumbnails()
{
    const bool moving = m_swipePending || m_trackScroller->IsDragging() || m_trackScroller->IsGliding();
    const bool lingers = !moving || m_focusTime > c_loadWhileMovingSeconds;
    for (const CMapSelectItem* const card : m_cards)
    {
        const CTexture* const texture = card->GetThumbnailTexture();
        if (!texture)
            continue;
        // An event's card shares the picture with that of its track.
        const auto showsIt = [=](const auto* other)
        { return other->inView && other->GetThumbnailTexture() == texture; };
        if (card->inView && lingers && IsThumbnailUnloaded(*texture))
            RenderSystem::LoadTexture(texture->name);
        else if (texture->state == eTextureState::Ready && std::ranges::none_of(m_cards, showsIt) &&
                 !IsThumbnailHeld(*texture))
            RenderSystem::UnloadTexture(texture->name);
    }
    if (CMapSelectItem* const card = GetCentredCard(); card && lingers)
        UnwrapGift(*card);
}

void CTrackSelectionScreen::UnloadThumbnails()
{
    for (const CMapSelectItem* const card : m_cards)
    {
        const CTexture* const texture = card->GetThumbnailTexture();
        if (texture && !IsThumbnailUnloaded(*texture) && !IsThumbnailHeld(*texture))
            RenderSystem::UnloadTexture(texture->name);
    }
}

void CTrackSelectionScreen::UnwrapGift(CMapSelectItem& card)
{
    if (!card.IsWrapped() || !IsCardUnlocked(*m_gameSystems, card.GetInfo(), m_cardCounts, IsMasteryDisplayActive()))
        return;
    card.Unwrap();
    const std::string mark = GetGiftMark(card.GetInfo().mapName, m_isCoop);
    if (m_profile.IsScreenHelpViewed(mark))
        return;
    m_profile.MarkScreenHelpViewed(mark);
    m_profile.Save(fileIO);
}
