/*
 * Turns bytes into text forms and checks: hex digests through OpenSSL, a table-driven checksum,
 * base64, and the weak mark of HTTP entity tags. The digest functions share one hex writer, and
 * the salted digest is built from two rounds of the plain one. Nothing here keeps state between
 * calls.
 */
#include "Framework/Utilities/Encoding/Digest.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <array>
#include <stdexcept>

namespace
{

// Cached files carry digests made with these two words: they must never change.
constexpr std::string_view c_DigestLead = "PLIMB_CACHE_OF_";
constexpr std::string_view c_DigestTrail = "_LEFT_AS_FOUND";
static_assert(c_DigestLead.size() == 15 && c_DigestTrail.size() == 14);

constexpr std::string_view c_WeakETagMark = "W/";

std::string BytesToHex(const unsigned char* bytes, unsigned int count)
{
    std::string hex;
    for (unsigned int i = 0; i < count; ++i)
    {
        hex += "0123456789abcdef"[bytes[i] >> 4];
        hex += "0123456789abcdef"[bytes[i] & 15];
    }
    return hex;
}

// Takes both cases, since setting bit 0x20 makes a capital letter small. Any other character
// counts as 0.
int HexDigitValue(char digit)
{
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    const char lower = static_cast<char>(digit | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : 0;
}

// What eight steps of the polynomial make of each byte value. The register is signed, so its top bit stays set once it
// is: that sets this checksum apart from the usual one.
constexpr std::array<uint32_t, 256> c_ChecksumTable = []
{
    std::array<uint32_t, 256> table{};
    for (int32_t n = 0; n < 256; ++n)
    {
        int32_t value = n;
        // An even value is only shifted: 128 is down to 1 after seven steps, and the eighth makes
        // it 0xEDB88320.
        for (int step = 0; step < 8; ++step)
            value = (value & 1) ? (value >> 1) ^ static_cast<int32_t>(0xEDB88320u) : value >> 1;
        table[static_cast<size_t>(n)] = static_cast<uint32_t>(value);
    }
    return table;
}();

} // namespace

std::string MD5Hex(std::string_view text)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, EVP_md5(), nullptr);
    return BytesToHex(digest, length);
}

std::string HMACSHA1Hex(std::string_view key, std::string_view message)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    // An empty view may hold a null pointer, so OpenSSL is given a valid one with length zero.
    HMAC(EVP_sha1(), key.data() ? key.data() : "", static_cast<int>(key.size()),
         reinterpret_cast<const unsigned char*>(message.data()), message.size(), digest, &length);
    return BytesToHex(digest, length);
}

std::string SaltedMD5Hex(std::string_view text)
{
    // The inner digest goes in as its 32 hex characters, not as raw bytes, so the outer one covers
    // 15 + 32 + 14 = 61 characters.
    return MD5Hex(std::string(c_DigestLead) + MD5Hex(text) + std::string(c_DigestTrail));
}

// Two digits make a byte, and a last digit without a partner makes one alone: "abc" gives 0xAB and
// 0x0C.
std::string HexToBytes(std::string_view hex)
{
    std::string bytes;
    for (size_t i = 0; i < hex.size(); i += 2)
    {
        int value = HexDigitValue(hex[i]);
        if (i + 1 < hex.size())
            value = value * 16 + HexDigitValue(hex[i + 1]);
        bytes += static_cast<char>(value);
    }
    return bytes;
}

// Starts from 0 and doesn't invert the result, so null or empty data gives 0, and leading zero
// bytes leave it at 0. The single byte 0x80 gives 0xEDB88320.
uint32_t CalculateCRC32(const char* data, unsigned int length)
{
    uint32_t checksum = 0;
    if (data)
        for (unsigned int i = 0; i < length; ++i)
            checksum = (checksum >> 8) ^ c_ChecksumTable[(checksum ^ static_cast<unsigned char>(data[i])) & 0xFF];
    return checksum;
}

std::string Base64Encode(std::string_view bytes)
{
    constexpr std::string_view c_Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    // This many bytes make 4294967292 characters, the largest multiple of four that fits in 32
    // bits.
    if (bytes.size() > 3221225469u)
        throw std::length_error("Converting too large a string to base64.");

    // Filled with the padding sign beforehand, so whatever the loop leaves unwritten is already
    // right.
    std::string text((bytes.size() + 2) / 3 * 4, '=');
    size_t written = 0;
    uint32_t waiting = 0;
    int waitingBits = 0;
    for (const char byte : bytes)
    {
        waiting = waiting << 8 | static_cast<unsigned char>(byte);
        for (waitingBits += 8; waitingBits >= 6; waitingBits -= 6)
            text[written++] = c_Alphabet[waiting >> (waitingBits - 6) & 63];
    }
    // The 2 or 4 bits left over are moved up to fill a digit: "M" writes T for its first six bits,
    // then Q for the last two, giving "TQ==".
    if (waitingBits > 0)
        text[written] = c_Alphabet[waiting << (6 - waitingBits) & 63];
    return text;
}

bool TryBase64Encode(std::string_view bytes, std::string& out)
{
    try
    {
        out = Base64Encode(bytes);
        return true;
    }
    catch (const std::exception&)
    {
        // Running out of memory ends here too, and out keeps its old value.
        return false;
    }
}

bool IsWeakETag(std::string_view tag)
{
    return tag.starts_with(c_WeakETagMark);
}

std::string StripWeakETagPrefix(const std::string& tag)
{
    // W/"abc" becomes "abc" with its quotes; a tag without the mark comes back unchanged.
    return IsWeakETag(tag) ? tag.substr(c_WeakETagMark.size()) : tag;
}
