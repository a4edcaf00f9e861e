/*
 * Implements writes, repeating timers and the deletion of records on a Boost.Asio event loop that
 * several transports can share. Pending operations hold their record through a shared pointer, so
 * a record can outlive its deletion or stop. Flags in the record tell the late handler to do
 * nothing.
 */
#include "Framework/Networking/Realtime/Connections/Transport/AsioTransport.h"

#include <boost/asio/steady_timer.hpp>

namespace Transport
{

// Held by its wait alone.
struct STimerRecord
{
    boost::asio::steady_timer timer;
    std::chrono::milliseconds period;
    TimerCallback onTime;
    // Needed besides the cancel, which cannot recall a handler that is already due.
    bool running = true;
};

namespace
{

void WaitOnePeriod(const std::shared_ptr<STimerRecord>& record)
{
    record->timer.expires_after(record->period);
    // The handler's copy of the pointer keeps the record alive; when no new wait is started, the
    // record goes with it. The error is ignored, as running alone decides.
    record->timer.async_wait(
        [record](const Method::ErrorCode&)
        {
            if (record->running)
                record->onTime();
            // Asked again because the callback may have stopped its own timer. The next period
            // starts only after the callback: with a period of 1 s and 0.2 s of work, calls come
            // about 1.2 s apart.
            if (record->running)
                WaitOnePeriod(record);
        });
}

} // namespace

// Both call a copy: the callback may delete the record's own.
void SConnectionRecord::ReportRead(const Error& error)
{
    if (const ReadCallback callback = onRead)
        callback(error, GetHandle());
}

void SListenerRecord::ReportAccept(const Error& error, const Connection& connection, const SNetworkHost& peer)
{
    if (const AcceptCallback callback = onAccept)
        callback(error, GetHandle(), connection, peer);
}

namespace Method
{

// Uses the loop in the slot if some transport still holds it, and otherwise creates one and leaves
// it there for the next.
BoostAsio::BoostAsio(EventLoopSlot& slot) : m_loop(slot.lock())
{
    if (!m_loop)
        slot = m_loop = std::make_shared<SEventLoop>();
}

void BoostAsio::Write(const Connection& connection, PacketRing* ring, WriteCallback onWrite)
{
    const auto record = Find<SConnectionRecord>(connection);
    // For an unknown connection onWrite is not called at all.
    if (!record)
        return;
    // Shared with the completion handler, because the bytes must stay in place until the
    // asynchronous write has ended.
    const auto packet = std::make_shared<std::vector<unsigned char>>();
    // A failed peek is reported at once, from within this call, with 0 bytes written.
    if (!ring || !ring->Peek(ring->GetCursorOffset(), packet.get(), 1))
        return onWrite({true, "Unable to read packet from provided send buffer"}, connection, 0);

    Send(*record, *packet,
         [record, packet, onWrite](const ErrorCode& error, size_t bytesWritten)
         {
             // A write may complete after Delete; its callback is then left out.
             if (!record->deleted)
                 onWrite(ToError(error), record->GetHandle(), static_cast<uint32_t>(bytesWritten));
         });
}

Timer BoostAsio::StartTimer(double seconds, const TimerCallback& onTime)
{
    // Fractions of a millisecond are cut off: 0.25 s gives 250 ms, 0.0005 s gives 0.
    const std::chrono::milliseconds period(static_cast<int64_t>(seconds * 1000.0));
    const auto record =
        std::make_shared<STimerRecord>(STimerRecord{boost::asio::steady_timer(GetLoop()), period, onTime});
    WaitOnePeriod(record);
    return {++m_loop->lastTimerID, record};
}

void BoostAsio::StopTimer(Timer& timer)
{
    // Empties the caller's handle, so stopping twice does nothing.
    if (const auto record = std::exchange(timer.record, {}).lock())
    {
        // A cancelled wait still calls its handler. Without this flag it would count as a tick and
        // start the next period.
        record->running = false;
        record->timer.cancel();
    }
}

bool BoostAsio::IsTimerRunning(const Timer& timer) const
{
    const auto record = timer.record.lock();
    return record && record->running;
}

void BoostAsio::Delete(const std::shared_ptr<SConnectionRecord>& record)
{
    // Handlers still pending share the record and look at this flag. The ring is let go here too,
    // so the record no longer points to it.
    record->deleted = true;
    record->ring = nullptr;
    record->onRead = nullptr;
    m_records.erase(record);
}

void BoostAsio::Delete(const std::shared_ptr<SListenerRecord>& record)
{
    record->deleted = true;
    record->onAccept = nullptr;
    m_records.erase(record);
}

bool BoostAsio::IsTooManyOpenFiles(const ErrorCode& error)
{
    namespace errc = boost::system::errc;
    // Covers the limit of the process and that of the whole system.
    return error == errc::too_many_files_open || error == errc::too_many_files_open_in_system;
}

} // namespace Method
} // namespace Transport
