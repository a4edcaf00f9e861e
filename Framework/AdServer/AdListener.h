#pragma once

#include <cstdint>

class C_AdManager;

// Told when an advertisement takes over the screen. No provider exists here, so nobody ever is.
class IAdListener
{
public:
    virtual ~IAdListener();

    virtual void OnAdStarted() {}
    virtual void OnAdClosed(int32_t, int32_t) {}

private:
    friend C_AdManager;
    C_AdManager* m_adManager = nullptr; // the one that knows this listener
};
