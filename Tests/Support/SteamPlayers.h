#pragma once

#include "Platform/local_steam_client.h"

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

// Players of one machine, which share the test's folder. Each looks at what the others did with every RunCallbacks, and
// gives the prepared answer to what he is asked.
struct SSteamPlayer
{
    explicit SSteamPlayer(uint32_t account)
    {
        LocalSteamOptions options;
        options.home = (std::filesystem::path(std::getenv("XDG_DATA_HOME")) / "steam").string();
        options.account = account;
        options.patience = 0.0;
        options.lookInterval = 0.0;
        options.ask = [this](const std::string& text, const std::string&, const std::vector<std::string>&,
                             const std::function<void(int)>& answer)
        {
            questions.push_back(text);
            answer(choice);
        };
        client = LocalSteamClient::Start(options);
    }

    LocalSteamClient* operator->() const { return client.get(); }

    int choice = -1;
    std::vector<std::string> questions;
    std::unique_ptr<LocalSteamClient> client;
};
