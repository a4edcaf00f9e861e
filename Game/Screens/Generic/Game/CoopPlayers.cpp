#include "Game/Screens/Generic/Game/CoopPlayers.h"

#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Utilities/BasePointers.h"
#include "Platform/network_address.h"

CPrivateGameInterface* GetPrivateGameInterface(const IBasePointers& services, int32_t index)
{
    if (!services.privateGameInterfaces)
        return nullptr;
    const auto found = services.privateGameInterfaces->find(static_cast<uint32_t>(index));
    return found == services.privateGameInterfaces->end() ? nullptr : found->second;
}

std::string GetPlayerDisplayName(const IBasePointers& services)
{
    for (int32_t index = 0; index <= CPrivateGameInterface::c_kindInviteCode; ++index)
    {
        if (CPrivateGameInterface* const service = GetPrivateGameInterface(services, index);
            service && service->IsAvailable())
            return service->GetPlayerName();
    }
    return "PLAYER";
}

std::string GetShortServerLabel(const std::string& address)
{
    constexpr size_t c_none = std::string::npos;
    const size_t dot = address.find('.');
    if (dot == c_none)
        return "1";
    if (const size_t secondDot = address.find('.', dot + 1); secondDot != c_none && IsIPv4Address(address))
        return address.substr(secondDot + 1);
    const std::string machine = address.substr(0, dot);
    const size_t lastHyphen = machine.rfind('-');
    const size_t hyphen = lastHyphen == c_none ? c_none : machine.substr(0, lastHyphen).rfind('-');
    return hyphen == c_none ? "1" : machine.substr(hyphen);
}
