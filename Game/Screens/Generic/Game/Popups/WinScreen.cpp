/*
 * Builds the board for a won game and takes the player onward from it. Init copies the result into
 * m_win, adds what an event has paid, and makes trophies, reward tiles and buttons from it in an
 * order that matters, since later steps look at what earlier ones have made. Process then starts
 * the tiles one after another. Once the popup has closed, Act either lets the game run on or
 * deletes its save and opens the selection screen that fits the game's type, handing it the medals
 * and other results from m_win.
 */
#include "Game/Screens/Generic/Game/Popups/WinScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerState.h"
#include "Game/Objects/UI/Rewards/QuickPlayPlimbs.h"
#include "Game/Objects/UI/Rewards/RewardItems.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace
{

constexpr unsigned int c_textExperience = 3040;
constexpr const char* c_prizeAgentSheet = "special_agent_hut_avatars_icons";
constexpr const char* c_prizeTowerSheet = "basic_avatars";

constexpr float c_trophyY = -76.0f; // of medals, boss or cheering monkey
constexpr float c_trophyCaptionY = -35.0f;
constexpr float c_loneCheerDrop = 42.0f; // to the board's middle: a trek's tracks pay nothing one by one
constexpr float c_trophyFlareScale = 0.6f;
constexpr float c_ribbonHeight = 6.0f; // by which a medal's middle lies below its cell's
constexpr float c_medalStep = 110.0f;
constexpr CVec2 c_multiplierIconPlace = {-172.0f, -124.0f};
constexpr CVec2 c_multiplierTextPlace = {-172.0f, -100.0f};
constexpr float c_tilesY = 8.0f;
constexpr float c_tileStep = 112.0f;
// Three tiles need 336 and still fit at full size; from four on they have to shrink.
constexpr float c_tilesWidth = 340.0f;
constexpr float c_tileSeconds = 0.35f; // from one to the next
constexpr float c_winButtonsX = 75.0f;
constexpr CVec2 c_winPlimbsPlace = {176.0f, -128.0f};

// Every medal has to be a bit of its own, as masks are tested against these entries. Their order
// is also the order on the board and in the list for the track selection.
constexpr struct
{
    eMedal medal;
    const char* name;
    unsigned int text;
} c_medalLooks[] = {{MEDAL_BRONZE, "bronze", 362},   {MEDAL_SILVER, "silver", 363},
                    {MEDAL_GOLD, "gold", 364},       {MEDAL_DOROVEDIDI, "dorovedidi", 365},
                    {MEDAL_REVERSE, "reverse", 359}, {MEDAL_CLASSIC, "classic", 366}};

// Centres the row on 0: with a step of 110, three things stand at -110, 0 and 110, two at -55 and
// 55. The count must be at least 1, because count - 1 would wrap around at 0; both callers ask
// only for things that exist.
float GetPlaceInRow(size_t index, size_t count, float step)
{
    return (static_cast<float>(index) - static_cast<float>(count - 1) * 0.5f) * step;
}

// What the game's event has paid beside the track.
CGameRewardData GetEventPrize(eGameType type, const CGameSystemPointers& systems)
{
    // Other types of game give an empty prize, which adds nothing and makes no tiles, so Init
    // needs no check.
    switch (type)
    {
    case eGameType::Boss:
        return systems.bossManager->GetRewardDataForJustCompletedEvent();
    case eGameType::TheCrucible:
        return systems.crucibleManager->GetRewardDataForCompletedGame();
    case eGameType::MixNMatch:
        return systems.mixNMatchManager->GetRewardDataForCompletedGame();
    default:
        return {};
    }
}

} // namespace

void CWinScreen::PreloadAssets()
{
    CGamePopup::PreloadAssets();
    // Loaded for every win, since only Init learns which medals, boss or prizes there are.
    for (const char* const sheet :
         {"congrats_rewards_popup", "medal_icons", "boss_defeat", c_prizeAgentSheet, c_prizeTowerSheet})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CWinScreen::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    // Copied and not just pointed to: the event's tokens are added to it below, and Act still
    // reads it after the popup has closed.
    if (const auto* const win = dynamic_cast<const SWinScreenData*>(data))
        m_win = *win;
    if (m_win.hidesScreensBelow)
        AddFlags(SCREEN_HIDES_BEHIND);
    CGameScreen* const game = GetGame();
    // Without a game there is nothing to report and nothing to go on with, so the popup removes
    // itself before it builds a board.
    if (!game)
        return MarkForRemoval();
    IgnoreFirstClicks();
    if (!m_gameSystems->plimbManager->GetObjects().empty()) // else the game runs on, for its fireworks
        game->Pause(false);

    CreateLargeBoard(loc->GetText("LOC_WIN_TITLE"), "newshared_banner_green");
    // The boss is tried only when no medal was shown, as both would stand in the same place.
    const bool hasTrophy = ShowMedals(*game) || ShowBoss();
    const CGameRewardData prize = GetEventPrize(game->m_packet.gameType, *m_gameSystems);
    // The event's tokens join those of the track before the tiles are made and are multiplied with
    // them. Its money is passed on separately, because the multiplier doesn't apply to it.
    m_win.tokens += prize.Tokens;
    CreateTiles(ShowMultiplier(), prize.ZoderiVerur);
    CreateTowerTiles(prize);
    // Waits until both functions above have run, since scale and places depend on the final number
    // of tiles.
    ArrangeTiles();
    // Has to come after the tiles, whose absence moves the cheering monkey down.
    if (!hasTrophy)
        ShowCheer();
    CreatePlimbs();
    CreateButtons(*game);
}

