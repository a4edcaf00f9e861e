#pragma once

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

// While it lives, whoever opens the sound device plays into a file, ten times as fast as one would hear it.
class CSoundRecorder
{
public:
    CSoundRecorder()
    {
        const char* driver = std::getenv("SDL_AUDIODRIVER");
        m_driverBefore = driver ? driver : "dummy";
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", c_file, 1);
        setenv("SDL_DISKAUDIODELAY", "2", 1);
    }
    ~CSoundRecorder() { setenv("SDL_AUDIODRIVER", m_driverBefore.c_str(), 1); }

    // What was heard so far, left and right in turn; all of it once the device is closed.
    std::vector<float> GetSamples() const
    {
        std::ifstream file(c_file, std::ios::binary | std::ios::ate);
        std::vector<float> samples(static_cast<size_t>(std::max<std::streamoff>(file.tellg(), 0)) / sizeof(float));
        file.seekg(0);
        file.read(reinterpret_cast<char*>(samples.data()),
                  static_cast<std::streamsize>(samples.size() * sizeof(float)));
        return samples;
    }

private:
    static constexpr const char* c_file = "heard.raw";
    std::string m_driverBefore;
};
