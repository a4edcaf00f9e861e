#include "Framework/Networking/InviteCodeInterface.h"

#include "Framework/Utilities/GameTime.h"

#include <random>

namespace
{

// Three letters from A to J count the seconds, so that games hosted shortly after another differ. Three from K to Z
// come from the system: with a seeded generator a stranger could work them out.
std::string MakeInviteCode(uint32_t wallClock)
{
    constexpr uint32_t c_secondsPerDay = 86400;
    constexpr uint32_t c_clockOffset = 10101;
    constexpr int c_lettersOfEach = 3;

    std::string code;
    uint32_t digits = wallClock % c_secondsPerDay + c_clockOffset;
    for (int letter = 0; letter < c_lettersOfEach; ++letter, digits /= 10)
        code += static_cast<char>('A' + digits % 10);
    std::random_device system;
    for (int letter = 0; letter < c_lettersOfEach; ++letter)
        code += static_cast<char>(std::uniform_int_distribution<int>('K', 'Z')(system));
    return code;
}

} // namespace

InviteCodeInterface::InviteCodeInterface(CEventManager& events)
    : CPrivateGameInterface(c_kindInviteCode, "qz_"), m_events(events)
{
    Subscribe(&events);
}

void InviteCodeInterface::HostGame(const std::string&, HostCallback callback)
{
    m_code = MakeInviteCode(static_cast<uint32_t>(g_GameTime.wallClock));
    m_hostCallback = std::move(callback);
    m_events.QueueEvent(std::make_unique<InviteCodeEvent>());
}

void InviteCodeInterface::HandleEvent(const InviteCodeEvent&)
{
    if (const HostCallback callback = std::exchange(m_hostCallback, nullptr))
        callback({GetGameId()});
}
