/*
 * Offers the difficulties and modes for the track handed to it, and sells Sandbox where it is
 * still locked. Init copies the track and makes a button for each choice it allows; a press goes
 * to Choose, which hides the buttons and then opens "GameModeAddonScreen" with a finished packet.
 * BuildGamePacket serves both the reward labels and the game itself and reads m_track and
 * m_isCoop, so Init must fill those before the first button. Padlock animations are collected in
 * m_unlockAnimations and start when the popup reaches POPUP_OPEN.
 */
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr int32_t c_textSandboxOfferTitle = 124;
constexpr unsigned int c_textSandboxOfferBody = 125;

constexpr uint32_t c_sandboxPrice = 1500;

constexpr CVec2 c_modeCell = {110.0f, 138.0f};
constexpr float c_modeGridY = 4.0f;
constexpr int c_modesPerRow = 4;
constexpr float c_modeLabelY = 42.0f;
constexpr float c_modeRewardY = 58.0f;

} // namespace

void CGameModeScreen::Init(const IScreenData* data)
{
    CModeChoicePopup::Init(data);
    AddNavButton("GameMode_Close");
    // With null or another kind of data the cast gives null, and m_track keeps its defaults: no
    // name, no flags, both cycles -1.
    if (const auto* const track = dynamic_cast<const SGameModeScreenPacket*>(data))
        m_track = *track;
    m_isExtremeTrack = m_track.isExtremeTrack;
    m_isCoop = m_track.isCoop;

    m_buttonDef.labelY = c_modeLabelY;
    // Extreme, coop and mastery tracks each rule out the special modes, which leaves just the
    // choices whose mode is Standard.
    const bool offersModes = !m_isExtremeTrack && !m_isCoop && !m_track.isMastery;
    for (const SModeChoice& choice : GetModeChoices())
    {
        if (choice.mode == eGameMode::Standard || offersModes)
            CreateButtonForGameMode(choice);
    }
    if (m_isExtremeTrack)
    {
        CBasePositionableObject* const information = CreateExtremeInformation();
        AddPopupObject(information, m_buttonParent, 1);
        m_layoutObjects.emplace_back(information);
    }
    LayoutButtons(m_buttonParent, 0.0f, c_modeGridY, c_modeCell.x, c_modeCell.y, c_modesPerRow);
}

void CGameModeScreen::Activate()
{
    CModeChoicePopup::Activate();
    LoadGameAhead();
}

// The order of the tests decides the lock. Sandbox that is not yet bought shows its price whatever
// the rank; once bought, it goes through the rank test like the other choices. NoteUnlockSeen
// stands before the rank comparison, so the mark is set even if nothing is animated: with a choice
// of rank 20, a first visit at rank 20 plays the padlock, while one at 21 just sets the mark.
void CGameModeScreen::CreateButtonForGameMode(const SModeChoice& choice)
{
    CMainButton& button = *AddButton(choice.name, "newshared_button", choice.icon, choice.labelKey, {});
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    if (choice.mode == eGameMode::Standard)
        AddReward(button, c_modeRewardY, BuildGamePacket(choice.difficulty, choice.mode));

    if (choice.mode == eGameMode::Sandbox && !player.SandboxUnlocked)
    {
        m_sandboxButton = &button;
        button.ShowOverlay(CMainButton::OVERLAY_LOCK, true);
        m_sandboxPrice = AddPriceTag(button, c_sandboxPrice);
    }
    else if (player.Rank < choice.rank)
        LockByRank(button, c_textRankNumber, choice.rank);
    else if (choice.unlockMark && NoteUnlockSeen(choice.unlockMark) && player.Rank == choice.rank)
        PrepareUnlockAnimation(button);
}

// The padlocks

// True the first time.
bool CGameModeScreen::NoteUnlockSeen(const std::string& mark)
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    // Has to be read before the mark is set, or the answer would be false every time.
    const bool first = !player.IsGenericUnlockViewed(mark);
    player.MarkGenericUnlockViewed(mark);
    return first;
}

