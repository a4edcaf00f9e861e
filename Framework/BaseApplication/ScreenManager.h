#pragma once

#include "Framework/AdServer/AdListener.h"
#include "Framework/BaseApplication/BaseScreen.h"

// The root of the tree of screens. It only carries its children: it takes no input, and is neither updated nor drawn.
class CScreenManager : public CBaseScreen, public IAdListener
{
public:
    explicit CScreenManager(const IBasePointers& services);
    ~CScreenManager() override { DestroyChildren(); }

    // Marks every other top-level screen, and all below it, for removal.
    void CloseOtherScreens(const CBaseScreen* screen);

    // While an advertisement shows, the application draws no screens.
    void OnAdStarted() override { m_adShowing = true; }
    virtual void ClearAdShowing() { m_adShowing = false; }
    bool IsAdShowing() const { return m_adShowing; }

private:
    bool m_adShowing = false;
};
