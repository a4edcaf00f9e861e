#pragma once

#include <atomic>
#include <string>

class CBaseFileIO;

// Long tracks, streamed from one file, the bank. A track's name is that of its bank entry; anything from the last "."
// on is ignored, so "main.mp3" plays the entry "main". A name that the bank doesn't have does nothing. Main thread
// only.
class CMusicManager
{
public:
    explicit CMusicManager(CBaseFileIO* fileIO) : m_fileIO(fileIO) {}
    virtual ~CMusicManager() = default;

    virtual void Load() = 0;
    virtual void Unload() = 0;
    virtual void LoadBank(const std::string& /*fileName*/) {}

    virtual void LoadFile(const std::string& name, const std::string& secondName) = 0;
    virtual void UnloadFile(const std::string& name) = 0; // stops it

    // A track that is already playing goes on as it is.
    virtual void Play(const std::string& name, bool loop) = 0;
    virtual void Pause(const std::string& name) = 0;
    virtual void Stop(const std::string& name) = 0;

    virtual void SetVolume(float volume) = 0; // linear
    virtual bool IsMusicSuppressed() = 0;     // the platform asks for silence
    virtual void Mute() = 0;
    virtual void Unmute() = 0;

    bool IsPlaying() const { return m_streams > 0; } // at least one track

protected:
    CBaseFileIO* m_fileIO;
    std::atomic<int> m_streams = 0; // tracks that are playing; their own threads count them out
};