// Runs after each closed screen, so it must bear repetition. It does nothing without a Sandbox
// button that was for sale at Init or before the purchase, and NoteUnlockSeen lets the animation
// be prepared once.
void CGameModeScreen::RefreshSandboxLock()
{
    if (!m_sandboxButton || !m_gameSystems->profile->SandboxUnlocked)
        return;
    m_sandboxButton->ShowOverlay(CMainButton::OVERLAY_LOCK, false);
    m_sandboxPrice->SetVisible(false);
    if (NoteUnlockSeen("ShownSandboxUnlock"))
        PrepareUnlockAnimation(*m_sandboxButton);
}

void CGameModeScreen::PrepareUnlockAnimation(CMainButton& button)
{
    // Both layouts hang on the button at once but are not restarted here; SetPopupState does that,
    // so that they are not played before the popup is open.
    for (const char* const file : {"padlock_unlock_flare.json", "padlock_unlocking.json"})
        button.AddChild(m_unlockAnimations.emplace_back(NewLayout(*this, file)));
}

void CGameModeScreen::SetPopupState(ePopupState state)
{
    CModeChoicePopup::SetPopupState(state);
    if (state != POPUP_OPEN)
        return;
    // The exchange empties the list, so an animation starts at the first opening after it was
    // prepared and not at later ones.
    for (const CCompoundSprite* const sprite : std::exchange(m_unlockAnimations, {}))
    {
        if (CAnimationSystem* const animation = sprite->GetAnimation())
            animation->Restart();
    }
}

void CGameModeScreen::ScreenClosed(SScreenClosed closed)
{
    CModeChoicePopup::ScreenClosed(closed);
    // A closed screen may have changed the profile, so the padlock and price are compared with it
    // again.
    RefreshSandboxLock();
}

// Choosing

void CGameModeScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string& name = button->GetName();
    if (name == "BuyYes")
        AcceptOffer(c_sandboxPrice, "Sandbox Mode", m_gameSystems->profile->SandboxUnlocked);
    else if (name == "BuyNo")
        CloseOffer();
    // A press on a choice is handled here and still reaches the base class below, as do the two
    // answers to the offer.
    for (const SModeChoice& choice : GetModeChoices())
    {
        if (name == choice.name)
            Choose(choice);
    }
    CModeChoicePopup::ButtonPressed(button, event);
}

void CGameModeScreen::Choose(const SModeChoice& choice)
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    if (choice.mode == eGameMode::Sandbox && !player.SandboxUnlocked)
        return Offer(c_textSandboxOfferTitle, c_textSandboxOfferBody, c_sandboxPrice);
    // The button of a choice above the player's rank can still send a press; it is ignored here.
    if (player.Rank < choice.rank)
        return;
    // The packet is built when the buttons have gone, so its event data is that of the moment the
    // next screen opens. The callback holds the choice by reference, so the entry in the list must
    // still exist then.
    HideAllButtons(
        [this, &choice](int)
        {
            SGameModeAddonScreenPacket game;
            game.packet = BuildGamePacket(choice.difficulty, choice.mode);
            game.isExtremeTrack = m_isExtremeTrack;
            game.isCoop = m_isCoop;
            OpenInFront(*this, m_gameSystems, "GameModeAddonScreen", &game);
        });
}

