#include "Framework/IO/SafeFile.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/FileNames.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <cerrno>

namespace
{

std::string WithPrefix(std::string path, const char* prefix)
{
    const size_t separator = path.find_last_of("/\\");
    return path.insert(separator == std::string::npos ? 0 : separator + 1, prefix);
}

} // namespace

std::string CSafeFile::TempName(const std::string& name)
{
    return WithPrefix(name, c_temporaryPrefix);
}

std::string CSafeFile::OldName(const std::string& name)
{
    return WithPrefix(name, c_previousPrefix);
}

bool CSafeFile::Write(CBaseFileIO& fileIO, const std::string& name, const CFilePolicy& policy, std::string_view bytes,
                      IFile::eWriteSyncBehaviour sync)
{
    const std::string path = fileIO.GetWritePath(name, policy);
    if (path.empty())
        return false;
    if (ReplaceFile(path, bytes, TempName(path), OldName(path), sync == IFile::eWriteSyncBehaviour::Flush))
        return true;
    QZLog("Couldn't save file (%s): %s. The old one stays.", name, GetErrorString(errno));
    return false;
}
