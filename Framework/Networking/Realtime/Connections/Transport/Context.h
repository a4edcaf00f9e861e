#pragma once

#include "Framework/Networking/Realtime/Connections/Transport/Interface.h"

namespace Transport
{

enum class eMethod : int32_t
{
    TCP,
    UDP
};

// A transport chosen by its method, for those who should not see the socket library.
class Context final : public Interface
{
public:
    Context(EventLoopSlot& slot, eMethod method);

    uint64_t GenerateConnectionID() override { return m_method->GenerateConnectionID(); }
    void Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect) override
    {
        m_method->Connect(connectionID, host, std::move(onConnect));
    }
    void DeleteConnection(const Connection& connection) override { m_method->DeleteConnection(connection); }

    uint64_t Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept) override
    {
        return m_method->Listen(host, std::move(onListen), std::move(onAccept));
    }
    void DeleteListener(const Listener& listener) override { m_method->DeleteListener(listener); }

    void Read(const Connection& connection, ByteRing* ring, ReadCallback onRead) override
    {
        m_method->Read(connection, ring, std::move(onRead));
    }
    void Write(const Connection& connection, PacketRing* ring, WriteCallback onWrite) override
    {
        m_method->Write(connection, ring, std::move(onWrite));
    }

    Timer StartTimer(double seconds, const TimerCallback& onTime) override
    {
        return m_method->StartTimer(seconds, onTime);
    }
    void StopTimer(Timer& timer) override { m_method->StopTimer(timer); }
    bool IsTimerRunning(const Timer& timer) const override { return m_method->IsTimerRunning(timer); }

    void Run() override { m_method->Run(); }
    void Stop() override { m_method->Stop(); }
    void StopTimeoutTimer() override { m_method->StopTimeoutTimer(); }

    std::string GetStats(const Listener& listener) const override { return m_method->GetStats(listener); }
    std::string GetStats(const Connection& connection) const override { return m_method->GetStats(connection); }

private:
    std::unique_ptr<Interface> m_method;
};

} // namespace Transport
