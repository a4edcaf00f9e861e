#pragma once

#include <optional>
#include <string>

// What decides whether and how a web address may be asked.
struct SHttpUrl
{
    bool secure = false; // https
    std::string host;

    bool IsThisMachine() const;
};

// Nothing for an address that is neither http nor https.
std::optional<SHttpUrl> ParseHttpUrl(const std::string& url);
