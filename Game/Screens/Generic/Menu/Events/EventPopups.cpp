/*
 * Builds the popups for a boss fight and for a flood event on a shared frame, in which a play
 * button and a waiting text take turns at one place. CreateFrame has to come first, as ShowWait
 * and AddLine use the objects and fonts it sets up. While the popup is open, Process calls Refresh
 * about once a second to renew the times and to lock or free the button. A press leads to the
 * popup's own Play, which checks the event again, saves the attempt in the profile and passes a
 * SGameScreenPacket to the game screen through StartGame.
 */
#include "Game/Screens/Generic/Menu/Events/EventPopups.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Rewards/RewardDisplay.h"
#include "Game/Objects/UI/Selection/EventButton.h"
#include "Game/Objects/UI/Selection/TrackBadges.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr CVec2 c_playPlace = {0.0f, 102.0f};
// Limits a line of text and also the row of towers, which moves closer together to fit.
constexpr float c_widestLine = 330.0f;

constexpr CVec2 c_bossPortraitPlace = {-98.0f, -38.0f};
constexpr float c_bossFactsX = 66.0f;
constexpr float c_bossNameY = -82.0f;
// The facts beside the portrait stand at multiples of this below the name: the level at -82 + 21 =
// -61, the track at 2.2 lines, its difficulty at 3 and the time at 4.2.
constexpr float c_bossLineSpacing = 21.0f;
constexpr CVec2 c_bossRewardsPlace = {62.0f, -40.0f};
constexpr float c_popupRewardScale = 1.35f;
constexpr CVec2 c_bossRewardsRoom = {125.0f, 90.0f};

constexpr float c_floodDayY = -92.0f;
constexpr float c_floodTowersY = -56.0f;
constexpr float c_floodTowerScale = 1.35f;
constexpr float c_floodTowerSpacing = 40.0f;
constexpr float c_floodPrizesY = 14.0f;
constexpr float c_floodPrizeSpacing = 49.0f;
constexpr float c_floodBestY = 64.0f;

} // namespace

void CEventPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    for (const char* const sheet : {"prize_sheet", "basic_avatars", "special_agent_hut_avatars_icons"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CEventPopup::CreateFrame(unsigned int title, const std::string& playName, const std::string& playLabel)
{
    m_passInputToLayers = true;
    m_processLayers = true;
    CreateLargeBoard(GetText(title));
    // What changes with the event goes into a node of its own, so that ShowDay can delete it
    // without losing the button and the waiting text, which lie beside it.
    m_content = new CBasePositionableObject;
    AddPopupObject(m_content, m_main.get(), 1);
    // The font has to be set before AddButton, which builds from m_buttonDef. The waiting text and
    // large lines use it too.
    m_buttonDef.font = fontManager->GetFont("oetztype_30_black_stroke");
    m_buttonDef.labelY = -1.0f;
    m_playButton = AddButton(playName, "newshared_button_wide", "", playLabel, c_playPlace);
    m_waitText = new CTextObject(c_playPlace, m_buttonDef.font, "");
    m_waitText->SetColour(c_OrangeText);
    AddPopupObject(m_waitText, m_main.get(), 1);
    AddNavButton();
}

CTextObject* CEventPopup::AddLine(const std::string& text, CVec2 place, CRGBA colour, bool large)
{
    auto* const line = AddNode<CTextObject>(
        *m_content, place, large ? m_buttonDef.font : fontManager->GetFont("oetztype_24_black_stroke"), text);
    line->SetColour(colour);
    // Long translations shrink to the board's width instead of running over its edge.
    line->ScaleToFitWidth(c_widestLine, 0.0f);
    return line;
}

// An empty text means that play is possible. Otherwise the button is hidden and its input
// disabled; the flood's Play reads that second state to learn whether it may go on.
void CEventPopup::ShowWait(const std::string& wait)
{
    m_waitText->SetText(wait);
    m_playButton->SetVisible(wait.empty());
    m_playButton->SetInputDisabled(!wait.empty());
}

void CEventPopup::StartGame(const SGameScreenPacket& packet)
{
    // The game screen gets its own copy of the packet, so the caller's may be a local one.
    HandOver(m_gameSystems, "GameScreen", std::make_shared<SGameScreenPacket>(packet), -1.0f);
    s_openPopups = 0;
}

void CEventPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // Time also adds up while the popup is still opening, so a first refresh may follow as soon as
    // it is open. The sum is then set to zero, not reduced by one, so a long frame causes one
    // refresh and not several.
    m_sinceRefresh += time.frameTime;
    if (m_sinceRefresh < 1.0f || GetPopupState() != POPUP_OPEN)
        return;
    m_sinceRefresh = 0.0f;
    Refresh();
}

void CEventPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Compared by pointer, since the button's name differs from popup to popup.
    if (button == m_playButton)
        Play();
    else
        CPopupScreenBase::ButtonPressed(button, event);
}