// Joins the track's medal with the reverse and classic ones, so that a single win can show
// several.
int32_t CWinScreen::GetMedalMask() const
{
    return m_win.medal | (m_win.reverseMedal ? MEDAL_REVERSE : 0) | (m_win.classicMedal ? MEDAL_CLASSIC : 0);
}

// A pattern for the cell's name, into which ShowMedals puts the medal's: silver gives
// "silver_medal", or "mastery_silver_medal" in a mastery game.
const char* CWinScreen::GetMedalCell(const CGameScreen& game) const
{
    return game.m_packet.mastery ? "mastery_%s_medal" : "%s_medal";
}

// Returns false when the win brought no medal, which lets Init look for another trophy.
bool CWinScreen::ShowMedals(const CGameScreen& game)
{
    const int32_t mask = GetMedalMask();
    // Counted beforehand, because the first medal's place already depends on how many follow. A
    // bit without an entry in c_medalLooks would be counted but not drawn and would push the row
    // off its centre.
    const auto count = static_cast<size_t>(std::popcount(static_cast<uint32_t>(mask)));
    size_t shown = 0;
    for (const auto& [medal, name, text] : c_medalLooks)
    {
        if (!(mask & medal))
            continue;
        const float x = GetPlaceInRow(shown++, count, c_medalStep);
        const std::string cell = StringHelper::Format(GetMedalCell(game), name);
        AddFlare({x, c_trophyY + c_ribbonHeight}, c_trophyFlareScale);
        AddPicture(textureManager->GetSpriteInfoPtr("medal_icons", cell), {x, c_trophyY});
        // Beside other medals a caption may be only 102 wide, which leaves 8 between neighbours.
        AddHeading(GetText(text), {x, c_trophyCaptionY}, count > 1 ? c_medalStep - 8.0f : c_textWidth);
    }
    return shown > 0;
}

// The picture decides whether there was a boss: the type's name in lower case with "_icon" must
// exist on the sheet. A new boss needs such a cell, or the popup shows the cheer instead.
bool CWinScreen::ShowBoss()
{
    const std::string name = m_gameSystems->plimbFactory->GetTypeName(static_cast<uint32_t>(m_win.bossType));
    const std::string cell = StringHelper::ToLower(name) + "_icon";
    if (!textureManager->SpriteInfoExists("boss_defeat", cell))
        return false;
    AddFlare({0.0f, c_trophyY}, c_trophyFlareScale);
    AddPicture(textureManager->GetSpriteInfoPtr("boss_defeat", cell), {0.0f, c_trophyY}, 1.5f);
    AddHeading(loc->GetText("LOC_WIN_BOSS"), {0.0f, c_trophyCaptionY});
    return true;
}

void CWinScreen::ShowCheer()
{
    // With no tiles below, monkey and caption move down by 42, from -76 to -34 and from -35 to 7.
    const float drop = m_tiles.empty() ? c_loneCheerDrop : 0.0f;
    AddFlare({0.0f, c_trophyY + drop}, c_trophyFlareScale);
    AddPicture(textureManager->GetSpriteInfoPtr("congrats_rewards_popup", "cheering_monkey"), {0.0f, c_trophyY + drop});
    AddHeading(loc->GetText("LOC_WIN_CHEER"), {0.0f, c_trophyCaptionY + drop});
}

// Returns the factor for CreateTiles, and 1 when there is none, in which case nothing is drawn.
// The preferred monkey goes before a challenge; the two are never combined.
float CWinScreen::ShowMultiplier()
{
    const bool preferred = m_win.preferredMonkeyMultiplier > 1.0f;
    if (!preferred && m_win.challengeMultiplier <= 1.0f)
        return 1.0f;
    // The bonus is a share on top of 1: a bonus of 0.5 with a multiplier of 2 gives (0.5 + 1) * 2
    // = 3.
    const float multiplier =
        preferred ? (m_win.preferredMonkeyBonus + 1.0f) * m_win.preferredMonkeyMultiplier : m_win.challengeMultiplier;
    SSpriteInfo* const icon = preferred ? textureManager->GetSpriteInfoPtr("newshared", "preferred_monkey_icon")
                                        : textureManager->GetSpriteInfoPtr("newshared", "challenge_monkey_icon");
    AddPicture(icon, c_multiplierIconPlace, 1.4f);
    AddHeading(FormatFactor(*loc, multiplier), c_multiplierTextPlace);
    return multiplier;
}

