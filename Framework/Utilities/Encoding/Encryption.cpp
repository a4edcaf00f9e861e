#include "Framework/Utilities/Encoding/Encryption.h"

namespace
{

// Saved files are readable only by programs with the same value.
constexpr unsigned int c_ScrambleConstant = 0x3B;
constexpr unsigned int c_ScramblePeriod = 6;

} // namespace

void CTarvashEncryption::Encrypt(unsigned char* data, uint64_t length)
{
    for (uint64_t i = 0; i < length; ++i)
        data[i] = static_cast<unsigned char>(data[i] + c_ScrambleConstant + i % c_ScramblePeriod);
}

void CTarvashEncryption::Decrypt(unsigned char* data, uint64_t length)
{
    for (uint64_t i = 0; i < length; ++i)
        data[i] = static_cast<unsigned char>(data[i] - c_ScrambleConstant - i % c_ScramblePeriod);
}
