#pragma once

#include "Framework/Networking/HTTP/HttpRequest.h"

#include <cstdint>
#include <string>

// Calls of the online API travel signed in both directions. Main thread only.

// Never the same twice in a run: a counter, then both numbers.
std::string MakeRequestNonce(uint64_t first, uint64_t second);
std::string MakeRequestSignature(const std::string& session, const std::string& key, const std::string& data,
                                 const std::string& nonce);
// Without a key nothing is genuine: anybody can sign with an empty one.
bool VerifyResponseSignature(const std::string& key, const std::string& message, const std::string& signature);

// Puts the data into a signed envelope and sends it. Times are in seconds, -1 the usual ones. The request's id, or 0
// when nothing was sent.
int32_t SendSignedRequest(const std::string& url, eHttpMethod method, const std::string& data, IHttpCallback* callback,
                          int32_t timeout, int32_t lowSpeedTime);
int32_t SendSignedRequestToPath(const std::string& path, eHttpMethod method, const std::string& data,
                                IHttpCallback* callback, int32_t timeout);
