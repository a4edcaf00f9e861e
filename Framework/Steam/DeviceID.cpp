/*
 * Digests the decimal account number alone, so one account gives the same text on every machine.
 */
#include "Framework/Steam/DeviceID.h"

#include "Framework/Utilities/Encoding/Digest.h"
#include "Platform/steam_client.h"

std::string GetDeviceID()
{
    return Steam() ? "{" + MD5Hex(std::to_string(SteamAccount(Steam()->UserId()))) + "}" : std::string();
}