// Makes a tile for each kind of reward that isn't zero, with the plain amount and the multiplied
// one. Collectibles aren't multiplied and get an empty second text.
void CWinScreen::CreateTiles(float multiplier, uint32_t prizeMoney)
{
    // Without a multiplier the amount is passed through untouched, since a float can't hold every
    // large number exactly. With 1.5, an amount of 150 becomes 225.
    const auto multiplied = [multiplier](uint64_t amount) -> uint64_t
    { return multiplier > 1.0f ? ClampToUnsigned(static_cast<float>(amount) * multiplier) : amount; };
    // Every factor cuts off a fraction, so they come in the order in which they were paid: the special last.
    const auto money = [this, prizeMoney](uint64_t won)
    { return FormatZoderiVerur(GetPaidZoderiVerur(static_cast<uint32_t>(won)) + GetPaidZoderiVerur(prizeMoney)); };
    const auto tokens = [this](uint64_t count)
    { return StringHelper::Format("%llu %s", count, GetText(count == 1 ? c_textOneToken : c_textTokens)); };
    const auto experience = [this](uint64_t xp)
    { return StringHelper::Format("%u %s", xp, GetText(c_textExperience)); };
    const auto cell = [this](const char* name)
    { return textureManager->GetSpriteInfoPtr("congrats_rewards_popup", name); };

    // An event's prize alone is enough for the tile. It is part of both amounts: if nothing else
    // changes them, 100 won and a prize of 50 at a factor of 2 show 150 and then 250.
    if (m_win.zoderiVerur || prizeMoney)
        AddTile(cell("money_reward"), money(m_win.zoderiVerur), money(multiplied(m_win.zoderiVerur)));
    if (m_win.tokens)
        AddTile(cell("token_reward"), tokens(m_win.tokens), tokens(multiplied(m_win.tokens)));
    if (m_win.xp)
        AddTile(cell("xp_reward"), experience(m_win.xp), experience(multiplied(m_win.xp)));
    if (m_win.collectibles)
        AddTile(cell("collectible_reward"), StringHelper::Format("x%u", m_win.collectibles), "");
}

void CWinScreen::CreateTowerTiles(const CGameRewardData& prize)
{
    CTowerFactory& towers = *m_gameSystems->towerFactory;
    const auto add = [this](const char* sheet, const std::string& cell, uint32_t count)
    { AddTile(textureManager->GetSpriteInfoPtr(sheet, cell), StringHelper::Format("x%u", count), ""); };
    // Each agent is shown as the type that GetProAgentIfUnlocked returns for it. One without tower
    // info is left out, since its avatar's name comes from there.
    for (const auto& [type, count] : prize.Agents)
        if (const STowerInfo* agent = towers.GetTowerInfo(CGameRewardData::GetProAgentIfUnlocked(type, *m_gameSystems)))
            add(c_prizeAgentSheet, agent->frontEndAvatar, count);
    for (const auto& [type, count] : prize.Towers)
        add(c_prizeTowerSheet, towers.GetTypeName(type) + "_avatar", count);
}

// Step and tiles shrink by the same factor, so the gaps keep their proportion. Four tiles would
// take 448, so they are scaled to about 0.76 and stand 85 apart.
void CWinScreen::ArrangeTiles()
{
    const float scale = Ratio(c_tilesWidth, c_tileStep * static_cast<float>(m_tiles.size()), 1.0f);
    for (size_t i = 0; i < m_tiles.size(); ++i)
    {
        m_tiles[i]->SetXY(GetPlaceInRow(i, m_tiles.size(), c_tileStep * scale), c_tilesY);
        m_tiles[i]->SetUniformScale(scale);
        // Only here do the tiles join the board; AddTile merely collects them.
        AddPopupObject(m_tiles[i], m_main.get(), 0);
    }
}

void CWinScreen::AddTile(SSpriteInfo* icon, const std::string& amount, const std::string& multiplied)
{
    m_tiles.push_back(new CWinRewardItem(
        *m_gameSystems, new CSprite(icon, false, 0.0f, 0.0f), m_font24, amount, multiplied,
        textureManager->GetSpriteInfoPtr("congrats_rewards_popup", "sparkle"), 0, false, 1.0f, 1.08f));
}

