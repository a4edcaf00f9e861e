// Runs the matchmaking service until it is stopped: see Matchmaker.h.

#include "Tools/Matchmaker/Matchmaker.h"

#include <boost/program_options.hpp>

#include <csignal>
#include <iostream>

namespace options = boost::program_options;

namespace
{

void Run(CMatchmaker::SOptions request)
{
    // The service's thread inherits the mask, so the signals wait for this one.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    request.log = [](const std::string& line) { std::cout << line << std::endl; };
    const CMatchmaker service(request);
    std::cout << "Matchmaking at " << request.host << ':' << service.GetPort()
              << (request.lan ? ", for the whole network" : ", for this machine only") << std::endl;
    int received = 0;
    sigwait(&signals, &received);
}

} // namespace

int main(int argc, char** argv)
{
    CMatchmaker::SOptions request;
    uint16_t delay = 0;
    options::options_description known("Matchmaker");
    known.add_options()("help", "this text")                                                                       //
        ("port", options::value(&request.port)->default_value(2337), "where it listens")                           //
        ("host", options::value(&request.host)->default_value(request.host), "this machine's name to the players") //
        ("lan", options::bool_switch(&request.lan), "serve other machines too; needs --host")                      //
        ("min-version", options::value(&request.minVersion), "older games are told to update")                     //
        ("delay", options::value(&delay), "milliseconds by which each direction of a game is held up");
    const options::positional_options_description none;
    try
    {
        options::variables_map values;
        options::store(options::command_line_parser(argc, argv).options(known).positional(none).run(), values);
        if (values.count("help"))
        {
            std::cout << known;
            return 0;
        }
        options::notify(values);
        if (request.lan && values["host"].defaulted())
            throw std::runtime_error(
                "--lan needs --host: the name or address under which the players reach this machine");
        request.delay = CMatchmaker::Duration(delay);
        Run(request);
        return 0;
    }
    catch (const std::exception& failure)
    {
        std::cerr << "Matchmaker: " << failure.what() << '\n';
        return 1;
    }
}
