#pragma once

#include <string>

class CEventManager;

// A service that records games and shares the films. The desktop has none: it is never available, so screens show no
// button for it, and all that they tell it is dropped.
class CVideoCaptureInterface
{
public:
    virtual ~CVideoCaptureInterface() = default;

    void SetEventManager(CEventManager*) {}

    virtual bool IsAvailable() const { return false; }
    virtual bool IsReady() const { return false; } // there is a film to share

    void StartRecording() { m_recording = true; }
    void StopRecording() { m_recording = false; }
    bool IsRecording() const { return m_recording; }

    void SetMetadata(const std::string& /*key*/, const std::string& /*value*/) {}
    void EndOfGame() {}
    virtual void Share() {}

private:
    bool m_recording = false;
};
