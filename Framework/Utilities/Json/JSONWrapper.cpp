/*
 * Loads and saves JSON through the file layer, with an optional enciphered form around the text. A
 * read goes from ReadValue through ParseJSONData to DecryptIfNeeded, which recognises the mark,
 * unscrambles in place and compares checksums before the parser sees the text. A write makes the
 * whole text first, enciphers it on request and hands the finished bytes to CSafeFile. Failures
 * come back as false, null or an empty object, depending on the method.
 */
#include "Framework/Utilities/Json/JSONWrapper.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Encoding/Encryption.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"

#include <cstdlib>

namespace
{

constexpr std::string_view c_EncipheredMark = "VXDATA";
// Six characters of mark plus eight checksum digits. Encipher and DecryptIfNeeded must agree on
// this layout.
constexpr size_t c_EncipheredHeaderSize = 14;

// The file layer replaces a file only by complete bytes, so everything that can fail in here fails before.
bool SaveJson(CBaseFileIO* fileIO, const std::string& text, const std::string& name, eEncryptionType type,
              IFile::eWriteSyncBehaviour sync)
{
    // This check also guards the use of fileIO in the write below.
    if (!QZAssert(fileIO && !fileIO->GetWritePath(name, fileIO->m_document).empty(),
                  StringHelper::Format("Failed to open file (%s) for writing", name)))
        return false;
    // The conditional yields a temporary string in both cases, and the reference keeps it alive to
    // the end of the function.
    const std::string& bytes = type == eEncryptionType::Enciphered ? CJSONWrapper::Encipher(text) : text;
    return QZAssert(CSafeFile::Write(*fileIO, name, fileIO->m_document, bytes, sync),
                    StringHelper::Format("Failed to write file (%s)", name));
}

// Moves the object out of the value. Other types, including the null of a damaged file, are logged
// and become an empty object.
JsonObject ObjectOf(JsonValue&& value)
{
    if (JsonObject* object = value.get_ptr<JsonObject*>())
        return std::move(*object);
    QZLog("Exception: '%s'.", StringHelper::Format("value type is %s, not object", value.type_name()));
    return {};
}

} // namespace

std::string CJSONWrapper::Encipher(const std::string& text)
{
    // Taken from the plain text, because the reader compares it after unscrambling.
    const uint32_t checksum = CalculateCRC32(text.data(), static_cast<unsigned int>(text.size()));
    std::string bytes = StringHelper::Format("%s%08x", c_EncipheredMark, checksum) + text;
    // The header stays readable. The scrambling pattern counts from the first text byte, so
    // Decrypt has to start at the same offset.
    CTarvashEncryption().Encrypt(reinterpret_cast<unsigned char*>(bytes.data()) + c_EncipheredHeaderSize, text.size());
    return bytes;
}

// The returned view points into `data`, so the buffer must outlive it. Bytes shorter than the
// header or without the mark count as plain text, which encipheredOnly refuses.
std::pair<std::string_view, bool> CJSONWrapper::DecryptIfNeeded(unsigned char* data, unsigned int size) const
{
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    if (size < c_EncipheredHeaderSize || !bytes.starts_with(c_EncipheredMark))
        return encipheredOnly ? std::pair(std::string_view(), false) : std::pair(bytes, true);

    // strtoul needs a terminated string, which a view into the buffer is not.
    const std::string digits(bytes.substr(c_EncipheredMark.size(), 8));
    char* end = nullptr;
    const unsigned long checksum = std::strtoul(digits.c_str(), &end, 16);
    const std::string_view text = bytes.substr(c_EncipheredHeaderSize);
    // This changes the buffer before the checksum is compared, while the mark stays in place. A
    // second call on the same block would unscramble it twice and fail, so pass each block once.
    CTarvashEncryption().Decrypt(data + c_EncipheredHeaderSize, text.size());
    // An end pointer still at the start means there was no digit to read; the 0 that strtoul gives
    // then is no checksum.
    if (end == digits.c_str() || checksum != CalculateCRC32(text.data(), static_cast<unsigned int>(text.size())))
        return {std::string_view(), false};
    return {text, true};
}

bool CJSONWrapper::ParseJSONData(unsigned char* data, unsigned int size, JsonValue& out, bool quiet) const
{
    const auto [text, ok] = DecryptIfNeeded(data, size);
    if (ok)
        return ParseUnencryptedJSONData(text, out, quiet);
    if (!quiet)
        QZLog("Error reading JSON object:\n %s", text);
    return false;
}

bool CJSONWrapper::ParseUnencryptedJSONData(std::string_view text, JsonValue& out, bool quiet) const
{
    std::string error;
    if (ParseJson(text, out, &error))
        return true;
    if (!quiet)
    {
        QZLog("%s", error);
        QZLog("Error reading JSON object:\n %s", text);
    }
    return false;
}

JsonValue CJSONWrapper::ReadValue(const std::string& name, const CFilePolicy& policy) const
{
    if (!fileIO)
    {
        QZLog("Couldn't load file %s: No file manager has been set in CJSONWrapper instance.", name);
        return JsonValue::object();
    }
    const std::unique_ptr<IFile> file = fileIO->OpenFile(name, policy, eFileOpenMode::Read);
    if (!file)
        return JsonValue::object();

    // Stays null when reading or parsing fails, which lets callers tell a damaged file from a
    // missing one.
    JsonValue value;
    std::string content;
    const SFileIOResult result = file->ReadBytesWithResult(content);
    if (result.code != SFileIOResult::Success)
        QZLog("Couldn't load file %s: %s", name, result.message);
    else if (!ParseJSONData(reinterpret_cast<unsigned char*>(content.data()), static_cast<unsigned int>(content.size()),
                            value))
        QZLog("Couldn't load file %s: it is damaged or no JSON.", name);
    return value;
}

JsonValue CJSONWrapper::ReadValue(const std::string& name, bool fromDocuments) const
{
    // Without fileIO there is no policy to pick. This one merely fills the argument, since the
    // other overload tests fileIO and returns before using it.
    static const CFilePolicy s_none;
    return ReadValue(name, !fileIO ? s_none : fromDocuments ? fileIO->m_document : fileIO->m_asset);
}

JsonObject CJSONWrapper::ReadObject(const std::string& name, bool fromDocuments) const
{
    return ObjectOf(ReadValue(name, fromDocuments));
}

JsonObject CJSONWrapper::ReadObject(const std::string& name, const CFilePolicy& policy) const
{
    return ObjectOf(ReadValue(name, policy));
}

bool CJSONWrapper::Write(const JsonValue& value, const std::string& name, eEncryptionType type,
                         IFile::eWriteSyncBehaviour sync) const
{
    return SaveJson(fileIO, WriteJson(value), name, type, sync);
}

bool CJSONWrapper::Write(const OrderedJson& value, const std::string& name, eEncryptionType type,
                         IFile::eWriteSyncBehaviour sync) const
{
    return SaveJson(fileIO, WriteJson(value), name, type, sync);
}
