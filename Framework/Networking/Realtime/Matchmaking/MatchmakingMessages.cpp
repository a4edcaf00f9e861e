/*
 * Turns matchmaking messages into payloads and back. A constructor writes the whole payload at
 * once, the tag first and then the fields; Deserialize lets the base class take over the received
 * payload and compare the tag, then reads the fields in the same order. That order is the wire
 * format, so a constructor and its Deserialize must change together, and the peer with them. The
 * chains of && stop at the first field that is missing, which leaves earlier members filled and
 * later ones as they were.
 */
#include "Framework/Networking/Realtime/Matchmaking/MatchmakingMessages.h"

#include "Framework/Networking/Realtime/RealtimeTitle.h"

#include <bit>

void CStringNetworkMessage::WriteFloat(float value)
{
    // The bit pattern travels, not a converted number: 1.0f goes out as 0x3F800000, and no
    // precision is lost.
    WriteUInt32(std::bit_cast<uint32_t>(value));
}

void CStringNetworkMessage::WriteDouble(double value)
{
    WriteUInt64(std::bit_cast<uint64_t>(value));
}

// The count comes first, then each text with its own length. {"ab", "c"} takes 4 + (4 + 2) + (4 +
// 1) = 15 bytes.
void CStringNetworkMessage::WriteStrings(const std::vector<std::string>& texts)
{
    WriteUInt32(static_cast<uint32_t>(texts.size()));
    for (const std::string& text : texts)
        WriteString(text);
}

bool CStringNetworkMessage::ReadFloat(float& value)
{
    // Read into a local first, so that value keeps its old content when the payload is too short.
    uint32_t bits = 0;
    if (!ReadUInt32(bits))
        return false;
    value = std::bit_cast<float>(bits);
    return true;
}

bool CStringNetworkMessage::ReadDouble(double& value)
{
    uint64_t bits = 0;
    if (!ReadUInt64(bits))
        return false;
    value = std::bit_cast<double>(bits);
    return true;
}

bool CStringNetworkMessage::ReadBool(bool& value)
{
    uint32_t number = 0;
    if (!ReadUInt32(number))
        return false;
    // A bool takes a whole uint32_t on the wire, and any number but 0 reads as true.
    value = number != 0;
    return true;
}

// The count is the peer's word, so the list grows only with texts that are really there.
bool CStringNetworkMessage::ReadStrings(std::vector<std::string>& texts)
{
    uint32_t left = 0;
    if (!ReadUInt32(left))
        return false;
    // With a count of 3 and only two texts present, the third ReadString fails while left is 1,
    // and the result is false. The two texts stay in the list, so a caller must not use it after a
    // failure.
    for (std::string text; left > 0 && ReadString(text); --left)
        texts.push_back(text);
    return left == 0;
}

