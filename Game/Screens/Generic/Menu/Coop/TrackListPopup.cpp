/*
 * Builds a popup with a scrolling deck of co-op track cards and makes the medals on them swing
 * with the scrolling. Init makes the cards before the deck, since CreateDeck only hands over what
 * LoadCoopTrackList has put in m_cards. That list stays in use afterwards: Process compares the
 * deck's offset with the one of the frame before and passes the difference to the cards as an
 * angle. Resizing and button presses go to the deck's arrows first, then to the base class.
 */
#include "Game/Screens/Generic/Menu/Coop/TrackListPopup.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/TrackCard.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr unsigned int c_textCoopMedalsTitle = 459;
constexpr const char* c_coopThumbnailSheet = "random_mission_map_thumbs";
constexpr float c_coopMedalDeckY = 10.0f;
constexpr float c_medalSwingRate = 25.0f;   // degrees a second, for each unit that the deck moves in a frame
constexpr float c_widestMedalSwing = 45.0f; // degrees

} // namespace

void CTrackListPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    for (const char* const sheet : {c_coopThumbnailSheet, "medal_icons", "map_select"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CTrackListPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = m_processLayers = true;
    CreateTitle(GetText(c_textCoopMedalsTitle));
    CreateCorners();
    AddNavButton();
    LoadCoopTrackList();
    CreateDeck();
}

void CTrackListPopup::CreateCorners()
{
    SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_LEFT, 1.0f, 1.0f, 0);
    SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    SetOverlayCornerSprite("map_select", "coop_corner_decoration", POPUP_BOTTOM_LEFT, 1.0f, 1.0f, 0);
    SetOverlayCornerSprite("map_select", "coop_corner_decoration", POPUP_BOTTOM_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
}

// Walks the tracks in list order while counts grows, so a track that hides while locked is judged
// only by those listed before it, and reordering the list can change which ones appear. A locked
// track without hideWhileLocked still gets its card.
void CTrackListPopup::LoadCoopTrackList()
{
    const CTrackList& list = m_gameSystems->coopTrackList;
    CardCounts counts = {};
    for (const STrack& track : list.GetAllTracks())
    {
        // DIFFICULTY serves as an index into counts below, so a track outside the groups must be
        // dropped first.
        if (!IsTrackGroup(track.DIFFICULTY))
        {
            QZLog("The track %s is in no group (%d) and is left out", track.ID, track.DIFFICULTY);
            continue;
        }
        SMapSelectInfo info = DescribeTrack(track, list, *loc);
        if (info.hideWhileLocked && !IsCoopTrackUnlocked(info, counts))
            continue;
        SGroupCounts& group = counts[static_cast<size_t>(track.DIFFICULTY)];
        info.indexInDifficulty = group.cards;
        SSpriteInfo* const thumbnail =
            textureManager->GetSpriteInfoPtr(c_coopThumbnailSheet, "random_" + info.thumbName);
        CTrackCard* const card = m_cards.emplace_back(new CTrackCard(m_gameSystems, thumbnail, std::move(info)));

        // Co-op medals are kept under the suffixed ID, apart from those of the plain one.
        const int32_t medals = m_gameSystems->profile->GetMapMedalMask(AddCoopSuffix(track.ID));
        group.Add(medals & (MEDAL_BRONZE | MEDAL_SILVER | MEDAL_GOLD)); // only these bring out a gift here
        for (const eMedal medal :
             {MEDAL_DOROVEDIDI, MEDAL_GOLD, MEDAL_SILVER, MEDAL_BRONZE, MEDAL_REVERSE, MEDAL_CLASSIC})
        {
            if (medals & medal)
                card->ShowCoopMedal(medal);
        }
    }
}

// Takes the track by value because it changes the rank: -1 becomes 0, while 3 stays 3.
bool CTrackListPopup::IsCoopTrackUnlocked(SMapSelectInfo track, const CardCounts& listedBefore) const
{
    track.rankRequirement = std::max(0, track.rankRequirement); // a negative one asks for nothing
    return IsCardUnlocked(*m_gameSystems, track, listedBefore, false);
}

void CTrackListPopup::CreateDeck()
{
    // Made only to learn the height of a card; it is freed when the function ends.
    const OwnedTree<> sample(NewLayout(*this, "wooden_card_w_med_parch.json"));
    m_deck = new CDeck(*this, 0.0f, c_coopMedalDeckY, GetSeenSize().x, sample->GetHeight());
    m_deck->CreateArrowButtons(this);
    for (CTrackCard* const card : m_cards)
        m_deck->AddItem(card);
    m_deck->SetScrollOffset(0.0f);
    // Starting from the deck's real offset keeps the first frame from taking it for a movement.
    m_lastDeckOffset = m_deck->GetPixelOffset();
    AddPopupObject(m_deck, m_main.get(), 1);
}

void CTrackListPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    SwingMedals(time.frameTime);
}

void CTrackListPopup::SwingMedals(float frameTime)
{
    const float offset = m_deck->GetPixelOffset();
    // The exchange stores the new offset even when nothing moved. From 100 to 112 in a frame of
    // 0.02 s gives 12 * 25 * 0.02 = 6 degrees; scrolling back gives a negative angle.
    const float swing = (offset - std::exchange(m_lastDeckOffset, offset)) * c_medalSwingRate * frameTime;
    if (swing == 0.0f)
        return;
    for (CTrackCard* const card : m_cards)
        card->SwingMedals(swing, c_widestMedalSwing);
}

void CTrackListPopup::ScreenSizeChanged()
{
    m_deck->LayoutArrows();
    CPopupScreenBase::ScreenSizeChanged();
}

void CTrackListPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    m_deck->HandleArrowEvent(button, event);
    CPopupScreenBase::ButtonPressed(button, event);
}
