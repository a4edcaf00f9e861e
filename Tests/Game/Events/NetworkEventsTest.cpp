#include "Game/Events/NetworkEvents.h"

#include "Framework/Events/Observer.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Game/Events/GameEventNetworkMessage.h"

#include <cmath>
#include <gtest/gtest.h>
#include <sstream>

namespace
{

std::string BytesOf(const SNetworkEventData& record)
{
    std::ostringstream stream;
    record.WriteToStream(stream);
    return stream.str();
}

// The records of one number that these bytes bring to the partner.
template <int32_t N, class Record> std::vector<Record> ReceiveBytes(const std::string& bytes)
{
    struct : CObserver<CGameNetworkEvent<N>>
    {
        void HandleEvent(const CGameNetworkEvent<N>& event) override
        {
            records.push_back(event.template Get<Record>());
        }
        std::vector<Record> records;
    } partner;
    CEventManager events;
    partner.Subscribe(&events);
    NetworkMessageTranslator(&events, LegacyNet::CGameEventNetworkMessage(bytes));
    return partner.records;
}

} // namespace

TEST(NetworkEvents, ARecordIsQueuedInItsWireFormOnlyWhileThereIsAPartner)
{
    SOpponentSoldATower sold;
    sold.TowerID = 7;
    CLegacyNetworkQueue queue;
    NetworkEventsEnabled = false;
    SendNetworkEvent(sold, &queue);
    NetworkEventsEnabled = true;
    SendNetworkEvent(sold, &queue);
    ASSERT_EQ(queue.GetSendList().size(), 1u);
    EXPECT_EQ(queue.GetSendList()[0].GetPayload(),
              (std::vector<uint8_t>{2, 0, 0, 0, 'G', 'E', 8, 0, 0, 0, 20, 0, 0, 0, 7, 0, 0, 0}));
}

TEST(NetworkEvents, RecordsHaveNoPadding)
{
    EXPECT_EQ(BytesOf(SNetworkEventData(NET_LOADED)).size(), 4u);
    EXPECT_EQ(BytesOf(SOpponentSelectedTower()).size(), 16u);
    EXPECT_EQ(BytesOf(SOpponentBuiltATower()).size(), 40u);
    EXPECT_EQ(BytesOf(SOpponentUpgradedATower()).size(), 16u);
    EXPECT_EQ(BytesOf(SChangeMap()).size(), 8u);
    EXPECT_EQ(BytesOf(SGameNetTick()).size(), 20u);
}

TEST(NetworkEvents, TextsAndListsArriveAsTheyWereSent)
{
    SSendingPlayerInfo info;
    info.PlayerName = "BoFN";
    info.PrivateGame = true;
    info.LabItems = {"StartingCash", "", "StartingLives"};
    info.LabItemValues = {5, 0, 70000};
    info.SetupNumber2 = -1;
    const auto received = ReceiveBytes<NET_PLAYER_INFO, SSendingPlayerInfo>(BytesOf(info));
    ASSERT_EQ(received.size(), 1u);
    EXPECT_EQ(received[0].LabItems, info.LabItems);
    EXPECT_EQ(BytesOf(received[0]), BytesOf(info));
}

TEST(NetworkEvents, AHostilePartnerGetsNothingThrough)
{
    SAllyGaveMoney gift;
    gift.Amount = NAN;
    EXPECT_TRUE((ReceiveBytes<NET_GAVE_MONEY, SAllyGaveMoney>(BytesOf(gift)).empty()));
    SOpponentUpgradedATower upgraded;
    upgraded.Levels = {0, 99};
    EXPECT_TRUE((ReceiveBytes<NET_UPGRADED_TOWER, SOpponentUpgradedATower>(BytesOf(upgraded)).empty()));
    SOpponentBuiltATower built;
    built.TowerType = 6;
    EXPECT_TRUE((ReceiveBytes<NET_BUILT_TOWER, SOpponentBuiltATower>(BytesOf(built)).empty()));

    const std::string endlessList = BytesOf(SGameNetTick()).substr(0, 12) + "\xFF\xFF\xFF\xFF";
    EXPECT_TRUE((ReceiveBytes<NET_TICK, SGameNetTick>(endlessList).empty()));
    const std::string cutShort = BytesOf(SOpponentSyncRetrieved()).substr(0, 7);
    EXPECT_TRUE((ReceiveBytes<NET_LIVES, SOpponentSyncRetrieved>(cutShort).empty()));
}
