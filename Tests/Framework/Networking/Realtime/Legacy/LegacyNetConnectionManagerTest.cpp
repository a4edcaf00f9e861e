/*
 * Plays a peer on this machine against the legacy connection manager and its socket, and compares
 * what the delegate hears, in order, with what should be reported. A test connects, updates the
 * manager until enough reports have come, and then lets the peer accept, read, write or hang up.
 * The time a peer has to take bytes is counted from the seconds given to Update, so a test can
 * wait for the system at no cost and count a timeout in frames.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/Legacy/LegacySocket.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/LoopbackPeer.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{
// Notes each report as a text.
class CNotingDelegate : public CLegacyNetConnectionManager::IConnectionDelegate
{
public:
    void ConnectionStateChanged(uint64_t id, eConnectionStatus status) override
    {
        const std::string why = CLegacyNetConnectionManager::GetInstance()->GetStatusText(id);
        heard.push_back(GetConnectionStatusName(status) + (why.empty() ? "" : ": " + why));
    }
    void MessageReceived(uint64_t, const CNetworkMessage& message) override
    {
        heard.emplace_back(message.GetPayload().begin(), message.GetPayload().end());
        // Runs inside the manager's callback, so a test can act between two messages of a single
        // read.
        if (afterMessage)
            afterMessage();
    }

    std::vector<std::string> heard;
    std::function<void()> afterMessage;
};

// How many bytes this machine takes for a peer who does not read.
size_t MeasureSocketRoom()
{
    CLoopbackPeer peer;
    CLegacySocket socket(peer.GetHost(), 0, std::nullopt);
    EXPECT_TRUE(PollUntil([&] { return socket.GetConnectResult(); }));
    peer.Accept();
    return socket.Write(std::vector<uint8_t>(32 << 20)).bytes;
}

class LegacyConnections : public testing::Test
{
protected:
    // No time passes for the connection while the test waits for the system.
    bool UpdateUntilHeard(size_t reports)
    {
        return PollUntil([&] { return manager.Update(0.0f), delegate.heard.size() >= reports; });
    }
    void Connect() { id = manager.Connect(eRealtimeProtocol::VEXA, peer.GetHost(), &delegate); }
    void Open()
    {
        Connect();
        ASSERT_TRUE(UpdateUntilHeard(2));
        ASSERT_THAT(std::exchange(delegate.heard, {}), ElementsAre("Connecting", "Connected"));
        peer.Accept();
    }
    // Returns its frame.
    std::string Send(const std::string& text)
    {
        CNetworkMessage message;
        message.WriteString(text);
        EXPECT_TRUE(manager.Send(id, message));
        const std::vector<uint8_t> frame = VEXA::EncodeMessage(message);
        return {frame.begin(), frame.end()};
    }
    // A port of 0 is the manager's answer for a connection that it no longer holds.
    bool IsGone() const { return manager.GetHost(id).port == 0; }

    CLogCapture log;
    CLoopbackPeer peer;
    // Members are destroyed in reverse order: the delegate goes while the manager still exists,
    // and the manager goes before the peer.
    CLegacyNetConnectionManager manager;
    CNotingDelegate delegate;
    uint64_t id = 0;
};
} // namespace

TEST_F(LegacyConnections, CarriesMessagesBothWaysUntilThePeerHangsUp)
{
    Connect();
    const std::string early = Send("sent before the connection is up");
    manager.Update(0.02f);
    ASSERT_TRUE(UpdateUntilHeard(2));
    peer.Accept();
    manager.Update(0.02f);
    EXPECT_TRUE(PollUntil([&] { return peer.Read() == early; }));

    // Both frames and the end of the stream may arrive together; the messages must still be
    // reported ahead of the disconnect, which makes five reports with the two from connecting.
    peer.Write(std::string("VEXAfirstFNVEXAsecondFN"));
    peer.HangUp();
    ASSERT_TRUE(UpdateUntilHeard(5));
    EXPECT_THAT(delegate.heard,
                ElementsAre("Connecting", "Connected", "first", "second", "Disconnected: client closed connection"));
    EXPECT_TRUE(IsGone());
    // Send returns true even for a connection that is gone; the loss shows in the log.
    Send("too late");
    EXPECT_TRUE(log.Has(StringHelper::Format("(%llu : ) ERROR: Couldn't send message", id)));
}

TEST_F(LegacyConnections, ARefusedConnectFails)
{
    peer.Refuse();
    Connect();
    ASSERT_TRUE(UpdateUntilHeard(2));
    EXPECT_THAT(delegate.heard, ElementsAre("Connecting", "Connection failed"));
    EXPECT_TRUE(IsGone());
}

TEST_F(LegacyConnections, AConnectThatTimesOutFails)
{
    peer.NeverAnswer();
    const CLegacySocket socket(peer.GetHost(), 0, 0.02f);
    ASSERT_TRUE(PollUntil([&] { return socket.GetConnectResult(); }));
    EXPECT_THAT(socket.GetConnectResult()->error, testing::HasSubstr("timed out"));
}

TEST_F(LegacyConnections, NobodyWaitsForAConnectThatIsGivenUp)
{
    peer.NeverAnswer();
    Connect();
    Send("never leaves");
    manager.Update(0.02f);
    // The unsent message does not hold the connection, and giving up counts as a disconnect, not
    // as a failed connect.
    manager.Disconnect(id);
    manager.Update(0.02f);
    EXPECT_THAT(delegate.heard, ElementsAre("Connecting", "Disconnected"));
    EXPECT_TRUE(IsGone());

    CLegacySocket withoutTimeout(peer.GetHost(), 0, std::nullopt);
    withoutTimeout.Interrupt();
    EXPECT_TRUE(PollUntil([&] { return withoutTimeout.GetConnectResult(); }));
}

TEST_F(LegacyConnections, APacketThatLeavesInPiecesArrivesWhole)
{
    Open();
    const size_t room = MeasureSocketRoom();
    std::string text;
    // More than one write can take. The running sizes, 0123456789101214 and so on, make a lost or
    // repeated piece show up in the comparison.
    while (text.size() < 2 * room)
        text += std::to_string(text.size());
    std::string stream = Send(text);
    stream += Send("the next");

    // Of the nine attempts that there are, this needs five at most.
    for (size_t due = 0; due < stream.size();)
    {
        // Each round waits for half a room more than has arrived. With a room of 100 and a stream
        // of 210 the marks are at least 50, 100, 150, 200 and then 210 bytes.
        due = std::min(peer.Read().size() + room / 2, stream.size());
        manager.Update(3.0f);
        ASSERT_TRUE(PollUntil([&] { return peer.Read().size() >= due; }));
    }
    EXPECT_TRUE(peer.Read() == stream);
    EXPECT_THAT(delegate.heard, ElementsAre());
}

TEST_F(LegacyConnections, APeerWhoTakesNoMoreBytesIsDroppedAfterTenSeconds)
{
    Open();
    Send(std::string(16 << 20, 'x'));
    int frames = 0;
    // The bound of 20 seconds ends the loop if the connection is never dropped; the expected 10.3
    // seconds are 618 frames.
    for (; frames < 60 * 20 && !IsGone(); ++frames)
        manager.Update(1.0f / 60.0f);
    EXPECT_NEAR(frames / 60.0, 10.3, 0.15);
    EXPECT_THAT(delegate.heard, ElementsAre("Disconnected: client will not ack"));
}

TEST_F(LegacyConnections, ChangesItsDelegateBetweenTwoMessagesAndEndsWithIt)
{
    Open();
    auto next = std::make_unique<CNotingDelegate>();
    // The change comes from inside the callback for "first", so "second" must go to the new
    // delegate, after it has been told that it is connected.
    delegate.afterMessage = [&] { manager.SetConnectionDelegate(id, next.get()); };
    peer.Write(std::string("VEXAfirstFNVEXAsecondFN"));
    ASSERT_TRUE(PollUntil([&] { return manager.Update(0.0f), next->heard.size() == 2; }));
    EXPECT_THAT(delegate.heard, ElementsAre("first", "Not connected"));
    EXPECT_THAT(next->heard, ElementsAre("Connected", "second"));

    // Destroying the delegate ends its connection: the reason can be read at once, the next update
    // lets the connection go, and the earlier delegate hears nothing of it.
    next.reset();
    EXPECT_EQ(manager.GetStatusText(id), "Delegate destroyed");
    manager.Update(0.0f);
    EXPECT_TRUE(IsGone());
    EXPECT_EQ(delegate.heard.size(), 2u);
}
