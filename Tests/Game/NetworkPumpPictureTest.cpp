/*
 * Runs a full game against a peer in the same process and shows that stepping the game moves its
 * network traffic both ways. The queue connects first, then the peer accepts and writes two
 * encoded messages. One has to come out as an event on the game's event manager, the other as a
 * latency sample that the game answers over the same connection.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Events/Observer.h"
#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Networking/Realtime/PingMeter.h"
#include "Game/Events/GameEventNetworkMessage.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Support/LoopbackPeer.h"
#include "Tests/Support/SceneRunner.h"

TEST(NetworkPump, TheRunningGameHearsItsPartnerAndAnswersHim)
{
    CLoopbackPeer peer;
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
    CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    ASSERT_TRUE(systems.networkQueue && systems.legacyConnectionManager);
    EXPECT_EQ(systems.screenManager->networkQueue, systems.networkQueue);
    // The comma runs one step and drops its result, so each check sees the state which that step
    // left.
    const auto stepUntil = [&](const auto& isDone) { return PollUntil([&] { return runner.Step(), isDone(); }); };

    struct : CObserver<CGameNetworkEvent<NET_LOADED>>
    {
        void HandleEvent(const CGameNetworkEvent<NET_LOADED>&) override { ++count; }
        int count = 0;
    } loaded;
    loaded.Subscribe(systems.eventManager);

    systems.legacyConnectionManager->Connect(eRealtimeProtocol::VEXA, peer.GetHost(),
                                             systems.networkQueue->GetLegacyConnectionDelegate());
    ASSERT_TRUE(stepUntil([&] { return systems.networkQueue->IsConnected(); }));
    peer.Accept();
    peer.Write(VEXA::EncodeMessage(LegacyNet::CGameEventNetworkMessage({NET_LOADED, 0, 0, 0})));
    peer.Write(VEXA::EncodeMessage(LegacyNet::CLatencyTestMessage(CPingMeter::Now(), 0, 100)));
    // One wait for both leaves open which message is handled first. A count that jumps past 1
    // fails too, as the condition can then no longer hold.
    EXPECT_TRUE(stepUntil([&] { return loaded.count == 1 && GetAverageLatency() > 0.0; }));
    EXPECT_TRUE(stepUntil([&] { return peer.Read().find("ECHR") != std::string::npos; }));

    // The samples belong to the process. The game ends with the connection open.
    ForgetLatencySamples();
}
