#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

// What a matchmaking client, the service and the partner say to each other. A payload is a tag and then its fields. A
// receiver tries the classes that it expects, one after the other:
//
//     if (LegacyNet::CRequestGameMessage request; request.Deserialize(received))
//         ConnectTo(request.GetHost(), request.GetPort());
//
// A new tag also needs a row in Framing.cpp, which tells by its fields where a payload ends.

// A message that is nothing but its tag, and the beginning of those with fields.
class CStringNetworkMessage : public CNetworkMessage
{
public:
    explicit CStringNetworkMessage(std::string_view tag) : m_tag(tag) { WriteString(tag); }
    bool Deserialize(const CNetworkMessage& received) override { return ReadTagOf(received, m_tag); }

protected:
    void WriteFloat(float value);
    void WriteDouble(double value);
    void WriteBool(bool value) { WriteUInt32(value); }
    void WriteStrings(const std::vector<std::string>& texts);

    bool ReadFloat(float& value);
    bool ReadDouble(double& value);
    bool ReadBool(bool& value);
    bool ReadStrings(std::vector<std::string>& texts); // appends

private:
    std::string m_tag;
};

namespace LegacyNet
{

// Between the partners.
struct CReadyToPlayMessage : CStringNetworkMessage
{
    CReadyToPlayMessage() : CStringNetworkMessage("RDY") {}
};

// To the service, once the partner has been reached.
struct CConnectedToPlayerMessage : CStringNetworkMessage
{
    CConnectedToPlayerMessage() : CStringNetworkMessage("THX") {}
};

// From the service, as are the two sides.
struct CVersionUnsupportedMessage : CStringNetworkMessage
{
    CVersionUnsupportedMessage() : CStringNetworkMessage("NUP") {}
};

struct CLeftSideMessage : CStringNetworkMessage
{
    CLeftSideMessage() : CStringNetworkMessage("LFT") {}
};

struct CRightSideMessage : CStringNetworkMessage
{
    CRightSideMessage() : CStringNetworkMessage("RGT") {}
};

// The first message on the connection to the partner.
class CSpecifyMatchTicketMessage : public CStringNetworkMessage
{
public:
    explicit CSpecifyMatchTicketMessage(uint32_t ticket = 0, float firstReal = 0.0f, float secondReal = 0.0f,
                                        std::string text = {});
    bool Deserialize(const CNetworkMessage& received) override;

    uint32_t GetTicket() const { return m_ticket; }
    double GetFirstReal() const { return m_firstReal; }
    double GetSecondReal() const { return m_secondReal; }
    bool GetFlag() const { return m_flag; }
    const std::string& GetText() const { return m_text; }

private:
    uint32_t m_ticket;
    double m_firstReal;
    double m_secondReal;
    bool m_flag = false;
    std::string m_text;
};

// Which program asks. A message that is built here carries the values of RealtimeTitle.h.
struct STitle
{
    uint32_t code = 0;
    uint32_t version = 0;
};

// Without texts it asks for a quick match, with a second one for the private match of that key. A first text alone is
// a host who repeats his request.
class CLookingForGameMessage : public CStringNetworkMessage
{
public:
    explicit CLookingForGameMessage(uint32_t number = 0, float rating = 0.0f, std::string firstText = {},
                                    std::string secondText = {});
    bool Deserialize(const CNetworkMessage& received) override;

    uint32_t GetNumber() const { return m_number; }
    float GetRating() const { return m_rating; }
    STitle GetTitle() const { return m_title; }
    const std::string& GetFirstText() const { return m_firstText; }
    const std::string& GetSecondText() const { return m_secondText; }

private:
    uint32_t m_number;
    float m_rating;
    STitle m_title;
    std::string m_firstText;
    std::string m_secondText;
};

// This and the next two do not deserialize with an empty key or player.
class CCreatePrivateMatchMessage : public CStringNetworkMessage
{
public:
    explicit CCreatePrivateMatchMessage(std::string matchKey = {});
    bool Deserialize(const CNetworkMessage& received) override;

    STitle GetTitle() const { return m_title; }
    const std::string& GetMatchKey() const { return m_matchKey; }

private:
    STitle m_title;
    std::string m_matchKey;
};

class CInvitePlayerToMatchMessage : public CStringNetworkMessage
{
public:
    explicit CInvitePlayerToMatchMessage(std::string matchKey = {}, std::vector<std::string> invitees = {});
    bool Deserialize(const CNetworkMessage& received) override;

    const std::string& GetMatchKey() const { return m_matchKey; }
    const std::vector<std::string>& GetInvitees() const { return m_invitees; }

private:
    std::string m_matchKey;
    std::vector<std::string> m_invitees;
};

class CFindInvitedGamesMessage : public CStringNetworkMessage
{
public:
    explicit CFindInvitedGamesMessage(std::string player = {});
    bool Deserialize(const CNetworkMessage& received) override;

    const std::string& GetPlayer() const { return m_player; }

private:
    std::string m_player;
};

// The service's answer to it: the keys of the matches.
class CNotifyInvitedGamesMessage : public CStringNetworkMessage
{
public:
    explicit CNotifyInvitedGamesMessage(std::vector<std::string> games = {});
    bool Deserialize(const CNetworkMessage& received) override;

    const std::vector<std::string>& GetGames() const { return m_games; }

private:
    std::vector<std::string> m_games;
};

// Of older services; the client refuses it.
class CAcceptGameMessage : public CStringNetworkMessage
{
public:
    CAcceptGameMessage();
    bool Deserialize(const CNetworkMessage& received) override;
};

// From the service: where the partner is to be met, and with which ticket.
class CRequestGameMessage : public CStringNetworkMessage
{
public:
    explicit CRequestGameMessage(std::string host = {}, uint32_t port = 0, uint64_t ticket = 0);
    bool Deserialize(const CNetworkMessage& received) override;

    const std::string& GetHost() const { return m_host; }
    uint32_t GetPort() const { return m_port; }
    uint64_t GetTicket() const { return m_ticket; }

private:
    std::string m_host;
    uint32_t m_port;
    uint64_t m_ticket;
};

} // namespace LegacyNet
