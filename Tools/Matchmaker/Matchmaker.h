#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// The matchmaking service: it pairs players, and then carries their game. A game only ever dials out, also to its
// partner, so the "partner" that it is sent to is this service again. One TCP port does both, and the first message of
// a connection tells which is meant:
//
//     Ann                        the service                        Bob
//     "CPM" key      ------>     lobby: Ann hosts
//                                lobby: Bob joins      <------      "PLZ" key
//     "LFT", "REQ"   <------     a ticket for each     ------>      "RGT", "REQ"
//     "TKT"          ======>     relay                 <======      "TKT"          on second connections
//                    <=====>     every further byte    <=====>
//
// Lobby.h says who is paired with whom. Nothing is stored. It all runs on one thread of the service's own.
class CMatchmaker
{
public:
    using Duration = std::chrono::milliseconds;

    struct SOptions
    {
        uint16_t port = 0;              // 0: any free one
        std::string host = "localhost"; // the name under which the players reach this machine
        bool lan = false;               // listens on all interfaces, not on loopback alone
        uint32_t minVersion = 0;
        Duration delay{0}; // of each direction of the relay, to try out a slow line

        Duration ticketLifetime = std::chrono::seconds(30);
        // From a connection's first byte to the end of its first message. One that has said nothing yet is a player
        // who looks at the lobby, and may do so for as long as he likes.
        Duration ticketWait = std::chrono::seconds(10);
        Duration partnerWait = std::chrono::seconds(20);

        std::function<void(const std::string&)> log = {}; // on the service's thread; never keys or tickets
    };

    explicit CMatchmaker(SOptions options); // throws std::exception when the port is taken
    ~CMatchmaker();                         // closes every connection

    uint16_t GetPort() const;

private:
    class CServer;

    std::unique_ptr<CServer> m_server;
};
