/*
 * Helpers with which tests spoil, replace and read back a player's documents, or kill a process in
 * the middle of saving them. Those that read or replace a document first let background writes
 * finish, so that a late write can't undo what the test has just laid there. Damage turns a valid
 * document into bytes for WriteDocument, and ReadJson or ReadDocument then shows what the game
 * makes of them. The random choices come from the caller's generator, so the same seed and calls
 * give the same damage.
 */
#pragma once

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

// Ways to ill-treat the player's files. The tests try a small sample; PWAR_TRIALS=5000 tries that many.
namespace SaveTrials
{

// A setting that is not a number becomes 0 through atoi, so a loop over it tries nothing.
inline int Count(int sample)
{
    const char* const wanted = std::getenv("PWAR_TRIALS");
    return wanted ? std::atoi(wanted) : sample;
}

// A file that can't be opened gives an empty string, just as an empty file does.
inline std::string ReadDocument(CBaseFileIO& files, const std::string& name)
{
    CSafeFile::WaitForBackgroundWrites();
    std::ifstream file(files.GetWritePath(name, files.m_document), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void WriteDocument(CBaseFileIO& files, const std::string& name, const std::string& bytes)
{
    CSafeFile::WaitForBackgroundWrites();
    const std::string path = files.GetWritePath(name, files.m_document);
    // A link left by MakeUnreadable has to go first, since the stream would follow it and fail to
    // open.
    std::filesystem::remove(path);
    std::ofstream(path, std::ios::binary) << bytes;
}

inline JsonValue ReadJson(CBaseFileIO& files, const std::string& name)
{
    CSafeFile::WaitForBackgroundWrites();
    return CJSONWrapper(&files).ReadValue(name, true);
}

// In the document's place lies what nobody can open, whatever his rights.
inline void MakeUnreadable(CBaseFileIO& files, const std::string& name)
{
    CSafeFile::WaitForBackgroundWrites();
    const std::string path = files.GetWritePath(name, files.m_document);
    std::filesystem::remove(path);
    // The link names itself, so every attempt to open it goes round in circles and fails.
    std::filesystem::create_symlink(std::filesystem::path(path).filename(), path);
}

inline bool IsUnreadable(CBaseFileIO& files, const std::string& name)
{
    // Looks at the link without following it, and turns false once a regular file has taken its
    // place.
    return std::filesystem::is_symlink(files.GetWritePath(name, files.m_document));
}

// Nothing can be renamed.
struct SStubbornFiles : WinFileIO
{
    int RenamePath(const std::string&, const std::string&) override { return -1; }
};

// The bytes of a damaged copy. The checksum stops damaged bytes, so most copies have a wrong or missing value instead.
inline std::string Damage(JsonValue document, std::mt19937& random)
{
    static const JsonValue c_oddValues = JsonValue::parse(R"([null, true, "", "../../x", "AcePlane", "SuperMonkey",
        "PlimbberryBushPro", "RadadactylPro", -1, 0, 3, 4, 16, 64, 2147483647, -2147483648, 4294967295,
        18446744073709551615, -9223372036854775808, 1e300, -1e300, 0.5, [], [1e38, -1e38], [[99, 1]], [{}], {}])");
    if (random() % 5 == 0)
    {
        // One trial in five spoils bytes, of plain or enciphered text: it cuts them at a random
        // place, perhaps down to nothing, or flips a single bit.
        std::string bytes = random() % 2 ? WriteJson(document) : CJSONWrapper::Encipher(WriteJson(document));
        const size_t place = random() % bytes.size();
        if (random() % 2)
            return bytes.substr(0, place);
        bytes[place] = static_cast<char>(bytes[place] ^ (1 << random() % 8));
        return bytes;
    }
    for (auto changes = 1 + random() % 3; changes > 0; --changes)
    {
        // Gathered anew for each change, because erasing or replacing a value makes iterators from
        // the last round invalid.
        std::vector<std::pair<JsonValue*, JsonValue::iterator>> places;
        const std::function<void(JsonValue&)> collect = [&](JsonValue& parent)
        {
            for (auto child = parent.begin(); child != parent.end(); ++child)
            {
                places.emplace_back(&parent, child);
                if (child->is_structured())
                    collect(*child);
            }
        };
        collect(document);
        if (places.empty())
            break;
        const auto [parent, child] = places[random() % places.size()];
        const JsonValue* odd = &c_oddValues[random() % c_oddValues.size()];
        // One of the same kind gets further.
        for (int tries = random() % 2 ? 20 : 0; tries > 0 && odd->type_name() != std::string(child->type_name());
             --tries)
            odd = &c_oddValues[random() % c_oddValues.size()];
        if (random() % 6 == 0)
            parent->erase(child);
        else
            *child = *odd;
    }
    return WriteJson(document);
}

// Another process saves the numbers after `first`, one by one, until it is killed. Gives the last that it had finished.
inline int32_t KillWhileSaving(int32_t first, std::mt19937& random, const std::function<bool(int32_t)>& save)
{
    // A forked child has only the calling thread, so a write under way in another thread would
    // never end there.
    CSafeFile::WaitForBackgroundWrites();
    int ends[2];
    if (pipe(ends) != 0)
        return -1;
    const pid_t saver = fork();
    if (saver == 0)
    {
        // A number is reported only after its save has succeeded. The kill may fall between the
        // two, so the save after the returned number can be complete as well.
        for (int32_t number = first + 1; save(number) && write(ends[1], &number, sizeof number) > 0;)
            ++number;
        _exit(1);
    }
    // With this end still open here, the draining loop below would never see the end of the pipe
    // and would hang.
    close(ends[1]);
    int32_t finished = -1;
    // Blocks until one save is finished, so that the kill, up to 20 ms later, falls among the
    // following ones.
    if (saver > 0 && read(ends[0], &finished, sizeof finished) > 0)
    {
        usleep(static_cast<useconds_t>(random() % 20000));
        kill(saver, SIGKILL);
    }
    waitpid(saver, nullptr, 0);
    while (read(ends[0], &finished, sizeof finished) > 0)
        ;
    close(ends[0]);
    return finished;
}

} // namespace SaveTrials