void CWinScreen::CreatePlimbs()
{
    m_plimbs = new CQuickPlayPlimbs(
        input, "", transitions,
        textureManager->LoadCompound("Assets/JSON/UILayout/", "congrats_rewards_plimbs.json", false),
        textureManager->GetSpriteInfoPtr("congrats_rewards_popup", "main_menu_pop"));
    // Clicks on the Plimbs arrive in ButtonPressed like those of the buttons, which is why it has
    // to tell them apart.
    m_plimbs->AddDelegate({c_anyPointer, BE_CLICK, this});
    m_plimbs->SetXY(c_winPlimbsPlace);
    m_plimbs->ShowAtRest();
    AddPopupObject(m_plimbs, m_main.get(), 2);
}

void CWinScreen::CreateButtons(const CGameScreen& game)
{
    const bool canPlayOn = game.CanPlayOn();
    if (canPlayOn)
        AddChoice("Freeplay", "newshared_button_wide", loc->GetText("LOC_WIN_FREEPLAY"), {-c_winButtonsX, c_buttonRow});
    // Stands in the middle when it is the only button.
    AddChoice("Next", "newshared_button_wide_green", loc->GetText("LOC_WIN_NEXT"),
              {canPlayOn ? c_winButtonsX : 0.0f, c_buttonRow});
}

void CWinScreen::Process(const SGameTime& time)
{
    CGamePopup::Process(time);
    m_untilNextTile -= time.frameTime;
    // The tiles start in the order in which they were made, at most one in a frame. Each start
    // sets the wait for the next, so the third follows the first by at least 0.7 seconds.
    const auto waiting = std::ranges::find_if_not(m_tiles, &CWinRewardItem::HasStarted);
    if (waiting == m_tiles.end() || m_untilNextTile > 0.0f)
        return;
    (*waiting)->Start();
    m_untilNextTile = c_tileSeconds;
}

void CWinScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // The Plimbs are a toy and not a choice: passed on, a click on them would be taken for one and
    // close the popup. Once they have begun to pop, further clicks do nothing.
    if (button != m_plimbs)
        CGamePopup::ButtonPressed(button, event);
    else if (!m_plimbs->HavePopsStarted())
        m_plimbs->Animate();
}

// Only Next gives up the saved game; Freeplay goes on playing and leaves it alone.
void CWinScreen::Act(CGameScreen& game, const std::string& choice)
{
    if (choice == "Freeplay")
        return game.Unpause();
    game.Pause(false); // no round may begin, and save the game again, behind the transition
    game.DeleteSavedGame();
    // False means that no selection screen was opened, and the main menu takes its place.
    if (!LeaveForSelection(game.m_packet))
        HandOver(m_gameSystems, "MainMenuScreen");
}

// Returns what HandOver returns, or false for a challenge, which has no screen to go back to here.
// Types without a case of their own go on to the track selection below.
bool CWinScreen::LeaveForSelection(const SGameScreenPacket& packet)
{
    const std::string& mission = m_gameSystems->currentGame->MissionId; // a resumed game's packet has none
    switch (packet.gameType)
    {
    case eGameType::Random:
        // The identifier is text but this screen wants a number; atoi gives 0 for a text that
        // doesn't begin with one.
        return HandOver(m_gameSystems, "MissionSelectionScreen",
                        std::make_shared<CMissionSelectData>(std::atoi(mission.c_str()), true));
    case eGameType::Special:
        return HandOver(m_gameSystems, "SpecialMissionSelectionScreen",
                        std::make_shared<CSpecialMissionSelectData>(mission, true));
    case eGameType::Odyssey:
        return HandOver(m_gameSystems, "OdysseyPathSelectionScreen", std::make_shared<COdysseyContinueData>(true));
    case eGameType::Challenge:
        return false;
    default:
        break;
    }
    // Tells the track selection what was won, so the medals are split up again into a list, in the
    // order of c_medalLooks.
    auto selection = std::make_shared<CTrackSelectData>();
    selection->trackName = packet.mapName;
    for (const auto& look : c_medalLooks)
    {
        if (GetMedalMask() & look.medal)
            selection->medals.push_back(look.medal);
    }
    selection->collectedCount = static_cast<int32_t>(m_win.collectibles);
    selection->goldenPlimbPopped = m_win.goldenPlimbPopped;
    selection->plimbvasion = packet.gameType == eGameType::Plimbvasion;
    // A game belongs to such an event when its packet names one; an empty identifier means no
    // event.
    selection->preferredMonkey = !packet.preferredMonkeyEventId.empty();
    selection->monkeyTeam = !packet.monkeyTeamEventId.empty();
    selection->theCrucible = packet.gameType == eGameType::TheCrucible;
    selection->mixNMatch = packet.gameType == eGameType::MixNMatch;
    return HandOver(m_gameSystems, "TrackSelectionScreen", selection);
}