// Family Visit

void CBossFightPopUp::PreloadAssets()
{
    CEventPopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "boss_images");
}

void CBossFightPopUp::Init(const IScreenData* data)
{
    CEventPopup::Init(data);
    // Without data, or with data of another type, the cast gives null and m_eventId keeps its
    // starting value.
    if (const auto* const boss = dynamic_cast<const SBossFightPopUpData*>(data))
        m_eventId = boss->eventId;
    CreateFrame(c_textBossAttack, "Fight", loc->GetText("LOC_BOSS_FIGHT"));
    m_gameSystems->bossManager->Update(); // the town does not
    // Leaving here means that ShowAttack has not made m_timeText. Refresh tests for that and does
    // nothing, so this waiting text stays up.
    if (!m_gameSystems->bossManager->IsEventApplied())
        return ShowWait(loc->GetText("LOC_0314"));
    ShowAttack();
    Refresh();
}

// Starts the player's time for the attack the first time it is shown ready. A SeenTime of 0 means
// not seen yet; Refresh calls this again and again, and the later calls must not move StartTime.
void CBossFightPopUp::OpenWindow()
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    if (profile.Bosses.SeenTime != 0)
        return;
    profile.Bosses.StartTime = profile.Bosses.SeenTime = static_cast<int64_t>(SpecialTimedEventHelper::GetNow());
    profile.Save(fileIO);
}

void CBossFightPopUp::ShowAttack()
{
    const CBossManager& bosses = *m_gameSystems->bossManager;
    CCompoundSprite* const flare = AddEventFlare(*m_content, *m_gameSystems);
    flare->SetXY(c_bossPortraitPlace);
    flare->SetUniformScale(1.4f);
    // The sprite's name is in lower case while the text key keeps the name's own case: a boss
    // "Abc" needs "abc_portrait" and LOC_BOSS_NAME_Abc.
    AddNode<CSprite>(
        *m_content,
        textureManager->GetSpriteInfoPtr("boss_images", StringHelper::ToLower(bosses.GetBossName()) + "_portrait"),
        false, c_bossPortraitPlace.x, c_bossPortraitPlace.y);
    AddLine(loc->GetText("LOC_BOSS_NAME_" + bosses.GetBossName()), {c_bossFactsX, c_bossNameY},
            CBossManager::GetTextColourForBossType(bosses.GetBossType()), true);
    AddLine(StringHelper::Format(loc->GetText("LOC_BOSS_LEVEL"), bosses.GetCurrentAttack().bossLevel),
            {c_bossFactsX, c_bossNameY + c_bossLineSpacing});
    ShowTrackDifficulty(bosses.GetMapName());

    // Empty for now: Refresh writes the time and then places the stopwatch beside it, so both must
    // exist before its first full run.
    m_timeText = AddLine("", {c_bossFactsX + 10.0f, c_bossNameY + 4.2f * c_bossLineSpacing});
    m_timeIcon = AddNode<CSprite>(*m_content, textureManager->GetSpriteInfoPtr("shared_sheet", "stopwatch_icon"), false,
                                  0.0f, m_timeText->GetY());
    auto* const rewards = AddNode<CBasePositionableObject>(*m_content);
    rewards->SetXY(c_bossRewardsPlace);
    rewards->SetUniformScale(c_popupRewardScale);
    SpecialTimedEventHelper::SetupRewardsHelper(*rewards, c_bossRewardsRoom.x, c_bossRewardsRoom.y, *m_gameSystems,
                                                {bosses.GetRewardDataForCurrentEvent()});
}

