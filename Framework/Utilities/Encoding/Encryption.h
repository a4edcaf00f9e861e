#pragma once

#include <cstdint>
#include <string>
#include <utility>

// A transformation of bytes in place.
class IEncryption
{
public:
    virtual ~IEncryption() = default;
    virtual void Encrypt(unsigned char* data, uint64_t length) = 0;
    virtual void Decrypt(unsigned char* data, uint64_t length) = 0;

    const std::string& GetName() const { return m_name; }

protected:
    explicit IEncryption(std::string name) : m_name(std::move(name)) {}

private:
    std::string m_name;
};

// Keeps saved and cached data from being read or edited as plain text. There is no key: it hides nothing from anyone
// who looks twice, and proves nothing about where data came from.
class CTarvashEncryption : public IEncryption
{
public:
    CTarvashEncryption() : IEncryption("TarvashEncryption") {}
    void Encrypt(unsigned char* data, uint64_t length) override;
    void Decrypt(unsigned char* data, uint64_t length) override;
};
