#pragma once

#include "Framework/IO/File.h"

#include <functional>
#include <future>
#include <string>
#include <string_view>

class CBaseFileIO;
class CFilePolicy;

// Saves a file so that a complete copy exists at every moment, whatever ends the program: all bytes go to "Temp" + name
// and are checked, the previous file stays as "Old" + name, and the new one takes its name in one step.
//
//     if (!CSafeFile::Write(fileIO, "Profile.save", fileIO.m_document, bytes))
//         ... the old file is still there, untouched; try again later
//
class CSafeFile
{
public:
    // True only when the file now holds exactly these bytes. Without a flush a power cut may still undo the save.
    static bool Write(CBaseFileIO& fileIO, const std::string& name, const CFilePolicy& policy, std::string_view bytes,
                      IFile::eWriteSyncBehaviour sync = IFile::eWriteSyncBehaviour::Flush);

    // The same by another thread, always with a flush, so that no frame waits for the disk. Such writes are done in the
    // order in which the main thread starts them. Wait for them before reading, deleting or writing their files. The
    // other thread calls `whenWritten` at the end, also of a write that failed, and `beforeReplacing` when the new file
    // is complete under its temporary name.
    static std::shared_future<bool> WriteInBackground(CBaseFileIO& fileIO, const std::string& name,
                                                      const CFilePolicy& policy, std::string bytes,
                                                      std::function<void()> whenWritten = {},
                                                      std::function<void()> beforeReplacing = {});
    static void WaitForBackgroundWrites();

    // "saves/a.json" gives "saves/Tempa.json" and "saves/Olda.json".
    static std::string TempName(const std::string& name);
    static std::string OldName(const std::string& name);
};