void CBossFightPopUp::ShowTrackDifficulty(const std::string& trackName)
{
    const CTrackList& list = m_gameSystems->trackList;
    for (const STrack& track : list.GetAllTracks())
    {
        // The difficulty serves as an index into the colours, so one beyond their end is passed
        // over. Then, or when the track is not in the list, both lines are left out.
        const auto trackClass = static_cast<unsigned int>(track.DIFFICULTY);
        if (track.ID != trackName || trackClass >= list.GetDifficultyColours().size())
            continue;
        CRGBA colour(list.GetDifficultyColours()[trackClass]);
        // Made opaque, whatever alpha the list's colour brings.
        colour.a = 255;
        AddLine(DescribeTrack(track, list, *loc).displayName, {c_bossFactsX, c_bossNameY + 2.2f * c_bossLineSpacing});
        // Relies on the group titles having consecutive text ids in the order of the difficulties:
        // the class with value 2 takes the third title.
        AddLine(GetText(c_textFirstGroupTitle + trackClass), {c_bossFactsX, c_bossNameY + 3.0f * c_bossLineSpacing},
                colour);
    }
}

void CBossFightPopUp::Refresh()
{
    const CBossManager& bosses = *m_gameSystems->bossManager;
    // Null when Init found no event to show.
    if (!m_timeText)
        return;
    const bool rests = bosses.IsAttackOnCooldown();
    // A look at the popup during the rest must not start the time of the next attack.
    if (!rests)
        OpenWindow();
    ShowWait(rests ? GetText(c_textBossRests) : "");
    m_timeText->SetText(bosses.GetAttackTimeText());
    m_timeText->RefreshVertices(); // which measures it
    // The text is centred on its x, so its left edge lies half its width before that. At x 76 with
    // a width of 60 and an icon of half-width 8, the icon goes to 76 - 30 - 8 - 4 = 34.
    m_timeIcon->SetX(m_timeText->GetX() - m_timeText->GetScaledWidth() * 0.5f - m_timeIcon->GetHalfWidth() - 4.0f);
}

SGameScreenPacket CBossFightPopUp::BuildGamePacket() const
{
    const CBossManager& bosses = *m_gameSystems->bossManager;
    SGameScreenPacket packet;
    packet.difficulty = bosses.GetCurrentAttack().difficulty;
    packet.mode = eGameMode::Standard;
    packet.gameType = eGameType::Boss;
    packet.mapName = bosses.GetMapName();
    // Needs the difficulty and the map name that were put into the packet above.
    packet.modeFiles = ModeFileList::ForBossFight(packet.difficulty, packet.mapName);
    packet.bossType = static_cast<int32_t>(bosses.GetBossType());
    packet.rules = bosses.GetCurrentAttack().additionalRules;
    return packet;
}

void CBossFightPopUp::Play()
{
    // An event that has ended stays in the list until the next download.
    const auto* const event = CPWARSpecialEvents::Find<CPWARSpecialEvents::BossEvent>(m_eventId);
    if (!event || !event->IsActive(SpecialTimedEventHelper::GetNow()))
    {
        QZLog("Boss event no longer exists!");
        return;
    }
    // Counted and saved before the game starts, so leaving the game early does not give the
    // attempt back. ReportStart reads the raised number.
    ++m_gameSystems->profile->Bosses.BossAttempt;
    m_gameSystems->profile->Save(fileIO);
    StartGame(BuildGamePacket());
    ReportStart();
}

void CBossFightPopUp::ReportStart() const
{
    const CBossManager& bosses = *m_gameSystems->bossManager;
    const CPlayerProfileV1& profile = *m_gameSystems->profile;
    // In milliseconds: a start at 1,000,000 with a cooldown of 600,000 leaves 360,000 at
    // 1,240,000, reported as 360 seconds. A window that has passed is reported as 0.
    const int64_t windowLeft =
        profile.Bosses.StartTime + static_cast<int64_t>(bosses.GetCooldownMs() - SpecialTimedEventHelper::GetNow());
    CAnalyticsManager::GetInstance().LogEvent(
        SAnalyticsEvent("BossStart")
            .AddValue("Rank", std::to_string(profile.Rank))
            .AddValue("Event", m_eventId)
            .AddIntValue("Index", profile.Bosses.BossIndex)
            .AddIntValue("Attempt", profile.Bosses.BossAttempt)
            .AddIntValue("Time", static_cast<int32_t>(bosses.GetTimeIntoCurrentEvent()))
            .AddIntValue("Timeleft", static_cast<int32_t>(std::max<int64_t>(windowLeft / 1000, 0))));
}

