#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CBaseFileIO;

// Short sounds, held in memory whole. Any number of plays of one sound may overlap. Main thread only.
class CSoundManager
{
public:
    // What LoadSound hands out. The manager owns it; it is valid until its sound is unloaded.
    struct s_Sound
    {
        int32_t id = 0;     // for Stop and IsPlaying
        int32_t playId = 0; // for Play
    };

    explicit CSoundManager(CBaseFileIO* fileIO) : m_fileIO(fileIO) {}
    virtual ~CSoundManager() = default;

    virtual bool Load() = 0;
    virtual void Unload() = 0;

    // Reads "Assets/Audio/" + file; null when that fails. A second sound of the same name takes the name over, and the
    // first is still there for those who hold its handle.
    virtual s_Sound* LoadSound(const std::string& name, const std::string& file) = 0;
    virtual bool UnloadSound(s_Sound* sound) = 0;
    virtual bool UnloadSound(const std::string& name) = 0;

    // An unknown id does nothing.
    virtual void Play(int32_t id) = 0;
    virtual void Stop(int32_t id) = 0;
    virtual bool IsPlaying(int32_t id) = 0;

    virtual void ResumeAll() = 0;
    virtual void PauseAll() = 0;

    // Each frame, after its work: ClearFrameList, Update, ClearFrameList.
    virtual void Update() {}
    virtual void ClearFrameList() { m_frameList.clear(); }

protected:
    std::map<std::string, s_Sound*> m_soundsByName; // the newest of each name
    CBaseFileIO* m_fileIO;
    std::vector<uint32_t> m_frameList;
};