namespace LegacyNet
{

namespace
{
// Holds the place of a field that readers skip; leaving it out would shift all that follows.
constexpr uint32_t c_unusedField = 0;

// Returns what it has written, so that GetTitle of a message built here agrees with its payload.
STitle WriteOwnTitle(CNetworkMessage& message)
{
    const STitle title = {GetRealtimeTitleCode(), GetRealtimeTitleVersion()};
    message.WriteUInt32(title.code);
    message.WriteUInt32(title.version);
    return title;
}

bool ReadTitle(CNetworkMessage& message, STitle& title)
{
    return message.ReadUInt32(title.code) && message.ReadUInt32(title.version);
}

bool SkipUnusedField(CNetworkMessage& message)
{
    uint32_t unused = 0;
    // The value is ignored, but its absence still makes the message fail.
    return message.ReadUInt32(unused);
}
} // namespace

CSpecifyMatchTicketMessage::CSpecifyMatchTicketMessage(uint32_t ticket, float firstReal, float secondReal,
                                                       std::string text)
    : CStringNetworkMessage("TKT"), m_ticket(ticket), m_firstReal(firstReal), m_secondReal(secondReal),
      m_text(std::move(text))
{
    // The fields are written from the members, because the text parameter has already been moved
    // from. The two reals arrive as float but take 8 bytes each, so with an empty text the payload
    // is 7 + 4 + 4 + 16 + 4 + 4 = 39 bytes.
    WriteUInt32(m_ticket);
    WriteUInt32(c_unusedField);
    WriteDouble(m_firstReal);
    WriteDouble(m_secondReal);
    WriteBool(m_flag);
    WriteString(m_text);
}

bool CSpecifyMatchTicketMessage::Deserialize(const CNetworkMessage& received)
{
    return CStringNetworkMessage::Deserialize(received) && ReadUInt32(m_ticket) && SkipUnusedField(*this) &&
           ReadDouble(m_firstReal) && ReadDouble(m_secondReal) && ReadBool(m_flag) && ReadString(m_text);
}

CLookingForGameMessage::CLookingForGameMessage(uint32_t number, float rating, std::string firstText,
                                               std::string secondText)
    : CStringNetworkMessage("PLZ"), m_number(number), m_rating(rating), m_firstText(std::move(firstText)),
      m_secondText(std::move(secondText))
{
    WriteUInt32(m_number);
    WriteFloat(m_rating);
    m_title = WriteOwnTitle(*this);
    WriteString(m_firstText);
    WriteString(m_secondText);
}

bool CLookingForGameMessage::Deserialize(const CNetworkMessage& received)
{
    // The title read here replaces the program's own, which the constructor had put into m_title.
    return CStringNetworkMessage::Deserialize(received) && ReadUInt32(m_number) && ReadFloat(m_rating) &&
           ReadTitle(*this, m_title) && ReadString(m_firstText) && ReadString(m_secondText);
}

CCreatePrivateMatchMessage::CCreatePrivateMatchMessage(std::string matchKey)
    : CStringNetworkMessage("CPM"), m_matchKey(std::move(matchKey))
{
    m_title = WriteOwnTitle(*this);
    WriteString(m_matchKey);
}

bool CCreatePrivateMatchMessage::Deserialize(const CNetworkMessage& received)
{
    // The test for an empty key has to come last, since the key is known only once it has been
    // read.
    return CStringNetworkMessage::Deserialize(received) && ReadTitle(*this, m_title) && ReadString(m_matchKey) &&
           !m_matchKey.empty();
}

CInvitePlayerToMatchMessage::CInvitePlayerToMatchMessage(std::string matchKey, std::vector<std::string> invitees)
    : CStringNetworkMessage("IPM"), m_matchKey(std::move(matchKey)), m_invitees(std::move(invitees))
{
    WriteString(m_matchKey);
    WriteStrings(m_invitees);
}

bool CInvitePlayerToMatchMessage::Deserialize(const CNetworkMessage& received)
{
    // An empty list of invitees is accepted; only the key is required.
    return CStringNetworkMessage::Deserialize(received) && ReadString(m_matchKey) && ReadStrings(m_invitees) &&
           !m_matchKey.empty();
}

CFindInvitedGamesMessage::CFindInvitedGamesMessage(std::string player)
    : CStringNetworkMessage("FIG"), m_player(std::move(player))
{
    WriteString(m_player);
}

bool CFindInvitedGamesMessage::Deserialize(const CNetworkMessage& received)
{
    return CStringNetworkMessage::Deserialize(received) && ReadString(m_player) && !m_player.empty();
}

CNotifyInvitedGamesMessage::CNotifyInvitedGamesMessage(std::vector<std::string> games)
    : CStringNetworkMessage("NIG"), m_games(std::move(games))
{
    WriteStrings(m_games);
}

bool CNotifyInvitedGamesMessage::Deserialize(const CNetworkMessage& received)
{
    // A count of 0 is a valid answer and gives an empty list. ReadStrings appends, so a freshly
    // built object is needed for the result to hold the received keys alone.
    return CStringNetworkMessage::Deserialize(received) && ReadStrings(m_games);
}

CAcceptGameMessage::CAcceptGameMessage() : CStringNetworkMessage("ACC")
{
    WriteUInt32(c_unusedField);
}

bool CAcceptGameMessage::Deserialize(const CNetworkMessage& received)
{
    return CStringNetworkMessage::Deserialize(received) && SkipUnusedField(*this);
}

CRequestGameMessage::CRequestGameMessage(std::string host, uint32_t port, uint64_t ticket)
    : CStringNetworkMessage("REQ"), m_host(std::move(host)), m_port(port), m_ticket(ticket)
{
    WriteString(m_host);
    WriteUInt32(m_port);
    WriteUInt64(m_ticket);
}

bool CRequestGameMessage::Deserialize(const CNetworkMessage& received)
{
    // The port is read at its full 32 bits; narrowing it is left to the receiver.
    return CStringNetworkMessage::Deserialize(received) && ReadString(m_host) && ReadUInt32(m_port) &&
           ReadUInt64(m_ticket);
}

} // namespace LegacyNet