// Flash Flood

void CPlimbvasionScreen::Init(const IScreenData* data)
{
    CEventPopup::Init(data);
    CreateFrame(c_textFlood, "Play", loc->GetText("LOC_FLOOD_PLAY"));
    // Kept from the moment of opening, so that IsEventOver notices when another event has taken
    // this one's place. It must be set before Refresh, which asks that at once.
    m_eventId = m_gameSystems->plimbvasionManager->GetCurrentEventID();
    Refresh();
}

bool CPlimbvasionScreen::IsEventOver() const
{
    const auto* const event = m_gameSystems->plimbvasionManager->GetCurrentEvent();
    // Over means that there is no event, that a different one is current, or that this one's time
    // is up.
    return !event || event->id != m_eventId || !event->IsActive(SpecialTimedEventHelper::GetNow());
}

// A new day, or event, forgets the time of the last attempt.
bool CPlimbvasionScreen::HasAttemptToResume() const
{
    // Compares with m_shownDay, which Refresh has already moved to the new day when ShowDay asks.
    // The saved game alone is not enough, as it may come from an earlier day.
    const SPlayerState::SPlimbvasion& progress = m_gameSystems->profile->Plimbvasion;
    return progress.LastAttempt != 0 && progress.AttemptDayIndex == m_shownDay &&
           CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Plimbvasion);
}

void CPlimbvasionScreen::Refresh()
{
    CPlimbvasionManager& flood = *m_gameSystems->plimbvasionManager;
    // Brings the manager up to date first, since the event and the day are both read from it
    // below.
    flood.Update();
    // Has to come before the uses of GetCurrentEvent, which may be null once the event is over.
    if (IsEventOver())
        return ShowWait(loc->GetText("LOC_0314"));
    // Stores the current day and compares it with the one shown before, so the content is rebuilt
    // only when the day changes. m_shownDay must differ from the current day at the first call, as
    // ShowDay is what creates m_dayText.
    if (std::exchange(m_shownDay, flood.GetCurrentDay()) != flood.GetCurrentDay())
        ShowDay();
    // Days count from 0, so index 0 of 5 days reads as day 1 of 5.
    m_dayText->SetText(StringHelper::Format(loc->GetText("LOC_FLOOD_DAY"), m_shownDay + 1,
                                            flood.GetCurrentEvent()->days.size(), flood.GetTimeLeftInDayText()));
    // An attempt that can be resumed is no new one, so the cooldown does not hold it back.
    const bool waits = !m_resumes && flood.GetCooldownLeftSeconds() > 0;
    ShowWait(waits ? StringHelper::Format(loc->GetText("LOC_FLOOD_COOLDOWN"), flood.GetCooldownLeftText()) : "");
}

void CPlimbvasionScreen::ShowDay()
{
    // This deletes the old m_dayText too; the pointer is renewed a few lines below and must not be
    // used in between.
    m_content->DeleteChildren();
    // Decided once for the day shown, and read later by Refresh and Play.
    m_resumes = HasAttemptToResume();
    m_playButton->SetLabelText(loc->GetText(m_resumes ? "LOC_FLOOD_RESUME" : "LOC_FLOOD_PLAY"));
    m_dayText = AddLine("", {0.0f, c_floodDayY}, c_GoldText);
    // An event without a list of towers gives an empty row here, and Play then sets no limit.
    const auto towers =
        m_gameSystems->plimbvasionManager->GetAllowedTowersForCurrentEvent().value_or(std::vector<std::string>());
    for (size_t index = 0; index < towers.size(); ++index)
    {
        // Up to 8 towers keep the full 40; 10 towers get 330 / 10 = 33. With no towers the loop
        // does not run, so nothing is divided by zero.
        const float spacing = std::min(c_floodTowerSpacing, c_widestLine / static_cast<float>(towers.size()));
        AddTowerBox(*m_content, *m_gameSystems, towers[index],
                    {GetPlaceInRow(index, towers.size(), spacing), c_floodTowersY})
            ->SetUniformScale(c_floodTowerScale);
    }
    const SPlayerState::SPlimbvasion& progress = m_gameSystems->profile->Plimbvasion;
    // The better of the two records decides both the text and which prizes are ticked.
    const int32_t bestRound = std::max(progress.HighestRound, progress.PrevHighestRound);
    ShowPrizes(bestRound);
    AddLine(StringHelper::Format(loc->GetText("LOC_FLOOD_BEST"), bestRound), {0.0f, c_floodBestY});
}