// Each call draws the random parts anew. The packet made for a reward label is therefore not the
// one that is played, and nothing may rely on the two being equal.
SGameScreenPacket CGameModeScreen::BuildGamePacket(eGameDifficulty difficulty, eGameMode mode) const
{
    SGameScreenPacket packet;
    packet.difficulty = difficulty;
    packet.mode = mode;
    packet.mapName = m_track.trackName;
    packet.mastery = m_track.isMastery;
    packet.masteryLevel = m_track.difficultyGroup;
    // Reads the packet, so the fields above are filled first.
    packet.modeFiles = ModeFileList::ForChosenGame(packet, m_isCoop);
    // Mastery games carry no event data at all.
    if (packet.mastery)
        return packet;

    AddCollectibles(packet);
    if (mode != eGameMode::Standard)
        return packet;
    // At most one of the two monkey events goes into the packet, and the preferred monkey wins. An
    // event counts when it has an id and a cycle from 0 up; the default of -1 means none.
    if (!m_track.preferredMonkeyEventId.empty() && m_track.preferredMonkeyCycle >= 0)
    {
        packet.preferredMonkeyEventId = m_track.preferredMonkeyEventId;
        packet.preferredMonkeyEventCycle = m_track.preferredMonkeyCycle;
    }
    else if (!m_track.monkeyTeamEventId.empty() && m_track.monkeyTeamCycle >= 0)
    {
        packet.monkeyTeamEventId = m_track.monkeyTeamEventId;
        packet.monkeyTeamEventCycle = m_track.monkeyTeamCycle;
    }
    if (!m_isCoop)
        AddPlimbHunt(packet);
    return packet;
}

void CGameModeScreen::AddCollectibles(SGameScreenPacket& packet) const
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    const auto* const event = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(now);
    if (!event || (m_isCoop && !event->canShowInCoop) || !player.IsCollectibleEventMap(packet.mapName))
        return;
    // Without daily maps, the current map counts from the second after its start: now is divided
    // by 1000 to match the profile's time, and an equal value is still too early.
    if (!event->usesDailyMaps && static_cast<int64_t>(now / 1000) <= player.Collectibles.currentMapStartTime)
        return;
    packet.collectibleReward = event->GetRewardsForDifficulty(packet.difficulty);
    // The event id stays unset when this difficulty pays nothing.
    if (packet.collectibleReward <= 0)
        return;
    packet.collectibleEventId = event->id;
    packet.collectibleStartDay =
        event->usesDailyMaps ? event->GetDayIndex(now) : static_cast<int32_t>(player.Collectibles.currentMapIndex);
}

void CGameModeScreen::AddPlimbHunt(SGameScreenPacket& packet) const
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    const auto* const hunt = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::PlimbHuntEvent>(now);
    if (!hunt || player.Rank < hunt->rankUnlock || player.PlimbHunt.StartTime >= static_cast<int64_t>(now / 1000) ||
        !hunt->IsRewardAvailableForMap(packet.mapName, static_cast<uint32_t>(player.PlimbHunt.Index)))
        return;

    // The upper bound is excluded: a range of 20 to 30 gives 10 possible rounds, 20 to 29. When
    // both ends are equal the 1 keeps the modulo from dividing by zero, and the round is the lower
    // end.
    const uint32_t rounds = std::max(1u, hunt->roundRangeMax - hunt->roundRangeMin);
    // The difficulty is the index, so the event needs a tier for each Standard difficulty.
    const auto& tier = hunt->tiers[static_cast<size_t>(packet.difficulty)];
    packet.plimbHuntEventId = hunt->id;
    packet.plimbHuntIndex = player.PlimbHunt.Index;
    packet.plimbHuntType = static_cast<int32_t>(m_gameSystems->plimbFactory->GetTypeByName(hunt->plimbType));
    // The cast to unsigned comes before the modulo, which keeps the remainder from being negative.
    packet.plimbHuntRound = static_cast<int32_t>(hunt->roundRangeMin + static_cast<uint32_t>(SceneRand()) % rounds);
    packet.plimbHuntMMAward = static_cast<int32_t>(tier.mmAvailable);
    packet.plimbHuntMinDrop = tier.mmMinDrop;
    packet.plimbHuntMaxDrop = tier.mmMaxDrop;
    packet.plimbHuntAgentAward = hunt->GetRandomAgentRewardForDifficulty(packet.difficulty, *m_gameSystems);
    packet.plimbHuntRespawnTime = static_cast<int32_t>(hunt->respawnTimerSecs);
    // Replaces whatever rules the packet held.
    packet.rules = hunt->additionalRules;
}
