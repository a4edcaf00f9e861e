#pragma once

#include "Framework/Networking/HTTP/HttpRequest.h"

#include <curl/curl.h>

// How libcurl ended the transfer.
class CurlRequestData : public IHttpRequestData_CRTP<CurlRequestData>
{
public:
    CURLcode result = CURLE_OK;
};