void CPlimbvasionScreen::ShowPrizes(int32_t bestRound)
{
    const CPlimbvasionManager& flood = *m_gameSystems->plimbvasionManager;
    const std::vector<int32_t>& rounds = flood.GetPrizeRounds();
    const CPlimbvasionManager::Rewards prizes = flood.GetRewardDataForCurrentEvent();
    // When there are more rounds than prizes the last prize repeats: 5 rounds with 3 prizes use 0,
    // 1, 2, 2, 2. An empty list has to stop the loop, as its size minus one would wrap round.
    for (size_t index = 0; index < rounds.size() && !prizes.empty(); ++index)
    {
        const float x = GetPlaceInRow(index, rounds.size(), c_floodPrizeSpacing);
        auto* const place = AddNode<CBasePositionableObject>(*m_content);
        place->SetXY(x, c_floodPrizesY);
        place->SetUniformScale(c_popupRewardScale);
        SpecialTimedEventHelper::AddRewardIcons(prizes[std::min(index, prizes.size() - 1)], *place, *m_gameSystems);
        AddLine(StringHelper::Format(loc->GetText("LOC_FLOOD_ROUND"), rounds[index]), {x, c_floodPrizesY - 32.0f})
            ->SetUniformScale(0.65f);
        // Reaching the round itself is enough. The tick hangs on the scaled place, so its offset
        // of 9 becomes about 12 on the board, while the round's text lies in m_content and is not
        // enlarged.
        if (bestRound >= rounds[index])
            AddNode<CSprite>(*place, textureManager->GetSpriteInfoPtr("newshared", "prize_won_tick"), false, 9.0f,
                             -8.0f)
                ->SetUniformScale(0.7f);
    }
}

void CPlimbvasionScreen::Play()
{
    // The last refresh may be almost a second old, and the day or event may have ended since. This
    // one brings m_shownDay and m_resumes up to date and disables the button if play is no longer
    // possible.
    Refresh();
    if (m_playButton->IsInputDisabled())
        return;
    CPlimbvasionManager& flood = *m_gameSystems->plimbvasionManager;
    flood.CacheCurrentPrizes();
    // HasAttemptToResume compares this day with the one shown, so without it a saved attempt would
    // not be offered again.
    m_gameSystems->profile->Plimbvasion.AttemptDayIndex = m_shownDay;
    m_gameSystems->profile->Save(fileIO);
    // A new attempt removes the old saved game, which could otherwise be taken for the state of
    // this one.
    if (!m_resumes)
        CGameProfile::DeleteSavedGame(*m_gameSystems, eGameType::Plimbvasion);

    SGameScreenPacket packet;
    packet.newGame = !m_resumes;
    packet.gameType = eGameType::Plimbvasion;
    packet.difficulty = eGameDifficulty::Easy;
    packet.mode = eGameMode::Standard;
    packet.modeFiles = ModeFileList::ForPlimbvasion();
    packet.plimbvasionEventId = m_eventId;
    packet.mapName = flood.GetCurrentTrack();
    // Refresh has just found the event active, so it is not null here.
    packet.rules = flood.GetCurrentEvent()->extraRules;
    if (const auto towers = flood.GetAllowedTowersForCurrentEvent())
    {
        // The value starts to exist here, as no list means no limit. The types are joined as bits,
        // 1 and 4 giving 5, so it must begin at 0; an empty list would leave 0 and allow no tower.
        packet.allowedTowers = 0;
        for (const std::string& tower : *towers)
            *packet.allowedTowers |= m_gameSystems->towerFactory->GetTypeByName(tower);
    }
    StartGame(packet);
}
