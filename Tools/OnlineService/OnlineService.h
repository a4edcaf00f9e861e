#pragma once

#include "Framework/Networking/QZAPI/QZEndpoints.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// The online service on this machine, for tests and for trying out live content: one port of the loopback interface,
// answered by a thread of its own. What it announces stands in the files of a folder, which are read anew each time:
//
//     branches.json           versions of the game, and the settings each gets
//     settings.json           live settings and events, whose times are those of EventCalendar.h
//     iaps.json               prices
//     xpromo.json             which other applications to advertise
//     cross_promotion.json    ... and with what
//     images/                 pictures
//
// In all of them {{URL}} stands for the service's own address.
class COnlineService
{
public:
    struct SOptions
    {
        std::string folder;
        uint16_t port = 0; // 0: any free one
        std::string key;
        std::string steamFolder = {}; // of the local Steam client, which then asks the player to authorise purchases
        int day = 0;                  // of the calendar, which today is to be; 0: the date decides
        std::function<void(const std::string&)> log; // one line a request, on the service's thread
    };

    explicit COnlineService(SOptions options); // throws std::exception when the port is taken
    ~COnlineService();

    const std::string& GetUrl() const { return m_url; }

    // From now on this path gets this answer, whatever is asked. A status of 0 goes back to the real one.
    void Answer(const std::string& path, int status, const std::string& body = {});

private:
    class CServer;

    std::string m_url;
    std::unique_ptr<CServer> m_server;
};
