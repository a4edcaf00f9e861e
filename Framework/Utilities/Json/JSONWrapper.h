#pragma once

#include "Framework/IO/File.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <string>
#include <string_view>
#include <utility>

class CBaseFileIO;
class CFilePolicy;

enum class eEncryptionType
{
    Plain = 0,
    Enciphered = 1
};

// Reads and writes JSON files. Every file, and every block of bytes handed over, may hold plain text or the enciphered
// form; readers tell them apart:
//
//     "VXDATA"  8 hexadecimal digits: CalculateCRC32 of the text  the text, scrambled by CTarvashEncryption
//
// The object keeps nothing between calls; build one where it is needed.
struct CJSONWrapper
{
    CBaseFileIO* fileIO = nullptr; // without one every file operation fails
    bool encipheredOnly = false;   // refuses plain text

    CJSONWrapper() = default;
    explicit CJSONWrapper(CBaseFileIO* files) : fileIO(files) {}

    // Each gives false for what can't be read and leaves `out` alone. An enciphered block is unscrambled where it lies.
    bool ParseJSONData(unsigned char* data, unsigned int size, JsonValue& out, bool quiet = false) const;
    bool ParseUnencryptedJSONData(std::string_view text, JsonValue& out, bool quiet = false) const;
    static std::string Encipher(const std::string& text);
    // The plain text and true, or an empty one and false.
    std::pair<std::string_view, bool> DecryptIfNeeded(unsigned char* data, unsigned int size) const;

    // A missing file reads as an empty object, a damaged one as null. ReadObject gives an empty object for both.
    JsonValue ReadValue(const std::string& name, bool fromDocuments) const;
    JsonValue ReadValue(const std::string& name, const CFilePolicy& policy) const;
    JsonObject ReadObject(const std::string& name, bool fromDocuments) const;
    JsonObject ReadObject(const std::string& name, const CFilePolicy& policy) const;

    // Saves among the documents. True only when the file is complete; otherwise the file before it is still there.
    bool Write(const JsonValue& value, const std::string& name, eEncryptionType type,
               IFile::eWriteSyncBehaviour sync) const;
    bool Write(const OrderedJson& value, const std::string& name, eEncryptionType type,
               IFile::eWriteSyncBehaviour sync) const;
};
