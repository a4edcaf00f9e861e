/*
 * Runs one player's side of the matchmaking, from the search to the packet that starts the game.
 * Each call of CheckMatchMaking reads the state, moves the hand-over on, updates the client and
 * counts the time-outs, and its result tells the caller what happened. m_progress belongs to one
 * client and is cleared with it in CreateClient and Drop. In the hand-over the connection passes
 * from the client to the shared network queue, and the players exchange their SSendingPlayerInfo.
 * MakeGamePacket reads what was exchanged, so it has to wait for GameReady.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopLobby.h"

#include "Framework/Math/Conversions.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/GameEventNetworkMessage.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/Menu/Coop/QuickMatchChoice.h"

#include <set>

namespace
{

constexpr unsigned int c_textFirstLobbyState = 439; // one for each state of the client

constexpr float c_secondsAfterFailure = 5.0f;
constexpr float c_secondsToFindHost = 20.0f;
constexpr float c_secondsToFindStranger = 60.0f;
constexpr float c_secondsToListInvitations = 20.0f;
constexpr float c_secondsToAgreeOnGame = 30.0f; // longer than the service waits for the second player

constexpr int c_lastTowerBitToTell = 23;
// Cast to uint64_t by TakeHostsOptions, this becomes a mask with all 64 bits set.
constexpr int64_t c_everyTowerAllowed = -1;

SSendingPlayerInfo DescribePlayer(const CGameSystemPointers& systems)
{
    CPlayerProfileV1& player = *systems.profile;
    SSendingPlayerInfo info;
    info.PlayerName = GetPlayerDisplayName(systems);
    // Bit 0 is left out. With just the towers of bits 1 and 3 unlocked, the mask becomes 2 | 8 =
    // 10.
    for (int bit = 1; bit <= c_lastTowerBitToTell; ++bit)
    {
        if (const uint64_t tower = uint64_t{1} << bit; player.IsTowerUnlocked(tower))
            info.UnlockedTowerMask |= tower;
    }
    // Names and levels travel in two lists that belong together by index, so both must grow in the
    // same step. KeepWhatIsSold relies on this at the other end, as it does for the lab items.
    for (const std::string& building : player.Upgrades.Specialties)
    {
        info.Specialties.push_back(building);
        info.SpecialtyLevels.push_back(player.GetSpecialtyBuildingLevel(building));
    }
    info.PremiumUpgrades.assign(player.PremiumUpgrades.begin(), player.PremiumUpgrades.end());
    for (const std::string& item : player.LabItems)
    {
        info.LabItems.push_back(item);
        info.LabItemValues.push_back(ClampToUnsigned(player.GetLabEntry(item)));
    }
    info.SpecialItems = player.SpecialItems;
    return info;
}

// TakeHostsOptions reads these general setup fields back, so the two functions must agree on which
// field holds what.
void DescribeHostedGame(const SGameScreenPacket& game, SSendingPlayerInfo& info)
{
    info.TrackName = game.mapName;
    info.GameDifficulty = static_cast<int32_t>(game.difficulty);
    info.SetupFlag1 = game.reverse;
    info.SetupFlag2 = game.classic;
    info.SetupValue = game.allowedTowers ? static_cast<int64_t>(*game.allowedTowers) : c_everyTowerAllowed;
    info.SetupText1 = game.preferredMonkeyEventId;
    info.SetupNumber1 = game.preferredMonkeyEventCycle;
    info.SetupText2 = game.monkeyTeamEventId;
    info.SetupNumber2 = game.monkeyTeamEventCycle;
}

// The track's name becomes part of a path.
bool IsOnOffer(const SSendingPlayerInfo& setup, const CTrackList& tracks)
{
    return tracks.HasTrack(setup.TrackName) && setup.GameDifficulty >= 0 &&
           setup.GameDifficulty < QuickMatch::c_difficulties;
}

// Relies on IsOnOffer having passed the setup, for the cast to the difficulty as well as for the
// track's name.
void TakeTrackAndDifficulty(const SSendingPlayerInfo& setup, SGameScreenPacket& game)
{
    game.mapName = setup.TrackName;
    game.difficulty = static_cast<eGameDifficulty>(setup.GameDifficulty);
    game.mode = eGameMode::Standard;
    game.modeFiles = ModeFileList::ForTrack(game.difficulty, game.mapName, true);
}

void TakeHostsOptions(const SSendingPlayerInfo& host, SGameScreenPacket& game)
{
    game.reverse = host.SetupFlag1;
    game.classic = host.SetupFlag2;
    game.allowedTowers = static_cast<uint64_t>(host.SetupValue);
    game.preferredMonkeyEventId = host.SetupText1;
    game.preferredMonkeyEventCycle = host.SetupNumber1;
    game.monkeyTeamEventId = host.SetupText2;
    game.monkeyTeamEventCycle = host.SetupNumber2;
}

// The list of a shop's screen, and the key under which each of its items has its name.
struct SShopList
{
    const char* file;
    const char* list;
    const char* nameKey;
};

constexpr SShopList c_specialtyShopList = {"Assets/JSON/ScreenDefinitions/MainMenu/Specialties.json", "SpecialtyItems",
                                           "FileName"};
constexpr SShopList c_labShopList = {"Assets/JSON/ScreenDefinitions/MainMenu/LabShop.json", "LabItems", "Type"};

// The factories open a file for each of these names, so only those of our own shop stay, each once and with its number.
void KeepWhatIsSold(CBaseFileIO* fileIO, const SShopList& shop, std::vector<std::string>& names,
                    std::vector<uint32_t>& numbers)
{
    std::set<std::string> sold;
    const auto readItem = [&](const JSON_PropertyReader& item)
    {
        std::string name;
        item.GetValue(name, shop.nameKey);
        sold.insert(name);
    };
    ReadItemList(fileIO, shop.file, readItem, shop.list);

    // The lists are emptied and then refilled in the partner's order with what may stay.
    const std::vector<std::string> toldNames = std::exchange(names, {});
    const std::vector<uint32_t> toldNumbers = std::exchange(numbers, {});
    // The partner's lists may differ in length. With three names and two numbers, the third name
    // is dropped.
    for (size_t i = 0; i < std::min(toldNames.size(), toldNumbers.size()); ++i)
    {
        // A name leaves the set at its first match, so a repeat finds nothing. If the shop sells A
        // and B, the names A, X, A with the numbers 2, 5, 7 leave A with 2.
        if (sold.erase(toldNames[i]) == 0)
            continue;
        names.push_back(toldNames[i]);
        numbers.push_back(toldNumbers[i]);
    }
}

SCoopPartner MakePartner(CBaseFileIO* fileIO, const SSendingPlayerInfo& info)
{
    SCoopPartner partner;
    partner.PlayerName = info.PlayerName;
    partner.Specialties = info.Specialties;
    partner.SpecialtyLevels = info.SpecialtyLevels;
    partner.PremiumUpgrades = info.PremiumUpgrades;
    partner.LabItems = info.LabItems;
    partner.LabItemValues = info.LabItemValues;
    partner.SpecialItems = info.SpecialItems;
    KeepWhatIsSold(fileIO, c_specialtyShopList, partner.Specialties, partner.SpecialtyLevels);
    KeepWhatIsSold(fileIO, c_labShopList, partner.LabItems, partner.LabItemValues);
    return partner;
}

} // namespace

CCoopLobby::CCoopLobby(CGameSystemPointers& systems, eRole role) : m_systems(systems), m_role(role)
{
    Subscribe(systems.eventManager);
    CreateClient();
    NetworkEventsEnabled = true;
}

void CCoopLobby::CreateClient()
{
    m_client = std::make_unique<CLegacyMatchmakingClient_PWAR>(m_systems.networkQueue, "", m_systems.connectionManager);
    m_progress = {};
}

// Makes no new client, so CheckMatchMaking answers None from here until CreateClient is called.
void CCoopLobby::Drop()
{
    m_client.reset();
    m_systems.networkQueue->Disconnect();
    m_progress = {};
}

eMatchmakingState CCoopLobby::GetState() const
{
    // After the hand-over the queue holds the connection, so its loss is noticed there and not by
    // the client. Once the game has started, this no longer counts as a failure of the
    // matchmaking.
    if (m_progress.partnerConnected && !m_progress.gameStarted && !m_systems.networkQueue->IsConnected())
        return eMatchmakingState::PartnerFailed;
    return m_client->GetState();
}

bool CCoopLobby::HasFailed() const
{
    const eMatchmakingState state = GetState();
    return state == eMatchmakingState::ServerFailed || state == eMatchmakingState::SearchFailed ||
           state == eMatchmakingState::PartnerFailed;
}

unsigned int CCoopLobby::GetStatusTextId() const
{
    // The text ids follow the states in order, so state 3 has text 439 + 3 = 442. The limit keeps
    // later states from running past the text that something went wrong.
    return std::min(static_cast<unsigned int>(GetState()), c_textSomethingWentWrong - c_textFirstLobbyState) +
           c_textFirstLobbyState;
}

CCoopLobby::eNews CCoopLobby::CheckMatchMaking(const SGameTime& time)
{
    if (!m_client)
        return eNews::None;
    // Read before Update, so a change that Update brings is dealt with in the next call.
    const eMatchmakingState state = GetState();
    eNews news = eNews::None;
    if (state == eMatchmakingState::ConnectedToServer)
        news = eNews::ServerIdle;
    else if (state == eMatchmakingState::Matched || state == eMatchmakingState::HandedOver)
        news = AdvanceHandOver();
    // The exchange stands first so that lastState is kept up for a host too. He never gets a time
    // limit here, which lets him wait for his guest as long as he likes.
    if (std::exchange(m_progress.lastState, state) != state && m_role != eRole::Host)
        RestartTimeOut(state);

    WatchPartner(state, time.frameTime);
    m_client->Update(time);
    // An unsupported version takes precedence over any other news of this call, and the client is
    // kept.
    if (m_client->IsVersionUnsupported())
        return eNews::VersionOutdated;
    // Both timers must be asked on an ordinary frame, as asking is what moves them on. News of
    // TimedOut from the hand-over skips them and goes straight to Drop.
    if (news != eNews::TimedOut && !CountDown(time.frameTime) && !IsServiceSilent(time.frameTime))
        return news;
    Drop();
    return eNews::TimedOut;
}

// Giving up

void CCoopLobby::RestartTimeOut(eMatchmakingState state)
{
    switch (state)
    {
    case eMatchmakingState::ServerFailed:
    case eMatchmakingState::SearchFailed:
    case eMatchmakingState::PartnerFailed:
        m_progress.secondsLeft = c_secondsAfterFailure;
        break;
    case eMatchmakingState::AwaitingMatch:
        m_progress.secondsLeft = m_role == eRole::Guest ? c_secondsToFindHost : c_secondsToFindStranger;
        break;
    // The time that is left runs on through the pause between two attempts, where the default case
    // would clear it.
    case eMatchmakingState::SearchRetryWait:
        break;
    // In the remaining states no limit applies, and an empty value makes CountDown answer false.
    default:
        m_progress.secondsLeft.reset();
    }
}

bool CCoopLobby::CountDown(float seconds)
{
    return m_progress.secondsLeft && (*m_progress.secondsLeft -= seconds) <= 0.0f;
}

// Also when the question went down with a connection that has been made anew since.
bool CCoopLobby::IsServiceSilent(float seconds)
{
    const bool waits = GetState() == eMatchmakingState::ConnectedToServer && m_client->IsAwaitingInvitedGames();
    // Only an unbroken wait counts: after 19 seconds an answer sets the sum back to 0, and the
    // next question has its full 20 seconds.
    m_progress.serviceSilence = waits ? m_progress.serviceSilence + seconds : 0.0f;
    return m_progress.serviceSilence >= c_secondsToListInvitations;
}

// A partner may stay connected, even answer pings, and yet never get to the game. He ends like one who has left.
void CCoopLobby::WatchPartner(eMatchmakingState state, float seconds)
{
    // The seconds are added only if the first two tests fail, so time before the partner is
    // connected or after the game has started does not count.
    if (state < eMatchmakingState::PartnerConnected || m_progress.gameStarted ||
        (m_progress.partnerSeconds += seconds) < c_secondsToAgreeOnGame)
        return;
    // The connection may be with the client or already with the queue, so both are told to end it.
    m_client->GiveUpOnPartner();
    m_systems.networkQueue->Disconnect();
}

// The hand-over

CCoopLobby::eNews CCoopLobby::AdvanceHandOver()
{
    // Comes first, so that a description sent early can already be in m_progress.received when it
    // is tested below.
    TranslateEarlyMessage();
    if (!m_progress.partnerConnected)
    {
        // An id of 0 means that there is no connection to hand over yet.
        if (m_client->GetPeerConnectionId() == 0)
            return eNews::None;
        m_progress.leftSide = m_client->IsLeftSide();
        m_client->HandOverTo(*m_systems.networkQueue);
        ForgetLatencySamples(); // they were another partner's
        m_progress.partnerConnected = true;
        // The side that chooses the game needs the partner's wishes first, so it stays silent here
        // and sends when they have arrived. If both waited, neither would ever send.
        if (!ChoosesTheGame())
            SendPlayerInfo();
        return eNews::None;
    }
    if (!m_progress.received || m_progress.gameStarted)
        return eNews::None;
    // Reached by the choosing side when the partner's message is there. It sends its answer now
    // and reports GameReady in a later call.
    if (!m_progress.sent)
    {
        SendPlayerInfo();
        return eNews::None;
    }
    // The track and difficulty may be the partner's word, so they are compared with our own list
    // before a packet is made. The host plays the game he has set up himself.
    if (m_role != eRole::Host && !IsOnOffer(GetAgreedSetup(), m_systems.coopTrackList))
        return eNews::TimedOut;
    // Makes GameReady come once, and stops the watch on the partner.
    m_progress.gameStarted = true;
    return eNews::GameReady;
}

// What the partner sent while his connection was still the client's.
void CCoopLobby::TranslateEarlyMessage()
{
    CNetworkMessage message{CNetworkMessage::SUnnumbered()};
    if (!m_client->TakeGameMessages(message))
        return;
    // Only a message with the header of a game event is passed on; anything else is logged and
    // dropped.
    if (LegacyNet::CGameEventNetworkMessage().Deserialize(message))
        NetworkMessageTranslator(m_systems.eventManager, message);
    else
        QZLog("Matchmaking client received network message that it didn't understand");
}

void CCoopLobby::SendPlayerInfo()
{
    // The reference leads into m_progress.sent, so the fields filled in below are kept as well as
    // sent. GetAgreedSetup later needs exactly what the partner was told.
    SSendingPlayerInfo& info = m_progress.sent.emplace(DescribePlayer(m_systems));
    info.PrivateGame = m_role != eRole::QuickMatch;
    info.GameDifficultyMask = m_selectionMask;
    if (m_role == eRole::Host)
        DescribeHostedGame(m_hostedGame, info);
    else if (ChoosesTheGame())
    {
        // Choosing reads the partner's message, so for the choosing side this method must not run
        // before that has arrived.
        info.TrackName = QuickMatch::ChooseTrack(m_systems, m_selectionMask, *m_progress.received);
        info.GameDifficulty = QuickMatch::ChooseDifficulty(m_selectionMask, *m_progress.received);
    }
    SendNetworkEvent(info, m_systems.networkQueue);
}

void CCoopLobby::HandleEvent(const CGameNetworkEvent<NET_PLAYER_INFO>& event)
{
    // Only stores the message; AdvanceHandOver acts on it at the next check.
    m_progress.received = event.Get<SSendingPlayerInfo>();
}

// The game

const SSendingPlayerInfo& CCoopLobby::GetAgreedSetup() const
{
    // What the left side has sent is what the right side has received, so both arrive at the same
    // setup without another message.
    return m_progress.leftSide ? *m_progress.sent : *m_progress.received;
}

SGameScreenPacket CCoopLobby::MakeGamePacket(int32_t privateGameKind) const
{
    // A host keeps his own packet. A guest replaces the track, difficulty and options, while a
    // quick match replaces only the track and what follows from it.
    SGameScreenPacket game = m_hostedGame;
    if (m_role != eRole::Host)
        TakeTrackAndDifficulty(GetAgreedSetup(), game);
    if (m_role == eRole::Guest)
        TakeHostsOptions(*m_progress.received, game);
    game.coop = true;
    game.coopSide = m_progress.leftSide ? 0 : 1;
    game.privateGameInterfaceIndex = privateGameKind;
    // The partner's specialties and lab items are reduced to those of our own shops before the
    // game sees them.
    game.partner = MakePartner(m_systems.fileIO, *m_progress.received);
    return game;
}
