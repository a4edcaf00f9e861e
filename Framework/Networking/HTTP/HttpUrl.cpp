/*
 * Splits a web address with libcurl's URL parser and keeps only whether it is https and which host
 * it names; an address that does not parse, or has another scheme, gives an empty optional.
 */
#include "Framework/Networking/HTTP/HttpUrl.h"

#include <curl/curl.h>

#include <memory>

namespace
{

std::string GetUrlPart(CURLU* address, CURLUPart part)
{
    char* text = nullptr;
    if (curl_url_get(address, part, &text, 0) != CURLUE_OK)
        return {};
    // libcurl allocated the text, so curl_free has to release it; the return copies it into the
    // string first.
    const std::unique_ptr<char, void (*)(void*)> owner(text, curl_free);
    return text;
}

} // namespace

bool SHttpUrl::IsThisMachine() const
{
    // libcurl returns an IPv6 host with its brackets, hence "[::1]".
    return host == "localhost" || host == "127.0.0.1" || host == "[::1]";
}

// The transport's own parser: it must not see another host than this does.
std::optional<SHttpUrl> ParseHttpUrl(const std::string& url)
{
    const std::unique_ptr<CURLU, void (*)(CURLU*)> address(curl_url(), curl_url_cleanup);
    if (!address || curl_url_set(address.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK)
        return {};
    const std::string scheme = GetUrlPart(address.get(), CURLUPART_SCHEME);
    if (scheme != "http" && scheme != "https")
        return {};
    return SHttpUrl{scheme == "https", GetUrlPart(address.get(), CURLUPART_HOST)};
}
