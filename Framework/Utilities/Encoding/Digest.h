#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Digests and encodings. Texts may hold any byte; digests are lower-case hexadecimal. MD5 and SHA-1 are what the online
// service and stored files speak: they show damage and casual edits, and keep nobody out.

std::string MD5Hex(std::string_view text);
std::string HMACSHA1Hex(std::string_view key, std::string_view message);
// Marks a cached file as untouched: MD5 of the text's MD5 between two words of our own.
std::string SaltedMD5Hex(std::string_view text);
std::string HexToBytes(std::string_view hex);

// The checksum of enciphered files. It is not the usual CRC-32; saved files depend on exactly this one.
uint32_t CalculateCRC32(const char* data, unsigned int length);

// Throws std::length_error for more than three gigabytes; the second form gives false then and leaves `out` alone.
std::string Base64Encode(std::string_view bytes);
bool TryBase64Encode(std::string_view bytes, std::string& out);

// Entity tags of HTTP answers may start with the mark "W/".
bool IsWeakETag(std::string_view tag);
std::string StripWeakETagPrefix(const std::string& tag);
