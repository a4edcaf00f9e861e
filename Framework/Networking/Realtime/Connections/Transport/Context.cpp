#include "Framework/Networking/Realtime/Connections/Transport/Context.h"

#include "Framework/Networking/Realtime/Connections/Transport/AsioTransport.h"

Transport::Context::Context(EventLoopSlot& slot, eMethod method)
    : m_method(method == eMethod::UDP ? Method::CreateUDP(slot) : Method::CreateTCP(slot))
{
}
